import { expect, test } from 'vitest';
import {
  MessageThreadTargetKind,
  TradeMessageThreadAvailability,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { ExecutorRequestRelayResult } from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import { ExecutorRequestRelayFailure } from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import type { ThreadReadingOnScreen } from './executorAnswerReadings.ts';
import {
  ExecutorPlatformMessagesScreenPort,
  TRADE_MESSAGE_SENDING_READING_LIMIT,
} from './executorPlatformMessagesScreenPort.ts';
import { openedThreadViewOf } from './openedThreadView.ts';

const WAITING = { kind: 'WAITING' };
const SENT = { kind: 'SENT', sentMessageArrivalId: 'a1' };
const LOST: ExecutorRequestRelayResult = {
  isRelayed: false,
  relayFailure: ExecutorRequestRelayFailure.REQUEST_NOT_ANSWERED,
};
const REFUSED = { isAccepted: false, refusal: 'LOGIN_REQUIRED', errorNumber: 'E-1' };

test.each([
  ['sent at once', [SENT], { kind: 'SENDING_STATE', sendingState: SENT }, 0],
  ['sent after two waits', [WAITING, WAITING, SENT], { sendingState: SENT }, 2],
  [
    'still waiting in the end',
    [WAITING],
    { sendingState: WAITING },
    TRADE_MESSAGE_SENDING_READING_LIMIT - 1,
  ],
  [
    'a lost state leaves the end open',
    [WAITING, null],
    { sendingState: { kind: 'UNCERTAIN', errorNumber: 'E-DEVICE-105' } },
    1,
  ],
  ['refused', [], { kind: 'REFUSED', refusal: 'LOGIN_REQUIRED', errorNumber: 'E-1' }, 0],
])('a reply is followed: %s', async (_, states, outcome, waitCount) => {
  let waits = 0;
  const unread = [...states];
  const port = new ExecutorPlatformMessagesScreenPort({
    requestSending: {
      sendExecutorRequest: async (request) => {
        const { requestKind } = request as { requestKind: string };
        if (requestKind === 'SEND_TRADE_MESSAGE') {
          const tradeMessageSending = states.length > 0 ? { isAccepted: true } : REFUSED;
          return answered({ requestKind, tradeMessageSending });
        }
        const state = unread.length > 1 ? unread.shift() : unread[0];
        return state ? answered({ requestKind, tradeMessageSendingState: state }) : LOST;
      },
    },
    sendingStateRereading: {
      waitBeforeRereading: async () => {
        waits += 1;
      },
    },
  });
  const target = {
    targetKind: MessageThreadTargetKind.SHOP_INQUIRY,
    externalInquiryId: 'i',
    externalProductId: null,
    externalOrderId: null,
  } as const;
  expect(await port.sendTradeMessage(1, target, 'はい', 's1')).toMatchObject(outcome);
  expect(waits).toBe(waitCount);
});

test('a PC that is not the main one is told so', async () => {
  const port = new ExecutorPlatformMessagesScreenPort({
    requestSending: {
      sendExecutorRequest: async () => ({
        isRelayed: true,
        executorAnswer: {
          isAnswered: false,
          refusal: 'EXECUTOR_NOT_RUNNING',
          errorNumber: 'E-ASSEMBLY-102',
        },
      }),
    },
    sendingStateRereading: { waitBeforeRereading: async () => {} },
  });
  expect(await port.readPlatformInboxes()).toEqual({
    isRead: false,
    failureNotice: {
      text: 'メッセージは、メイン PC の Selvio で読めます（この PC はメイン PC として動いていません）。',
      errorNumber: 'E-ASSEMBLY-102',
    },
  });
});

const { HIDDEN_BY_PLATFORM, SHOWN, TRADE_PAGE_ABSENT } = TradeMessageThreadAvailability;

test.each<[string, ThreadReadingOnScreen | null, object, readonly string[]]>([
  ['being read', null, {}, ['LOADING', 'REPLY_BOX']],
  ['no answer to be given here', null, { canReply: false }, ['LOADING', 'REPLY_ON_PLATFORM']],
  ['read there only', null, { canRead: false }, ['READ_ON_PLATFORM', 'REPLY_BOX']],
  ['both there', null, { canRead: false, canReply: false }, ['READ_ON_PLATFORM', 'NONE']],
  ['no message yet', threadOf(SHOWN), {}, ['QUIET_LINE', 'REPLY_BOX']],
  ['hidden', threadOf(HIDDEN_BY_PLATFORM), {}, ['QUIET_LINE', 'NONE']],
  ['gone', threadOf(TRADE_PAGE_ABSENT), {}, ['QUIET_LINE', 'NONE']],
])('an opened thread: %s', (_, reading, changes, [bodyKind, replyAreaKind]) => {
  const thread = { platformName: 'ラクマ', canRead: true, canReply: true, ...changes };
  expect(openedThreadViewOf(thread, reading)).toMatchObject({ bodyKind, replyAreaKind });
});

function answered(executorAnswer: object): ExecutorRequestRelayResult {
  return { isRelayed: true, executorAnswer: { isAnswered: true, ...executorAnswer } };
}

function threadOf(availability: TradeMessageThreadAvailability): ThreadReadingOnScreen {
  const facts = { productPhotoUrl: null, partnerName: null, productName: null, soldPrice: null };
  return { isRead: true, availability, messages: [], ...facts };
}
