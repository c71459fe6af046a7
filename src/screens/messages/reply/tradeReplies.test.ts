import { expect, test } from 'vitest';
import {
  MessageThreadTargetKind,
  TradeMessageSendingRefusal,
  type TradeMessageSendingState,
  TradeMessageSendingStateKind,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { ReplyStepKind } from '#screens/catalogue/trades/replySteps.ts';
import {
  type TradeMessageSendingOutcome,
  TradeMessageSendingOutcomeKind,
} from '../executorPort/executorAnswerReadings.ts';
import { createLocalReplyMemory } from '../localReplyMemory.ts';
import { replyAfterSendingOf } from './replyAfterSending.ts';
import { followUncertainReply, sendTradeReply } from './tradeReplySending.ts';
import { type OpenSending, replyStepOf, TradeReplySteps } from './tradeReplySteps.ts';

const { NOT_ANSWERED, REFUSED, SENDING_STATE } = TradeMessageSendingOutcomeKind;
const { NOT_SENT, SENT, UNCERTAIN, UNKNOWN_SENDING, WAITING } = TradeMessageSendingStateKind;
const { ACCEPTANCE_NOT_KEPT, LOGIN_REQUIRED } = TradeMessageSendingRefusal;

test.each<[string, TradeMessageSendingOutcome, boolean, string, RegExp]>([
  ['another PC works', notAnswered('E-ASSEMBLY-102'), false, 'NOT_SENT', /この PC はメイン PC/],
  ['no executor window', notAnswered('E-DEVICE-102'), false, 'NOT_SENT', /^送っていません/],
  ['none for the repetition', notAnswered('E-DEVICE-102'), true, 'UNCERTAIN', /^前に送った文/],
  ['the answer got lost', notAnswered('E-DEVICE-105'), false, 'UNCERTAIN', /^送信できたか/],
  ['no room for the record', refused(ACCEPTANCE_NOT_KEPT), false, 'NOT_SENT', /送信を止めました/],
  ['none for the repetition', refused(ACCEPTANCE_NOT_KEPT), true, 'UNCERTAIN', /^前に送った文/],
  ['logged out', refused(LOGIN_REQUIRED), true, 'NOT_SENT', /^ラクマにログイン/],
  ['still queued', ended({ kind: WAITING }), false, 'UNCERTAIN', /^送信している途中/],
  ['the executor forgot', ended(unsent(UNKNOWN_SENDING)), false, 'UNCERTAIN_UNGUARDED', /2 回届き/],
  ['too long', ended(unsent(NOT_SENT, null, 'E-ADAPTER-353')), false, 'NOT_SENT', /250 文字まで/],
  ['the marketplace said why', ended(unsent(NOT_SENT, 'NG')), false, 'NOT_SENT', /内容.*\n.*E-1/],
])('%s', (_, outcome, isResendOfUncertainSending, kind, text) => {
  const sending = {
    messageBody: 'はい',
    sendingId: 's1',
    firstRequestedAt: '2026-03-07T00:00:00.000Z',
    isResendOfUncertainSending,
  };
  expect(replyAfterSendingOf(outcome, sending, 'ラクマ')).toMatchObject({
    kind,
    draft: 'はい',
    notice: { text: expect.stringMatching(text) },
  });
});

test.each([
  [6, 'NOT_SENT'],
  [8, 'UNCERTAIN'],
])('after %i days, a reply that the executor does not know is %s', async (days, kind) => {
  const sending = {
    lineIdentity: 'line1',
    messageBody: 'はい',
    sendingId: 's1',
    firstRequestedAt: '2026-03-01T00:00:00.000Z',
  };
  const replySteps = new TradeReplySteps(memoryOf([sending]));
  replySteps.changeDraftOf('line1', 'はい、');
  const messagesPort = { readUntilFinished: async () => unsent(UNKNOWN_SENDING) };
  const clock = { now: () => new Date(Date.UTC(2026, 2, 1 + days)) };
  await followUncertainReply({ replySteps, messagesPort, clock }, threadOf(1));
  expect(replyStepOf(replySteps.readProgress(), 'line1')).toMatchObject({ kind, draft: 'はい、' });
});

test('a thread settles a reply by what it shows, whatever ids its messages have', () => {
  const replySteps = new TradeReplySteps(memoryOf());
  const uncertain = () => replyStepOf(replySteps.readProgress(), 'line1').kind;
  const messageOf = (externalMessageId: string, body: string, isSentBySeller = true) => {
    const sentAt = '2026-03-07T00:00:00.000Z';
    return { externalMessageId, body, sentAt, isSentBySeller, senderName: null };
  };
  const earlier = [messageOf('0:00', 'はい'), messageOf('0:00', 'いつ届きますか', false)];
  const sendYes = (sendingId: string, outcome: TradeMessageSendingOutcome) => {
    replySteps.changeDraftOf('line1', 'はい');
    const now = new Date('2026-03-07T00:00:30Z');
    const sending = replySteps.startSending('line1', 'はい', () => sendingId, now);
    if (sending) replySteps.finishSending('line1', sending, outcome, 'ラクマ', now);
  };
  replySteps.settleSeenSending('line1', earlier);
  sendYes('s1', notAnswered('E-DEVICE-105'));

  // Where a marketplace counts its ids from the newest message, the buyer's next one changes them all.
  const renumbered = [messageOf('1:00', 'はい'), messageOf('2:00', 'いつ届きますか', false)];
  replySteps.settleSeenSending('line1', [...renumbered, messageOf('0:00', 'もしもし', false)]);
  expect(uncertain()).toBe(ReplyStepKind.UNCERTAIN);
  // Where an id tells only the minute, the reply has the same one as the question that it answers.
  replySteps.settleSeenSending('line1', [...earlier, messageOf('0:00', 'はい')]);
  expect(uncertain()).toBe(ReplyStepKind.EDITING);

  // The thread was not read after the second reply had arrived: it must not pass for the third one.
  sendYes('s2', ended({ kind: SENT }));
  sendYes('s3', notAnswered('E-DEVICE-105'));
  const twoReplies = [messageOf('0:00', 'はい'), messageOf('0:00', 'はい')];
  replySteps.settleSeenSending('line1', [...earlier, ...twoReplies]);
  expect(uncertain()).toBe(ReplyStepKind.UNCERTAIN);
});

test('after a restart what was typed is there, and nothing that may have arrived looks unsent', () => {
  const memory = memoryOf();
  const replySteps = new TradeReplySteps(memory);
  const send = (line: string, body: string, outcome: TradeMessageSendingOutcome) => {
    replySteps.changeDraftOf(line, body);
    const now = new Date('2026-03-07');
    const sending = replySteps.startSending(line, body, () => line, now);
    if (sending) replySteps.finishSending(line, sending, outcome, 'ラクマ', now);
  };
  replySteps.changeDraftOf('typed', 'お問い合わせ');
  send('sent', 'はい', ended({ kind: SENT }));
  send('refused', 'はい', refused(LOGIN_REQUIRED));
  send('lost', 'はい', notAnswered('E-DEVICE-105'));
  send('forgotten', 'はい', ended(unsent(UNKNOWN_SENDING)));
  send('lost, then typed', 'はい', notAnswered('E-DEVICE-105'));
  replySteps.changeDraftOf('lost, then typed', '明日');

  const { stepsByLine } = new TradeReplySteps(memory).readProgress();
  expect(Object.fromEntries(stepsByLine)).toMatchObject({
    typed: { kind: 'EDITING', draft: 'お問い合わせ' },
    refused: { kind: 'EDITING', draft: 'はい' },
    lost: { kind: 'UNCERTAIN', draft: 'はい' },
    'lost, then typed': { kind: 'UNCERTAIN', draft: '明日' },
  });
  expect(stepsByLine.size).toBe(4);
});

test('after a cancelled purchase the next buyer gets nothing that was meant for the last one', () => {
  const memory = memoryOf();
  const beforeRestart = new TradeReplySteps(memory);
  beforeRestart.meetPartner('line1', 'buyer-1');
  const now = new Date('2026-03-07');
  const sendYes = (replySteps: TradeReplySteps, sendingId: string) => {
    replySteps.changeDraftOf('line1', 'はい');
    return replySteps.startSending('line1', 'はい', () => sendingId, now);
  };
  const lost = sendYes(beforeRestart, 's1');
  if (lost) beforeRestart.finishSending('line1', lost, notAnswered('E-DEVICE-105'), 'ラクマ', now);
  beforeRestart.changeDraftOf('line1', 'はなこさんのご住所に');

  const replySteps = new TradeReplySteps(memory);
  const step = () => replyStepOf(replySteps.readProgress(), 'line1');
  replySteps.meetPartner('line1', 'buyer-1');
  expect(step()).toMatchObject({ kind: 'UNCERTAIN', draft: 'はなこさんのご住所に' });
  replySteps.meetPartner('line1', 'buyer-2');
  expect(step()).toEqual({ kind: 'EDITING', draft: '' });
  // To another buyer, the same words are a new message.
  expect(sendYes(replySteps, 's2')).toMatchObject({ sendingId: 's2' });
  // The seller is already answering the third buyer when the thread first tells who that is.
  replySteps.meetPartner('line1', 'buyer-3');
  expect(step()).toMatchObject({ kind: 'SENDING', draft: 'はい' });
});

test('no reply arrives twice, and what the seller is told is true', async () => {
  for (let seed = 1; seed <= 400; seed += 1) await playSeller(seed);
});

const TEXTS = ['はい', '明日送ります', 'ありがとうございます'];

/** Two threads in two windows of one PC, with lost answers, refusals, double presses and restarts. */
async function playSeller(seed: number): Promise<void> {
  const random = randomOf(seed);
  const memory = memoryOf();
  const newWindow = () => new TradeReplySteps(memory);
  const windows = [newWindow(), newWindow()];
  const stateById = new Map<string, TradeMessageSendingState>();
  const arrivals: { lineIdentity: string; text: string; order: number; sentAt: Date }[] = [];
  let turn = 0;
  const now = () => new Date(Date.UTC(2026, 2, 7) + turn * 1000);
  const lastOrderToldSent = new Map<string, number>();
  let issuedCount = 0;
  const issueSendingId = () => {
    issuedCount += 1;
    return String(issuedCount);
  };
  let lastAskedId = '';

  const send = (account: number, text: string, id: string): TradeMessageSendingOutcome | null => {
    lastAskedId = id;
    const luck = random(8);
    if (luck === 0) return notAnswered('E-DEVICE-102');
    if (luck === 1 && !stateById.has(id)) return refused(LOGIN_REQUIRED);
    if (!stateById.has(id)) {
      const kind = ([SENT, SENT, UNCERTAIN, NOT_SENT] as const)[random(4)] ?? SENT;
      stateById.set(id, kind === SENT ? { kind } : unsent(kind));
      if (kind === SENT || (kind === UNCERTAIN && random(2) === 0)) {
        arrivals.push({ lineIdentity: `line${account}`, text, order: Number(id), sentAt: now() });
      }
    }
    if (luck === 2) return null;
    const state = stateById.get(id);
    return luck > 4 && state ? ended(state) : notAnswered('E-DEVICE-105');
  };

  const readUntilFinished = async (id: string) => stateById.get(id) ?? unsent(UNKNOWN_SENDING);
  const threadOfArrivals = (lineIdentity: string) =>
    arrivals
      .filter((arrival) => arrival.lineIdentity === lineIdentity)
      .map(({ order, sentAt, text }) => ({
        externalMessageId: String(order),
        body: text,
        sentAt: sentAt.toISOString(),
        isSentBySeller: true,
        senderName: null,
      }));

  for (; turn < 40; turn += 1) {
    const windowNumber = random(2);
    const replySteps = windows[windowNumber] ?? newWindow();
    const account = random(2);
    const lineIdentity = `line${account}`;
    const stepNow = () => replyStepOf(replySteps.readProgress(), lineIdentity);
    const told = `seed ${seed}, turn ${turn}`;
    const opened = stepNow();
    replySteps.settleSeenSending(lineIdentity, threadOfArrivals(lineIdentity));
    if (random(2) === 0) {
      const messagesPort = { readUntilFinished };
      await followUncertainReply({ replySteps, messagesPort, clock: { now } }, threadOf(account));
    }
    if (opened.kind === ReplyStepKind.UNCERTAIN && stepNow() !== opened) {
      const { messageBody, sendingId } = opened.uncertainSending;
      const order = Number(sendingId);
      if (stepNow().kind === ReplyStepKind.EDITING) {
        const isThere = arrivals.some((one) => one.text === messageBody && one.order >= order);
        expect(isThere, told).toBe(true);
        lastOrderToldSent.set(
          lineIdentity,
          Math.max(lastOrderToldSent.get(lineIdentity) ?? 0, order),
        );
      } else {
        const arrivedOrders = arrivals.map((arrival) => arrival.order);
        expect(arrivedOrders, told).not.toContain(order);
      }
    }
    if (random(2) === 0) replySteps.changeDraftOf(lineIdentity, TEXTS[random(3)] ?? '');
    const before = stepNow();
    const text = before.draft;
    if (text === '') continue;

    const restart = Promise.withResolvers<never>();
    const press = () =>
      sendTradeReply(
        {
          replySteps,
          messagesPort: {
            sendTradeMessage: async (_account, _target, body, id) =>
              send(account, body, id) ?? restart.promise,
          },
          sendingConfirmation: { confirmSending: async () => random(6) > 0 },
          clock: { now },
          sendingIds: { issueSendingId },
        },
        threadOf(account),
      );
    lastAskedId = '';
    const arrivalCount = arrivals.length;
    void press();
    if (random(3) === 0) void press();
    await settle();

    const after = stepNow();
    if (after.kind === ReplyStepKind.SENDING) windows[windowNumber] = newWindow();
    if (lastAskedId === '') continue;
    const order = Number(lastAskedId);
    const hasArrived = arrivals.some((arrival) => arrival.order === order);
    if (after.kind === ReplyStepKind.EDITING) expect(hasArrived, told).toBe(true);
    if (after.kind === ReplyStepKind.NOT_SENT) expect(hasArrived, told).toBe(false);
    if (after.kind !== ReplyStepKind.EDITING) expect(after.draft, told).toBe(text);

    const openOrders = arrivals
      .slice(0, arrivalCount)
      .filter((arrival) => arrival.lineIdentity === lineIdentity && arrival.text === text)
      .map((arrival) => arrival.order)
      .filter(
        (earlierOrder) =>
          earlierOrder > (lastOrderToldSent.get(lineIdentity) ?? 0) ||
          (before.kind === ReplyStepKind.UNCERTAIN &&
            before.uncertainSending.messageBody === text &&
            before.uncertainSending.sendingId === String(earlierOrder)),
      );
    if (arrivals.length > arrivalCount) expect(openOrders, told).toEqual([]);
    if (after.kind === ReplyStepKind.EDITING) {
      const lastOrder = lastOrderToldSent.get(lineIdentity) ?? 0;
      lastOrderToldSent.set(lineIdentity, Math.max(lastOrder, order));
    }
  }
}

function memoryOf(openSendings: readonly OpenSending[] = []) {
  const memory = createLocalReplyMemory(newMemoryStorage());
  memory.keepOpenSendings(openSendings);
  return memory;
}

function threadOf(platformAccountId: number) {
  return {
    lineIdentity: `line${platformAccountId}`,
    platformAccountId,
    platform: { platformCode: 'RAKUMA', platformName: 'ラクマ' },
    threadTarget: {
      targetKind: MessageThreadTargetKind.SHOP_INQUIRY,
      externalInquiryId: 'i',
      externalProductId: null,
      externalOrderId: null,
    },
    itemName: '靴',
    lastText: null,
  } as const;
}

function notAnswered(errorNumber: string): TradeMessageSendingOutcome {
  return { kind: NOT_ANSWERED, failureNotice: { text: '', errorNumber } };
}

function refused(refusal: TradeMessageSendingRefusal): TradeMessageSendingOutcome {
  return { kind: REFUSED, refusal, errorNumber: 'E-1' };
}

function ended(sendingState: TradeMessageSendingState): TradeMessageSendingOutcome {
  return { kind: SENDING_STATE, sendingState };
}

function unsent(
  kind: typeof NOT_SENT | typeof UNCERTAIN | typeof UNKNOWN_SENDING,
  platformMessage: string | null = null,
  errorNumber = 'E-1',
): TradeMessageSendingState {
  return { kind, errorNumber, platformMessage };
}

async function settle(): Promise<void> {
  for (let turn = 0; turn < 12; turn += 1) await Promise.resolve();
}

/** The same numbers for the same seed. */
function randomOf(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return Math.floor((state / 0x80000000) * limit);
  };
}
