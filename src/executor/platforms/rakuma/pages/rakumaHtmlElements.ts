import { decodeRakumaHtmlText } from './rakumaHtmlText.ts';

/** As written in the tag. */
export function attributeOf(tag: string, name: string): string | null {
  return new RegExp(`\\s${name}\\s*=\\s*(["'])([\\s\\S]*?)\\1`, 'i').exec(tag)?.[2] ?? null;
}

export function hasClass(tag: string, className: string): boolean {
  return (attributeOf(tag, 'class') ?? '').split(/\s+/).includes(className);
}

/** Of the first element of that class, up to the first closing tag of its kind. */
export function contentOfElement(html: string, name: string, className: string): string | null {
  const openings = html.matchAll(new RegExp(`<${name}\\b[^>]*>`, 'gi'));
  const opening = [...openings].find(([tag]) => hasClass(tag, className));
  if (!opening) return null;
  const content = html.slice(opening.index + opening[0].length);
  const end = content.search(new RegExp(`</${name}\\s*>`, 'i'));
  return end === -1 ? null : content.slice(0, end);
}

export function decodedAttributeOf(tag: string, name: string): string | null {
  const value = attributeOf(tag, name);
  return value === null ? null : decodeRakumaHtmlText(value);
}

/** Rakuma's lists are script text; a whole page in their place tells nothing about them. */
export function isHtmlDocument(text: string): boolean {
  return /^\s*<(!doctype|html)/i.test(text);
}
