import {
  type ClaimedTask,
  ClaimedTaskAction,
  decideClaimedTaskAction,
} from '#executor/jobs/claimedTasks/claimedTaskPolicy.ts';
import type { TaskKind } from '#executor/jobs/claimedTasks/taskSendingJobs.ts';
import {
  DEFAULT_UNIT_REST_MILLISECONDS,
  SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS,
} from '#executor/platformSessions/pacing/pacingSettings.ts';
import { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import type {
  ClaimOfServer,
  ExecutorPorts,
  MarketplaceAnswer,
  MarketplaceRequest,
} from './executorPorts.ts';
import { PLATFORM_ACCOUNTS, type PlatformAccount } from './platformAccounts.ts';
import type { ReferenceRules } from './referenceRules.ts';

/** Not sent at all: the marketplace asked for silence, or the task was lost on the way. */
export const UNSENT = 'UNSENT';

/** Asks marketplaces at their pace and keeps leases, for all jobs. */
export class ReferenceMarketplaceWork {
  readonly #ports: ExecutorPorts;
  readonly #rules: ReferenceRules;
  readonly #pacing: PlatformRequestPacing;
  readonly #loggedInAccountIds = new Set(
    PLATFORM_ACCOUNTS.map(({ platformAccountId }) => platformAccountId),
  );

  constructor(ports: ExecutorPorts, rules: ReferenceRules) {
    this.#ports = ports;
    this.#rules = rules;
    this.#pacing = new PlatformRequestPacing(
      { clock: ports.clock, wait: ports.wait, holdLog: { logSendingHeld: () => {} } },
      {
        defaultUnitRestMilliseconds: DEFAULT_UNIT_REST_MILLISECONDS,
        unitRestMillisecondsByPlatformCode: {},
        sendingHoldMillisecondsAfterRateLimits: SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS,
      },
    );
  }

  isLoggedIn({ platformAccountId }: PlatformAccount): boolean {
    return this.#loggedInAccountIds.has(platformAccountId);
  }

  /** Null when no answer came. */
  async ask(
    { platformAccountId, platformCode }: PlatformAccount,
    request: MarketplaceRequest,
    isStillWanted: () => boolean = () => true,
  ): Promise<MarketplaceAnswer | typeof UNSENT | null> {
    const { marketplace } = this.#ports;
    // Asked when the turn has come: a PC may have slept since the request was made.
    const send = async () => (isStillWanted() ? marketplace.send(platformCode, request) : UNSENT);
    const answer = this.#rules.isPaced
      ? await this.#pacing.sendPaced<Awaited<ReturnType<typeof send>>>({
          platformCode,
          send,
          httpStatusOfAnswer: (one) => (one === null || one === UNSENT ? null : one.httpStatus),
          answerWhileHeld: UNSENT,
        })
      : await send();
    if (answer !== null && answer !== UNSENT) {
      if (answer.httpStatus === 401) this.#loggedInAccountIds.delete(platformAccountId);
      if (answer.httpStatus === 200) this.#loggedInAccountIds.add(platformAccountId);
    }
    return answer;
  }

  claimedTaskOf(
    taskKind: TaskKind,
    { platformAccountId }: PlatformAccount,
    { claimId, leaseDurationSeconds, taskId }: ClaimOfServer,
    leaseRequestSentAt: Date,
  ): ClaimedTask {
    return {
      taskKind,
      taskId,
      platformAccountId,
      claimId,
      leaseDurationSeconds,
      leaseRequestSentAt,
      hasCalledPlatform: false,
      isLeaseRenewalRefused: false,
    };
  }

  /** Renews the lease when it is old, and gives the task as it is then. */
  async keep(task: ClaimedTask): Promise<{
    readonly task: ClaimedTask;
    readonly action: ClaimedTaskAction;
  }> {
    const action = this.actionFor(task);
    if (action !== ClaimedTaskAction.RENEW_LEASE) return { task, action };
    const renewed = await this.renew(task);
    return { task: renewed, action: this.actionFor(renewed) };
  }

  async renew(task: ClaimedTask): Promise<ClaimedTask> {
    const leaseRequestSentAt = this.#ports.clock.now();
    const answer = await this.#ports.server.renewLease(task);
    if (answer === null) return task;
    return answer.isRenewed
      ? { ...task, leaseRequestSentAt }
      : { ...task, isLeaseRenewalRefused: true };
  }

  /** `RENEW_LEASE` after a renewal: the server was not reached, and the old lease runs on. */
  actionFor(task: ClaimedTask): ClaimedTaskAction {
    return decideClaimedTaskAction(this.#ports.clock.now(), task, [...this.#loggedInAccountIds]);
  }
}
