import { fits } from '#shared/relayedValues.ts';
import type { ElapsedActivity } from '../shared/loginTransitions.ts';
import { platformCodeText } from './appMetric.ts';
import {
  type AppSessionEnding,
  AppSessionEndKind,
  type AppSessionHeartbeat,
  type AppSessionInProgress,
  type AppSessionPart,
  type AppSessionStart,
  HEARTBEAT_COUNT_MAX,
  HEARTBEAT_JOB_KIND_LIMIT,
  HEARTBEAT_PLATFORM_LIMIT,
  HEARTBEAT_WINDOW_SECONDS_MAX,
  jobKindText,
} from './appSessionShape.ts';

/** What was seen since the last heartbeat. */
export type AccumulatedActivity = ElapsedActivity & {
  /** Awake, with Selvio in front. */
  readonly foregroundMilliseconds: number;
  readonly loggedInMillisecondsByPlatform: ReadonlyMap<string, number>;
  readonly runCountByJobKind: ReadonlyMap<string, number>;
};

export const NO_ACCUMULATED_ACTIVITY: AccumulatedActivity = {
  awakeMilliseconds: 0,
  sleepMilliseconds: 0,
  foregroundMilliseconds: 0,
  loggedInMillisecondsByPlatform: new Map(),
  runCountByJobKind: new Map(),
};

/** Observations come every few seconds; after a longer gap, the PC has slept. */
export const SLEEP_GAP_MILLISECONDS = 150_000;
const LOGGED_IN_MILLISECONDS_MIN = 1000;

/** A clock that was set back adds nothing. */
export function elapsedActivityOf(lastObservedAt: Date, now: Date): ElapsedActivity {
  const elapsed = Math.max(0, now.getTime() - lastObservedAt.getTime());
  return elapsed > SLEEP_GAP_MILLISECONDS
    ? { awakeMilliseconds: 0, sleepMilliseconds: elapsed }
    : { awakeMilliseconds: elapsed, sleepMilliseconds: 0 };
}

export function accumulateObservedActivity(
  accumulated: AccumulatedActivity,
  observation: {
    readonly elapsed: ElapsedActivity;
    readonly isInForeground: boolean;
    readonly loggedInPlatformCodes: readonly string[];
  },
): AccumulatedActivity {
  const { elapsed, isInForeground, loggedInPlatformCodes } = observation;
  return mergeAccumulatedActivities(accumulated, {
    ...elapsed,
    foregroundMilliseconds: isInForeground ? elapsed.awakeMilliseconds : 0,
    loggedInMillisecondsByPlatform: new Map(
      loggedInPlatformCodes.map((platformCode) => [platformCode, elapsed.awakeMilliseconds]),
    ),
    runCountByJobKind: new Map(),
  });
}

export function accumulateJobRun(
  accumulated: AccumulatedActivity,
  jobKind: string,
): AccumulatedActivity {
  const { runCountByJobKind } = accumulated;
  return {
    ...accumulated,
    runCountByJobKind: sumOf(runCountByJobKind, new Map([[jobKind, 1]])),
  };
}

export function mergeAccumulatedActivities(
  first: AccumulatedActivity,
  second: AccumulatedActivity,
): AccumulatedActivity {
  return {
    awakeMilliseconds: first.awakeMilliseconds + second.awakeMilliseconds,
    sleepMilliseconds: first.sleepMilliseconds + second.sleepMilliseconds,
    foregroundMilliseconds: first.foregroundMilliseconds + second.foregroundMilliseconds,
    loggedInMillisecondsByPlatform: sumOf(
      first.loggedInMillisecondsByPlatform,
      second.loggedInMillisecondsByPlatform,
    ),
    runCountByJobKind: sumOf(first.runCountByJobKind, second.runCountByJobKind),
  };
}

/** Null for less than a second. When there is more time than a heartbeat can tell, sleep is cut first. */
export function heartbeatOf(
  accumulated: AccumulatedActivity,
  sequenceNumber: number,
  jobFailureCount: number,
): AppSessionHeartbeat | null {
  const { awakeMilliseconds, foregroundMilliseconds, sleepMilliseconds } = accumulated;
  const uptimeSeconds = Math.min(HEARTBEAT_WINDOW_SECONDS_MAX, wholeSeconds(awakeMilliseconds));
  const windowSeconds = Math.min(
    HEARTBEAT_WINDOW_SECONDS_MAX,
    wholeSeconds(awakeMilliseconds + sleepMilliseconds),
  );
  if (windowSeconds < 1) return null;
  return {
    sequenceNumber,
    windowSeconds,
    foregroundSeconds: Math.min(uptimeSeconds, wholeSeconds(foregroundMilliseconds)),
    sleepSeconds: windowSeconds - uptimeSeconds,
    jobFailureCount: Math.min(jobFailureCount, HEARTBEAT_COUNT_MAX),
    jobRuns: sortedEntries(accumulated.runCountByJobKind)
      .filter(([jobKind]) => fits(jobKindText, jobKind))
      .slice(0, HEARTBEAT_JOB_KIND_LIMIT)
      .map(([jobKind, runCount]) => ({
        jobKind,
        runCount: Math.min(runCount, HEARTBEAT_COUNT_MAX),
      })),
    platformActivities: sortedEntries(accumulated.loggedInMillisecondsByPlatform)
      .filter(
        ([platformCode, milliseconds]) =>
          fits(platformCodeText, platformCode) && milliseconds >= LOGGED_IN_MILLISECONDS_MIN,
      )
      .slice(0, HEARTBEAT_PLATFORM_LIMIT)
      .map(([platformCode, milliseconds]) => ({
        platformCode,
        loggedInSeconds: Math.min(uptimeSeconds, wholeSeconds(milliseconds)),
        hasFailedHealthCheck: false,
      })),
  };
}

export function crashedAppSessionOf({ lastSeenAt, start }: AppSessionInProgress): AppSessionPart {
  return {
    start,
    ending: endingOf(start, new Date(lastSeenAt), AppSessionEndKind.CRASH),
    heartbeat: null,
    appEvents: [],
  };
}

export function quitAppSessionEndingOf(start: AppSessionStart, now: Date): AppSessionEnding {
  return endingOf(start, now, AppSessionEndKind.QUIT);
}

/** The end is never before the start, even when the clock was set back. */
function endingOf(
  { startedAt }: AppSessionStart,
  at: Date,
  endKind: AppSessionEndKind,
): AppSessionEnding {
  const endedAt = new Date(Math.max(Date.parse(startedAt), at.getTime())).toISOString();
  return { endedAt, endKind };
}

function sumOf(
  first: ReadonlyMap<string, number>,
  second: ReadonlyMap<string, number>,
): ReadonlyMap<string, number> {
  const sum = new Map(first);
  for (const [name, count] of second) sum.set(name, (sum.get(name) ?? 0) + count);
  return sum;
}

const nameOrder = new Intl.Collator('en');
function sortedEntries(counts: ReadonlyMap<string, number>): readonly [string, number][] {
  return [...counts].toSorted(([one], [other]) => nameOrder.compare(one, other));
}

function wholeSeconds(milliseconds: number): number {
  return Math.floor(milliseconds / 1000);
}
