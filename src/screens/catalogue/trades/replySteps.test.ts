import { expect, test } from 'vitest';
import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { exchangeLinesOf } from './exchangeLines.ts';
import {
  type ReplyStep,
  ReplyStepKind,
  replyBoxViewOf,
  replyStepAt,
  sendingConfirmationOf,
  sentReplyOfNextSending,
} from './replySteps.ts';

const UNCERTAIN = {
  kind: ReplyStepKind.UNCERTAIN,
  draft: 'こんにちは',
  notice: { text: '確認できませんでした。', errorNumber: 'E-DEVICE-105' },
  uncertainSending: {
    messageBody: 'こんにちは',
    sendingId: 'first',
    firstRequestedAt: '2026-03-05T00:00:00.000Z',
    isResendOfUncertainSending: false,
  },
} as const;

test.each([
  ['the same text within a day', '2026-03-05T23:59:59.999Z', 'こんにちは', 'first', true],
  ['another text', '2026-03-05T00:01:00.000Z', 'こんにちは ', 'second', false],
  ['the same text a day later', '2026-03-06T00:00:00.000Z', 'こんにちは', 'second', false],
])('after an uncertain sending, %s', (_, nowText, draft, sendingId, isResend) => {
  const openSendings = [UNCERTAIN.uncertainSending];
  expect(sentReplyOfNextSending(draft, openSendings, () => 'second', new Date(nowText))).toEqual({
    messageBody: draft,
    sendingId,
    firstRequestedAt: isResend ? UNCERTAIN.uncertainSending.firstRequestedAt : nowText,
    isResendOfUncertainSending: isResend,
  });
});

test('a day later the seller is warned that the partner may get the text twice', () => {
  expect(replyStepAt(UNCERTAIN, new Date('2026-03-06T00:00:00Z'))).toMatchObject({
    kind: 'UNCERTAIN_UNGUARDED',
    notice: { text: expect.stringContaining('2 回届きます'), errorNumber: 'E-DEVICE-105' },
  });
});

test.each<[ReplyStep, object]>([
  [
    { kind: ReplyStepKind.EDITING, draft: '　\n' },
    { isSendEnabled: false, notice: null },
  ],
  [
    { kind: ReplyStepKind.EDITING, draft: ' a ' },
    { isSendEnabled: true, sendButtonLabel: '送る' },
  ],
  [
    { kind: ReplyStepKind.SENDING, draft: 'a' },
    { isInputDisabled: true, isSendEnabled: false, sendButtonLabel: '送っています…' },
  ],
  [UNCERTAIN, { isSendEnabled: true, notice: UNCERTAIN.notice, noticeTone: 'warning' }],
  [{ ...UNCERTAIN, kind: ReplyStepKind.NOT_SENT }, { noticeTone: 'danger' }],
])('the reply box (%#)', (step, view) => {
  expect(replyBoxViewOf(step)).toMatchObject(view);
});

const { TRADE, SHOP_INQUIRY } = MessageThreadTargetKind;

test.each([
  [TRADE, 'まだありますか', 'ラクマの「靴」の取引の相手に'],
  [SHOP_INQUIRY, null, 'ラクマの問い合わせの相手に'],
  [SHOP_INQUIRY, 'あ'.repeat(20), `ラクマの問い合わせ「${'あ'.repeat(20)}」の相手に`],
  [SHOP_INQUIRY, 'あ'.repeat(21), `ラクマの問い合わせ「${'あ'.repeat(20)}…」の相手に`],
  [SHOP_INQUIRY, `${'あ'.repeat(19)}😀`, `ラクマの問い合わせ「${'あ'.repeat(19)}…」の相手に`],
])('asks before sending to a %s (%#)', (targetKind, lastText, start) => {
  const thread = { platformName: 'ラクマ', itemName: '靴', targetKind, lastText };
  const { description } = sendingConfirmationOf(thread, 'はい');
  expect(description).toBe(`${start}届きます。送信した後は取り消せません。`);
});

test('messages stand under their day in Japan', () => {
  const times = ['2026-03-06T14:59:00Z', '2026-03-06T15:01:00Z', '2026-03-07T00:05:00Z'];
  const messages = times.map((sentAt, index) => ({
    externalMessageId: `m${index}`,
    body: 'はい',
    sentAt,
    isSentBySeller: true,
    senderName: null,
  }));
  expect(
    exchangeLinesOf(messages).map((line) => [
      line.lineIdentity,
      'dayText' in line ? line.dayText : line.timeText,
    ]),
  ).toEqual([
    ['day:2026-03-06', '3月6日'],
    ['box:0:m0', '23:59'],
    ['day:2026-03-07', '3月7日'],
    ['box:1:m1', '0:01'],
    ['box:2:m2', '9:05'],
  ]);
});
