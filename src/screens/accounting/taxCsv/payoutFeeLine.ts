import type {
  JournalLineSetting,
  PlatformDescriptionSample,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  nameBeforeParticleOf,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import {
  type PayoutPlatform,
  payoutFeeDescriptionOf,
  payoutPlatformsOf,
} from './payoutFeeDescription.ts';
import {
  type JournalLineSummary,
  journalLineSummaryOf,
  SETTING_LINE_READING_SUMMARY,
  SETTING_LINE_UNREAD_SUMMARY,
} from './taxCsvSettingTexts.ts';

export type PayoutFeeWindowView = {
  readonly leadText: string;
  readonly toggleLabel: string;
  readonly toggleDescription: string;
  readonly freeeNoteText: string;
  readonly doubleCountingCautionText: string;
};

export const PAYOUT_FEE_SETTING_NAME = '振込手数料';
export const PAYOUT_FEE_COUNTERPART_NOTE = '相手の科目と補助科目は、売掛金の行の設定で出力します。';
export const PAYOUT_FEE_SAMPLE_SUBTITLE = '例の振込';

/** Null where the server doesn't offer the setting. */
export function payoutFeeSettingSummaryOf(
  sellerSettings: { readonly includesPayoutFeesInAccounting?: boolean } | null,
  isUnread: boolean,
): string | null {
  if (!sellerSettings) return isUnread ? SETTING_LINE_UNREAD_SUMMARY : SETTING_LINE_READING_SUMMARY;
  const { includesPayoutFeesInAccounting } = sellerSettings;
  if (includesPayoutFeesInAccounting === undefined) return null;
  return includesPayoutFeesInAccounting ? '含める' : '含めない';
}

/** `ledgerAccountName` is that of the payout fee line, if the settings are read and have one. */
export function describePayoutFeeWindow(
  selectedPlatforms: readonly NamedPlatform[],
  ledgerAccountName: string | null,
): PayoutFeeWindowView {
  const platformNames = payoutPlatformNamesTextOf(payoutPlatformsOf(selectedPlatforms));
  const software = [TaxSoftware.YAYOI, TaxSoftware.MONEY_FORWARD].map(taxSoftwareNameOf).join('・');
  const entry = ledgerAccountName === null ? '仕訳' : `「${ledgerAccountName}」の仕訳`;
  return {
    leadText: `${platformNames}の振込手数料が対象です。ほかのフリマの振込手数料は含まれません。`,
    toggleLabel: '振込手数料を会計に含める',
    toggleDescription: `${software}の CSV に${entry}を出力します。勘定科目などは「科目と摘要」で変更できます。`,
    freeeNoteText: `${taxSoftwareNameOf(TaxSoftware.FREEE)} の CSV には出力しません。`,
    doubleCountingCautionText:
      '申告ソフトで振込手数料を入力されている場合はオフのままにしてください。',
  };
}

export function payoutPlatformNamesTextOf(payoutPlatforms: readonly PayoutPlatform[]): string {
  return payoutPlatforms.map((platform) => platform.platformName).join('・');
}

export function payoutFeeLinePageLeadOf(includesPayoutFees: boolean | null): string | null {
  if (includesPayoutFees === null) return null;
  return includesPayoutFees
    ? '会計の画面の「振込手数料」が「含める」のため、CSV に出力します。'
    : '会計の画面の「振込手数料」が「含めない」のため、CSV に出力しません。「含める」にすると、下の設定で出力します。';
}

export function payoutFeeSubAccountNoteOf(
  payoutPlatforms: readonly PayoutPlatform[],
  taxSoftware: TaxSoftware,
): string {
  const software = nameBeforeParticleOf(taxSoftwareNameOf(taxSoftware));
  return `「フリマ名」を入れると、振込手数料が引かれたフリマの名前（${payoutPlatformNamesTextOf(payoutPlatforms)}）が補助科目に入ります。${software}の補助科目と同じ名前かをご確認ください。`;
}

export function payoutFeeDescriptionSamplesOf(
  descriptionTemplate: string,
  payoutPlatforms: readonly PayoutPlatform[],
): readonly PlatformDescriptionSample[] {
  return payoutPlatforms.map(({ platformCode, platformName }) => {
    const description = payoutFeeDescriptionOf(descriptionTemplate, platformName);
    return {
      platformCode,
      saleReferenceName: '',
      description,
      descriptionLength: textLengthOf(description),
      shortenedFields: [],
      omittedFields: [],
      emptyFields: [],
    };
  });
}

export function payoutFeeDescriptionLengthRuleOf(
  maxLength: number | null,
  taxSoftware: TaxSoftware,
): string | null {
  if (maxLength === null) return null;
  return `${nameBeforeParticleOf(taxSoftwareNameOf(taxSoftware))}の摘要は ${maxLength} 字までです。`;
}

/** The line has no switch of its own. While nobody knows whether it is output, it counts as output. */
export function payoutFeeLineSummaryOf(
  line: JournalLineSetting,
  {
    includesPayoutFees,
    payoutPlatforms,
    taxSoftware,
  }: {
    readonly includesPayoutFees: boolean | null;
    readonly payoutPlatforms: readonly PayoutPlatform[];
    readonly taxSoftware: TaxSoftware;
  },
): JournalLineSummary {
  const [sample = null] = payoutFeeDescriptionSamplesOf(line.descriptionTemplate, payoutPlatforms);
  return journalLineSummaryOf(
    { ...line, isOutput: includesPayoutFees !== false },
    sample,
    taxSoftware,
  );
}
