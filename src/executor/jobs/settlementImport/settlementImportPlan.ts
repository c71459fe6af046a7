import type {
  SettlementPeriod,
  SettlementReadingRequest,
} from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { japanDayOf } from '#shared/japanDay.ts';
import { LoginStatus } from '../shared/loginStatePolicy.ts';
import { SettlementImportErrorNumber } from './settlementImportErrorNumber.ts';

export const SETTLEMENT_IMPORT_INTERVAL_MILLISECONDS = 10 * 60 * 1000;
const DAY_MILLISECONDS = 24 * 60 * 60 * 1000;

/** What asked for an import of settlements. */
export enum SettlementImportTrigger {
  ACCOUNTING_SCREEN_OPENED = 'ACCOUNTING_SCREEN_OPENED',
  BEFORE_TAX_EXPORT = 'BEFORE_TAX_EXPORT',
  IMPORT_AGAIN_PRESSED = 'IMPORT_AGAIN_PRESSED',
  SOURCE_PREPARATION_RESTART_PRESSED = 'SOURCE_PREPARATION_RESTART_PRESSED',
}

/** How far back a marketplace still shows its settlements. */
export type ReachableRange =
  | { readonly isMeasured: false }
  | {
      readonly isMeasured: true;
      readonly oldestReadableDate: string;
      /** Settlements from before `oldestReadableDate` can never be read again. */
      readonly hasUnreachablePeriod: boolean;
    };

/** What the server holds of a marketplace's imports. Dates are Japan dates, "YYYY-MM-DD". */
export type SettlementImportHistory = {
  readonly platformCode: string;
  /** Its login reads the source; marketplaces that share a login share the source. */
  readonly representativePlatformCode: string;
  readonly hasSettlementSourceSpec: boolean;
  readonly lastImport: {
    readonly fetchedAt: Date;
    readonly rejectedSettlementCount: number;
  } | null;
  readonly lastCleanImport: { readonly fetchedAt: Date; readonly periodTo: string } | null;
  readonly oldestPendingSettlementDate: string | null;
  readonly activeAccountActivatedAt: Date | null;
  readonly reachableRange: ReachableRange;
  readonly externalSettlementIdsWithoutOrderedDate: readonly string[];
};

export enum SettlementImportPlanKind {
  RUN = 'RUN',
  WITHIN_INTERVAL = 'WITHIN_INTERVAL',
  NOT_RUN = 'NOT_RUN',
  AWAITING_LOGIN_CHECK = 'AWAITING_LOGIN_CHECK',
}

export enum SettlementImportNotRunReason {
  NO_SETTLEMENT_SOURCE = 'NO_SETTLEMENT_SOURCE',
  NO_ACTIVE_ACCOUNT = 'NO_ACTIVE_ACCOUNT',
  LOGGED_OUT = 'LOGGED_OUT',
  REACHABLE_RANGE_UNMEASURED = 'REACHABLE_RANGE_UNMEASURED',
}

export type SettlementImportRunPlan = {
  readonly kind: SettlementImportPlanKind.RUN;
  readonly platformAccountId: string;
  readonly readingRequest: SettlementReadingRequest;
  readonly unreachableBefore: string | null;
};

export type SettlementImportNotRunPlan = {
  readonly kind: SettlementImportPlanKind.NOT_RUN;
  readonly notRunReason: SettlementImportNotRunReason;
  readonly errorNumber: string;
};

export type SettlementImportPlan =
  | SettlementImportRunPlan
  | SettlementImportNotRunPlan
  | {
      readonly kind:
        | SettlementImportPlanKind.WITHIN_INTERVAL
        | SettlementImportPlanKind.AWAITING_LOGIN_CHECK;
    };

export function isSettlementSourceHistory({
  platformCode,
  representativePlatformCode,
}: Pick<SettlementImportHistory, 'platformCode' | 'representativePlatformCode'>): boolean {
  return platformCode === representativePlatformCode;
}

