import {
  type MessagedTrade,
  type ShopInquiryReplyPort,
  shopInquiryArrivalIdOf,
  type TradeMessagePort,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import {
  PlatformOperationUnitKind,
  runInPlatformOperationUnit,
} from '#executor/jobs/adapterPorts/platformOperationUnitPort.ts';
import type { AccountWithPlatform } from '#executor/jobs/intervalJobs/intervalJobs.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  type PlatformFailureTextsPort,
  reportScreenPlatformCallFailure,
  reportWritingSucceededEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import {
  type DirectWrites,
  directPlatformWriteJobOf,
} from '#executor/jobs/queue/directPlatformCallPolicy.ts';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import type { AcceptedTradeMessageSendings } from '#executor/jobs/tradeMessageSendings/acceptedTradeMessageSendings.ts';
import { sendingStateOfAcceptedSendingReading } from '#executor/jobs/tradeMessageSendings/acceptedTradeMessageSendingsLog.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { InboxErrorNumber } from '../errors/inboxErrorNumber.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import {
  failedSendingStateOf,
  isMessageBodySendable,
  type MessageThreadTarget,
  MessageThreadTargetKind,
  SENT_STATE,
  shopInquirySentStateOf,
  TradeMessageSendingRefusal,
  type TradeMessageSendingState,
  TradeMessageSendingStateKind,
  TradeMessageSendingStep,
  WAITING_STATE,
  waitingSendingStateOf,
} from '../shared/platformMessagePolicy.ts';
import { ScreenPlatformCallScene } from '../shared/screenPlatformCallFailure.ts';
import { NewestStates } from './newestStates.ts';

export type TradeMessageSendingPorts = Pick<
  JobPorts,
  | 'clock'
  | 'accounts'
  | 'platformAdapters'
  | 'platformOperationUnits'
  | 'jobFailures'
  | 'loginEvidence'
> & {
  readonly sessionAccounts: {
    /** The account that is logged in to the marketplace; null when there is none. */
    readonly sellerExternalAccountIdOf: (platformCode: string) => string | null;
  };
  readonly platformFailureTexts: PlatformFailureTextsPort;
  readonly directWrites: DirectWrites;
  readonly acceptedTradeMessageSendings: Pick<
    AcceptedTradeMessageSendings,
    'forgetAcceptance' | 'keepAcceptance' | 'keepSendingState' | 'readAcceptedSending'
  >;
};

export type TradeMessageSendingRequest = {
  readonly platformAccountId: string;
  readonly threadTarget: MessageThreadTarget;
  readonly messageBody: string;
  /** Chosen by the screen; a reply with a known id is not sent again. */
  readonly sendingId: string;
};

export type TradeMessageSendingAcceptance =
  | { readonly isAccepted: true }
  | {
      readonly isAccepted: false;
      readonly refusal: TradeMessageSendingRefusal;
      readonly errorNumber: string;
    };

type Reply =
  | { readonly trade: MessagedTrade; readonly tradeMessage: TradeMessagePort }
  | { readonly externalInquiryId: string; readonly shopInquiryReply: ShopInquiryReplyPort };

type WaitingMessage = {
  readonly request: TradeMessageSendingRequest;
  readonly platformCode: string;
  readonly reply: Reply;
};

const KEPT_SENDING_STATE_LIMIT = 100;

/** Sends each reply at most once, also when its window is made anew meanwhile. */
export class TradeMessageSendingsForScreen {
  readonly #ports: TradeMessageSendingPorts;
  readonly #acceptanceInProgressById = new Map<string, Promise<TradeMessageSendingAcceptance>>();
  readonly #waitingByJobIdentity = new Map<string, WaitingMessage>();
  readonly #idsInProgress = new Set<string>();
  readonly #endedSendings = new NewestStates<TradeMessageSendingState>(KEPT_SENDING_STATE_LIMIT);

  constructor(ports: TradeMessageSendingPorts) {
    this.#ports = ports;
  }

  async requestSending(
    request: TradeMessageSendingRequest,
  ): Promise<TradeMessageSendingAcceptance> {
    const { sendingId } = request;
    if (
      this.#endedSendings.stateOf(sendingId) ||
      this.#idsInProgress.has(sendingId) ||
      this.#waitingByJobIdentity.has(sendingJobOf(request).jobIdentity)
    ) {
      return { isAccepted: true };
    }
    const inProgress = this.#acceptanceInProgressById.get(sendingId);
    if (inProgress) return inProgress;
    const acceptance = this.#accept(request).finally(() =>
      this.#acceptanceInProgressById.delete(sendingId),
    );
    this.#acceptanceInProgressById.set(sendingId, acceptance);
    return acceptance;
  }

  async readSendingState(sendingId: string): Promise<TradeMessageSendingState> {
    const { acceptedTradeMessageSendings, directWrites } = this.#ports;
    const ended = this.#endedSendings.stateOf(sendingId);
    if (ended) return ended;
    if (this.#idsInProgress.has(sendingId) || this.#acceptanceInProgressById.has(sendingId)) {
      return WAITING_STATE;
    }
    const waiting = [...this.#waitingByJobIdentity.values()].find(
      ({ request }) => request.sendingId === sendingId,
    );
    if (!waiting) {
      return sendingStateOfAcceptedSendingReading(
        await acceptedTradeMessageSendings.readAcceptedSending(sendingId),
      );
    }
    const job = sendingJobOf(waiting.request);
    const state = waitingSendingStateOf(directWrites.isDirectWriteQueued(job));
    if (state.kind !== TradeMessageSendingStateKind.WAITING) {
      this.#waitingByJobIdentity.delete(job.jobIdentity);
      await this.#keepEnd(sendingId, state);
    }
    return state;
  }

  async sendWaitingMessage({ jobIdentity, platformAccountId }: QueuedJob): Promise<void> {
    const waiting = this.#waitingByJobIdentity.get(jobIdentity);
    if (!waiting) {
      throw new CallerMistakeError(InboxErrorNumber.DIRECT_WRITE_WITHOUT_WAITING_TRADE_MESSAGE, {
        jobIdentity,
        platformAccountId,
      });
    }
    const { sendingId } = waiting.request;
    this.#waitingByJobIdentity.delete(jobIdentity);
    this.#idsInProgress.add(sendingId);
    await this.#keepEnd(sendingId, await this.#send(waiting));
    this.#idsInProgress.delete(sendingId);
  }

  /** When Selvio ends, their turn comes no more. The seller may send them again after it. */
  async giveUpWaitingMessages(): Promise<void> {
    for (const { request } of this.#waitingByJobIdentity.values()) {
      await this.#ports.acceptedTradeMessageSendings.forgetAcceptance(request.sendingId);
    }
  }

  async #accept(request: TradeMessageSendingRequest): Promise<TradeMessageSendingAcceptance> {
    const { acceptedTradeMessageSendings, clock, directWrites } = this.#ports;
    const reading = await acceptedTradeMessageSendings.readAcceptedSending(request.sendingId);
    if (!reading.isRead) return refused(TradeMessageSendingRefusal.ACCEPTANCE_NOT_KEPT);
    if (reading.acceptedSending) return { isAccepted: true };

    const message = this.#messageToSend(request);
    if (typeof message === 'string') return refused(message);
    const keeping = await acceptedTradeMessageSendings.keepAcceptance(
      request.sendingId,
      clock.now(),
    );
    if (!keeping.isKept) return refused(TradeMessageSendingRefusal.ACCEPTANCE_NOT_KEPT);
    if (!keeping.isAcceptedBefore) {
      const job = sendingJobOf(request);
      this.#waitingByJobIdentity.set(job.jobIdentity, message);
      directWrites.addDirectWrite(job);
    }
    return { isAccepted: true };
  }

  #messageToSend(request: TradeMessageSendingRequest): WaitingMessage | TradeMessageSendingRefusal {
    const { accounts, platformAdapters } = this.#ports;
    const { messageBody, platformAccountId, threadTarget } = request;
    const platformCode = accounts.platformCodeOf(platformAccountId);
    if (platformCode === undefined) return TradeMessageSendingRefusal.ACCOUNT_NOT_CONFIRMED;
    const reply = replyOf(platformAdapters.get(platformCode), threadTarget);
    if (!reply) return TradeMessageSendingRefusal.SENDING_ABSENT;
    if (!isMessageBodySendable(messageBody)) return TradeMessageSendingRefusal.MESSAGE_BODY_EMPTY;
    return loggedInSellerIdOf(this.#ports, { platformAccountId, platformCode }) === null
      ? TradeMessageSendingRefusal.LOGIN_REQUIRED
      : { request, platformCode, reply };
  }

  async #send({ platformCode, reply, request }: WaitingMessage): Promise<TradeMessageSendingState> {
    const { jobFailures, loginEvidence, platformOperationUnits } = this.#ports;
    const unit = { platformCode, unitKind: PlatformOperationUnitKind.SENDING };
    try {
      const outcome = await runInPlatformOperationUnit(platformOperationUnits, unit, () =>
        sendReply(reply, request),
      );
      if (outcome.isSent) {
        reportWritingSucceededEvidence(loginEvidence, platformCode);
        return outcome.state;
      }
      const { step, triage } = outcome;
      reportScreenPlatformCallFailure(
        this.#ports,
        { scene: ScreenPlatformCallScene.TRADE_MESSAGE_SENDING, platformCode, triage },
        LoginEvidenceProcessing.WRITING,
      );
      return failedSendingStateOf(step, triage);
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
      // The reply may have gone out before.
      return {
        kind: TradeMessageSendingStateKind.UNCERTAIN,
        errorNumber: InboxErrorNumber.TRADE_MESSAGE_SENDING_FAILED_UNEXPECTEDLY.number,
        platformMessage: null,
      };
    }
  }

  async #keepEnd(sendingId: string, state: TradeMessageSendingState): Promise<void> {
    this.#endedSendings.keepState(sendingId, state);
    await this.#ports.acceptedTradeMessageSendings.keepSendingState(sendingId, state);
  }
}

