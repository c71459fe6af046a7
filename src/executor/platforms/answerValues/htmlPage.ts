import { type JsonObject, jsonObjectOf } from './jsonValues.ts';

/** A marketplace's page as a browser understands it. Nothing in it runs, and nothing is loaded. */
export function htmlPageOf(pageText: string): Document {
  return new DOMParser().parseFromString(pageText, 'text/html');
}

/** What the page's own scripts start from. */
export function embeddedStateOf(pageText: string): JsonObject | null {
  return jsonObjectOf(htmlPageOf(pageText).querySelector('script#__NEXT_DATA__')?.textContent);
}

const BLOCKS = /^(P|DIV|BR|LI|UL|OL|H[1-6]|TABLE|TR|TD|TH)$/;

/** What a reader of the page sees of an element, on one line. */
export function shownTextOf(element: Element): string {
  const textOf = (node: Node): string => {
    if (node.nodeType === node.TEXT_NODE) return node.nodeValue ?? '';
    const text = [...node.childNodes].map(textOf).join('');
    return BLOCKS.test(node.nodeName) ? ` ${text} ` : text;
  };
  return textOf(element).replace(/\s+/g, ' ').trim();
}
