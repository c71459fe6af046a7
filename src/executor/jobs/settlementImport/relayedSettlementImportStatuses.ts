import * as z from 'zod/mini';
import {
  count,
  nonEmptyText,
  positiveWholeNumber,
  readAs,
  readableTimeText,
} from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import { SettlementImportGuidance, SettlementImportStatusKind } from './settlementImportStatus.ts';

const tally = z.object({
  savedCount: count,
  alreadySavedCount: count,
  excludedCount: count,
  rejectedCount: count,
  conflictingSettlementCount: count,
});

const settlementImportStatus = z.union([
  z.object({
    kind: z.literal(SettlementImportStatusKind.IMPORTING),
    orderedDatesLeftCount: z.nullable(count),
  }),
  z.object({ kind: z.literal(SettlementImportStatusKind.AWAITING_LOGIN_CHECK) }),
  z.object({
    kind: z.literal(SettlementImportStatusKind.IMPORTED),
    importedUntil: z.nullable(readableTimeText),
    tally: z.nullable(tally),
    unreachableBefore: z.nullable(z.string()),
  }),
  z.object({
    kind: z.literal(SettlementImportStatusKind.NOT_IMPORTED),
    guidance: z.enum(SettlementImportGuidance),
    errorNumber: nonEmptyText,
    platformMessage: z.nullable(z.string()),
    importedUntil: z.nullable(readableTimeText),
    tally: z.nullable(tally),
    sourcePreparationRequestedAtUnixSeconds: z.optional(positiveWholeNumber),
  }),
]);

/** The executor's answer on the settlement imports, or null when any part of it does not read. */
export const relayedSettlementImportStatusesOf = readAs(
  z.object({
    historyReadingErrorNumber: z.nullable(nonEmptyText),
    platformStatuses: listOf(
      z.object({ platformCode: nonEmptyText, status: settlementImportStatus }),
    ),
  }),
);
