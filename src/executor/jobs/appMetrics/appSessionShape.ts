import * as z from 'zod/mini';
import {
  fits,
  readAs,
  readableTimeText,
  textMatching,
  wholeNumberBetween,
} from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import { platformCodeText } from './appMetric.ts';

export enum AppSessionEndKind {
  QUIT = 'QUIT',
  /** Found unfinished at the next start. */
  CRASH = 'CRASH',
  UNKNOWN = 'UNKNOWN',
}

/** One run of the executor on a PC. */
export type AppSessionStart = {
  readonly sessionId: string;
  readonly deviceId: string | null;
  readonly operatingSystem: string;
  readonly operatingSystemVersion: string;
  readonly startedAt: string;
};

export type AppSessionEnding = {
  readonly endedAt: string;
  readonly endKind: AppSessionEndKind;
};

export type AppEvent = {
  readonly eventId: string;
  readonly name: string;
  readonly parameters: Readonly<Record<string, boolean | number | string>>;
  readonly occurredAt: string;
};

/** What went on since the heartbeat before. */
export type AppSessionHeartbeat = {
  readonly sequenceNumber: number;
  readonly windowSeconds: number;
  readonly foregroundSeconds: number;
  readonly sleepSeconds: number;
  readonly jobFailureCount: number;
  readonly jobRuns: readonly { readonly jobKind: string; readonly runCount: number }[];
  readonly platformActivities: readonly {
    readonly platformCode: string;
    readonly loggedInSeconds: number;
    readonly hasFailedHealthCheck: boolean;
  }[];
};

/** What an aggregate of metrics tells of the app session. */
export type AppSessionPart = {
  readonly start: AppSessionStart;
  readonly ending: AppSessionEnding | null;
  readonly heartbeat: AppSessionHeartbeat | null;
  readonly appEvents: readonly AppEvent[];
};

/** Stored while the session runs: a start that finds it knows of a crash. */
export type AppSessionInProgress = {
  readonly start: AppSessionStart;
  readonly lastSeenAt: string;
};

export const APP_EVENT_LIMIT_PER_AGGREGATE = 200;
export const APP_SESSION_IN_PROGRESS_STORAGE_NAME = 'appSessionInProgress.v1';
export const HEARTBEAT_WINDOW_SECONDS_MAX = 3600;
export const HEARTBEAT_COUNT_MAX = 10_000;
export const HEARTBEAT_JOB_KIND_LIMIT = 32;
export const HEARTBEAT_PLATFORM_LIMIT = 16;
const APP_EVENT_PARAMETER_LIMIT = 16;
const APP_EVENT_NUMBER_MAX = 10 ** 12;

const idText = textMatching(/^[A-Za-z0-9-]{1,64}$/);
const operatingSystemText = textMatching(/^[a-z][a-z0-9_]{0,31}$/);
const operatingSystemVersionText = textMatching(/^[A-Za-z0-9 ._;:,/()+-]{0,64}$/);
export const jobKindText = textMatching(/^[A-Z][A-Z0-9_]{0,23}$/);

/** What the server would refuse is left out, so that the rest of the session still reaches it. */
export function appSessionStartOf(session: {
  readonly sessionId: string;
  readonly deviceId: string | null;
  readonly operatingSystem: string;
  readonly operatingSystemVersion: string;
  readonly startedAt: Date;
}): AppSessionStart {
  const { deviceId, operatingSystem, operatingSystemVersion, sessionId, startedAt } = session;
  return {
    sessionId,
    deviceId: fits(idText, deviceId) ? deviceId : null,
    operatingSystem: fits(operatingSystemText, operatingSystem) ? operatingSystem : 'unknown',
    operatingSystemVersion: fits(operatingSystemVersionText, operatingSystemVersion)
      ? operatingSystemVersion
      : '',
    startedAt: startedAt.toISOString(),
  };
}

export const sendableAppEvent = z.object({
  eventId: idText,
  name: textMatching(/^[a-z][a-z0-9_]{0,63}$/),
  parameters: z
    .record(
      textMatching(/^[a-z][a-z0-9_]{0,31}$/),
      z.union([
        z.boolean(),
        wholeNumberBetween(-APP_EVENT_NUMBER_MAX, APP_EVENT_NUMBER_MAX),
        textMatching(/^[A-Za-z0-9_]{0,32}$/),
      ]),
    )
    .check(z.refine((parameters) => Object.keys(parameters).length <= APP_EVENT_PARAMETER_LIMIT)),
  occurredAt: readableTimeText,
});

const appSessionStart = z.object({
  sessionId: idText,
  deviceId: z.nullable(idText),
  operatingSystem: operatingSystemText,
  operatingSystemVersion: operatingSystemVersionText,
  startedAt: readableTimeText,
});

const heartbeatCount = wholeNumberBetween(0, HEARTBEAT_COUNT_MAX);
const windowPart = wholeNumberBetween(0, HEARTBEAT_WINDOW_SECONDS_MAX);
const heartbeat = z
  .object({
    sequenceNumber: wholeNumberBetween(1, 2 ** 31 - 1),
    windowSeconds: wholeNumberBetween(1, HEARTBEAT_WINDOW_SECONDS_MAX),
    foregroundSeconds: windowPart,
    sleepSeconds: windowPart,
    jobFailureCount: heartbeatCount,
    jobRuns: listOf(z.object({ jobKind: jobKindText, runCount: heartbeatCount })),
    platformActivities: listOf(
      z.object({
        platformCode: platformCodeText,
        loggedInSeconds: windowPart,
        hasFailedHealthCheck: z.boolean(),
      }),
    ),
  })
  .check(z.refine(isConsistentHeartbeat));

/** What the server takes. */
export const endpointShapedAppSession = z.object({
  start: appSessionStart,
  ending: z.nullable(z.object({ endedAt: readableTimeText, endKind: z.enum(AppSessionEndKind) })),
  heartbeat: z.nullable(heartbeat),
  appEvents: z.array(sendableAppEvent).check(z.maxLength(APP_EVENT_LIMIT_PER_AGGREGATE)),
});

/** Null for a stored value that is not in shape. */
export const readAppSessionInProgress = readAs<AppSessionInProgress>(
  z.object({ start: appSessionStart, lastSeenAt: readableTimeText }),
);

function isConsistentHeartbeat(sent: AppSessionHeartbeat): boolean {
  const { foregroundSeconds, jobRuns, platformActivities, sleepSeconds, windowSeconds } = sent;
  const uptimeSeconds = windowSeconds - sleepSeconds;
  return (
    foregroundSeconds <= uptimeSeconds &&
    platformActivities.every(({ loggedInSeconds }) => loggedInSeconds <= uptimeSeconds) &&
    isDistinctUpTo(
      jobRuns.map(({ jobKind }) => jobKind),
      HEARTBEAT_JOB_KIND_LIMIT,
    ) &&
    isDistinctUpTo(
      platformActivities.map(({ platformCode }) => platformCode),
      HEARTBEAT_PLATFORM_LIMIT,
    )
  );
}

function isDistinctUpTo(names: readonly string[], limit: number): boolean {
  return names.length <= limit && new Set(names).size === names.length;
}
