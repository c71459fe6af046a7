import { htmlPageOf, shownTextOf } from '#executor/platforms/answerValues/htmlPage.ts';
import { type RefusedField, refusedFieldTextsOf } from './yahooAuctionRefusedFieldTexts.ts';

export const MAX_SENTENCE_LENGTH = 120;
export const SENTENCE_SEPARATOR = ' / ';

const HIDDEN = 'noscript, .is-hide, [style*="display:none" i], [style*="display: none" i]';
const ERROR_BOX = '[class^="decErrorBox"], [class*=" decErrorBox"]';
const REFUSED = '.is-error';
const FORM_CONTROL = 'input, select, textarea';
const MESSAGE = 'p[class*="error" i], div[class*="error" i], span[class*="error" i]';
const ENCLOSING_ELEMENTS_SEARCHED = 5;

/** Why an input page came back: its error box, its marked fields, its other error blocks. */
export function readRefusalMessageOfInputPage(pageText: string): string | null {
  const page = readablePageOf(pageText);
  const errorBoxText = [...page.querySelectorAll(ERROR_BOX)]
    // The selector also finds the box's parts, whose class names are longer.
    .filter((box) => box.className.trim() === 'decErrorBox' && isShown(box))
    // An error box that was never closed holds half the page.
    .filter((box) => !box.querySelector(FORM_CONTROL))
    .map(shownTextOf)
    .filter((text) => text !== '')
    .join(' ');
  const { refusedFields, messages } = refusedFieldsOf(page);
  const texts = [
    ...(errorBoxText ? [errorBoxText] : []),
    ...refusedFieldTextsOf(refusedFields),
    ...errorBlockTextsOf(page, messages),
  ];
  return texts.length > 0 ? texts.join(SENTENCE_SEPARATOR) : null;
}

/** What is hidden is still there: a refused field may stand behind a prettier one. */
export function readablePageOf(pageText: string): Document {
  const page = htmlPageOf(pageText);
  for (const code of page.querySelectorAll('script, style')) code.remove();
  return page;
}

export const isShown = (element: Element): boolean => !element.closest(HIDDEN);

function refusedFieldsOf(page: Document) {
  const messageByFieldName = new Map<string, string | null>();
  const messages = new Set<Element>();
  for (const refused of page.querySelectorAll(REFUSED)) {
    const control = refused.matches(FORM_CONTROL) ? refused : refused.querySelector(FORM_CONTROL);
    const fieldName = control?.getAttribute('name') || control?.id;
    if (!control || !fieldName) continue;
    const message = messageNear(control);
    if (message) messages.add(message);
    const fieldMessage = message && shownTextOf(message);
    messageByFieldName.set(fieldName, messageByFieldName.get(fieldName) ?? fieldMessage);
  }
  const refusedFields = [...messageByFieldName].map(
    ([fieldName, fieldMessage]): RefusedField => ({ fieldName, fieldMessage }),
  );
  return { refusedFields, messages };
}

function messageNear(control: Element): Element | null {
  let enclosing = control.parentElement;
  for (let step = 0; enclosing && step < ENCLOSING_ELEMENTS_SEARCHED; ) {
    const found = messagesIn(enclosing).find((message) => {
      const text = shownTextOf(message);
      return text !== '' && text.length <= MAX_SENTENCE_LENGTH;
    });
    if (found) return found;
    // A parsed table always has a tbody, whether the page writes it or not.
    if (!enclosing.matches('tbody')) step += 1;
    enclosing = enclosing.parentElement;
  }
  return null;
}

function errorBlockTextsOf(page: Document, fieldMessages: ReadonlySet<Element>) {
  const texts = messagesIn(page)
    // On an old page, a selector would take the class name in any case.
    .filter((message) => message.classList.contains('Error'))
    .filter((message) => !message.matches(REFUSED) && !message.querySelector(REFUSED))
    .filter((message) => ![...fieldMessages].some((fieldMessage) => fieldMessage.contains(message)))
    .map(shownTextOf);
  return new Set(texts.filter((text) => text !== ''));
}

function messagesIn(place: Document | Element): readonly Element[] {
  return [...place.querySelectorAll(MESSAGE)].filter(
    (element) =>
      isShown(element) && !element.closest(ERROR_BOX) && !element.querySelector(FORM_CONTROL),
  );
}
