import type {
  JournalLineSetting,
  PlatformDescriptionSample,
  TaxCsvName,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  JournalLineRole,
  LEDGER_ACCOUNT_NAME_TARGET,
  type NameTarget,
  TaxCsvNameKind,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { TaxCsvSettingPort } from '#screens/server/accounting/taxCsvSettingServer.ts';

const { SALES, FEE, SHIPPING, DONATION, RECEIVABLE, PAYOUT_FEE } = JournalLineRole;

export const SAMPLE_PLATFORMS: readonly NamedPlatform[] = [
  { platformCode: 'MERCARI', platformName: 'メルカリ', displayOrder: 1 },
  { platformCode: 'RAKUMA', platformName: 'ラクマ', displayOrder: 2 },
  { platformCode: 'YAHOO_AUCTION', platformName: 'Yahoo!オークション', displayOrder: 3 },
];

/** The settings of a seller who has changed nothing yet, for samples and tests. */
export function sampleTaxCsvSettings(different: Partial<TaxCsvSettings> = {}): TaxCsvSettings {
  return {
    taxSoftware: TaxSoftware.YAYOI,
    isCustomized: false,
    hasReceivableLine: true,
    lines: [
      sampleLine(SALES, '売上高'),
      sampleLine(FEE, '支払手数料'),
      sampleLine(SHIPPING, '荷造運賃'),
      sampleLine(DONATION, '事業主貸', { isOutput: false }),
    ],
    receivableLine: { ledgerAccountName: '売掛金', subAccountTemplate: '{{platform_name}}' },
    ledgerAccountCandidates: new Map([
      [SALES, ['売上高', '雑収入']],
      [FEE, ['支払手数料', '販売手数料']],
      [SHIPPING, ['荷造運賃', '発送費']],
      [DONATION, ['事業主貸', '寄附金']],
      [RECEIVABLE, ['売掛金', '未収入金']],
      [PAYOUT_FEE, ['支払手数料', '雑費']],
    ]),
    nameKinds: [TaxCsvNameKind.SUB_ACCOUNT],
    registeredNames: [],
    nameMaxLengths: new Map<NameTarget, number>([
      [LEDGER_ACCOUNT_NAME_TARGET, 24],
      [TaxCsvNameKind.SUB_ACCOUNT, 24],
    ]),
    descriptionMaxLength: 64,
    descriptionFields: [
      { fieldCode: 'ordered_date', isSometimesEmpty: false },
      { fieldCode: 'platform_name', isSometimesEmpty: false },
      { fieldCode: 'sale_reference_id', isSometimesEmpty: false },
      { fieldCode: 'product_name', isSometimesEmpty: false },
      { fieldCode: 'sku_code', isSometimesEmpty: true },
      { fieldCode: 'product_memo', isSometimesEmpty: true },
    ],
    subAccountFields: [{ fieldCode: 'platform_name', isSometimesEmpty: false }],
    hasPayoutFeeLine: true,
    payoutFeeLine: {
      line: sampleLine(PAYOUT_FEE, '支払手数料', {
        descriptionTemplate: '{{platform_name}} 振込手数料',
      }),
      descriptionFields: [{ fieldCode: 'platform_name', isSometimesEmpty: false }],
    },
    ...different,
  };
}

export function sampleLine(
  journalLineRole: JournalLineRole,
  ledgerAccountName: string,
  different: Partial<JournalLineSetting> = {},
): JournalLineSetting {
  return {
    journalLineRole,
    isOutput: true,
    ledgerAccountName,
    descriptionTemplate: '{{platform_name}} {{product_name}}',
    subAccountTemplate: '',
    nameChoices: [],
    ...different,
  };
}

/** A server that keeps one software's settings. */
export function createSampleTaxCsvPort(first: TaxCsvSettings): TaxCsvSettingPort {
  let settings = first;
  const namesWithout = ({ nameKind, name }: TaxCsvName) =>
    settings.registeredNames.filter((one) => one.nameKind !== nameKind || one.name !== name);
  const done = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
  return {
    readTaxCsvSettings: async () => ({ kind: ServerAnswerKind.DONE, doneBody: settings }),
    editTaxCsvSoftware: async (taxSoftware) => {
      settings = { ...settings, taxSoftware };
      return done;
    },
    editTaxCsvLineSettings: async ({ lines, receivableLine, payoutFeeLine }) => {
      settings = {
        ...settings,
        isCustomized: true,
        lines,
        receivableLine,
        payoutFeeLine:
          settings.payoutFeeLine && payoutFeeLine
            ? { ...settings.payoutFeeLine, line: payoutFeeLine }
            : settings.payoutFeeLine,
      };
      return done;
    },
    resetTaxCsvLineSettings: async () => {
      settings = { ...sampleTaxCsvSettings(), registeredNames: settings.registeredNames };
      return done;
    },
    registerTaxCsvName: async (_taxSoftware, name) => {
      settings = {
        ...settings,
        registeredNames: [...namesWithout(name), { ...name, journalLineRolesInUse: [] }],
      };
      return done;
    },
    deleteTaxCsvRegisteredName: async (_taxSoftware, name) => {
      settings = { ...settings, registeredNames: namesWithout(name) };
      return done;
    },
    previewTaxCsvDescriptions: async (_taxSoftware, templates) => ({
      kind: ServerAnswerKind.DONE,
      doneBody: {
        descriptionMaxLength: settings.descriptionMaxLength,
        samplesByTemplate: templates.map((template) =>
          SAMPLE_PLATFORMS.map((platform) => sampleDescriptionOf(template, platform)),
        ),
      },
    }),
  };
}

function sampleDescriptionOf(
  template: string,
  { platformCode, platformName }: NamedPlatform,
): PlatformDescriptionSample {
  const description = template
    .replace('{{platform_name}}', platformName)
    .replace('{{product_name}}', 'ウールのピーコート 紺 M')
    .replace('{{sale_reference_id}}', 'm12345678901')
    .replace(/\{\{[a-z_]+\}\}/g, '')
    .trim();
  const isLong = description.length > 64;
  return {
    platformCode,
    saleReferenceName: platformCode === 'RAKUMA' ? 'オーダーID' : '商品ID',
    description: description.slice(0, 64),
    descriptionLength: Math.min(description.length, 64),
    shortenedFields: isLong ? ['product_name'] : [],
    omittedFields: isLong ? ['sale_reference_id'] : [],
    emptyFields: template.includes('{{sku_code}}') ? ['sku_code'] : [],
  };
}
