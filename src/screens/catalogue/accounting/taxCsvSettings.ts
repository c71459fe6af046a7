import * as z from 'zod/mini';
import { allOrNone, listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { TaxSoftware } from '../accountingEnums.ts';
import type { CustomerNotice } from '../serverAnswers/failureNotice.ts';
import {
  JournalLineRole,
  LEDGER_ACCOUNT_NAME_TARGET,
  type NameTarget,
  TaxCsvNameKind,
  TaxCsvSettingField,
} from './taxCsvVocabulary.ts';

/** How far the settings are read. */
export enum TaxCsvSettingsReading {
  READING = 'READING',
  READ = 'READ',
  NOT_READ = 'NOT_READ',
}

const NAME = { nameKind: z.enum(TaxCsvNameKind), name: z.string() };
const taxCsvName = record(NAME);
const registeredTaxCsvName = record({
  ...NAME,
  journalLineRolesInUse: listOf(z.enum(JournalLineRole)),
});

/** A fact of the sale that a template can hold. */
const insertableField = record({ fieldCode: z.string(), isSometimesEmpty: z.boolean() });

const ACCOUNT = { ledgerAccountName: z.string(), subAccountTemplate: z.string() };
const receivableLineSetting = record(ACCOUNT);

const LINE_CONTENT = {
  ...ACCOUNT,
  descriptionTemplate: z.string(),
  /** At most one of a kind, and no sub-account: that is a template. */
  nameChoices: listOf(taxCsvName),
};
const journalLineSetting = record({
  ...LINE_CONTENT,
  journalLineRole: z.enum(JournalLineRole),
  isOutput: z.boolean(),
});

const ledgerAccountCandidates = z.pipe(
  listOf(
    record({ journalLineRole: z.enum(JournalLineRole), ledgerAccountNames: listOf(z.string()) }),
  ),
  z.transform(
    (candidates): ReadonlyMap<JournalLineRole, readonly string[]> =>
      new Map(
        candidates.map(({ journalLineRole, ledgerAccountNames }) => [
          journalLineRole,
          ledgerAccountNames,
        ]),
      ),
  ),
);

const NAME_TARGETS = {
  ...TaxCsvNameKind,
  [LEDGER_ACCOUNT_NAME_TARGET]: LEDGER_ACCOUNT_NAME_TARGET,
} as const;
const nameMaxLengths = z.pipe(
  listOf(record({ nameTarget: z.enum(NAME_TARGETS), maxLength: z.nullable(z.int()) })),
  z.transform(
    (limits): ReadonlyMap<NameTarget, number | null> =>
      new Map(limits.map(({ maxLength, nameTarget }) => [nameTarget, maxLength])),
  ),
);

const settingsOfSales = record(
  {
    taxSoftware: z.enum(TaxSoftware),
    /** Otherwise the server's own format is in force. */
    isCustomized: z.boolean(),
    hasReceivableLine: z.boolean(),
    /** The lines that can be left out: sales, fee, shipping and donation. */
    lines: listOf(journalLineSetting),
    receivableLine: receivableLineSetting,
    ledgerAccountCandidates,
    /** The kinds that the software knows, in the order shown. */
    nameKinds: listOf(z.enum(TaxCsvNameKind)),
    registeredNames: listOf(registeredTaxCsvName),
    /** A target without an entry has no limit. */
    nameMaxLengths,
    descriptionMaxLength: z.nullable(z.int()),
    descriptionFields: listOf(insertableField),
    subAccountFields: listOf(insertableField),
  },
  { taxSoftware: 'software' },
);

const settingsOfPayoutFees = allOrNone(
  'payout_fee_line',
  {
    hasPayoutFeeLine: z.boolean(),
    payoutFeeLine: record(LINE_CONTENT),
    payoutFeeFacts: record({
      descriptionFields: listOf(insertableField),
      candidateLedgerAccountNames: listOf(z.string()),
    }),
  },
  { payoutFeeFacts: 'payout_fee_line' },
);

/** How the journals of the seller's tax software are written. Lengths are in characters. */
export const taxCsvSettings = z.pipe(
  z.intersection(settingsOfSales, settingsOfPayoutFees),
  z.transform(({ hasPayoutFeeLine = false, payoutFeeFacts, payoutFeeLine, ...settings }) => ({
    ...settings,
    hasPayoutFeeLine,
    payoutFeeLine: payoutFeeFacts
      ? {
          // The payout fee line can't be left out.
          line: { ...payoutFeeLine, journalLineRole: JournalLineRole.PAYOUT_FEE, isOutput: true },
          descriptionFields: payoutFeeFacts.descriptionFields,
        }
      : null,
    ledgerAccountCandidates: payoutFeeFacts
      ? new Map(settings.ledgerAccountCandidates).set(
          JournalLineRole.PAYOUT_FEE,
          payoutFeeFacts.candidateLedgerAccountNames,
        )
      : settings.ledgerAccountCandidates,
    // The server leaves this line out when it tells which lines use a name.
    registeredNames: settings.registeredNames.map((registered) =>
      payoutFeeLine?.nameChoices.some(
        ({ name, nameKind }) => name === registered.name && nameKind === registered.nameKind,
      )
        ? {
            ...registered,
            journalLineRolesInUse: [
              ...registered.journalLineRolesInUse,
              JournalLineRole.PAYOUT_FEE,
            ],
          }
        : registered,
    ),
  })),
);

/** What the server tells with a refusal. */
export const taxCsvRefusalDetail = record({
  refusedJournalLineRole: z.nullable(z.enum(JournalLineRole)),
  refusedSettingField: z.nullable(z.enum(TaxCsvSettingField)),
  refusedNameKind: z.nullable(z.enum(TaxCsvNameKind)),
  maxLength: z.nullable(z.int()),
  /** Characters that the tax software can't read. */
  unencodableCharacters: listOf(z.string()),
});

/** What a template gives for a sale on one marketplace. */
const platformDescriptionSample = record({
  platformCode: z.string(),
  /** The marketplace's own word for the number of a sale. */
  saleReferenceName: z.string(),
  description: z.string(),
  descriptionLength: z.int(),
  shortenedFields: listOf(z.string()),
  omittedFields: listOf(z.string()),
  emptyFields: listOf(z.string()),
});

const samplesOfTemplate = z.pipe(
  record({ platformSamples: listOf(platformDescriptionSample) }),
  z.transform(({ platformSamples }) => platformSamples),
);

export const descriptionPreviews = record(
  {
    descriptionMaxLength: z.nullable(z.int()),
    /** In the order of the templates that were sent. */
    samplesByTemplate: listOf(samplesOfTemplate),
  },
  { samplesByTemplate: 'previews' },
);

export type TaxCsvSettings = RecordOf<typeof taxCsvSettings>;
export type JournalLineSetting = RecordOf<typeof journalLineSetting>;
export type ReceivableLineSetting = RecordOf<typeof receivableLineSetting>;
export type TaxCsvName = RecordOf<typeof taxCsvName>;
export type RegisteredTaxCsvName = RecordOf<typeof registeredTaxCsvName>;
export type InsertableField = RecordOf<typeof insertableField>;
export type TaxCsvRefusalDetail = RecordOf<typeof taxCsvRefusalDetail>;
export type PlatformDescriptionSample = RecordOf<typeof platformDescriptionSample>;
export type DescriptionPreviews = RecordOf<typeof descriptionPreviews>;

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
