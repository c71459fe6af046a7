import * as z from 'zod/mini';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { OptionFeeHandling, type SettlementDateKind, TaxSoftware } from '../accountingEnums.ts';
import { JournalLineRole, TaxCsvSettingField } from './taxCsvVocabulary.ts';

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
export const taxExportDoneBody = record(
  {
    /** Each one a whole file, whose bytes are saved as they are. */
    csvFilesInBase64: listOf(z.string()),
    includedSettlementCount: z.int(),
    settlementCountWithoutSelectedDateKind: z.int(),
    /** Settlements whose amounts are all 0. */
    settlementIdsWithoutJournal: listOf(z.int()),
    overlappingTaxExports: listOf(record({ periodFrom: z.string(), periodTo: z.string() })),
    /** In characters; null when the software has no limit. */
    descriptionMaxLength: z.nullable(z.int()),
    shortenedDescriptionSettlementCount: z.int(),
    omittedDescriptionFieldSettlementCount: z.int(),
    omittedDescriptionFields: listOf(
      record({
        fieldCode: z.string(),
        settlementCount: z.int(),
        examplePlatformCode: z.nullable(z.string()),
        exampleProductName: z.nullable(z.string()),
      }),
    ),
    removedUnencodableCharacterSettlementCount: z.int(),
    optionFeeSettlementCount: z.int(),
    optionFeeHandling: z.nullable(z.enum(OptionFeeHandling)),
    optionFeeLedgerAccountName: z.nullable(z.string()),
    salesSettlementCountWithoutOrderedDate: z.int(),
  },
  { csvFilesInBase64: 'csv_files' },
);

export const taxExportRefusalDetail = record({
  optionFeeSettlementCount: z.int(),
  /** Perhaps fewer than `optionFeeSettlementCount`. */
  optionFeeSettlements: listOf(
    record({
      platformCode: z.string(),
      /** A date such as 2026-03-07. */
      occurredOn: z.string(),
      productName: z.nullable(z.string()),
      /** In yen. */
      optionFeeAmount: z.int(),
    }),
  ),
  tooLongJournalLineName: z.nullable(
    record({
      journalLineRole: z.enum(JournalLineRole),
      settingField: z.enum({
        LEDGER_ACCOUNT_NAME: TaxCsvSettingField.LEDGER_ACCOUNT_NAME,
        SUB_ACCOUNT_TEMPLATE: TaxCsvSettingField.SUB_ACCOUNT_TEMPLATE,
      }),
      maxLength: z.int(),
    }),
  ),
});

export type TaxExportDoneBody = RecordOf<typeof taxExportDoneBody>;
export type TaxExportRefusalDetail = RecordOf<typeof taxExportRefusalDetail>;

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
