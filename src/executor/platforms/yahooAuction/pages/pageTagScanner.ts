/** One element of a page's markup. Positions are offsets into the scanned text. */
export type PageTag = {
  readonly tagName: string;
  readonly attributes: ReadonlyMap<string, string>;
  readonly enclosingTag: PageTag | null;
  readonly innerTags: readonly PageTag[];
  readonly contentStart: number;
  /** Where its closing tag begins, or the end of the text when nothing closes it. */
  readonly contentEnd: number;
};

type ScannedTag = PageTag & { readonly innerTags: ScannedTag[]; contentEnd: number };

const TAG = /<(\/?)([a-z][a-z0-9-]*)[^>]*>/gi;
const SPACING_TAG = /<\/?(?:p|div|br|li|ul|ol|h[1-6]|table|tr|td|th)(?![a-z0-9-])[^>]*>/gi;
const ATTRIBUTE = /([^\s"'<>/=]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'=<>`]+)))?/g;
const CHARACTER_REFERENCE = /&(?:#x([0-9a-f]+)|#([0-9]+)|([a-z]+));/gi;
const LAST_CODE_POINT = 0x10ffff;
const VOID_TAGS: ReadonlySet<string> = new Set([
  ...['area', 'base', 'br', 'col', 'embed', 'hr', 'img', 'input'],
  ...['link', 'meta', 'param', 'source', 'track', 'wbr'],
]);
const CHARACTER_BY_NAME: ReadonlyMap<string, string> = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['nbsp', '\u00a0'],
]);

/** References that it doesn't know stay as written. */
export function decodeHtmlText(text: string): string {
  return text.replace(
    CHARACTER_REFERENCE,
    (reference: string, hexadecimal?: string, decimal?: string, name?: string) => {
      if (name) return CHARACTER_BY_NAME.get(name.toLowerCase()) ?? reference;
      const codePoint = hexadecimal ? Number.parseInt(hexadecimal, 16) : Number(decimal);
      return codePoint <= LAST_CODE_POINT ? String.fromCodePoint(codePoint) : reference;
    },
  );
}

export function attributesOfTag(tagText: string): ReadonlyMap<string, string> {
  const attributesText = tagText.replace(/^<[a-z][a-z0-9-]*/i, '');
  return new Map(
    [...attributesText.matchAll(ATTRIBUTE)].map(
      ([, name = '', doubleQuoted, singleQuoted, bare]) => [
        name.toLowerCase(),
        decodeHtmlText(doubleQuoted ?? singleQuoted ?? bare ?? ''),
      ],
    ),
  );
}

/** Every element in page order. Takes any text, however broken its markup is. */
export function scanPageTags(markup: string): readonly PageTag[] {
  const pageTags: ScannedTag[] = [];
  const openTags: ScannedTag[] = [];
  for (const match of markup.matchAll(TAG)) {
    const [tagText, slash, name = ''] = match;
    const tagName = name.toLowerCase();
    if (slash) {
      const closedIndex = openTags.findLastIndex((openTag) => openTag.tagName === tagName);
      if (closedIndex < 0) continue;
      for (const closedTag of openTags.splice(closedIndex)) closedTag.contentEnd = match.index;
      continue;
    }
    const contentStart = match.index + tagText.length;
    const isOpened = !VOID_TAGS.has(tagName) && !tagText.endsWith('/>');
    const enclosingTag = openTags.at(-1) ?? null;
    const pageTag: ScannedTag = {
      tagName,
      attributes: attributesOfTag(tagText),
      enclosingTag,
      innerTags: [],
      contentStart,
      contentEnd: isOpened ? markup.length : contentStart,
    };
    enclosingTag?.innerTags.push(pageTag);
    pageTags.push(pageTag);
    if (isOpened) openTags.push(pageTag);
  }
  return pageTags;
}

export function pageTagTextOf(markup: string, pageTag: PageTag): string {
  return markupTextOf(markup.slice(pageTag.contentStart, pageTag.contentEnd));
}

/** The text that a reader of the page sees, on one line. */
export function markupTextOf(markup: string): string {
  const text = markup.replace(SPACING_TAG, ' ').replace(TAG, '');
  return decodeHtmlText(text).replace(/\s+/g, ' ').trim();
}
