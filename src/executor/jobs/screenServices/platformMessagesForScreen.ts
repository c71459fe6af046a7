import type {
  InboxView,
  MessageThread,
  PlatformInbox,
  PlatformMessagesReading,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { AccountWithPlatform } from '#executor/jobs/intervalJobs/intervalJobs.ts';
import { reportScreenPlatformCallFailure } from '#executor/jobs/ports/platformCallReporting.ts';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { InboxErrorNumber } from '../errors/inboxErrorNumber.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import {
  inboxViewWithTradingListFactsOf,
  type MessageThreadTarget,
  MessageThreadTargetKind,
  PlatformMessagesNotReadReason,
  type TradeMessageSendingState,
} from '../shared/platformMessagePolicy.ts';
import { ScreenPlatformCallScene } from '../shared/screenPlatformCallFailure.ts';
import {
  loggedInSellerIdOf,
  type TradeMessageSendingAcceptance,
  type TradeMessageSendingPorts,
  type TradeMessageSendingRequest,
  TradeMessageSendingsForScreen,
} from './tradeMessageSendingsForScreen.ts';

type PlatformMessagesPorts = TradeMessageSendingPorts & {
  readonly confirmedAccounts: {
    /** In the order of the last confirmation. */
    readonly listConfirmedAccounts: () => readonly AccountWithPlatform[];
  };
};

type TargetKinds = Pick<PlatformInbox, 'readableTargetKinds' | 'replyableTargetKinds'>;

/** Inboxes and threads, read at once, and replies, sent when the account's turn comes. */
export class PlatformMessagesForScreen {
  readonly #ports: PlatformMessagesPorts;
  readonly #sendings: TradeMessageSendingsForScreen;

  constructor(ports: PlatformMessagesPorts) {
    this.#ports = ports;
    this.#sendings = new TradeMessageSendingsForScreen(ports);
  }

