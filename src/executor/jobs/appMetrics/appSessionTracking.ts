import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { fits } from '#shared/relayedValues.ts';
import { Turns } from '#shared/turns.ts';
import { LoginStatus } from '../shared/loginStatePolicy.ts';
import {
  LOGIN_WATCH_AT_START,
  type LoginWatch,
  watchLoginTransitions,
} from '../shared/loginTransitions.ts';
import {
  type AccumulatedActivity,
  accumulateJobRun,
  accumulateObservedActivity,
  crashedAppSessionOf,
  elapsedActivityOf,
  heartbeatOf,
  mergeAccumulatedActivities,
  NO_ACCUMULATED_ACTIVITY,
  quitAppSessionEndingOf,
} from './appSessionActivity.ts';
import {
  APP_EVENT_LIMIT_PER_AGGREGATE,
  APP_SESSION_IN_PROGRESS_STORAGE_NAME,
  type AppEvent,
  type AppSessionInProgress,
  type AppSessionPart,
  type AppSessionStart,
  readAppSessionInProgress,
  sendableAppEvent,
} from './appSessionShape.ts';

export type AppSessionTrackingPorts = Pick<JobPorts, 'clock' | 'jobFailures'> & {
  readonly deviceStorage: DeviceStorage;
  readonly selvioForeground: { readonly isSelvioInForeground: () => boolean };
  readonly appEventIds: { readonly issueAppEventId: () => string };
};

export type ObservedPlatformLogin = {
  readonly platformCode: string;
  readonly loginStatus: LoginStatus;
};

/** To be confirmed once it is stored in the outbox, or else returned. */
export type TakenAppSession = {
  readonly appSession: AppSessionPart;
  readonly takenActivity: AccumulatedActivity;
  readonly takenAppEvents: readonly AppEvent[];
  readonly leftOutAppEventCount: number;
};

/** Follows one run of the executor, and finds out at the next start when it ended in a crash. */
export class AppSessionTracking {
  readonly #start: AppSessionStart;
  readonly #ports: AppSessionTrackingPorts;
  #accumulated = NO_ACCUMULATED_ACTIVITY;
  #pendingAppEvents: readonly AppEvent[] = [];
  #leftOutAppEventCount = 0;
  #loginWatch: LoginWatch = LOGIN_WATCH_AT_START;
  #platformLogins: readonly ObservedPlatformLogin[] = [];
  #lastObservedAt: Date;
  #nextSequenceNumber = 1;
  #isMarked = false;
  /** The stored mark tells the next start of a crash. Changed in turns: no late write may bring it back. */
  readonly #markTurns = new Turns();

  constructor(start: AppSessionStart, ports: AppSessionTrackingPorts) {
    this.#start = start;
    this.#ports = ports;
    this.#lastObservedAt = ports.clock.now();
  }

  observeAppActivity(platformLogins: readonly ObservedPlatformLogin[]): void {
    try {
      this.#platformLogins = platformLogins;
      this.#observeUntilNow();
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
    }
    void this.#changeMark(() => this.#writeMark());
  }

  countJobRun(jobKind: string): void {
    this.#accumulated = accumulateJobRun(this.#accumulated, jobKind);
  }

  takeAppSessionForAggregate(jobFailureCount: number, isEnding: boolean): TakenAppSession {
    const now = this.#observeUntilNow();
    const takenActivity = this.#accumulated;
    const takenAppEvents = this.#pendingAppEvents.filter((event) => fits(sendableAppEvent, event));
    const unsendableCount = this.#pendingAppEvents.length - takenAppEvents.length;
    const taken = {
      appSession: {
        start: this.#start,
        ending: isEnding ? quitAppSessionEndingOf(this.#start, now) : null,
        heartbeat: heartbeatOf(takenActivity, this.#nextSequenceNumber, jobFailureCount),
        appEvents: takenAppEvents,
      },
      takenActivity,
      takenAppEvents,
      leftOutAppEventCount: this.#leftOutAppEventCount + unsendableCount,
    };
    this.#accumulated = NO_ACCUMULATED_ACTIVITY;
    this.#pendingAppEvents = [];
    this.#leftOutAppEventCount = 0;
    return taken;
  }

  confirmTakenAppSession({ appSession }: TakenAppSession): void {
    if (appSession.heartbeat) this.#nextSequenceNumber += 1;
    if (!appSession.ending) return;
    void this.#changeMark(async () => {
      this.#isMarked = false;
      await this.#ports.deviceStorage.removeStoredValue(APP_SESSION_IN_PROGRESS_STORAGE_NAME);
    });
  }

