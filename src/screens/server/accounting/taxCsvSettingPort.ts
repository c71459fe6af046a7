import type {
  DescriptionPreviews,
  TaxCsvName,
  TaxCsvRefusalDetail,
  TaxCsvSettings,
  TaxCsvSettingsToSave,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import type { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** The server's side of the tax CSV settings. */
export type TaxCsvSettingPort = {
  readonly readTaxCsvSettings: () => Promise<ServerAnswer<TaxCsvSettings>>;
  readonly editTaxCsvSoftware: (taxSoftware: TaxSoftware) => Promise<ServerAnswer>;
  readonly editTaxCsvLineSettings: (
    settings: TaxCsvSettingsToSave,
  ) => Promise<ServerAnswer<unknown, TaxCsvRefusalDetail>>;
  /** Back to the server's own format. */
  readonly resetTaxCsvLineSettings: () => Promise<ServerAnswer>;
  readonly registerTaxCsvName: (
    taxSoftware: TaxSoftware,
    name: TaxCsvName,
  ) => Promise<ServerAnswer<unknown, TaxCsvRefusalDetail>>;
  readonly deleteTaxCsvRegisteredName: (
    taxSoftware: TaxSoftware,
    name: TaxCsvName,
  ) => Promise<ServerAnswer>;
  readonly previewTaxCsvDescriptions: (
    taxSoftware: TaxSoftware,
    descriptionTemplates: readonly string[],
  ) => Promise<ServerAnswer<DescriptionPreviews>>;
};
