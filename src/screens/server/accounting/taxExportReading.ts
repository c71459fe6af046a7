import {
  JournalLineRole,
  TaxCsvSettingField,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type {
  TaxExportDoneBody,
  TaxExportRefusalDetail,
} from '#screens/catalogue/accounting/taxExportRequest.ts';
import { OptionFeeHandling } from '#screens/catalogue/accountingEnums.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

export const taxExportDoneBodyOf: BodyReader<TaxExportDoneBody> = (body, reading) => ({
  taxExportId: reading.integerOf(body, 'tax_export_id'),
  csvFilesInBase64: reading.textListOf(body, 'csv_files'),
  includedSettlementCount: reading.integerOf(body, 'included_settlement_count'),
  settlementCountWithoutSelectedDateKind: reading.integerOf(
    body,
    'settlement_count_without_selected_date_kind',
  ),
  settlementIdsWithoutJournal: reading.integerListOf(body, 'settlement_ids_without_journal'),
  overlappingTaxExports: objectsOf(reading, body, 'overlapping_tax_exports').map((earlier) => ({
    taxExportId: reading.integerOf(earlier, 'tax_export_id'),
    periodFrom: reading.textOf(earlier, 'period_from'),
    periodTo: reading.textOf(earlier, 'period_to'),
  })),
  descriptionMaxLength: reading.nullableIntegerOf(body, 'description_max_length'),
  shortenedDescriptionSettlementCount: reading.integerOf(
    body,
    'shortened_description_settlement_count',
  ),
  omittedDescriptionFieldSettlementCount: reading.integerOf(
    body,
    'omitted_description_field_settlement_count',
  ),
  omittedDescriptionFields: objectsOf(reading, body, 'omitted_description_fields').map((field) => ({
    fieldCode: reading.textOf(field, 'field_code'),
    settlementCount: reading.integerOf(field, 'settlement_count'),
    examplePlatformCode: reading.nullableTextOf(field, 'example_platform_code'),
    exampleProductName: reading.nullableTextOf(field, 'example_product_name'),
  })),
  removedUnencodableCharacterSettlementCount: reading.integerOf(
    body,
    'removed_unencodable_character_settlement_count',
  ),
  optionFeeSettlementCount: reading.integerOf(body, 'option_fee_settlement_count'),
  optionFeeHandling: reading.nullableChoiceOf(body, 'option_fee_handling', OptionFeeHandling),
  optionFeeLedgerAccountName: reading.nullableTextOf(body, 'option_fee_ledger_account_name'),
  salesSettlementCountWithoutOrderedDate: reading.integerOf(
    body,
    'sales_settlement_count_without_ordered_date',
  ),
});

export const taxExportRefusalDetailOf: BodyReader<TaxExportRefusalDetail> = (body, reading) => {
  const name = reading.nullableObjectOf(body, 'too_long_journal_line_name');
  return {
    optionFeeSettlementCount: reading.integerOf(body, 'option_fee_settlement_count'),
    optionFeeSettlements: objectsOf(reading, body, 'option_fee_settlements').map((settlement) => ({
      platformCode: reading.textOf(settlement, 'platform_code'),
      occurredOn: reading.textOf(settlement, 'occurred_on'),
      productName: reading.nullableTextOf(settlement, 'product_name'),
      optionFeeAmount: reading.integerOf(settlement, 'option_fee_amount'),
    })),
    tooLongJournalLineName: name && {
      journalLineRole: reading.choiceOf(name, 'journal_line_role', JournalLineRole),
      settingField: reading.choiceOf(name, 'setting_field', {
        LEDGER_ACCOUNT_NAME: TaxCsvSettingField.LEDGER_ACCOUNT_NAME,
        SUB_ACCOUNT_TEMPLATE: TaxCsvSettingField.SUB_ACCOUNT_TEMPLATE,
      } as const),
      maxLength: reading.integerOf(name, 'max_length'),
      excessCharacterCount: reading.integerOf(name, 'excess_character_count'),
    },
  };
};
