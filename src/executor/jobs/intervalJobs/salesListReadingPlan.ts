import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { JobErrorNumber } from '../errors/jobErrorNumber.ts';
import { SalesListKind, type SalesListSpec } from '../marketplaceLists/salesListRecords.ts';
import { JobKind, type QueuedJob } from '../queue/jobKinds.ts';
import { isJobWaitingOrInProgress, type JobQueue } from '../queue/jobQueue.ts';
import { isStillAhead } from '../shared/notedTimes.ts';
import type { AccountWithPlatform } from './intervalJobs.ts';
import { type IntervalShortening, shortenedSeconds } from './intervalShortening.ts';

export type SalesListOfAccount = {
  readonly platformAccountId: string;
  readonly salesListSpec: SalesListSpec;
  /** Between the end of one reading and the start of the next. */
  readonly readingIntervalSeconds: number;
};

export enum SalesListReadingStatusKind {
  /** Also after a reading that left the queue unfinished. */
  NOT_READ_YET = 'NOT_READ_YET',
  QUEUED_OR_READING = 'QUEUED_OR_READING',
  WAITING_FOR_NEXT_READING = 'WAITING_FOR_NEXT_READING',
}

export type SalesListReadingStatus =
  | {
      readonly kind:
        | SalesListReadingStatusKind.NOT_READ_YET
        | SalesListReadingStatusKind.QUEUED_OR_READING;
    }
  | {
      readonly kind: SalesListReadingStatusKind.WAITING_FOR_NEXT_READING;
      readonly nextReadingTime: Date;
    };

export type SalesListWithStatus = SalesListOfAccount & {
  readonly readingStatus: SalesListReadingStatus;
};

export type SalesListReadingJob = QueuedJob & { readonly salesList: SalesListOfAccount };

const READING_INTERVAL_SECONDS = 120;
/** Where another list shows the new sales. */
const HISTORY_BESIDE_ACTIVE_INTERVAL_SECONDS = 300;

export function decideSalesListReadingIntervals(
  declaredSpecs: readonly SalesListSpec[],
): readonly Pick<SalesListOfAccount, 'salesListSpec' | 'readingIntervalSeconds'>[] {
  return declaredSpecs.map((salesListSpec) => {
    const { listKind, platformCode } = salesListSpec;
    const ofPlatform = declaredSpecs.filter((spec) => spec.platformCode === platformCode);
    const declarationCount = ofPlatform.filter((spec) => spec.listKind === listKind).length;
    if (declarationCount > 1) {
      throw new CallerMistakeError(JobErrorNumber.SALES_LIST_SPEC_DECLARED_TWICE, {
        platformCode,
        listKind,
        declarationCount,
      });
    }
    const isBesideActive =
      listKind === SalesListKind.HISTORY &&
      ofPlatform.some((spec) => spec.listKind === SalesListKind.ACTIVE);
    return {
      salesListSpec,
      readingIntervalSeconds: isBesideActive
        ? HISTORY_BESIDE_ACTIVE_INTERVAL_SECONDS
        : READING_INTERVAL_SECONDS,
    };
  });
}

export function salesListReadingIntervalsOfAccounts(
  accounts: readonly AccountWithPlatform[],
  declaredSpecs: readonly SalesListSpec[],
  intervalShortening: IntervalShortening,
): readonly SalesListOfAccount[] {
  const declaredLists = decideSalesListReadingIntervals(declaredSpecs);
  return accounts.flatMap(({ platformAccountId, platformCode }) =>
    declaredLists
      .filter(({ salesListSpec }) => salesListSpec.platformCode === platformCode)
      .map(({ readingIntervalSeconds, salesListSpec }) => ({
        platformAccountId,
        salesListSpec,
        readingIntervalSeconds: shortenedSeconds(readingIntervalSeconds, intervalShortening),
      })),
  );
}

export function salesListReadingJobOf(salesList: SalesListOfAccount): SalesListReadingJob {
  const { platformAccountId, readingIntervalSeconds, salesListSpec } = salesList;
  return {
    platformAccountId,
    jobKind: JobKind.SALES_LIST_READ,
    jobIdentity: readingIdentityOf(salesList),
    salesList: { platformAccountId, salesListSpec, readingIntervalSeconds },
  };
}

