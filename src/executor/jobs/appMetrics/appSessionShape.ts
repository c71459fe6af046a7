import {
  type Check,
  eitherOf,
  isReadableTimeText,
  isTruthValue,
  listOf,
  nullOr,
  oneOf,
  recordOf,
  textMatching,
  wholeNumberBetween,
} from '#shared/relayedValues.ts';
import { isPlatformCodeText } from './appMetric.ts';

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

const isIdText = textMatching(/^[A-Za-z0-9-]{1,64}$/);
const isOperatingSystemText = textMatching(/^[a-z][a-z0-9_]{0,31}$/);
const isOperatingSystemVersionText = textMatching(/^[A-Za-z0-9 ._;:,/()+-]{0,64}$/);
export const isJobKindText = textMatching(/^[A-Z][A-Z0-9_]{0,23}$/);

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
    deviceId: isIdText(deviceId) ? deviceId : null,
    operatingSystem: isOperatingSystemText(operatingSystem) ? operatingSystem : 'unknown',
    operatingSystemVersion: isOperatingSystemVersionText(operatingSystemVersion)
      ? operatingSystemVersion
      : '',
    startedAt: startedAt.toISOString(),
  };
}

const isParameterName = textMatching(/^[a-z][a-z0-9_]{0,31}$/);
const isParameterValue = eitherOf(
  isTruthValue,
  eitherOf(
    wholeNumberBetween(-APP_EVENT_NUMBER_MAX, APP_EVENT_NUMBER_MAX),
    textMatching(/^[A-Za-z0-9_]{0,32}$/),
  ),
);
const isParameters: Check<AppEvent['parameters']> = (value): value is AppEvent['parameters'] => {
  if (!recordOf({})(value)) return false;
  const parameters = Object.entries(value);
  return (
    parameters.length <= APP_EVENT_PARAMETER_LIMIT &&
    parameters.every(([name, parameter]) => isParameterName(name) && isParameterValue(parameter))
  );
};

export const isSendableAppEvent: Check<AppEvent> = recordOf({
  eventId: isIdText,
  name: textMatching(/^[a-z][a-z0-9_]{0,63}$/),
  parameters: isParameters,
  occurredAt: isReadableTimeText,
});

const isStart: Check<AppSessionStart> = recordOf({
  sessionId: isIdText,
  deviceId: nullOr(isIdText),
  operatingSystem: isOperatingSystemText,
  operatingSystemVersion: isOperatingSystemVersionText,
  startedAt: isReadableTimeText,
});

const isHeartbeatCount = wholeNumberBetween(0, HEARTBEAT_COUNT_MAX);
const isWindowPart = wholeNumberBetween(0, HEARTBEAT_WINDOW_SECONDS_MAX);
const isHeartbeatRecord: Check<AppSessionHeartbeat> = recordOf({
  sequenceNumber: wholeNumberBetween(1, 2 ** 31 - 1),
  windowSeconds: wholeNumberBetween(1, HEARTBEAT_WINDOW_SECONDS_MAX),
  foregroundSeconds: isWindowPart,
  sleepSeconds: isWindowPart,
  jobFailureCount: isHeartbeatCount,
  jobRuns: listOf(recordOf({ jobKind: isJobKindText, runCount: isHeartbeatCount })),
  platformActivities: listOf(
    recordOf({
      platformCode: isPlatformCodeText,
      loggedInSeconds: isWindowPart,
      hasFailedHealthCheck: isTruthValue,
    }),
  ),
});

const isHeartbeat: Check<AppSessionHeartbeat> = (value): value is AppSessionHeartbeat => {
  if (!isHeartbeatRecord(value)) return false;
  const { foregroundSeconds, jobRuns, platformActivities, sleepSeconds, windowSeconds } = value;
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
};

const isAppSession: Check<AppSessionPart> = recordOf({
  start: isStart,
  ending: nullOr(recordOf({ endedAt: isReadableTimeText, endKind: oneOf(AppSessionEndKind) })),
  heartbeat: nullOr(isHeartbeat),
  appEvents: listOf(isSendableAppEvent),
});

/** What the server takes. */
export const isEndpointShapedAppSession: Check<AppSessionPart> = (value): value is AppSessionPart =>
  isAppSession(value) && value.appEvents.length <= APP_EVENT_LIMIT_PER_AGGREGATE;

const isInProgress: Check<AppSessionInProgress> = recordOf({
  start: isStart,
  lastSeenAt: isReadableTimeText,
});

/** Null for a stored value that is not in shape. */
export function readAppSessionInProgress(storedValue: unknown): AppSessionInProgress | null {
  return isInProgress(storedValue) ? storedValue : null;
}

function isDistinctUpTo(names: readonly string[], limit: number): boolean {
  return names.length <= limit && new Set(names).size === names.length;
}
