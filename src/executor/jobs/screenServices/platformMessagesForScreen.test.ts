import { beforeEach, expect, test } from 'vitest';
import type { InboxView } from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { directPlatformWriteJobOf } from '#executor/jobs/queue/directPlatformCallPolicy.ts';
import { AcceptedTradeMessageSendings } from '#executor/jobs/tradeMessageSendings/acceptedTradeMessageSendings.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { MessageThreadTargetKind } from '../shared/platformMessagePolicy.ts';
import { PlatformMessagesForScreen } from './platformMessagesForScreen.ts';

const trade = { externalItemId: 'm1', urlId: 'm1', externalVariantId: 'v', externalSaleId: null };
const threadTarget = { targetKind: MessageThreadTargetKind.TRADE, trade } as const;
const request = {
  platformAccountId: '3',
  threadTarget,
  messageBody: '発送しました',
  sendingId: 's',
};
const job = directPlatformWriteJobOf('3', 's');

const failedWith = (meaning: PlatformResponseMeaning): PlatformCallOutcome<never> => ({
  isSucceeded: false,
  triage: { meaning, errorNumber: 'E-P', platformErrorCode: null, platformMessage: '混雑' },
});
const inboxView: InboxView = {
  tradeMessageArrivals: [
    {
      externalArrivalId: 'a',
      threadTarget,
      isTradeEnded: false,
      itemName: '皿',
      arrivalText: '届きました',
      arrivedAt: new Date(0),
      pageUrl: null,
      productPhotoUrl: null,
      partnerName: null,
      soldPrice: null,
    },
  ],
  platformNotices: [],
  nextPagePosition: null,
};

let sentBodies: string[];
let queuedIdentities: string[];
let storage: Storage;
let loggedInAccountIds: string[];
let opening: PlatformCallOutcome<unknown> | null;
let sending: PlatformCallOutcome<unknown> | null;

beforeEach(() => {
  sentBodies = [];
  queuedIdentities = [];
  storage = newMemoryStorage();
  loggedInAccountIds = ['3'];
  opening = null;
  sending = null;
});

/** Each one is an executor window made anew. */
function newMessages(): PlatformMessagesForScreen {
  const adapter: Partial<PlatformAdapter> = {
    inboxViewing: {
      readInboxView: async () => ({ isSucceeded: true, succeededValue: inboxView }),
      readTradingListFacts: async () => ({
        isSucceeded: true,
        succeededValue: new Map([
          ['m1', { itemName: '別名', soldPrice: 900, productPhotoUrl: null }],
        ]),
      }),
    },
    tradeMessageThreadReading: null,
    shopInquiryThreadReading: null,
    shopInquiryReply: null,
    tradeMessage: {
      formOpeningTimeoutMilliseconds: 1,
      sendingTimeoutMilliseconds: 1,
      openTradeMessageForm: async () =>
        opening?.isSucceeded === false
          ? opening
          : { isSucceeded: true, succeededValue: { trade, formFieldTexts: {} } },
      sendTradeMessage: async (_form, messageText) => {
        sentBodies.push(messageText);
        return sending?.isSucceeded === false
          ? sending
          : { isSucceeded: true, succeededValue: { externalMessageId: null } };
      },
    },
  };
  const brokenAdapter: Partial<PlatformAdapter> = {
    inboxViewing: { readInboxView: () => Promise.reject(new Error('a fault of ours')) },
  };
  const jobFailures = { reportUnexpectedJobFailure: () => undefined };
  return new PlatformMessagesForScreen({
    clock: { now: () => new Date('2026-04-01T00:00:00Z') },
    accounts: {
      platformCodeOf: (accountId) => (accountId === '3' ? 'MERCARI' : undefined),
      listLoggedInAccountIds: () => loggedInAccountIds,
      listLoginBeingCheckedAccountIds: () => [],
    },
    confirmedAccounts: {
      listConfirmedAccounts: () => [
        { platformAccountId: '5', platformCode: 'RAKUMA' },
        { platformAccountId: '3', platformCode: 'MERCARI' },
      ],
    },
    sessionAccounts: { sellerExternalAccountIdOf: () => 'seller' },
    platformAdapters: new Map([
      ['MERCARI', adapter as PlatformAdapter],
      ['RAKUMA', brokenAdapter as PlatformAdapter],
    ]),
    platformOperationUnits: {
      openOperationUnit: () => undefined,
      closeOperationUnit: () => undefined,
    },
    jobFailures,
    loginEvidence: { reportLoginEvidence: () => undefined },
    platformFailureTexts: { registerPlatformFailureText: async () => undefined },
    directWrites: {
      addDirectWrite: ({ jobIdentity }) => void queuedIdentities.push(jobIdentity),
      isDirectWriteQueued: ({ jobIdentity }) => queuedIdentities.includes(jobIdentity),
    },
    acceptedTradeMessageSendings: new AcceptedTradeMessageSendings({
      deviceStorage: new LocalStorageDeviceStorage(storage),
      jobFailures,
    }),
  });
}

