import {
  type JournalLineRole,
  journalLineRoleNameOf,
  LEDGER_ACCOUNT_NAME_TARGET,
  nameTargetNameOf,
  TaxCsvNameKind,
  TaxCsvSettingField,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TaxExportRefusalDetail } from '#screens/catalogue/accounting/taxExportRequest.ts';
import type { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { RefusedServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

export type RefusedJournalLine = {
  readonly journalLineRole: JournalLineRole;
  readonly settingField: TaxCsvSettingField;
};

export type TaxExportRefusalView = {
  readonly notice: CustomerNotice;
  /** The setting that the seller has to change first. */
  readonly lineToFix: RefusedJournalLine | null;
};

export function describeTaxExportRefusal(
  refusal: RefusedServerAnswer<TaxExportRefusalDetail>,
  taxSoftware: TaxSoftware,
): TaxExportRefusalView {
  const { tooLongJournalLineName } = refusal;
  if (!tooLongJournalLineName) return { notice: noticeOfFailedAnswer(refusal), lineToFix: null };
  const { journalLineRole, maxLength, settingField } = tooLongJournalLineName;
  const notice = noticeOfFailedAnswer(refusal, {
    journalLineRoleName: journalLineRoleNameOf(journalLineRole),
    settingFieldName: nameTargetNameOf(
      settingField === TaxCsvSettingField.LEDGER_ACCOUNT_NAME
        ? LEDGER_ACCOUNT_NAME_TARGET
        : TaxCsvNameKind.SUB_ACCOUNT,
    ),
    taxSoftwareName: taxSoftwareNameOf(taxSoftware),
    maxCharacterCount: String(maxLength),
  });
  return { notice, lineToFix: { journalLineRole, settingField } };
}
