import type {
  DescriptionPreviews,
  TaxCsvDraft,
  TaxCsvFieldRefusal,
  TaxCsvName,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import type { JournalLineRole } from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';

export const REGISTERED_NAMES_PAGE = 'REGISTERED_NAMES';

/** What can stand beside the list of lines. The option fee has no page. */
export type TaxCsvPage =
  Exclude<JournalLineRole, JournalLineRole.OPTION_FEE> | typeof REGISTERED_NAMES_PAGE;

/** What the page of a line works with. */
export type TaxCsvLinePageContext = {
  readonly settings: TaxCsvSettings;
  readonly draft: TaxCsvDraft;
  /** One for each line that can be left out, in their order. Null until the first answer. */
  readonly previews: DescriptionPreviews | null;
  readonly selectedPlatforms: readonly NamedPlatform[];
  /** Null while it isn't read. */
  readonly includesPayoutFeesInAccounting: boolean | null;
  readonly fieldRefusal: TaxCsvFieldRefusal | null;
  readonly isSending: boolean;
  readonly changeDraft: (change: (draft: TaxCsvDraft) => TaxCsvDraft) => void;
  /** Null when the name is registered; otherwise why it isn't. */
  readonly registerName: (name: TaxCsvName) => Promise<string | null>;
};
