import type {
  InboxView,
  MessageThread,
  PlatformMessagesReading,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import { TradeMessageThreadAvailability } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { productPhotoUrlOf } from '#executor/platforms/answerValues/answerTexts.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { fits, httpsAddress } from '#shared/relayedValues.ts';
import { serverIdOf, terminalIdOf } from '#shared/serverClient/serverIds.ts';
import type { AnswersByKind } from './executorRequestAnswers.ts';

export const PLATFORM_MESSAGES_ANSWERS: AnswersByKind<
  | ExecutorRequestKind.READ_PLATFORM_INBOXES
  | ExecutorRequestKind.READ_PLATFORM_INBOX_PAGE
  | ExecutorRequestKind.READ_TRADE_MESSAGE_THREAD
  | ExecutorRequestKind.SEND_TRADE_MESSAGE
  | ExecutorRequestKind.READ_TRADE_MESSAGE_SENDING
  | ExecutorRequestKind.READ_MESSAGE_THREAD_TARGET_KINDS
> = {
  [ExecutorRequestKind.READ_PLATFORM_INBOXES]: async ({ screenOperations }) => {
    const inboxes = await screenOperations.readPlatformInboxViews();
    return {
      platformInboxes: inboxes.map((inbox) => ({
        ...inbox,
        platformAccountId: accountOf('readPlatformInboxViews', inbox),
        inboxViewReading: relayedReadingOf(inbox.inboxViewReading, relayedInboxViewOf),
      })),
    };
  },
  [ExecutorRequestKind.READ_PLATFORM_INBOX_PAGE]: async ({ screenOperations }, request) => {
    const { nextPagePosition, platformAccountId } = request;
    const reading = await screenOperations.readPlatformInboxViewPage(
      terminalIdOf(platformAccountId),
      nextPagePosition,
    );
    const inboxViewReading = relayedReadingOf(reading, relayedInboxViewOf);
    return { platformInboxPage: { platformAccountId, inboxViewReading } };
  },
  [ExecutorRequestKind.READ_TRADE_MESSAGE_THREAD]: async ({ screenOperations }, request) => {
    const reading = await screenOperations.readTradeMessageThread(
      terminalIdOf(request.platformAccountId),
      request.threadTarget,
    );
    return { tradeMessageThread: relayedReadingOf(reading, relayedThreadOf) };
  },
  [ExecutorRequestKind.SEND_TRADE_MESSAGE]: async ({ screenOperations }, request) => {
    const { messageBody, platformAccountId, sendingId, threadTarget } = request;
    return {
      tradeMessageSending: await screenOperations.requestTradeMessageSending({
        platformAccountId: terminalIdOf(platformAccountId),
        threadTarget,
        messageBody,
        sendingId,
      }),
    };
  },
  [ExecutorRequestKind.READ_TRADE_MESSAGE_SENDING]: async ({ screenOperations }, request) => ({
    tradeMessageSendingState: await screenOperations.readTradeMessageSending(request.sendingId),
  }),
  [ExecutorRequestKind.READ_MESSAGE_THREAD_TARGET_KINDS]: ({ screenOperations }) => ({
    messageThreadTargetKinds: screenOperations.readMessageThreadTargetKinds().map((account) => ({
      ...account,
      platformAccountId: accountOf('readMessageThreadTargetKinds', account),
    })),
  }),
};

function accountOf(
  operationId: string,
  { platformAccountId }: { readonly platformAccountId: string },
): number {
  return serverIdOf(operationId, 'platformAccountId', platformAccountId);
}

function relayedReadingOf<Value, Relayed>(
  reading: PlatformMessagesReading<Value>,
  relayedOf: (read: Value) => Relayed,
) {
  return reading.isRead ? { isRead: true as const, read: relayedOf(reading.read) } : reading;
}

function relayedInboxViewOf(view: InboxView) {
  return {
    tradeMessageArrivals: view.tradeMessageArrivals.map((arrival) => ({
      ...relayedArrivalOf(arrival),
      productPhotoUrl: productPhotoUrlOf(arrival.productPhotoUrl),
    })),
    platformNotices: view.platformNotices.map(relayedArrivalOf),
    nextPagePosition: view.nextPagePosition,
  };
}

function relayedArrivalOf<
  Arrival extends { readonly arrivedAt: Date; readonly pageUrl: string | null },
>(arrival: Arrival) {
  return {
    ...arrival,
    arrivedAt: arrival.arrivedAt.toISOString(),
    pageUrl: relayedAddressOf(arrival.pageUrl),
  };
}

/** The screens refuse all messages of an answer with any address but https. */
function relayedAddressOf(address: string | null): string | null {
  return fits(httpsAddress, address) ? address : null;
}

function relayedThreadOf({ availability, messages, ...thread }: MessageThread) {
  const { partnerId = null, partnerName, productName, productPhotoUrl, soldPrice } = thread;
  const facts = {
    productPhotoUrl: productPhotoUrlOf(productPhotoUrl),
    partnerId,
    partnerName,
    productName,
    soldPrice,
  };
  if (availability !== TradeMessageThreadAvailability.SHOWN) {
    return { availability, messages: [] as const, ...facts };
  }
  return {
    availability,
    messages: messages.map((message) => ({ ...message, sentAt: message.sentAt.toISOString() })),
    ...facts,
  };
}