/** The seller's own id on the marketplace; null while the account isn't logged in. */
export function loggedInSellerIdOf(
  { accounts, sessionAccounts }: Pick<TradeMessageSendingPorts, 'accounts' | 'sessionAccounts'>,
  { platformAccountId, platformCode }: AccountWithPlatform,
): string | null {
  return accounts.listLoggedInAccountIds().includes(platformAccountId)
    ? sessionAccounts.sellerExternalAccountIdOf(platformCode)
    : null;
}

const sendingJobOf = ({ platformAccountId, sendingId }: TradeMessageSendingRequest) =>
  directPlatformWriteJobOf(platformAccountId, sendingId);

function replyOf(
  adapter: PlatformAdapter | undefined,
  threadTarget: MessageThreadTarget,
): Reply | null {
  if (threadTarget.targetKind === MessageThreadTargetKind.TRADE) {
    const tradeMessage = adapter?.tradeMessage;
    return tradeMessage ? { trade: threadTarget.trade, tradeMessage } : null;
  }
  const shopInquiryReply = adapter?.shopInquiryReply;
  const { externalInquiryId } = threadTarget;
  return shopInquiryReply ? { externalInquiryId, shopInquiryReply } : null;
}

async function sendReply(
  reply: Reply,
  { messageBody, sendingId }: TradeMessageSendingRequest,
): Promise<
  | { readonly isSent: true; readonly state: TradeMessageSendingState }
  | {
      readonly isSent: false;
      readonly step: TradeMessageSendingStep;
      readonly triage: PlatformTriage;
    }
