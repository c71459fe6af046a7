import { markupTextOf, type PageTag, pageTagTextOf, scanPageTags } from './pageTagScanner.ts';
import { type RefusedField, refusedFieldTextsOf } from './yahooAuctionRefusedFieldTexts.ts';

export const MAX_SENTENCE_LENGTH = 120;
export const SENTENCE_SEPARATOR = ' / ';

const COMMENTS_SCRIPTS_AND_STYLES =
  /<!--[\s\S]*?-->|<script\b[^>]*>[\s\S]*?<\/script\s*>|<style\b[^>]*>[\s\S]*?<\/style\s*>/gi;
const ERROR_BOX_CLASS = 'decErrorBox';
const REFUSED_CLASS = 'is-error';
const ENCLOSING_TAGS_SEARCHED = 5;
const FORM_CONTROLS: ReadonlySet<string> = new Set(['input', 'select', 'textarea']);
const MESSAGE_TAGS: ReadonlySet<string> = new Set(['p', 'div', 'span']);

/** Why an input page came back: its error box, its marked fields, its other error blocks. */
export function readRefusalMessageOfInputPage(pageText: string): string | null {
  const markup = shownMarkupOf(pageText);
  const pageTags = scanPageTags(markup);
  const errorBoxText = errorBoxTextOf(markup, pageTags);
  const { refusedFields, messageTags } = refusedFieldsOf(markup, pageTags);
  const texts = [
    ...(errorBoxText ? [errorBoxText] : []),
    ...refusedFieldTextsOf(refusedFields),
    ...errorBlockTextsOf(markup, pageTags, messageTags),
  ];
  return texts.length > 0 ? texts.join(SENTENCE_SEPARATOR) : null;
}

export function shownMarkupOf(pageText: string): string {
  return pageText.replace(COMMENTS_SCRIPTS_AND_STYLES, '');
}

export function isHiddenInPlace(pageTag: PageTag): boolean {
  return [pageTag, ...enclosingTagsOf(pageTag)].some(
    (tag) =>
      tag.tagName === 'noscript' ||
      classesOf(tag).includes('is-hide') ||
      /display\s*:\s*none/i.test(tag.attributes.get('style') ?? ''),
  );
}

/** All elements inside, each before those inside it. */
export function tagsInside(pageTag: PageTag): readonly PageTag[] {
  const found: PageTag[] = [];
  const waiting = pageTag.innerTags.toReversed();
  for (let tag = waiting.pop(); tag; tag = waiting.pop()) {
    found.push(tag);
    for (const innerTag of tag.innerTags.toReversed()) waiting.push(innerTag);
  }
  return found;
}

function errorBoxTextOf(markup: string, pageTags: readonly PageTag[]): string {
  return pageTags
    .filter((pageTag) => {
      const classes = classesOf(pageTag);
      return classes.length === 1 && classes[0] === ERROR_BOX_CLASS && !isHiddenInPlace(pageTag);
    })
    .filter((errorBox) => isClosedByItself(markup, errorBox))
    .toSorted((one, other) => one.contentEnd - other.contentEnd)
    .map((errorBox) => markupTextOf(markup.slice(errorBox.contentStart, errorBox.contentEnd)))
    .filter((text) => text !== '')
    .join(' ');
}

/** A box that was closed along with another element may hold half the page. */
function isClosedByItself(markup: string, { contentEnd, tagName }: PageTag): boolean {
  const closingTag = markup.slice(contentEnd, contentEnd + tagName.length + 3).toLowerCase();
  return closingTag.startsWith(`</${tagName}`) && !/[a-z0-9-]$/.test(closingTag);
}

function refusedFieldsOf(markup: string, pageTags: readonly PageTag[]) {
  const messageByFieldName = new Map<string, string | null>();
  const messageTags = new Set<PageTag>();
  for (const pageTag of pageTags) {
    if (!classesOf(pageTag).includes(REFUSED_CLASS)) continue;
    const control = [pageTag, ...tagsInside(pageTag)].find(isFormControl);
    const fieldName = control?.attributes.get('name') || control?.attributes.get('id');
    if (!control || !fieldName) continue;

    const messageTag = messageTagNear(markup, control);
    if (messageTag) messageTags.add(messageTag);
    const fieldMessage = messageTag && pageTagTextOf(markup, messageTag);
    messageByFieldName.set(fieldName, messageByFieldName.get(fieldName) ?? fieldMessage);
  }
  const refusedFields = [...messageByFieldName].map(
    ([fieldName, fieldMessage]): RefusedField => ({ fieldName, fieldMessage }),
  );
  return { refusedFields, messageTags };
}

function messageTagNear(markup: string, control: PageTag): PageTag | null {
  for (const enclosingTag of enclosingTagsOf(control).slice(0, ENCLOSING_TAGS_SEARCHED)) {
    const messageTag = tagsInside(enclosingTag).find((innerTag) => {
      if (!isMessageTag(innerTag)) return false;
      const text = pageTagTextOf(markup, innerTag);
      return text !== '' && text.length <= MAX_SENTENCE_LENGTH;
    });
    if (messageTag) return messageTag;
  }
  return null;
}

function errorBlockTextsOf(
  markup: string,
  pageTags: readonly PageTag[],
  fieldMessageTags: ReadonlySet<PageTag>,
): ReadonlySet<string> {
  const errorBlocks = pageTags.filter(
    (pageTag) =>
      classesOf(pageTag).includes('Error') &&
      isMessageTag(pageTag) &&
      ![pageTag, ...tagsInside(pageTag)].some((tag) => classesOf(tag).includes(REFUSED_CLASS)) &&
      ![pageTag, ...enclosingTagsOf(pageTag)].some((tag) => fieldMessageTags.has(tag)),
  );
  const texts = errorBlocks.map((errorBlock) => pageTagTextOf(markup, errorBlock));
  return new Set(texts.filter((text) => text !== ''));
}

function isMessageTag(pageTag: PageTag): boolean {
  return (
    MESSAGE_TAGS.has(pageTag.tagName) &&
    /error/i.test(pageTag.attributes.get('class') ?? '') &&
    !isHiddenInPlace(pageTag) &&
    ![pageTag, ...enclosingTagsOf(pageTag)].some((tag) =>
      classesOf(tag).some((className) => className.startsWith(ERROR_BOX_CLASS)),
    ) &&
    !tagsInside(pageTag).some(isFormControl)
  );
}

const isFormControl = ({ tagName }: PageTag): boolean => FORM_CONTROLS.has(tagName);

const classesOf = ({ attributes }: PageTag): readonly string[] =>
  (attributes.get('class') ?? '').split(/\s+/).filter((className) => className !== '');

/** The nearest first. */
function enclosingTagsOf(pageTag: PageTag): readonly PageTag[] {
  const found: PageTag[] = [];
  for (let tag = pageTag.enclosingTag; tag; tag = tag.enclosingTag) found.push(tag);
  return found;
}
