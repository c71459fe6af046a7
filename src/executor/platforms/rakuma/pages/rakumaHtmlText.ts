/** The texts between the tags, in document order. */
export function textPiecesOf(place: Node): readonly string[] {
  if (/^(SCRIPT|STYLE)$/.test(place.nodeName)) return [];
  if (place.nodeType !== place.TEXT_NODE) return [...place.childNodes].flatMap(textPiecesOf);
  const text = (place.nodeValue ?? '').replaceAll('\u00a0', ' ').trim();
  return text === '' ? [] : [text];
}

/** Rakuma's lists are script text; a whole page in their place tells nothing about them. */
export function isHtmlDocument(text: string): boolean {
  return /^\s*<(!doctype|html)/i.test(text);
}
