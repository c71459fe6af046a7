import type { MessagedTrade, TradeMessagePort } from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import {
  PlatformOperationUnitKind,
  runInPlatformOperationUnit,
} from '#executor/jobs/adapterPorts/platformOperationUnitPort.ts';
import { SaleReadingKind } from '#executor/jobs/adapterPorts/salePorts.ts';
import { takeClaim } from '#executor/jobs/claimedTasks/claimedTaskTaking.ts';
import type { PerhapsDoneTasks } from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
  reportWritingSucceededEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import { JobKind, type QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { isTriageOfUnsentRequest } from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { OperatingDeviceTakeover } from '../claimedTasks/operatingDeviceTakeover.ts';
import {
  type ClaimedTask,
  isLeaseLongEnoughToWait,
  type TaskClaimAnswer,
} from '../shared/claimedTaskPolicy.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import type { JobClock } from '../shared/pcClock.ts';
import { PurchaseGreetingJobErrorNumber } from './purchaseGreetingErrorNumber.ts';
import { isGreetingInThread, PurchaseGreetingSendingOutcome } from './purchaseGreetingPolicy.ts';

export type ClaimedPurchaseGreeting = {
  readonly claimedTask: ClaimedTask;
  readonly tradeToMessage: MessagedTrade;
  /** Never blank. */
  readonly purchaseGreeting: string;
};

export type PurchaseGreetingTaskServer = {
  /** At most one. */
  readonly claimPurchaseGreetingTask: (
    platformAccountId: string,
  ) => Promise<TaskClaimAnswer<ClaimedPurchaseGreeting>>;
  readonly reportPurchaseGreetingResult: (
    claimed: ClaimedPurchaseGreeting,
    outcome: PurchaseGreetingSendingOutcome,
  ) => Promise<{ readonly isDelivered: boolean }>;
};

export type PurchaseGreetingSendingPorts = Pick<
  JobPorts,
  | 'accounts'
  | 'claimRefusals'
  | 'jobFailures'
  | 'loginEvidence'
  | 'platformAdapters'
  | 'platformOperationUnits'
> & {
  readonly clock: JobClock;
  readonly purchaseGreetingTaskServer: PurchaseGreetingTaskServer;
  readonly perhapsDoneTasks: PerhapsDoneTasks;
  readonly operatingDeviceTakeover: Pick<OperatingDeviceTakeover, 'readTakeoverTime'>;
  readonly sessionAccounts: {
    readonly sellerExternalAccountIdOf: (platformCode: string) => string | null;
  };
};

type GreetedMarketplace = {
  readonly platformCode: string;
  readonly adapter: PlatformAdapter;
  readonly tradeMessage: TradeMessagePort;
};

/** Greets a buyer once at most: a greeting that may have gone out is looked for, never repeated. */
export class PurchaseGreetingSending {
  readonly #ports: PurchaseGreetingSendingPorts;

  constructor(ports: PurchaseGreetingSendingPorts) {
    this.#ports = ports;
  }

  async sendPurchaseGreetingOf({
    platformAccountId,
  }: Pick<QueuedJob, 'platformAccountId'>): Promise<void> {
    const { perhapsDoneTasks, purchaseGreetingTaskServer } = this.#ports;
    const claim = takeClaim(
      this.#ports,
      { platformAccountId, jobKind: JobKind.PURCHASE_GREETING },
      await purchaseGreetingTaskServer.claimPurchaseGreetingTask(platformAccountId),
    );
    const claimed = claim?.claimedTasks[0];
    if (!claimed) return;
    const report = await purchaseGreetingTaskServer.reportPurchaseGreetingResult(
      claimed,
      await this.#outcomeOf(claimed),
    );
    if (report.isDelivered) await perhapsDoneTasks.removePerhapsDoneTask(claimed.claimedTask);
  }

  async #outcomeOf(claimed: ClaimedPurchaseGreeting): Promise<PurchaseGreetingSendingOutcome> {
    try {
      return (await this.#isGreeted(claimed))
        ? PurchaseGreetingSendingOutcome.SENT
        : PurchaseGreetingSendingOutcome.NOT_SENT;
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
      return PurchaseGreetingSendingOutcome.NOT_SENT;
    }
  }

  async #isGreeted(claimed: ClaimedPurchaseGreeting): Promise<boolean> {
    const { accounts, perhapsDoneTasks, platformOperationUnits } = this.#ports;
    const { platformAccountId, taskId } = claimed.claimedTask;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      'PurchaseGreetingSending',
    );
    const { tradeMessage } = adapter;
    if (!tradeMessage) {
      throw new CallerMistakeError(PurchaseGreetingJobErrorNumber.TRADE_MESSAGE_PORT_ABSENT, {
        platformCode,
        purchaseGreetingTaskId: taskId,
      });
    }
    if (!accounts.listLoggedInAccountIds().includes(platformAccountId)) return false;
    const note = await perhapsDoneTasks.readPerhapsDoneTask(claimed.claimedTask);
    if (!note.isRead) return false;
    const marketplace = { platformCode, adapter, tradeMessage };
    return runInPlatformOperationUnit(
      platformOperationUnits,
      { platformCode, unitKind: PlatformOperationUnitKind.SENDING },
      async () => {
        if (note.perhapsDoneTask) return (await this.#isInThread(claimed, marketplace)) === true;
        const isInThread = await this.#isSentByOtherPc(claimed, marketplace);
        if (isInThread !== null) return isInThread;
        return (await this.#isTradeOver(claimed, marketplace))
          ? false
          : this.#send(claimed, marketplace);
      },
    );
  }

  /** Null when it surely sent none, false when nobody can tell: its notes are not on this PC. */
  async #isSentByOtherPc(
    claimed: ClaimedPurchaseGreeting,
    marketplace: GreetedMarketplace,
  ): Promise<boolean | null> {
    const { clock, operatingDeviceTakeover } = this.#ports;
    if ((await operatingDeviceTakeover.readTakeoverTime(clock)) === null) return null;
    const isInThread = await this.#isInThread(claimed, marketplace);
    return isInThread === false ? null : isInThread === true;
  }

  /** Null when nobody can tell. */
  async #isInThread(
    { purchaseGreeting, tradeToMessage }: ClaimedPurchaseGreeting,
    { adapter, platformCode }: GreetedMarketplace,
  ): Promise<boolean | null> {
    const { loginEvidence, sessionAccounts } = this.#ports;
    const sellerId = sessionAccounts.sellerExternalAccountIdOf(platformCode);
    if (sellerId === null || !adapter.tradeMessageThreadReading) return null;
    const thread = await adapter.tradeMessageThreadReading.readTradeMessageThread(
      tradeToMessage,
      sellerId,
    );
    if (thread.isSucceeded) return isGreetingInThread(thread.succeededValue, purchaseGreeting);
    const { READING } = LoginEvidenceProcessing;
    reportAuthenticationEvidence(loginEvidence, platformCode, thread.triage, READING);
    return null;
  }

  /** A buyer may have cancelled before the server hears of it. Where nobody can tell, the trade goes on. */
  async #isTradeOver(
    { tradeToMessage }: ClaimedPurchaseGreeting,
    { adapter }: GreetedMarketplace,
  ): Promise<boolean> {
    const lookup = await adapter.saleConfirmationLookup?.lookUpSale(tradeToMessage);
    if (!lookup?.isRead) return false;
    const { saleReading } = lookup;
    return (
      saleReading.kind === SaleReadingKind.NOT_SOLD ||
      (saleReading.kind === SaleReadingKind.SOLD && saleReading.isTradeCancelled)
    );
  }

  async #send(claimed: ClaimedPurchaseGreeting, marketplace: GreetedMarketplace): Promise<boolean> {
    const { claimedTask, purchaseGreeting, tradeToMessage } = claimed;
    const { platformCode, tradeMessage } = marketplace;
    const { clock, loginEvidence, perhapsDoneTasks } = this.#ports;
    const { READING, WRITING } = LoginEvidenceProcessing;
    const { formOpeningTimeoutMilliseconds, sendingTimeoutMilliseconds } = tradeMessage;
    const isLeaseLongEnoughFor = (waitMilliseconds: number) =>
      isLeaseLongEnoughToWait(clock.now(), claimedTask, waitMilliseconds);

    if (!isLeaseLongEnoughFor(formOpeningTimeoutMilliseconds + sendingTimeoutMilliseconds)) {
      return false;
    }
    const form = await tradeMessage.openTradeMessageForm(tradeToMessage);
    if (!form.isSucceeded) {
      reportAuthenticationEvidence(loginEvidence, platformCode, form.triage, READING);
      return false;
    }
    const noted = await perhapsDoneTasks.keepPerhapsDoneTask(claimedTask, {
      claimedAt: claimedTask.leaseRequestSentAt,
      sentAt: clock.now(),
    });
    if (!noted.isKept) return false;
    const isStillToSend = () => isLeaseLongEnoughFor(sendingTimeoutMilliseconds);
    if (!isStillToSend()) return false;
    const sending = await tradeMessage.sendTradeMessage(
      form.succeededValue,
      purchaseGreeting,
      async () => isStillToSend(),
    );
    if (sending.isSucceeded) {
      reportWritingSucceededEvidence(loginEvidence, platformCode);
      return true;
    }
    reportAuthenticationEvidence(loginEvidence, platformCode, sending.triage, WRITING);
    if (isTriageOfUnsentRequest(sending.triage)) {
      await perhapsDoneTasks.removePerhapsDoneTask(claimedTask);
      return false;
    }
    return (await this.#isInThread(claimed, marketplace)) === true;
  }
}
