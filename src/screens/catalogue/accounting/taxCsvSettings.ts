import type { TaxSoftware } from '../accountingEnums.ts';
import type { CustomerNotice } from '../serverAnswers/failureNotice.ts';
import type {
  JournalLineRole,
  NameTarget,
  TaxCsvNameKind,
  TaxCsvSettingField,
} from './taxCsvVocabulary.ts';

/** How far the settings are read. */
export enum TaxCsvSettingsReading {
  READING = 'READING',
  READ = 'READ',
  NOT_READ = 'NOT_READ',
}

/** How the journals of the seller's tax software are written. Lengths are in characters. */
export type TaxCsvSettings = {
  readonly taxSoftware: TaxSoftware;
  /** Otherwise the server's own format is in force. */
  readonly isCustomized: boolean;
  readonly hasReceivableLine: boolean;
  /** The lines that can be left out: sales, fee, shipping and donation. */
  readonly lines: readonly JournalLineSetting[];
  readonly receivableLine: ReceivableLineSetting;
  readonly ledgerAccountCandidates: ReadonlyMap<JournalLineRole, readonly string[]>;
  /** The kinds that the software knows, in the order shown. */
  readonly nameKinds: readonly TaxCsvNameKind[];
  readonly registeredNames: readonly RegisteredTaxCsvName[];
  /** A target without an entry has no limit. */
  readonly nameMaxLengths: ReadonlyMap<NameTarget, number | null>;
  readonly descriptionMaxLength: number | null;
  readonly descriptionFields: readonly InsertableField[];
  readonly subAccountFields: readonly InsertableField[];
  readonly hasPayoutFeeLine: boolean;
  readonly payoutFeeLine: PayoutFeeLineFacts | null;
};

export type JournalLineSetting = {
  readonly journalLineRole: JournalLineRole;
  readonly isOutput: boolean;
  readonly ledgerAccountName: string;
  readonly descriptionTemplate: string;
  readonly subAccountTemplate: string;
  /** At most one of a kind, and no sub-account: that is a template. */
  readonly nameChoices: readonly TaxCsvName[];
};

export type ReceivableLineSetting = Pick<
  JournalLineSetting,
  'ledgerAccountName' | 'subAccountTemplate'
>;

export type TaxCsvName = {
  readonly nameKind: TaxCsvNameKind;
  readonly name: string;
};

export type RegisteredTaxCsvName = TaxCsvName & {
  readonly journalLineRolesInUse: readonly JournalLineRole[];
};

/** A fact of the sale that a template can hold. */
export type InsertableField = {
  readonly fieldCode: string;
  readonly isSometimesEmpty: boolean;
};

export type PayoutFeeLineFacts = {
  readonly line: JournalLineSetting;
  readonly descriptionFields: readonly InsertableField[];
};

/** What the seller edits until it is saved. */
export type TaxCsvDraft = {
  readonly lines: readonly JournalLineSetting[];
  readonly receivableLine: ReceivableLineSetting;
  readonly payoutFeeLine: JournalLineSetting | null;
};

export type TaxCsvSettingsToSave = TaxCsvDraft & { readonly taxSoftware: TaxSoftware };

/** Without a role, the refusal concerns the settings as a whole. */
export type TaxCsvFieldRefusal = {
  readonly journalLineRole: JournalLineRole | null;
  readonly settingField: TaxCsvSettingField | null;
  readonly nameKind: TaxCsvNameKind | null;
  readonly notice: CustomerNotice;
};

/** What the server tells with a refusal. */
export type TaxCsvRefusalDetail = {
  readonly refusedJournalLineRole: JournalLineRole | null;
  readonly refusedSettingField: TaxCsvSettingField | null;
  readonly refusedNameKind: TaxCsvNameKind | null;
  readonly maxLength: number | null;
  /** Characters that the tax software can't read. */
  readonly unencodableCharacters: readonly string[];
};

/** What a template gives for a sale on one marketplace. */
export type PlatformDescriptionSample = {
  readonly platformCode: string;
  /** The marketplace's own word for the number of a sale. */
  readonly saleReferenceName: string;
  readonly description: string;
  readonly descriptionLength: number;
  readonly shortenedFields: readonly string[];
  readonly omittedFields: readonly string[];
  readonly emptyFields: readonly string[];
};

export type DescriptionPreviews = {
  readonly descriptionMaxLength: number | null;
  /** In the order of the templates that were sent. */
  readonly samplesByTemplate: readonly (readonly PlatformDescriptionSample[])[];
};
