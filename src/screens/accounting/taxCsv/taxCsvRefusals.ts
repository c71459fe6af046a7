import { choosableNameKindsOf } from '#screens/catalogue/accounting/registeredNames.ts';
import type {
  TaxCsvDraft,
  TaxCsvFieldRefusal,
  TaxCsvRefusalDetail,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  descriptionWordOf,
  JournalLineRole,
  nameBeforeParticleOf,
  nameKindNameOf,
  TaxCsvNameKind,
  TaxCsvSettingField,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { isErrorNumberAppended } from '#screens/catalogue/notices/noticeTextPolicy.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { AccountingScreenErrorNumber } from '../accountingScreenErrorNumber.ts';
import { NO_OUTPUT_LINE_REASON } from './taxCsvSaveBlock.ts';
import { draftLinesOf } from './taxCsvSettingDraftPolicy.ts';

/** For a port that threw although it promises an answer. */
export const SERVER_PORT_THREW_NOTICE: CustomerNotice = {
  text: AccountingScreenErrorNumber.TAX_CSV_SETTING_SERVER_PORT_THREW.customerGuide,
  errorNumber: AccountingScreenErrorNumber.TAX_CSV_SETTING_SERVER_PORT_THREW.number,
};

/** Reads the answer to a save or to the registration of a name. */
export function refusalNoticeOfSettingAnswer(
  answer: FailedServerAnswer<TaxCsvRefusalDetail>,
  taxSoftware: TaxSoftware,
): TaxCsvFieldRefusal {
  const unplaced = { journalLineRole: null, settingField: null, nameKind: null };
  if (answer.kind !== ServerAnswerKind.REFUSED) {
    return { ...unplaced, notice: noticeOfFailedAnswer(answer) };
  }
  const place = {
    journalLineRole: answer.refusedJournalLineRole,
    settingField: answer.refusedSettingField,
    nameKind: answer.refusedNameKind,
  };
  if (answer.refusalReason === 'DESCRIPTION_TOO_LONG') {
    const notice = noticeOfFailedAnswer(answer, {
      taxSoftwareName: taxSoftwareNameOf(taxSoftware),
      ...(answer.maxLength !== null && { maxCharacterCount: String(answer.maxLength) }),
    });
    return { ...place, notice };
  }
  const text = refusalTextOf(answer.refusalReason, answer, taxSoftware);
  return text === null
    ? { ...unplaced, notice: noticeOfFailedAnswer(answer) }
    : { ...place, notice: { text, errorNumber: answer.errorNumber } };
}

/** What stands at one field of one line; null where the refusal concerns another one. */
export function fieldRefusalTextOf(
  refusal: TaxCsvFieldRefusal | null,
  role: JournalLineRole,
  settingField: TaxCsvSettingField,
): string | null {
  return refusal?.journalLineRole === role && refusal.settingField === settingField
    ? noticeTextWithNumberOf(refusal.notice)
    : null;
}

export function noticeTextWithNumberOf(notice: CustomerNotice): string {
  return isErrorNumberAppended(notice) ? `${notice.text}（${notice.errorNumber}）` : notice.text;
}

/** A line that is left out hides its fields, and with them a refusal. */
export function isRefusedFieldShown(
  { journalLineRole, settingField }: TaxCsvFieldRefusal,
  { nameKinds }: TaxCsvSettings,
  draft: TaxCsvDraft,
): boolean {
  const isReceivable = journalLineRole === JournalLineRole.RECEIVABLE;
  const line = draftLinesOf(draft).find((one) => one.journalLineRole === journalLineRole);
  if (!isReceivable && !line?.isOutput) return false;
  switch (settingField) {
    case TaxCsvSettingField.LEDGER_ACCOUNT_NAME:
      return true;
    case TaxCsvSettingField.SUB_ACCOUNT_TEMPLATE:
      return isReceivable || nameKinds.includes(TaxCsvNameKind.SUB_ACCOUNT);
    case TaxCsvSettingField.DESCRIPTION_TEMPLATE:
      return !isReceivable;
    case TaxCsvSettingField.NAME_CHOICE:
      return !isReceivable && choosableNameKindsOf(nameKinds).length > 0;
    case TaxCsvSettingField.REGISTERED_NAME:
    case null:
      return false;
  }
}

function refusalTextOf(
  refusalReason: string,
  detail: TaxCsvRefusalDetail,
  taxSoftware: TaxSoftware,
): string | null {
  const what = refusedWordOf(detail, taxSoftware);
  switch (refusalReason) {
    case 'NO_OUTPUT_LINE':
      return NO_OUTPUT_LINE_REASON;
    case 'TEMPLATE_UNREADABLE':
      return `${what}に読み込めない項目があります。${
        detail.refusedSettingField === TaxCsvSettingField.SUB_ACCOUNT_TEMPLATE
          ? '候補から選び直してください。'
          : '下の項目のボタンから入れ直してください。'
      }`;
    case 'NAME_TOO_LONG': {
      const owner = `${nameBeforeParticleOf(taxSoftwareNameOf(taxSoftware))}の${what}`;
      return detail.maxLength === null
        ? `${owner}が長すぎます。`
        : `${owner}は ${detail.maxLength} 字までです。`;
    }
    case 'TEMPLATE_FIELD_REPEATED':
      return `${what}に同じ項目が 2 回以上入っています。同じ項目は 1 回までです。`;
    case 'TEXT_NOT_ENCODABLE':
      return `申告ソフトで読み込めない文字が含まれています: 「${detail.unencodableCharacters.join('」「')}」`;
    default:
      return null;
  }
}

function refusedWordOf(
  { refusedSettingField, refusedNameKind }: TaxCsvRefusalDetail,
  taxSoftware: TaxSoftware,
): string {
  switch (refusedSettingField) {
    case TaxCsvSettingField.LEDGER_ACCOUNT_NAME:
      return '勘定科目';
    case TaxCsvSettingField.SUB_ACCOUNT_TEMPLATE:
      return '補助科目';
    case TaxCsvSettingField.DESCRIPTION_TEMPLATE:
      return `${descriptionWordOf(taxSoftware)}の書式`;
    case TaxCsvSettingField.NAME_CHOICE:
    case TaxCsvSettingField.REGISTERED_NAME:
    case null:
      return refusedNameKind === null ? '名前' : nameKindNameOf(refusedNameKind);
  }
}