export function decideSettlementImportPlan({
  activePlatformAccountId,
  importHistoryOfSource: history,
  now,
  sourceLoginStatus,
  trigger,
}: {
  readonly trigger: SettlementImportTrigger;
  readonly importHistoryOfSource: SettlementImportHistory;
  readonly activePlatformAccountId: string | null;
  readonly sourceLoginStatus: LoginStatus;
  readonly now: Date;
}): SettlementImportPlan {
  if (!history.hasSettlementSourceSpec) {
    return notRun(SettlementImportNotRunReason.NO_SETTLEMENT_SOURCE);
  }
  if (activePlatformAccountId === null) {
    return notRun(SettlementImportNotRunReason.NO_ACTIVE_ACCOUNT);
  }
  if (sourceLoginStatus === LoginStatus.LOGGED_OUT) {
    return notRun(SettlementImportNotRunReason.LOGGED_OUT);
  }
  if (sourceLoginStatus === LoginStatus.UNDETERMINED) {
    return { kind: SettlementImportPlanKind.AWAITING_LOGIN_CHECK };
  }
  if (!isAskedAgain(trigger) && isWithinInterval(history, now)) {
    return { kind: SettlementImportPlanKind.WITHIN_INTERVAL };
  }
  const start = startOfPeriod(history);
  if (!start) return notRun(SettlementImportNotRunReason.REACHABLE_RANGE_UNMEASURED);
  const periodTo = japanDayOf(now);
  const period: SettlementPeriod = { periodFrom: earlierOf(start.periodFrom, periodTo), periodTo };
  return {
    kind: SettlementImportPlanKind.RUN,
    platformAccountId: activePlatformAccountId,
    readingRequest:
      trigger === SettlementImportTrigger.SOURCE_PREPARATION_RESTART_PRESSED
        ? { period, shouldRestartSourcePreparation: true }
        : { period },
    unreachableBefore: start.unreachableBefore,
  };
}

const NOT_RUN_ERROR_BY_REASON = {
  [SettlementImportNotRunReason.NO_SETTLEMENT_SOURCE]:
    SettlementImportErrorNumber.SETTLEMENT_SOURCE_SPEC_ABSENT,
  [SettlementImportNotRunReason.NO_ACTIVE_ACCOUNT]:
    SettlementImportErrorNumber.SOURCE_ACCOUNT_ABSENT,
  [SettlementImportNotRunReason.LOGGED_OUT]:
    SettlementImportErrorNumber.SOURCE_LOGGED_OUT_ON_THIS_DEVICE,
  [SettlementImportNotRunReason.REACHABLE_RANGE_UNMEASURED]:
    SettlementImportErrorNumber.REACHABLE_RANGE_UNMEASURED,
};

function notRun(notRunReason: SettlementImportNotRunReason): SettlementImportNotRunPlan {
  const errorNumber = NOT_RUN_ERROR_BY_REASON[notRunReason].number;
  return { kind: SettlementImportPlanKind.NOT_RUN, notRunReason, errorNumber };
}

const isAskedAgain = (trigger: SettlementImportTrigger): boolean =>
  trigger === SettlementImportTrigger.IMPORT_AGAIN_PRESSED ||
  trigger === SettlementImportTrigger.SOURCE_PREPARATION_RESTART_PRESSED;

/** A new day in Japan ends the interval, but only after an import without rejected settlements. */
function isWithinInterval(
  { lastCleanImport, lastImport }: SettlementImportHistory,
  now: Date,
): boolean {
  if (!lastImport) return false;
  const fetchedAt = lastImport.fetchedAt.getTime();
  const isOfFormerDay =
    lastCleanImport?.fetchedAt.getTime() === fetchedAt &&
    lastCleanImport.periodTo < japanDayOf(now);
  return !isOfFormerDay && now.getTime() - fetchedAt < SETTLEMENT_IMPORT_INTERVAL_MILLISECONDS;
}

type PeriodStart = { readonly periodFrom: string; readonly unreachableBefore: string | null };

/** Null when everything is to be read, and nobody knows how far back that is. */
function startOfPeriod({
  activeAccountActivatedAt,
  lastCleanImport,
  oldestPendingSettlementDate,
  reachableRange,
}: SettlementImportHistory): PeriodStart | null {
  const isOfAccountInUse =
    lastCleanImport !== null &&
    activeAccountActivatedAt !== null &&
    activeAccountActivatedAt <= lastCleanImport.fetchedAt;
  if (isOfAccountInUse) {
    // The last import counts at most up to the day before the server got it, whose time is right. A PC whose
    // clock was ahead told of days that had yet to come, and a report or list that comes late lacks the last
    // sales before midnight.
    const dayBefore = japanDayOf(new Date(lastCleanImport.fetchedAt.getTime() - DAY_MILLISECONDS));
    const readUntil = earlierOf(lastCleanImport.periodTo, dayBefore);
    const periodFrom = earlierOf(readUntil, oldestPendingSettlementDate ?? readUntil);
    if (!reachableRange.isMeasured || periodFrom >= reachableRange.oldestReadableDate) {
      return { periodFrom, unreachableBefore: null };
    }
  }
  if (!reachableRange.isMeasured) return null;
  const { hasUnreachablePeriod, oldestReadableDate } = reachableRange;
  return {
    periodFrom: oldestReadableDate,
    unreachableBefore: hasUnreachablePeriod ? oldestReadableDate : null,
  };
}

const earlierOf = (one: string, other: string): string => (one < other ? one : other);
