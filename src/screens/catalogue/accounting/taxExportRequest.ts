import {
  type OptionFeeHandling,
  type SettlementDateKind,
  TaxSoftware,
} from '../accountingEnums.ts';
import type { JournalLineRole, TaxCsvSettingField } from './taxCsvVocabulary.ts';

export type TaxExportRequest = {
  readonly taxSoftware: TaxSoftware;
  readonly dateKind: SettlementDateKind;
  /** Dates in Japan such as 2026-03-07, both included. */
  readonly periodFrom: string;
  readonly periodTo: string;
  /** Null while the seller hasn't chosen. */
  readonly optionFeeHandling: OptionFeeHandling | null;
  readonly optionFeeLedgerAccountName: string | null;
};

/** Counts are of settlements. */
export type TaxExportDoneBody = {
  readonly taxExportId: number;
  /** Each one a whole file, whose bytes are saved as they are. */
  readonly csvFilesInBase64: readonly string[];
  readonly includedSettlementCount: number;
  readonly settlementCountWithoutSelectedDateKind: number;
  /** All of their amounts are 0. */
  readonly settlementIdsWithoutJournal: readonly number[];
  readonly overlappingTaxExports: readonly {
    readonly taxExportId: number;
    readonly periodFrom: string;
    readonly periodTo: string;
  }[];
  /** In characters; null when the software has no limit. */
  readonly descriptionMaxLength: number | null;
  readonly shortenedDescriptionSettlementCount: number;
  readonly omittedDescriptionFieldSettlementCount: number;
  readonly omittedDescriptionFields: readonly {
    readonly fieldCode: string;
    readonly settlementCount: number;
    readonly examplePlatformCode: string | null;
    readonly exampleProductName: string | null;
  }[];
  readonly removedUnencodableCharacterSettlementCount: number;
  readonly optionFeeSettlementCount: number;
  readonly optionFeeHandling: OptionFeeHandling | null;
  readonly optionFeeLedgerAccountName: string | null;
  readonly salesSettlementCountWithoutOrderedDate: number;
};

export type TaxExportRefusalDetail = {
  readonly optionFeeSettlementCount: number;
  /** Perhaps not all of them. */
  readonly optionFeeSettlements: readonly {
    readonly platformCode: string;
    /** A date such as 2026-03-07. */
    readonly occurredOn: string;
    readonly productName: string | null;
    /** In yen. */
    readonly optionFeeAmount: number;
  }[];
  readonly tooLongJournalLineName: {
    readonly journalLineRole: JournalLineRole;
    readonly settingField:
      | TaxCsvSettingField.LEDGER_ACCOUNT_NAME
      | TaxCsvSettingField.SUB_ACCOUNT_TEMPLATE;
    readonly maxLength: number;
    readonly excessCharacterCount: number;
  } | null;
};

export type TaxExportFile = { readonly fileName: string; readonly fileInBase64: string };

/** Named such as selvio_freee_2024-04-01_2024-04-30.csv; several files are numbered from 1. */
export function taxExportFilesOf(
  { taxSoftware, periodFrom, periodTo }: TaxExportRequest,
  csvFilesInBase64: TaxExportDoneBody['csvFilesInBase64'],
): readonly TaxExportFile[] {
  const stem = `selvio_${WORD_BY_TAX_SOFTWARE[taxSoftware]}_${periodFrom}_${periodTo}`;
  return csvFilesInBase64.map((fileInBase64, index) => ({
    fileName: csvFilesInBase64.length === 1 ? `${stem}.csv` : `${stem}_${index + 1}.csv`,
    fileInBase64,
  }));
}

const WORD_BY_TAX_SOFTWARE: Readonly<Record<TaxSoftware, string>> = {
  [TaxSoftware.YAYOI]: 'yayoi',
  [TaxSoftware.FREEE]: 'freee',
  [TaxSoftware.MONEY_FORWARD]: 'moneyforward',
};
