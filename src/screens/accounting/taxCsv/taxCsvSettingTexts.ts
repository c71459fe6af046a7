import type {
  JournalLineSetting,
  PlatformDescriptionSample,
  RegisteredTaxCsvName,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  descriptionWordOf,
  type JournalLineRole,
  journalLineRoleNameOf,
  nameKindNameOf,
  type TaxCsvNameKind,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import {
  type TemplatePart,
  templatePartsOf,
} from '#screens/catalogue/fields/templateFieldPolicy.ts';

/** A line of the window's list. */
export type JournalLineSummary = {
  readonly journalLineRole: JournalLineRole;
  readonly lineName: string;
  /** Null for a line that is output. */
  readonly statusText: string | null;
  readonly ledgerAccountName: string | null;
  readonly subAccountParts: readonly TemplatePart[];
  readonly descriptionText: string | null;
};

export const NOT_OUTPUT_TEXT = '出力しない';
export const DEFAULT_FORM_NOTICE =
  '現在は既定の形式で出力しています。保存すると、次回の出力からこの設定が反映されます。';
export const DEFAULT_FORMAT_SUMMARY = '既定の形式';
/** Stands for a description without a character. */
export const EMPTY_DESCRIPTION_TEXT = '（空）';
export const SETTING_LINE_READING_SUMMARY = '読み込み中…';
export const SETTING_LINE_UNREAD_SUMMARY = '—';

export function taxCsvSettingWindowTitleOf(taxSoftware: TaxSoftware): string {
  return `CSV の科目と摘要（${taxSoftwareNameOf(taxSoftware)}）`;
}

export function journalLinePageTitleOf(role: JournalLineRole): string {
  return `${journalLineRoleNameOf(role)}の行`;
}

export function outputLinesSummaryOf({ isCustomized, lines }: TaxCsvSettings): string {
  if (!isCustomized) return DEFAULT_FORMAT_SUMMARY;
  return lines
    .filter((line) => line.isOutput)
    .map((line) => journalLineRoleNameOf(line.journalLineRole))
    .join('・');
}

/** The only line that writes a description; null when there is another one, or none. */
export function descriptionLineToChangeOf({ lines }: TaxCsvSettings): JournalLineRole | null {
  const [line, ...others] = lines.filter(
    ({ isOutput, descriptionTemplate }) => isOutput && descriptionTemplate !== '',
  );
  return line && others.length === 0 ? line.journalLineRole : null;
}

export function journalLineSummaryOf(
  line: JournalLineSetting,
  sample: PlatformDescriptionSample | null,
  taxSoftware: TaxSoftware,
): JournalLineSummary {
  const { journalLineRole, isOutput, ledgerAccountName, subAccountTemplate } = line;
  const lineName = journalLineRoleNameOf(journalLineRole);
  if (!isOutput) {
    return {
      journalLineRole,
      lineName,
      statusText: NOT_OUTPUT_TEXT,
      ledgerAccountName: null,
      subAccountParts: [],
      descriptionText: null,
    };
  }
  return {
    journalLineRole,
    lineName,
    statusText: null,
    ledgerAccountName,
    subAccountParts: templatePartsOf(subAccountTemplate),
    descriptionText:
      sample &&
      `${descriptionWordOf(taxSoftware)}: ${sample.description || EMPTY_DESCRIPTION_TEXT}`,
  };
}

export function registeredNamesSummaryOf(
  registeredNames: readonly RegisteredTaxCsvName[],
  nameKinds: readonly TaxCsvNameKind[],
): string {
  const counts = nameKinds.flatMap((kind) => {
    const count = registeredNames.filter((registered) => registered.nameKind === kind).length;
    return count === 0 ? [] : `${nameKindNameOf(kind)} ${count}`;
  });
  return counts.join('・') || 'なし';
}

export function defaultFormNoticeOf({ isCustomized }: TaxCsvSettings): string | null {
  return isCustomized ? null : DEFAULT_FORM_NOTICE;
}
