/** The texts between the tags, in document order. */
export function readHtmlTextPieces(html: string): readonly string[] {
  return html
    .replace(/<(script|style)\b[^>]*>[\s\S]*?<\/\1\s*>/gi, ' ')
    .split(/<[^>]*>/)
    .map((piece) =>
      PLAIN_REPLACEMENTS.reduce((text, [entity, plain]) => text.replaceAll(entity, plain), piece),
    )
    .map((piece) => piece.trim())
    .filter((piece) => piece !== '');
}

/** The ampersand comes last, so that an escaped entity stays one. */
const PLAIN_REPLACEMENTS = [
  ['&yen;', '¥'],
  ['&nbsp;', ' '],
  ['&quot;', '"'],
  ['&#39;', "'"],
  ['&#x27;', "'"],
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&amp;', '&'],
] as const;

const CHARACTER_BY_NAME: Readonly<Record<string, string>> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: '\u00a0',
};

/** Resolves character references in one pass; what is unknown stays as written. */
export function decodeRakumaHtmlText(text: string): string {
  return text.replace(
    /&(?:#(\d+)|#[xX]([0-9a-fA-F]+)|([a-zA-Z]+));/g,
    (written, decimal?: string, hexadecimal?: string, name?: string) => {
      if (name !== undefined) {
        return Object.hasOwn(CHARACTER_BY_NAME, name)
          ? (CHARACTER_BY_NAME[name] ?? written)
          : written;
      }
      const codePoint =
        decimal === undefined ? Number.parseInt(hexadecimal ?? '', 16) : Number(decimal);
      return codePoint <= 0x10ffff ? String.fromCodePoint(codePoint) : written;
    },
  );
}
