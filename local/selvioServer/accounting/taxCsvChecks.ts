import { z } from 'zod';
import { charactersOutsideShiftJis } from '#local/shiftJis.ts';
import { refused } from '../routeAnswer.ts';
import { DESCRIPTION_FIELDS, lengthOf, templatePartsOf } from './journalTemplates.ts';
import {
  type JournalLineRole,
  type LineSettings,
  type LineTexts,
  type NameKind,
  nameKind,
  TAX_SOFTWARE,
  type TaxSoftware,
} from './taxCsvSettings.ts';

type SettingField =
  | 'LEDGER_ACCOUNT_NAME'
  | 'DESCRIPTION_TEMPLATE'
  | 'SUB_ACCOUNT_TEMPLATE'
  | 'NAME_CHOICE'
  | 'REGISTERED_NAME';

export const taxCsvRefusal = {
  refused_journal_line_role: z.string().nullable(),
  refused_setting_field: z.string().nullable(),
  refused_name_kind: nameKind.nullable(),
  max_length: z.int().nullable(),
  unencodable_characters: z.array(z.string()),
};

type Place = {
  readonly role: JournalLineRole | null;
  readonly field: SettingField | null;
  readonly kind?: NameKind;
};

const ERROR_NUMBERS = {
  NO_OUTPUT_LINE: 'E-ACCOUNTING-206',
  TEMPLATE_UNREADABLE: 'E-ACCOUNTING-207',
  NAME_TOO_LONG: 'E-ACCOUNTING-209',
  TEMPLATE_FIELD_REPEATED: 'E-ACCOUNTING-210',
  TEXT_NOT_ENCODABLE: 'E-ACCOUNTING-231',
  DESCRIPTION_TOO_LONG: 'E-ACCOUNTING-232',
} as const;

function refusedAt(
  reason: keyof typeof ERROR_NUMBERS,
  { field, kind = undefined, role }: Place,
  more: { readonly max_length?: number; readonly unencodable_characters?: readonly string[] } = {},
) {
  return refused(reason, ERROR_NUMBERS[reason], {
    refused_journal_line_role: role,
    refused_setting_field: field,
    refused_name_kind: kind ?? null,
    max_length: more.max_length ?? null,
    unencodable_characters: [...(more.unencodable_characters ?? [])],
  });
}

/** Throws at the first thing that the software could not read. */
export function requireUsableLines(
  software: TaxSoftware,
  { lines, payoutFeeLine, receivableLine }: LineSettings,
): void {
  if (!lines.some(({ isOutput }) => isOutput)) {
    throw refusedAt('NO_OUTPUT_LINE', { role: null, field: null });
  }
  for (const line of lines) requireUsableTexts(software, line.role, line);
  requireUsableTexts(software, 'RECEIVABLE', {
    ...receivableLine,
    descriptionTemplate: '',
    nameChoices: [],
  });
  requireUsableTexts(software, 'PAYOUT_FEE', payoutFeeLine);
}

export function requireUsableName(software: TaxSoftware, name: string, place: Place): void {
  requireEncodable(name, place);
  const { maxNameLength } = TAX_SOFTWARE[software];
  if (lengthOf(name) > maxNameLength) {
    throw refusedAt('NAME_TOO_LONG', place, { max_length: maxNameLength });
  }
}

function requireUsableTexts(software: TaxSoftware, role: JournalLineRole, texts: LineTexts): void {
  requireUsableName(software, texts.ledgerAccountName, { role, field: 'LEDGER_ACCOUNT_NAME' });
  for (const choice of texts.nameChoices) {
    const place = { role, field: 'NAME_CHOICE', kind: choice.nameKind } as const;
    requireUsableName(software, choice.name, place);
  }
  const ofSubAccount = { role, field: 'SUB_ACCOUNT_TEMPLATE' } as const;
  requireUsableName(software, textIn(texts.subAccountTemplate, ofSubAccount), ofSubAccount);
  const ofDescription = { role, field: 'DESCRIPTION_TEMPLATE' } as const;
  const description = textIn(texts.descriptionTemplate, ofDescription);
  requireEncodable(description, ofDescription);
  const { maxDescriptionLength } = TAX_SOFTWARE[software];
  if (maxDescriptionLength !== null && lengthOf(description) > maxDescriptionLength) {
    throw refusedAt('DESCRIPTION_TOO_LONG', ofDescription, { max_length: maxDescriptionLength });
  }
}

/** What stands between the fields of a template. */
function textIn(template: string, place: Place): string {
  const parts = templatePartsOf(template);
  const fields = parts.flatMap(({ field }) => field ?? []);
  const text = parts
    .filter(({ field }) => field === null)
    .map((part) => part.text)
    .join('');
  const isKnown = (code: string) => DESCRIPTION_FIELDS.some((one) => one.field_code === code);
  if (!fields.every(isKnown) || /\{\{|\}\}/.test(text)) {
    throw refusedAt('TEMPLATE_UNREADABLE', place);
  }
  if (new Set(fields).size < fields.length) throw refusedAt('TEMPLATE_FIELD_REPEATED', place);
  return text;
}

function requireEncodable(text: string, place: Place): void {
  const unencodable_characters = charactersOutsideShiftJis(text);
  if (unencodable_characters.length > 0) {
    throw refusedAt('TEXT_NOT_ENCODABLE', place, { unencodable_characters });
  }
}
