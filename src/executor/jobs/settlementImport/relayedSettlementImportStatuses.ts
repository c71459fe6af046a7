import {
  absentOr,
  eitherOf,
  exactly,
  isAnyText,
  isCount,
  isNonEmptyText,
  isPositiveWholeNumber,
  isReadableTimeText,
  listOf,
  nullOr,
  oneOf,
  rebuilt,
  recordOf,
} from '#shared/relayedValues.ts';
import { SettlementImportGuidance, SettlementImportStatusKind } from './settlementImportStatus.ts';

const isTally = recordOf({
  savedCount: isCount,
  alreadySavedCount: isCount,
  excludedCount: isCount,
  rejectedCount: isCount,
  conflictingSettlementCount: isCount,
});

const isUnfinishedStatus = eitherOf(
  recordOf({
    kind: exactly(SettlementImportStatusKind.IMPORTING),
    orderedDatesLeftCount: nullOr(isCount),
  }),
  recordOf({ kind: exactly(SettlementImportStatusKind.AWAITING_LOGIN_CHECK) }),
);

const isFinishedStatus = eitherOf(
  recordOf({
    kind: exactly(SettlementImportStatusKind.IMPORTED),
    importedUntil: nullOr(isReadableTimeText),
    tally: nullOr(isTally),
    unreachableBefore: nullOr(isAnyText),
  }),
  recordOf({
    kind: exactly(SettlementImportStatusKind.NOT_IMPORTED),
    guidance: oneOf(SettlementImportGuidance),
    errorNumber: isNonEmptyText,
    platformMessage: nullOr(isAnyText),
    importedUntil: nullOr(isReadableTimeText),
    tally: nullOr(isTally),
    sourcePreparationRequestedAtUnixSeconds: absentOr(isPositiveWholeNumber),
  }),
);

/** The executor's answer on the settlement imports, or null when any part of it does not read. */
export const relayedSettlementImportStatusesOf = rebuilt({
  historyReadingErrorNumber: nullOr(isNonEmptyText),
  platformStatuses: listOf(
    recordOf({
      platformCode: isNonEmptyText,
      status: eitherOf(isUnfinishedStatus, isFinishedStatus),
    }),
  ),
});
