import { registeredNamesWithPayoutFeeUse } from '#screens/catalogue/accounting/registeredNames.ts';
import type {
  DescriptionPreviews,
  InsertableField,
  JournalLineSetting,
  PayoutFeeLineFacts,
  ReceivableLineSetting,
  TaxCsvName,
  TaxCsvRefusalDetail,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  JournalLineRole,
  LEDGER_ACCOUNT_NAME_TARGET,
  type NameTarget,
  TaxCsvNameKind,
  TaxCsvSettingField,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

export const taxCsvSettingsOf: BodyReader<TaxCsvSettings> = (settings, reading) => {
  const payoutFee = reading.ifPresent(settings, 'payout_fee_line', (object, name) =>
    reading.objectOf(object[name], name),
  );
  const payoutFeeLine = payoutFee ? payoutFeeLineOf(payoutFee, reading) : null;
  return {
    taxSoftware: reading.choiceOf(settings, 'software', TaxSoftware),
    isCustomized: reading.booleanOf(settings, 'is_customized'),
    hasReceivableLine: reading.booleanOf(settings, 'has_receivable_line'),
    lines: objectsOf(reading, settings, 'lines').map((line) => ({
      journalLineRole: journalLineRoleOf(line, reading),
      isOutput: reading.booleanOf(line, 'is_output'),
      ...lineContentOf(line, reading),
    })),
    receivableLine: accountOf(
      reading.objectOf(settings.receivable_line, 'receivable_line'),
      reading,
    ),
    ledgerAccountCandidates: new Map([
      ...objectsOf(reading, settings, 'ledger_account_candidates').map(
        (candidates) =>
          [
            journalLineRoleOf(candidates, reading),
            reading.textListOf(candidates, 'ledger_account_names'),
          ] as const,
      ),
      ...(payoutFee
        ? [
            [
              JournalLineRole.PAYOUT_FEE,
              reading.textListOf(payoutFee, 'candidate_ledger_account_names'),
            ] as const,
          ]
        : []),
    ]),
    nameKinds: reading.choiceListOf(settings, 'name_kinds', TaxCsvNameKind),
    registeredNames: registeredNamesWithPayoutFeeUse(
      objectsOf(reading, settings, 'registered_names').map((registered) => ({
        ...nameOf(registered, reading),
        journalLineRolesInUse: reading.choiceListOf(
          registered,
          'journal_line_roles_in_use',
          JournalLineRole,
        ),
      })),
      payoutFeeLine?.line ?? null,
    ),
    nameMaxLengths: new Map(
      objectsOf(reading, settings, 'name_max_lengths').map((limit) => [
        reading.choiceOf<NameTarget>(limit, 'name_target', NAME_TARGETS),
        reading.nullableIntegerOf(limit, 'max_length'),
      ]),
    ),
    descriptionMaxLength: reading.nullableIntegerOf(settings, 'description_max_length'),
    descriptionFields: insertableFieldsOf(settings, 'description_fields', reading),
    subAccountFields: insertableFieldsOf(settings, 'sub_account_fields', reading),
    hasPayoutFeeLine: payoutFee ? reading.booleanOf(settings, 'has_payout_fee_line') : false,
    payoutFeeLine,
  };
};

export const taxCsvRefusalDetailOf: BodyReader<TaxCsvRefusalDetail> = (body, reading) => ({
  refusedJournalLineRole: reading.nullableChoiceOf(
    body,
    'refused_journal_line_role',
    JournalLineRole,
  ),
  refusedSettingField: reading.nullableChoiceOf(body, 'refused_setting_field', TaxCsvSettingField),
  refusedNameKind: reading.nullableChoiceOf(body, 'refused_name_kind', TaxCsvNameKind),
  maxLength: reading.nullableIntegerOf(body, 'max_length'),
  unencodableCharacters: reading.textListOf(body, 'unencodable_characters'),
});

export const descriptionPreviewsOf: BodyReader<DescriptionPreviews> = (body, reading) => ({
  descriptionMaxLength: reading.nullableIntegerOf(body, 'description_max_length'),
  samplesByTemplate: objectsOf(reading, body, 'previews').map((preview) =>
    objectsOf(reading, preview, 'platform_samples').map((sample) => ({
      platformCode: reading.textOf(sample, 'platform_code'),
      saleReferenceName: reading.textOf(sample, 'sale_reference_name'),
      description: reading.textOf(sample, 'description'),
      descriptionLength: reading.integerOf(sample, 'description_length'),
      shortenedFields: reading.textListOf(sample, 'shortened_fields'),
      omittedFields: reading.textListOf(sample, 'omitted_fields'),
      emptyFields: reading.textListOf(sample, 'empty_fields'),
    })),
  ),
});

const NAME_TARGETS = {
  [LEDGER_ACCOUNT_NAME_TARGET]: LEDGER_ACCOUNT_NAME_TARGET,
  ...TaxCsvNameKind,
} as const;

/** Where there is one, it is always written. */
const payoutFeeLineOf: BodyReader<PayoutFeeLineFacts> = (line, reading) => ({
  line: {
    journalLineRole: JournalLineRole.PAYOUT_FEE,
    isOutput: true,
    ...lineContentOf(line, reading),
  },
  descriptionFields: insertableFieldsOf(line, 'description_fields', reading),
});

const lineContentOf: BodyReader<Omit<JournalLineSetting, 'journalLineRole' | 'isOutput'>> = (
  line,
  reading,
) => ({
  ...accountOf(line, reading),
  descriptionTemplate: reading.textOf(line, 'description_template'),
  nameChoices: objectsOf(reading, line, 'name_choices').map((choice) => nameOf(choice, reading)),
});

const accountOf: BodyReader<ReceivableLineSetting> = (line, reading) => ({
  ledgerAccountName: reading.textOf(line, 'ledger_account_name'),
  subAccountTemplate: reading.textOf(line, 'sub_account_template'),
});

const journalLineRoleOf: BodyReader<JournalLineRole> = (line, reading) =>
  reading.choiceOf(line, 'journal_line_role', JournalLineRole);

const nameOf: BodyReader<TaxCsvName> = (name, reading) => ({
  nameKind: reading.choiceOf(name, 'name_kind', TaxCsvNameKind),
  name: reading.textOf(name, 'name'),
});

function insertableFieldsOf(
  object: BodyObject,
  name: string,
  reading: ServerBodyReading,
): readonly InsertableField[] {
  return objectsOf(reading, object, name).map((field) => ({
    fieldCode: reading.textOf(field, 'field_code'),
    isSometimesEmpty: reading.booleanOf(field, 'is_sometimes_empty'),
  }));
}
