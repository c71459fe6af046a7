import type { LoginCheckPort } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import type { AppMetric } from '#executor/jobs/appMetrics/appMetric.ts';
import {
  appMetricOfLoginNotConfirmed,
  appMetricOfLoginPageSnapshot,
} from '#executor/jobs/appMetrics/appMetricBuilders.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  type ConcludedLoginCheck,
  decideLoginNotConfirmedCounting,
  LOGIN_NOT_CONFIRMED_COUNTS_AT_START,
  type LoginNotConfirmedCounts,
  type LoginNotConfirmedReason,
  loginConfirmedAgainLogLineOf,
  loginNotConfirmedLogLineOf,
  loginNotConfirmedLogLineOfNeverLoggedInPlatform,
  loginPageSnapshotKindToCount,
  UNREADABLE_LOGIN_PAGE_SNAPSHOT_KIND,
} from './loginNotConfirmedPolicy.ts';

export type LoginNotConfirmedReasonCountingPorts = Pick<JobPorts, 'clock' | 'jobFailures'> & {
  readonly appMetricsSending: { readonly countAppMetric: (metric: AppMetric) => void };
  readonly loginNotConfirmedLogs: {
    readonly logLoginNotConfirmed: (line: string) => void;
    readonly logLoginConfirmedAgain: (line: string) => void;
  };
  readonly loginPageSnapshotReadingOf: (
    platformCode: string,
  ) => NonNullable<LoginCheckPort['loginPageSnapshotReading']> | null;
  /** Whether the seller has ever been logged in there. */
  readonly hasLoggedInPlatformAccount: (platformCode: string) => boolean;
};

/** Tells the developers why logins can't be confirmed on the sellers' PCs. Never fails. */
export class LoginNotConfirmedReasonCounting {
  readonly #ports: LoginNotConfirmedReasonCountingPorts;
  readonly #countsByPlatform = new Map<string, LoginNotConfirmedCounts>();

  constructor(ports: LoginNotConfirmedReasonCountingPorts) {
    this.#ports = ports;
  }

  async countAfterLoginCheck(
    platformCode: string,
    concludedCheck: ConcludedLoginCheck,
  ): Promise<void> {
    try {
      const { clock, loginNotConfirmedLogs } = this.#ports;
      const { counts, isConfirmedAfterCountedReason, reasonToCount } =
        decideLoginNotConfirmedCounting(
          this.#countsByPlatform.get(platformCode) ?? LOGIN_NOT_CONFIRMED_COUNTS_AT_START,
          concludedCheck,
          clock.now(),
        );
      this.#countsByPlatform.set(platformCode, counts);
      if (isConfirmedAfterCountedReason) {
        loginNotConfirmedLogs.logLoginConfirmedAgain(loginConfirmedAgainLogLineOf(platformCode));
      }
      if (reasonToCount) await this.#count(platformCode, reasonToCount);
    } catch (failure) {
      this.#report(failure);
    }
  }

  async #count(platformCode: string, reason: LoginNotConfirmedReason): Promise<void> {
    const { appMetricsSending, hasLoggedInPlatformAccount, loginNotConfirmedLogs } = this.#ports;
    if (!hasLoggedInPlatformAccount(platformCode)) {
      loginNotConfirmedLogs.logLoginNotConfirmed(
        loginNotConfirmedLogLineOfNeverLoggedInPlatform(platformCode, reason),
      );
      return;
    }
    appMetricsSending.countAppMetric(appMetricOfLoginNotConfirmed(platformCode, reason));
    const snapshotKind = await this.#readSnapshotKind(platformCode);
    if (snapshotKind !== null) {
      appMetricsSending.countAppMetric(appMetricOfLoginPageSnapshot(platformCode, snapshotKind));
    }
    loginNotConfirmedLogs.logLoginNotConfirmed(
      loginNotConfirmedLogLineOf(platformCode, reason, snapshotKind),
    );
  }

  async #readSnapshotKind(platformCode: string): Promise<string | null> {
    try {
      const reading = this.#ports.loginPageSnapshotReadingOf(platformCode);
      return reading && loginPageSnapshotKindToCount(await reading.readLoginPageSnapshotKind());
    } catch (failure) {
      this.#report(failure);
      return UNREADABLE_LOGIN_PAGE_SNAPSHOT_KIND;
    }
  }

  #report(failure: unknown): void {
    try {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
    } catch {
      // Nobody is left to tell, and the login check must not suffer from its counting.
    }
  }
}
