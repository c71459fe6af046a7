import type {
  ReceivableLineSetting,
  TaxCsvDraft,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  LEDGER_ACCOUNT_NAME_TARGET,
  type NameTarget,
  nameBeforeParticleOf,
  nameTargetNameOf,
  TaxCsvNameKind,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { templatePartsOf } from '#screens/catalogue/fields/templateFieldPolicy.ts';
import { isOverMaxLength, textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import {
  longestPayoutFeeDescriptionLengthOf,
  type PayoutPlatform,
} from './payoutFeeDescription.ts';
import { isBlank } from './taxCsvSettingDraftPolicy.ts';

export const NO_OUTPUT_LINE_REASON = '出力する行を 1 つ以上選んでください。';
export const EMPTY_LEDGER_ACCOUNT_REASON = '出力する行の勘定科目を入力してください。';

/** Counts the text alone: the length of the fields depends on each sale. */
export function templateTextLengthOf(template: string): number {
  return templatePartsOf(template).reduce(
    (length, part) => length + (part.kind === 'TEXT' ? textLengthOf(part.text) : 0),
    0,
  );
}

/** Why the tax software could not read what would be written; null where it can be saved. */
export function saveBlockReasonOf(
  settings: TaxCsvSettings,
  draft: TaxCsvDraft,
  payoutPlatforms: readonly PayoutPlatform[],
): string | null {
  const outputLines = draft.lines.filter((line) => line.isOutput);
  if (outputLines.length === 0) return NO_OUTPUT_LINE_REASON;

  const payoutFeeLine = settings.hasPayoutFeeLine ? draft.payoutFeeLine : null;
  const lines: readonly ReceivableLineSetting[] = [
    ...outputLines,
    ...(settings.hasReceivableLine ? [draft.receivableLine] : []),
    ...(payoutFeeLine ? [payoutFeeLine] : []),
  ];
  if (lines.some((line) => isBlank(line.ledgerAccountName))) return EMPTY_LEDGER_ACCOUNT_REASON;

  const maxAccountLength = settings.nameMaxLengths.get(LEDGER_ACCOUNT_NAME_TARGET) ?? null;
  if (lines.some((line) => isOverMaxLength(line.ledgerAccountName, maxAccountLength))) {
    return tooLongReasonOf('勘定科目', maxAccountLength);
  }
  const maxSubAccountLength = settings.nameMaxLengths.get(TaxCsvNameKind.SUB_ACCOUNT) ?? Infinity;
  if (lines.some((line) => templateTextLengthOf(line.subAccountTemplate) > maxSubAccountLength)) {
    return tooLongReasonOf('補助科目', maxSubAccountLength);
  }

  const maxDescriptionLength = settings.descriptionMaxLength ?? Infinity;
  const descriptionLength = payoutFeeLine
    ? longestPayoutFeeDescriptionLengthOf(payoutFeeLine.descriptionTemplate, payoutPlatforms)
    : 0;
  return descriptionLength > maxDescriptionLength
    ? tooLongReasonOf('振込手数料の行の摘要', maxDescriptionLength)
    : null;
}

export function overLengthTextOf(
  taxSoftware: TaxSoftware,
  nameTarget: NameTarget,
  maxLength: number,
  textLength: number,
): string {
  const software = nameBeforeParticleOf(taxSoftwareNameOf(taxSoftware));
  return `${software}の${nameTargetNameOf(nameTarget)}は ${maxLength} 字までです（現在 ${textLength} 字）。`;
}

function tooLongReasonOf(what: string, maxLength: number | null): string {
  return `${what}が ${maxLength} 字を超えているため、保存できません。`;
}
