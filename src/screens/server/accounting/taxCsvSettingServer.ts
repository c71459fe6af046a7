import {
  descriptionPreviews,
  type JournalLineSetting,
  type ReceivableLineSetting,
  type TaxCsvName,
  type TaxCsvSettingsToSave,
  taxCsvRefusalDetail,
  taxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import { JournalLineRole, TaxCsvNameKind } from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { bodyAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

/** How the journals for the seller's tax software are written. */
export class SelvioTaxCsvSettingServer extends ScreenServerPort {
  readonly readTaxCsvSettings = () =>
    this.ask({
      operationId: 'read_tax_csv_settings',
      get: 'api/tax-csv-settings/',
      readDoneBody: bodyAs(taxCsvSettings),
    });

  readonly editTaxCsvSoftware = (taxSoftware: TaxSoftware) =>
    this.ask({
      operationId: 'edit_tax_csv_software',
      post: 'api/tax-csv-settings/edit-software/',
      body: { software: taxSoftware },
      readDoneBody: readNothing,
    });

  readonly editTaxCsvLineSettings = async (settings: TaxCsvSettingsToSave) =>
    this.ask({
      operationId: 'edit_tax_csv_line_settings',
      post: 'api/tax-csv-line-settings/edit/',
      body: lineSettingsBodyOf(settings),
      readDoneBody: readNothing,
      readRefusalDetails: bodyAs(taxCsvRefusalDetail),
    });

  /** Back to the server's own format. */
  readonly resetTaxCsvLineSettings = () =>
    this.ask({
      operationId: 'reset_tax_csv_line_settings',
      post: 'api/tax-csv-line-settings/reset/',
      body: {},
      readDoneBody: readNothing,
    });

  readonly registerTaxCsvName = (taxSoftware: TaxSoftware, name: TaxCsvName) =>
    this.ask({
      operationId: 'register_tax_csv_name',
      post: 'api/tax-csv-registered-names/register/',
      body: registeredNameBodyOf(taxSoftware, name),
      readDoneBody: readNothing,
      readRefusalDetails: bodyAs(taxCsvRefusalDetail),
    });

  readonly deleteTaxCsvRegisteredName = (taxSoftware: TaxSoftware, name: TaxCsvName) =>
    this.ask({
      operationId: 'delete_tax_csv_registered_name',
      post: 'api/tax-csv-registered-names/delete/',
      body: registeredNameBodyOf(taxSoftware, name),
      readDoneBody: readNothing,
    });

  readonly previewTaxCsvDescriptions = (
    taxSoftware: TaxSoftware,
    descriptionTemplates: readonly string[],
  ) =>
    this.ask({
      operationId: 'preview_tax_csv_description',
      post: 'api/tax-csv-descriptions/preview/',
      body: { software: taxSoftware, description_templates: descriptionTemplates },
      readDoneBody: bodyAs(descriptionPreviews),
    });
}

export type TaxCsvSettingPort = PortOf<SelvioTaxCsvSettingServer>;

function lineSettingsBodyOf({
  lines,
  payoutFeeLine,
  receivableLine,
  taxSoftware,
}: TaxCsvSettingsToSave): object {
  return {
    software: taxSoftware,
    lines: lines.map((line) => {
      if (!SENDABLE_ROLES.includes(line.journalLineRole)) throw notSendable(line, null);
      return {
        journal_line_role: line.journalLineRole,
        is_output: line.isOutput,
        ...lineContentBodyOf(line),
      };
    }),
    receivable_line: accountBodyOf(receivableLine),
    ...(payoutFeeLine && { payout_fee_line: lineContentBodyOf(payoutFeeLine) }),
  };
}

/** The receivable line and the payout fee line have places of their own, the option fee has none. */
const SENDABLE_ROLES: readonly JournalLineRole[] = [
  JournalLineRole.SALES,
  JournalLineRole.FEE,
  JournalLineRole.SHIPPING,
  JournalLineRole.DONATION,
];

function lineContentBodyOf(line: JournalLineSetting): object {
  return {
    ...accountBodyOf(line),
    description_template: line.descriptionTemplate,
    name_choices: line.nameChoices.map((choice) => {
      // A sub-account is written by its template.
      if (choice.nameKind === TaxCsvNameKind.SUB_ACCOUNT) throw notSendable(line, choice.nameKind);
      return nameBodyOf(choice);
    }),
  };
}

function accountBodyOf({ ledgerAccountName, subAccountTemplate }: ReceivableLineSetting): object {
  return { ledger_account_name: ledgerAccountName, sub_account_template: subAccountTemplate };
}

function registeredNameBodyOf(taxSoftware: TaxSoftware, name: TaxCsvName): object {
  return { software: taxSoftware, ...nameBodyOf(name) };
}

function nameBodyOf({ name, nameKind }: TaxCsvName): object {
  return { name_kind: nameKind, name };
}

function notSendable(
  { journalLineRole }: JournalLineSetting,
  nameKind: TaxCsvNameKind | null,
): CallerMistakeError {
  return new CallerMistakeError(ServerPortErrorNumber.TAX_CSV_LINE_SETTING_NOT_SENDABLE, {
    journalLineRole,
    nameKind: nameKind ?? 'なし',
  });
}