> {
  const { OPENING, SENDING } = TradeMessageSendingStep;
  if ('tradeMessage' in reply) {
    const { trade, tradeMessage } = reply;
    const form = await tradeMessage.openTradeMessageForm(trade);
    if (!form.isSucceeded) return { isSent: false, step: OPENING, triage: form.triage };
    const sent = await tradeMessage.sendTradeMessage(form.succeededValue, messageBody);
    return sent.isSucceeded
      ? { isSent: true, state: SENT_STATE }
      : { isSent: false, step: SENDING, triage: sent.triage };
  }
  const { externalInquiryId, shopInquiryReply } = reply;
  const sent = await shopInquiryReply.sendShopInquiryReply(
    externalInquiryId,
    messageBody,
    sendingId,
  );
  if (!sent.isSucceeded) return { isSent: false, step: SENDING, triage: sent.triage };
  const { externalMessageId } = sent.succeededValue;
  const arrivalId =
    externalMessageId === null
      ? null
      : shopInquiryArrivalIdOf(externalInquiryId, externalMessageId);
  return { isSent: true, state: shopInquirySentStateOf(arrivalId) };
}

const REFUSAL_ERRORS: Readonly<Record<TradeMessageSendingRefusal, ErrorNumberEntry>> = {
  ACCOUNT_NOT_CONFIRMED: InboxErrorNumber.PLATFORM_MESSAGES_ACCOUNT_NOT_CONFIRMED,
  SENDING_ABSENT: InboxErrorNumber.TRADE_MESSAGE_SENDING_ABSENT,
  MESSAGE_BODY_EMPTY: InboxErrorNumber.TRADE_MESSAGE_BODY_EMPTY,
  LOGIN_REQUIRED: InboxErrorNumber.PLATFORM_MESSAGES_LOGIN_REQUIRED,
  ACCEPTANCE_NOT_KEPT: InboxErrorNumber.TRADE_MESSAGE_SENDING_NOT_KEPT,
};

function refused(refusal: TradeMessageSendingRefusal): TradeMessageSendingAcceptance {
  return { isAccepted: false, refusal, errorNumber: REFUSAL_ERRORS[refusal].number };
}
