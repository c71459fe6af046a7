import { z } from 'zod';
import { type PlatformCode, platformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { DESCRIPTION_FIELDS, fillTemplate, lengthOf } from './journalTemplates.ts';
import { requireUsableLines, requireUsableName, taxCsvRefusal } from './taxCsvChecks.ts';
import {
  type JournalLineRole,
  LEDGER_ACCOUNT_CANDIDATES,
  type LineSettings,
  type LineTexts,
  lineSettingsOf,
  nameKind,
  switchedRole,
  switchTaxSoftware,
  TAX_SOFTWARE,
  taxCsvOf,
  taxSoftware,
} from './taxCsvSettings.ts';

const fields = z.array(z.strictObject({ field_code: z.string(), is_sometimes_empty: z.boolean() }));
const nameChoice = z.strictObject({ name_kind: nameKind, name: z.string() });
const registeredName = { software: taxSoftware, name_kind: nameKind, name: z.string().min(1) };

const accountFields = { ledger_account_name: z.string().min(1), sub_account_template: z.string() };
const lineTextFields = {
  ...accountFields,
  description_template: z.string(),
  name_choices: z.array(nameChoice),
};
const lineFields = z.strictObject({
  journal_line_role: switchedRole,
  is_output: z.boolean(),
  ...lineTextFields,
});

const PLATFORM_NAME_FIELDS = DESCRIPTION_FIELDS.filter((one) => one.field_code === 'platform_name');

/** How the journals are written that the seller takes into another program. */
export const taxCsvSettingRoutes: readonly Route[] = [
  route(
    'GET api/tax-csv-settings/',
    {
      answer: {
        software: taxSoftware,
        is_customized: z.boolean(),
        has_receivable_line: z.boolean(),
        lines: z.array(lineFields),
        receivable_line: z.strictObject(accountFields),
        ledger_account_candidates: z.array(
          z.strictObject({
            journal_line_role: z.string(),
            ledger_account_names: z.array(z.string()),
          }),
        ),
        name_kinds: z.array(nameKind),
        registered_names: z.array(
          z.strictObject({
            name_kind: nameKind,
            name: z.string(),
            journal_line_roles_in_use: z.array(z.string()),
          }),
        ),
        name_max_lengths: z.array(
          z.strictObject({ name_target: z.string(), max_length: z.int().nullable() }),
        ),
        description_max_length: z.int().nullable(),
        description_fields: fields,
        sub_account_fields: fields,
        has_payout_fee_line: z.boolean(),
        payout_fee_line: z.strictObject({
          ...lineTextFields,
          description_fields: fields,
          candidate_ledger_account_names: z.array(z.string()),
        }),
      },
    },
    ({ seller }) => {
      const { lineSettings, registeredNames, software } = taxCsvOf(seller);
      const { hasPayoutFeeLine, maxDescriptionLength, maxNameLength, nameKinds } =
        TAX_SOFTWARE[software];
      const settings = lineSettingsOf(seller, software);
      // The payout fee line brings its own candidates, so its role is left out below.
      const roles = Object.keys(LEDGER_ACCOUNT_CANDIDATES) as JournalLineRole[]; // it names each once
      return {
        software,
        is_customized: lineSettings[software] !== undefined,
        has_receivable_line: true,
        lines: settings.lines.map((line) => ({
          journal_line_role: line.role,
          is_output: line.isOutput,
          ...textsViewOf(line),
        })),
        receivable_line: {
          ledger_account_name: settings.receivableLine.ledgerAccountName,
          sub_account_template: settings.receivableLine.subAccountTemplate,
        },
        ledger_account_candidates: roles
          .filter((role) => role !== 'PAYOUT_FEE')
          .map((role) => ({
            journal_line_role: role,
            ledger_account_names: [...LEDGER_ACCOUNT_CANDIDATES[role]],
          })),
        name_kinds: [...nameKinds],
        registered_names: registeredNames
          .filter((one) => one.software === software)
          .map((one) => ({
            name_kind: one.nameKind,
            name: one.name,
            journal_line_roles_in_use: rolesUsing(settings, one),
          })),
        name_max_lengths: ['LEDGER_ACCOUNT', ...nameKinds].map((name_target) => ({
          name_target,
          max_length: maxNameLength,
        })),
        description_max_length: maxDescriptionLength,
        description_fields: [...DESCRIPTION_FIELDS],
        sub_account_fields: PLATFORM_NAME_FIELDS,
        has_payout_fee_line: hasPayoutFeeLine,
        payout_fee_line: {
          ...textsViewOf(settings.payoutFeeLine),
          description_fields: PLATFORM_NAME_FIELDS,
          candidate_ledger_account_names: [...LEDGER_ACCOUNT_CANDIDATES.PAYOUT_FEE],
        },
      };
    },
  ),

  route(
    'POST api/tax-csv-settings/edit-software/',
    { body: { software: taxSoftware } },
    ({ body, seller }) => {
      switchTaxSoftware(seller, body.software);
      return {};
    },
  ),

  route(
    'POST api/tax-csv-line-settings/edit/',
    {
      body: {
        software: taxSoftware,
        lines: z.array(lineFields.extend({ ledger_account_name: z.string() })),
        receivable_line: z.strictObject(accountFields),
        payout_fee_line: z.strictObject(lineTextFields).optional(),
      },
      refusal: taxCsvRefusal,
    },
    ({ body, seller }) => {
      const settings: LineSettings = {
        lines: body.lines.map((line) => ({
          role: line.journal_line_role,
          isOutput: line.is_output,
          ...textsOf(line),
        })),
        receivableLine: {
          ledgerAccountName: body.receivable_line.ledger_account_name,
          subAccountTemplate: body.receivable_line.sub_account_template,
        },
        payoutFeeLine: body.payout_fee_line
          ? textsOf(body.payout_fee_line)
          : { ...lineSettingsOf(seller, body.software).payoutFeeLine },
      };
      requireUsableLines(body.software, settings);
      taxCsvOf(seller).lineSettings[body.software] = settings;
      return {};
    },
  ),

  route('POST api/tax-csv-line-settings/reset/', {}, ({ seller }) => {
    const { lineSettings, software } = taxCsvOf(seller);
    delete lineSettings[software];
    return {};
  }),

  route(
    'POST api/tax-csv-registered-names/register/',
    { body: registeredName, refusal: taxCsvRefusal },
    ({ body, seller }) => {
      const { name, name_kind, software } = body;
      const place = { role: null, field: 'REGISTERED_NAME', kind: name_kind } as const;
      requireUsableName(software, name, place);
      const { registeredNames } = taxCsvOf(seller);
      const isThere = registeredNames.some(
        (one) => one.software === software && one.nameKind === name_kind && one.name === name,
      );
      if (!isThere) registeredNames.push({ software, nameKind: name_kind, name });
      return {};
    },
  ),

  route(
    'POST api/tax-csv-registered-names/delete/',
    { body: registeredName },
    ({ body, seller }) => {
      const { name, name_kind, software } = body;
      const kept = taxCsvOf(seller);
      kept.registeredNames = kept.registeredNames.filter(
        (one) => one.software !== software || one.nameKind !== name_kind || one.name !== name,
      );
      const settings = kept.lineSettings[software];
      if (!settings) return {};
      // No line goes on with a name that is gone.
      const lines = [...settings.lines, settings.payoutFeeLine];
      for (const line of lines) {
        line.nameChoices = line.nameChoices.filter(
          (one) => one.nameKind !== name_kind || one.name !== name,
        );
      }
      for (const line of [...lines, settings.receivableLine]) {
        if (name_kind === 'SUB_ACCOUNT' && line.subAccountTemplate === name) {
          line.subAccountTemplate = '';
        }
      }
      return {};
    },
  ),

  route(
    'POST api/tax-csv-descriptions/preview/',
    {
      body: { software: taxSoftware, description_templates: z.array(z.string()) },
      answer: {
        description_max_length: z.int().nullable(),
        previews: z.array(
          z.strictObject({
            platform_samples: z.array(
              z.strictObject({
                platform_code: platformCode,
                sale_reference_name: z.string(),
                description: z.string(),
                description_length: z.int(),
                shortened_fields: z.array(z.string()),
                omitted_fields: z.array(z.string()),
                empty_fields: z.array(z.string()),
              }),
            ),
          }),
        ),
      },
    },
    ({ body, seller }) => {
      const { maxDescriptionLength } = TAX_SOFTWARE[body.software];
      return {
        description_max_length: maxDescriptionLength,
        previews: body.description_templates.map((template) => ({
          platform_samples: samplePlatformsOf(seller).map((code) => {
            const values = { ...SAMPLE_VALUES, platform_name: PLATFORMS[code].name };
            const filled = fillTemplate(template, values, maxDescriptionLength);
            return {
              platform_code: code,
              sale_reference_name: SALE_REFERENCE_NAMES[code],
              description: filled.text,
              description_length: lengthOf(filled.text),
              shortened_fields: [...filled.shortenedFields],
              omitted_fields: [...filled.omittedFields],
              empty_fields: [...filled.emptyFields],
            };
          }),
        })),
      };
    },
  ),
];

const SAMPLE_VALUES = {
  ordered_date: '2026/11/12',
  sale_reference_id: 'm12345678901',
  product_name: 'ウールのピーコート 紺 M',
  settlement_kind: '売上',
  sku_code: 'COAT-01',
  product_tags: '冬物',
  product_memo: '棚 3',
};

const SALE_REFERENCE_NAMES: Readonly<Record<PlatformCode, string>> = {
  MERCARI: '商品ID',
  MERCARI_SHOPS: '注文番号',
  RAKUMA: 'オーダーID',
  YAHOO_AUCTION: '商品ID',
  YAHOO_FURIMA: '商品ID',
};

/** A seller who has chosen no marketplaces yet sees samples for all of them. */
function samplePlatformsOf(seller: SellerState): readonly PlatformCode[] {
  const { selectedPlatforms } = sellerSettingsOf(seller);
  return selectedPlatforms.length > 0 ? selectedPlatforms : platformCode.options;
}

function textsViewOf(texts: LineTexts): z.infer<z.ZodObject<typeof lineTextFields>> {
  return {
    ledger_account_name: texts.ledgerAccountName,
    sub_account_template: texts.subAccountTemplate,
    description_template: texts.descriptionTemplate,
    name_choices: texts.nameChoices.map((one) => ({ name_kind: one.nameKind, name: one.name })),
  };
}

function textsOf(texts: z.infer<z.ZodObject<typeof lineTextFields>>): LineTexts {
  return {
    ledgerAccountName: texts.ledger_account_name,
    subAccountTemplate: texts.sub_account_template,
    descriptionTemplate: texts.description_template,
    nameChoices: texts.name_choices.map((one) => ({ nameKind: one.name_kind, name: one.name })),
  };
}

/** The client adds the payout fee line by itself. */
function rolesUsing(
  { lines, receivableLine }: LineSettings,
  registered: { readonly nameKind: string; readonly name: string },
): string[] {
  const isSubAccount = registered.nameKind === 'SUB_ACCOUNT';
  const roles: string[] = lines
    .filter((line) =>
      isSubAccount
        ? line.subAccountTemplate === registered.name
        : line.nameChoices.some(
            (one) => one.nameKind === registered.nameKind && one.name === registered.name,
          ),
    )
    .map(({ role }) => role);
  const isReceivable = isSubAccount && receivableLine.subAccountTemplate === registered.name;
  return isReceivable ? [...roles, 'RECEIVABLE'] : roles;
}