  readInboxViews(): Promise<readonly PlatformInbox[]> {
    return Promise.all(
      this.#accountsWithAdapter()
        .filter(({ adapter }) => adapter.inboxViewing)
        .map(async ({ account, adapter }) => ({
          ...account,
          ...targetKindsOf(adapter),
          hasProductPhotoInThreadReading:
            adapter.tradeMessageThreadReading?.hasProductPhotoInThread ?? false,
          hasProductPhotoInShopInquiryThreadReading:
            adapter.shopInquiryThreadReading?.hasProductPhotoInThread ?? false,
          inboxViewReading: await this.#readInboxView(account, null).catch((failure: unknown) => {
            // The other accounts' inboxes are shown all the same.
            this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
            return INBOX_VIEW_FAILED;
          }),
        })),
    );
  }

  readMessageThreadTargetKinds(): readonly ({
    readonly platformAccountId: string;
  } & TargetKinds)[] {
    return this.#accountsWithAdapter().map(({ account, adapter }) => ({
      platformAccountId: account.platformAccountId,
      ...targetKindsOf(adapter),
    }));
  }

  /** The first page comes with the inboxes. */
  async readInboxViewPage(
    platformAccountId: string,
    nextPagePosition: string,
  ): Promise<PlatformMessagesReading<InboxView>> {
    const platformCode = this.#ports.accounts.platformCodeOf(platformAccountId);
    return platformCode === undefined
      ? notCalled(PlatformMessagesNotReadReason.ACCOUNT_NOT_CONFIRMED)
      : this.#readInboxView({ platformAccountId, platformCode }, nextPagePosition);
  }

  async readTradeMessageThread(
    platformAccountId: string,
    threadTarget: MessageThreadTarget,
  ): Promise<PlatformMessagesReading<MessageThread>> {
    const { accounts, platformAdapters } = this.#ports;
    const platformCode = accounts.platformCodeOf(platformAccountId);
    if (platformCode === undefined) {
      return notCalled(PlatformMessagesNotReadReason.ACCOUNT_NOT_CONFIRMED);
    }
    const account = { platformAccountId, platformCode };
    const adapter = platformAdapters.get(platformCode);
    if (threadTarget.targetKind === MessageThreadTargetKind.TRADE) {
      const { trade } = threadTarget;
      return this.#read(account, adapter?.tradeMessageThreadReading, (port, sellerId) =>
        port.readTradeMessageThread(trade, sellerId),
      );
    }
    const { externalInquiryId } = threadTarget;
    return this.#read(account, adapter?.shopInquiryThreadReading, (port) =>
      port.readShopInquiryThread(externalInquiryId),
    );
  }

  requestTradeMessageSending(
    request: TradeMessageSendingRequest,
  ): Promise<TradeMessageSendingAcceptance> {
    return this.#sendings.requestSending(request);
  }

  readTradeMessageSending(sendingId: string): Promise<TradeMessageSendingState> {
    return this.#sendings.readSendingState(sendingId);
  }

  sendWaitingTradeMessage(job: QueuedJob): Promise<void> {
    return this.#sendings.sendWaitingMessage(job);
  }

  giveUpWaitingTradeMessages(): Promise<void> {
    return this.#sendings.giveUpWaitingMessages();
  }

  #accountsWithAdapter(): readonly {
    readonly account: AccountWithPlatform;
    readonly adapter: PlatformAdapter;
  }[] {
    const { confirmedAccounts, platformAdapters } = this.#ports;
    return confirmedAccounts
      .listConfirmedAccounts()
      .flatMap(({ platformAccountId, platformCode }) => {
        const adapter = platformAdapters.get(platformCode);
        return adapter ? [{ account: { platformAccountId, platformCode }, adapter }] : [];
      });
  }

  async #readInboxView(
    account: AccountWithPlatform,
    pagePosition: string | null,
  ): Promise<PlatformMessagesReading<InboxView>> {
    const { platformCode } = account;
    const inboxViewing = this.#ports.platformAdapters.get(platformCode)?.inboxViewing;
    const reading = await this.#read(account, inboxViewing, (port) =>
      port.readInboxView(pagePosition),
    );
    if (!reading.isRead || !inboxViewing?.readTradingListFacts) return reading;
    const facts = await inboxViewing.readTradingListFacts();
    if (!facts.isSucceeded) {
      this.#reportFailure(platformCode, facts.triage);
      return reading;
    }
    const read = inboxViewWithTradingListFactsOf(reading.read, facts.succeededValue);
    return { isRead: true, read };
  }

  async #read<Port, Value>(
    account: AccountWithPlatform,
    port: Port | null | undefined,
    call: (port: Port, sellerExternalAccountId: string) => Promise<PlatformCallOutcome<Value>>,
  ): Promise<PlatformMessagesReading<Value>> {
    if (!port) return notCalled(PlatformMessagesNotReadReason.READING_ABSENT);
    const sellerId = loggedInSellerIdOf(this.#ports, account);
    if (sellerId === null) return notCalled(PlatformMessagesNotReadReason.LOGIN_REQUIRED);
    const outcome = await call(port, sellerId);
    if (outcome.isSucceeded) return { isRead: true, read: outcome.succeededValue };
    const { triage } = outcome;
    this.#reportFailure(account.platformCode, triage);
    return {
      isRead: false,
      notReadReason:
        triage.meaning === PlatformResponseMeaning.AUTHENTICATION
          ? PlatformMessagesNotReadReason.LOGIN_REQUIRED
          : PlatformMessagesNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED,
      errorNumber: triage.errorNumber,
      platformMessage: triage.platformMessage,
    };
  }

  #reportFailure(platformCode: string, triage: PlatformTriage): void {
    const scene = ScreenPlatformCallScene.PLATFORM_MESSAGES_READING;
    const call = { scene, platformCode, triage };
    reportScreenPlatformCallFailure(this.#ports, call, LoginEvidenceProcessing.READING);
  }
}

function targetKindsOf(adapter: PlatformAdapter): TargetKinds {
  const { SHOP_INQUIRY, TRADE } = MessageThreadTargetKind;
  return {
    readableTargetKinds: [
      ...(adapter.tradeMessageThreadReading ? [TRADE] : []),
      ...(adapter.shopInquiryThreadReading ? [SHOP_INQUIRY] : []),
    ],
    replyableTargetKinds: [
      ...(adapter.tradeMessage ? [TRADE] : []),
      ...(adapter.shopInquiryReply ? [SHOP_INQUIRY] : []),
    ],
  };
}

const INBOX_VIEW_FAILED: PlatformMessagesReading<never> = {
  isRead: false,
  notReadReason: PlatformMessagesNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED,
  errorNumber: InboxErrorNumber.INBOX_VIEW_FAILED_UNEXPECTEDLY.number,
  platformMessage: null,
};

type NotCalledReason = Exclude<
  PlatformMessagesNotReadReason,
  PlatformMessagesNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED
>;

const NOT_CALLED_ERRORS: Readonly<Record<NotCalledReason, ErrorNumberEntry>> = {
  ACCOUNT_NOT_CONFIRMED: InboxErrorNumber.PLATFORM_MESSAGES_ACCOUNT_NOT_CONFIRMED,
  LOGIN_REQUIRED: InboxErrorNumber.PLATFORM_MESSAGES_LOGIN_REQUIRED,
  READING_ABSENT: InboxErrorNumber.TRADE_MESSAGE_THREAD_READING_ABSENT,
};

function notCalled(notReadReason: NotCalledReason): PlatformMessagesReading<never> {
  const { number } = NOT_CALLED_ERRORS[notReadReason];
  return { isRead: false, notReadReason, errorNumber: number, platformMessage: null };
}
