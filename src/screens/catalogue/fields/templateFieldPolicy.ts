/** A template is plain text in which fields stand as codes: {{shop_name}}. */
export type TemplatePart =
  | { readonly kind: 'TEXT'; readonly text: string }
  | { readonly kind: 'FIELD'; readonly fieldCode: string };

/** Offsets count UTF-16 code units. In a field, 0 stands before it and anything else after it. */
export type TemplateCaret = {
  readonly partIndex: number;
  readonly offsetInPart: number;
};

type TemplateWithCaret = { readonly template: string; readonly caret: TemplateCaret };

export function fieldTextOf(fieldCode: string): string {
  return `{{${fieldCode}}}`;
}

/** A field whose code is not allowed stays plain text; without a list, every code is allowed. */
export function templatePartsOf(
  template: string,
  allowedCodes?: readonly string[],
): readonly TemplatePart[] {
  const parts: TemplatePart[] = [];
  let cutAt = 0;
  const addTextUntil = (end: number) => {
    if (end > cutAt) parts.push({ kind: 'TEXT', text: template.slice(cutAt, end) });
  };
  for (const match of template.matchAll(/\{\{([a-z_]+)\}\}/g)) {
    const [fieldText, fieldCode = ''] = match;
    if (allowedCodes && !allowedCodes.includes(fieldCode)) continue;
    addTextUntil(match.index);
    parts.push({ kind: 'FIELD', fieldCode });
    cutAt = match.index + fieldText.length;
  }
  addTextUntil(template.length);
  return parts;
}

export function templateFieldCodesOf(
  template: string,
  allowedCodes?: readonly string[],
): readonly string[] {
  const codes = templatePartsOf(template, allowedCodes).flatMap((part) =>
    part.kind === 'FIELD' ? [part.fieldCode] : [],
  );
  return [...new Set(codes)];
}

export function templateOffsetOf(parts: readonly TemplatePart[], caret: TemplateCaret): number {
  const offset = parts
    .slice(0, caret.partIndex)
    .reduce((length, part) => length + partLengthOf(part), 0);
  const part = parts[caret.partIndex];
  if (!part) return offset;
  if (part.kind === 'TEXT') return offset + Math.min(caret.offsetInPart, part.text.length);
  return offset + (caret.offsetInPart > 0 ? partLengthOf(part) : 0);
}

/** An offset between two parts belongs to the earlier one; one inside a field stands after it. */
export function caretAtTemplateOffset(
  parts: readonly TemplatePart[],
  offset: number,
): TemplateCaret {
  let start = 0;
  for (const [partIndex, part] of parts.entries()) {
    const end = start + partLengthOf(part);
    if (start < offset && offset <= end) {
      return { partIndex, offsetInPart: part.kind === 'TEXT' ? offset - start : 1 };
    }
    start = end;
  }
  return { partIndex: 0, offsetInPart: 0 };
}

export function partEndingAt(parts: readonly TemplatePart[], offset: number): TemplatePart | null {
  let end = 0;
  for (const part of parts) {
    end += partLengthOf(part);
    if (end === offset) return part;
  }
  return null;
}

/** A field stands at most once in a template. Without a caret it goes to the end. */
export function insertFieldAt(
  template: string,
  caret: TemplateCaret | null,
  fieldCode: string,
  allowedCodes?: readonly string[],
): TemplateWithCaret {
  const parts = templatePartsOf(template, allowedCodes);
  if (templateFieldCodesOf(template, allowedCodes).includes(fieldCode)) {
    return { template, caret: caret ?? caretAtTemplateOffset(parts, template.length) };
  }
  const offset = caret ? templateOffsetOf(parts, caret) : template.length;
  const blank = partEndingAt(parts, offset)?.kind === 'FIELD' ? ' ' : '';
  return withReplaced(
    template,
    { start: offset, end: offset, text: blank + fieldTextOf(fieldCode) },
    allowedCodes,
  );
}

/** Removes a whole field, or one character. */
export function removePartBefore(
  template: string,
  caret: TemplateCaret,
  allowedCodes?: readonly string[],
): TemplateWithCaret {
  const parts = templatePartsOf(template, allowedCodes);
  const end = templateOffsetOf(parts, caret);
  const part = partEndingAt(parts, end);
  const removedLength =
    part?.kind === 'FIELD'
      ? partLengthOf(part)
      : (Array.from(template.slice(0, end)).at(-1)?.length ?? 0);
  return withReplaced(template, { start: end - removedLength, end, text: '' }, allowedCodes);
}

/** One line, without control characters and without the braces that would make fields of it. */
export function pastedTextOf(text: string): string {
  return (
    text
      .replace(/\r\n|\r|\n/g, ' ')
      // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is to be removed
      .replace(/[\u0000-\u001f\u007f]/g, '')
      .replace(/\{\{|\}\}/g, '')
  );
}

function partLengthOf(part: TemplatePart): number {
  return part.kind === 'TEXT' ? part.text.length : fieldTextOf(part.fieldCode).length;
}

/** The caret stands after the new text. */
function withReplaced(
  template: string,
  stretch: { readonly start: number; readonly end: number; readonly text: string },
  allowedCodes: readonly string[] | undefined,
): TemplateWithCaret {
  const changed = template.slice(0, stretch.start) + stretch.text + template.slice(stretch.end);
  return {
    template: changed,
    caret: caretAtTemplateOffset(
      templatePartsOf(changed, allowedCodes),
      stretch.start + stretch.text.length,
    ),
  };
}