test('a reply goes out once, however often it is asked for', async () => {
  const messages = newMessages();
  const accepted = { isAccepted: true };
  expect(
    await Promise.all([
      messages.requestTradeMessageSending(request),
      messages.requestTradeMessageSending(request),
    ]),
  ).toEqual([accepted, accepted]);
  expect(await messages.readTradeMessageSending('s')).toEqual({ kind: 'WAITING' });
  await messages.sendWaitingTradeMessage(job);
  for (const window of [messages, newMessages()]) {
    expect(await window.requestTradeMessageSending(request)).toEqual(accepted);
    expect(await window.readTradeMessageSending('s')).toEqual({ kind: 'SENT' });
  }
  expect(queuedIdentities).toEqual([job.jobIdentity]);
  expect(sentBodies).toEqual(['発送しました']);
  await expect(messages.sendWaitingTradeMessage(job)).rejects.toThrow('E-INBOX-058');
});

test('a reply whose window ended before it was sent stays uncertain', async () => {
  await newMessages().requestTradeMessageSending(request);
  const messages = newMessages();
  await messages.requestTradeMessageSending(request);
  expect(queuedIdentities).toHaveLength(1);
  expect(await messages.readTradeMessageSending('s')).toMatchObject({
    kind: 'UNCERTAIN',
    errorNumber: 'E-INBOX-059',
  });
});

test('a reply whose turn had not come when Selvio ended is sent when it is asked for again', async () => {
  const ended = newMessages();
  await ended.requestTradeMessageSending(request);
  await ended.giveUpWaitingTradeMessages();
  const messages = newMessages();
  await messages.requestTradeMessageSending(request);
  await messages.sendWaitingTradeMessage(job);
  expect(sentBodies).toEqual(['発送しました']);
  expect(await messages.readTradeMessageSending('s')).toEqual({ kind: 'SENT' });
});

test('a reply that the queue let go is dropped for good', async () => {
  const messages = newMessages();
  await messages.requestTradeMessageSending(request);
  queuedIdentities = [];
  const dropped = { kind: 'DROPPED', errorNumber: 'E-INBOX-055' };
  expect(await messages.readTradeMessageSending('s')).toMatchObject(dropped);
  expect(await newMessages().readTradeMessageSending('s')).toMatchObject(dropped);
});

test.each([
  { change: { platformAccountId: '4' }, refusal: 'ACCOUNT_NOT_CONFIRMED' },
  {
    change: {
      threadTarget: {
        targetKind: MessageThreadTargetKind.SHOP_INQUIRY,
        externalInquiryId: 'q',
        externalProductId: null,
        externalOrderId: null,
      },
    },
    refusal: 'SENDING_ABSENT',
  },
  { change: { messageBody: '　\n' }, refusal: 'MESSAGE_BODY_EMPTY' },
  { change: {}, isLoggedOut: true, refusal: 'LOGIN_REQUIRED' },
] as const)('$refusal leaves no trace', async ({ change, isLoggedOut, refusal }) => {
  const messages = newMessages();
  if (isLoggedOut) loggedInAccountIds = [];
  const answer = await messages.requestTradeMessageSending({ ...request, ...change });
  expect(answer).toMatchObject({ isAccepted: false, refusal });
  loggedInAccountIds = ['3'];
  expect(await messages.requestTradeMessageSending(request)).toEqual({ isAccepted: true });
});

const { AUTHENTICATION, NETWORK, RATE_LIMITED } = PlatformResponseMeaning;

test.each([
  { step: 'opening', meaning: NETWORK, kind: 'NOT_SENT' },
  { step: 'opening', meaning: AUTHENTICATION, kind: 'DROPPED' },
  { step: 'sending', meaning: NETWORK, kind: 'UNCERTAIN' },
  { step: 'sending', meaning: RATE_LIMITED, kind: 'NOT_SENT' },
  { step: 'sending', meaning: AUTHENTICATION, kind: 'DROPPED' },
])('$meaning while $step: $kind', async ({ kind, meaning, step }) => {
  if (step === 'opening') opening = failedWith(meaning);
  else sending = failedWith(meaning);
  const messages = newMessages();
  await messages.requestTradeMessageSending(request);
  await messages.sendWaitingTradeMessage(job);
  expect(await messages.readTradeMessageSending('s')).toEqual({
    kind,
    errorNumber: 'E-P',
    platformMessage: '混雑',
  });
});

test('an inbox is shown with what its trading list adds, also when that of another account breaks', async () => {
  loggedInAccountIds = ['3', '5'];
  const messages = newMessages();
  const [broken, inbox] = await messages.readInboxViews();
  expect(broken?.inboxViewReading).toMatchObject({ isRead: false, errorNumber: 'E-INBOX-063' });
  expect(inbox).toMatchObject({
    readableTargetKinds: [],
    replyableTargetKinds: ['TRADE'],
    inboxViewReading: {
      isRead: true,
      read: { tradeMessageArrivals: [{ itemName: '皿', soldPrice: 900 }] },
    },
  });
  loggedInAccountIds = [];
  expect(await messages.readInboxViewPage('3', 'p')).toMatchObject({
    notReadReason: 'LOGIN_REQUIRED',
    errorNumber: 'E-INBOX-050',
  });
});
