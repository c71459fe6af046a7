import { charactersOutsideShiftJis } from '#local/shiftJis.ts';

/** What can stand in a template as {{code}}. Some are known for sales of the catalogue's products only. */
export const DESCRIPTION_FIELDS = [
  { field_code: 'ordered_date', is_sometimes_empty: false },
  { field_code: 'platform_name', is_sometimes_empty: false },
  { field_code: 'sale_reference_id', is_sometimes_empty: false },
  { field_code: 'product_name', is_sometimes_empty: false },
  { field_code: 'settlement_kind', is_sometimes_empty: false },
  { field_code: 'sku_code', is_sometimes_empty: true },
  { field_code: 'product_tags', is_sometimes_empty: true },
  { field_code: 'product_memo', is_sometimes_empty: true },
] as const;

export type DescriptionFieldCode = (typeof DESCRIPTION_FIELDS)[number]['field_code'];

export type FieldValues = Readonly<Partial<Record<DescriptionFieldCode, string>>>;

type TemplatePart = { readonly field: string | null; readonly text: string };

export function templatePartsOf(template: string): readonly TemplatePart[] {
  return template
    .split(/(\{\{[a-z_]+\}\})/)
    .filter((text) => text !== '')
    .map((text) => ({ field: /^\{\{([a-z_]+)\}\}$/.exec(text)?.[1] ?? null, text }));
}

export type FilledTemplate = {
  readonly text: string;
  readonly shortenedFields: readonly DescriptionFieldCode[];
  readonly omittedFields: readonly DescriptionFieldCode[];
  readonly emptyFields: readonly DescriptionFieldCode[];
  readonly hasRemovedCharacters: boolean;
};

/** What may be cut so that the rest fits, the first one first. */
const SHORTENED_FIRST: readonly DescriptionFieldCode[] = [
  'product_name',
  'product_memo',
  'product_tags',
];

/** Without what would end a cell of the file, and cut to what the software takes. */
export function fillTemplate(
  template: string,
  values: FieldValues,
  maxLength: number | null,
): FilledTemplate {
  const parts = templatePartsOf(template).map(({ field, text }) => {
    const code = DESCRIPTION_FIELDS.find(({ field_code }) => field_code === field)?.field_code;
    const whole = encodable(code ? (values[code] ?? '') : text);
    return { code: code ?? null, ...whole, whole: whole.text };
  });
  let excess =
    maxLength === null
      ? 0
      : parts.reduce((length, { text }) => length + lengthOf(text), 0) - maxLength;
  const others = parts.flatMap(({ code }) => code ?? []).reverse();
  for (const code of new Set([...SHORTENED_FIRST, ...others])) {
    const part = parts.find((one) => one.code === code);
    if (!part || excess <= 0) continue;
    // Half an id or a date would be another one.
    const canBeCut = SHORTENED_FIRST.includes(code);
    const keptLength = canBeCut ? Math.max(0, lengthOf(part.text) - excess) : 0;
    excess -= lengthOf(part.text) - keptLength;
    part.text = [...part.text].slice(0, keptLength).join('');
  }
  const codesWhere = (isSuch: (part: (typeof parts)[number]) => boolean) =>
    parts.filter(isSuch).flatMap(({ code }) => code ?? []);
  const text = parts
    .map((part) => part.text)
    .join('')
    .trim();
  return {
    text: maxLength === null ? text : [...text].slice(0, maxLength).join(''),
    shortenedFields: codesWhere((one) => one.text !== '' && one.text !== one.whole),
    omittedFields: codesWhere((one) => one.text === '' && one.whole !== ''),
    emptyFields: codesWhere(({ whole }) => whole === ''),
    hasRemovedCharacters: parts.some((one) => one.hasRemovedCharacters),
  };
}

export function lengthOf(text: string): number {
  return [...text].length;
}

function encodable(text: string): { readonly hasRemovedCharacters: boolean; text: string } {
  const written = text.replaceAll(/[",\p{Cc}]/gu, '');
  const foreign = charactersOutsideShiftJis(written);
  return {
    hasRemovedCharacters: foreign.length > 0,
    text: [...written].filter((character) => !foreign.includes(character)).join(''),
  };
}