  /** `leftOutAppEventCount` is not added back: the caller keeps that number among its metrics. */
  returnUntakenAppSession({ takenActivity, takenAppEvents }: TakenAppSession): void {
    this.#accumulated = mergeAccumulatedActivities(takenActivity, this.#accumulated);
    this.#keepNewestAppEvents([...takenAppEvents, ...this.#pendingAppEvents]);
  }

  readPreviousAppSession(): Promise<{
    readonly crashedAppSession: AppSessionPart | null;
    readonly isNotInShape: boolean;
  }> {
    return this.#markTurns.take(async () => {
      const storedValue = await this.#ports.deviceStorage.readStoredValue(
        APP_SESSION_IN_PROGRESS_STORAGE_NAME,
      );
      const mark = readAppSessionInProgress(storedValue);
      const isOfOtherSession = mark !== null && mark.start.sessionId !== this.#start.sessionId;
      return {
        crashedAppSession: isOfOtherSession ? crashedAppSessionOf(mark) : null,
        isNotInShape: storedValue !== undefined && mark === null,
      };
    });
  }

  markAppSessionInProgress(): Promise<void> {
    this.#lastObservedAt = this.#ports.clock.now();
    return this.#changeMark(() => {
      this.#isMarked = true;
      return this.#writeMark();
    });
  }

  #observeUntilNow(): Date {
    const now = this.#ports.clock.now();
    const elapsed = elapsedActivityOf(this.#lastObservedAt, now);
    this.#lastObservedAt = now;
    this.#accumulated = accumulateObservedActivity(this.#accumulated, {
      elapsed,
      isInForeground: this.#ports.selvioForeground.isSelvioInForeground(),
      loggedInPlatformCodes: this.#platformLogins
        .filter(({ loginStatus }) => loginStatus === LoginStatus.LOGGED_IN)
        .map(({ platformCode }) => platformCode),
    });
    const { loginTransitions, loginWatch } = watchLoginTransitions(
      this.#loginWatch,
      this.#platformLogins.map(({ loginStatus, platformCode }) => ({
        platformCode,
        isLoggedIn:
          loginStatus === LoginStatus.UNDETERMINED ? null : loginStatus === LoginStatus.LOGGED_IN,
      })),
      elapsed,
    );
    this.#loginWatch = loginWatch;
    this.#keepNewestAppEvents([
      ...this.#pendingAppEvents,
      ...loginTransitions.map(({ name, parameters }) => ({
        eventId: this.#ports.appEventIds.issueAppEventId(),
        name,
        parameters,
        occurredAt: now.toISOString(),
      })),
    ]);
    return now;
  }

  #keepNewestAppEvents(appEvents: readonly AppEvent[]): void {
    this.#pendingAppEvents = appEvents.slice(-APP_EVENT_LIMIT_PER_AGGREGATE);
    this.#leftOutAppEventCount += appEvents.length - this.#pendingAppEvents.length;
  }

  async #writeMark(): Promise<void> {
    if (!this.#isMarked) return;
    const mark: AppSessionInProgress = {
      start: this.#start,
      lastSeenAt: this.#ports.clock.now().toISOString(),
    };
    await this.#ports.deviceStorage.writeStoredValue(APP_SESSION_IN_PROGRESS_STORAGE_NAME, mark);
  }

  async #changeMark(change: () => Promise<void>): Promise<void> {
    try {
      await this.#markTurns.take(change);
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
    }
  }
}