export function attachSalesListReadingStatuses(
  salesLists: readonly SalesListOfAccount[],
  rememberedLists: readonly SalesListWithStatus[],
  jobQueue: JobQueue,
): readonly SalesListWithStatus[] {
  return salesLists.map((salesList) => {
    const jobIdentity = readingIdentityOf(salesList);
    if (isJobWaitingOrInProgress(jobQueue, { jobIdentity })) {
      const kind = SalesListReadingStatusKind.QUEUED_OR_READING;
      return { ...salesList, readingStatus: { kind } };
    }
    const remembered = rememberedLists.find((one) => readingIdentityOf(one) === jobIdentity);
    return {
      ...salesList,
      readingStatus:
        remembered?.readingStatus.kind === SalesListReadingStatusKind.WAITING_FOR_NEXT_READING
          ? remembered.readingStatus
          : { kind: SalesListReadingStatusKind.NOT_READ_YET },
    };
  });
}

export function decideSalesListReadingPlan(
  now: Date,
  salesLists: readonly SalesListWithStatus[],
  loggedInAccountIds: ReadonlySet<string>,
): readonly SalesListWithStatus[] {
  checkEachAppearsOnce(salesLists);
  const due = salesLists.filter(
    (salesList) => loggedInAccountIds.has(salesList.platformAccountId) && isDue(now, salesList),
  );
  const isActive = ({ salesListSpec }: SalesListOfAccount): boolean =>
    salesListSpec.listKind === SalesListKind.ACTIVE;
  return [...due.filter(isActive), ...due.filter((one) => !isActive(one))];
}

/** Notes when the list is read next. One that was forgotten with its account is not added again. */
export function rememberFinishedSalesListReading(
  rememberedLists: readonly SalesListWithStatus[],
  finished: { readonly salesList: SalesListOfAccount; readonly finishedAt: Date },
  now: Date,
): readonly SalesListWithStatus[] {
  const identity = readingIdentityOf(finished.salesList);
  return rememberedLists.map((salesList) =>
    readingIdentityOf(salesList) === identity
      ? {
          ...salesList,
          readingStatus: {
            kind: SalesListReadingStatusKind.WAITING_FOR_NEXT_READING,
            nextReadingTime: decideNextSalesListReadingTime(
              finished.finishedAt,
              now,
              salesList.readingIntervalSeconds,
            ),
          },
        }
      : salesList,
  );
}

export function decideNextSalesListReadingTime(
  finishedAt: Date,
  now: Date,
  readingIntervalSeconds: number,
): Date {
  return secondsAfter(finishedAt < now ? finishedAt : now, readingIntervalSeconds);
}

const readingIdentityOf = ({ platformAccountId, salesListSpec }: SalesListOfAccount): string =>
  `SALES_LIST_READING:${platformAccountId}:${salesListSpec.listKind}`;

const secondsAfter = (time: Date, seconds: number): Date =>
  new Date(time.getTime() + seconds * 1000);

function isDue(now: Date, { readingIntervalSeconds, readingStatus }: SalesListWithStatus): boolean {
  return readingStatus.kind === SalesListReadingStatusKind.WAITING_FOR_NEXT_READING
    ? !isStillAhead(readingStatus.nextReadingTime, readingIntervalSeconds * 1000, now)
    : readingStatus.kind === SalesListReadingStatusKind.NOT_READ_YET;
}

function checkEachAppearsOnce(salesLists: readonly SalesListOfAccount[]): void {
  for (const salesList of salesLists) {
    const identity = readingIdentityOf(salesList);
    const appearanceCount = salesLists.filter((one) => readingIdentityOf(one) === identity).length;
    if (appearanceCount === 1) continue;
    throw new CallerMistakeError(JobErrorNumber.SALES_LIST_OF_ACCOUNT_APPEARS_TWICE, {
      platformAccountId: salesList.platformAccountId,
      listKind: salesList.salesListSpec.listKind,
      appearanceCount,
    });
  }
}
