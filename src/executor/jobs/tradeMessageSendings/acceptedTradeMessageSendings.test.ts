import { expect, test } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { SelvioError } from '#shared/errors/numberedError.ts';
import { SENT_STATE } from '../shared/platformMessagePolicy.ts';
import { AcceptedTradeMessageSendings } from './acceptedTradeMessageSendings.ts';
import {
  ACCEPTED_SENDING_KEPT_LIMIT,
  ACCEPTED_SENDING_KEPT_MILLISECONDS,
  ACCEPTED_TRADE_MESSAGE_SENDINGS_STORAGE_NAME,
  acceptedSendingsWithAcceptance,
  sendingStateOfAcceptedSendingReading,
} from './acceptedTradeMessageSendingsLog.ts';

const now = new Date('2026-04-08T00:00:00Z');

function newSendings() {
  const texts = newMemoryStorage();
  const deviceStorage = new LocalStorageDeviceStorage(texts, '');
  const errorNumbers: unknown[] = [];
  const reportUnexpectedJobFailure = (failure: unknown) =>
    errorNumbers.push(failure instanceof SelvioError ? failure.errorNumber : failure);
  const jobFailures = { reportUnexpectedJobFailure };
  const sendings = new AcceptedTradeMessageSendings({ deviceStorage, jobFailures });
  return { sendings, texts, errorNumbers };
}

test('an id is accepted once, and its state outlives the window', async () => {
  const { errorNumbers, sendings } = newSendings();
  const answers = await Promise.all([
    sendings.keepAcceptance('a', now),
    sendings.keepAcceptance('b', now),
    sendings.keepAcceptance('a', now),
  ]);
  expect(answers.map((answer) => answer.isKept && answer.isAcceptedBefore)).toEqual([
    false,
    false,
    true,
  ]);
  await sendings.keepSendingState('a', { ...SENT_STATE, sentMessageArrivalId: 'q:1' });
  await sendings.keepSendingState('forgotten', SENT_STATE);
  const states = ['a', 'b', 'forgotten'].map(async (sendingId) =>
    sendingStateOfAcceptedSendingReading(await sendings.readAcceptedSending(sendingId)),
  );
  expect(await Promise.all(states)).toMatchObject([
    { kind: 'SENT', sentMessageArrivalId: 'q:1' },
    { kind: 'UNCERTAIN', errorNumber: 'E-INBOX-059' },
    { kind: 'UNKNOWN_SENDING', errorNumber: 'E-INBOX-057' },
  ]);
  expect(errorNumbers).toEqual([]);
});

test.each([
  'no JSON',
  '[{"sendingId":"a","sendingState":{"kind":"WAITING"}}]',
  `[{"sendingId":"a","acceptedAt":"${now.toISOString()}","sendingState":{"kind":"NOT_SENT"}}]`,
])('what is out of shape accepts nothing and stays: %s', async (stored) => {
  const { errorNumbers, sendings, texts } = newSendings();
  texts.setItem(ACCEPTED_TRADE_MESSAGE_SENDINGS_STORAGE_NAME, stored);
  expect(await sendings.keepAcceptance('b', now)).toEqual({ isKept: false });
  expect(await sendings.readAcceptedSending('a')).toEqual({ isRead: false });
  expect(texts.getItem(ACCEPTED_TRADE_MESSAGE_SENDINGS_STORAGE_NAME)).toBe(stored);
  expect(errorNumbers).toEqual(['E-INBOX-061', 'E-INBOX-061']);
});

test('a full storage accepts nothing', async () => {
  const { errorNumbers, sendings, texts } = newSendings();
  texts.setItem = () => {
    throw new Error('full');
  };
  expect(await sendings.keepAcceptance('a', now)).toEqual({ isKept: false });
  expect(errorNumbers).toEqual(['E-INBOX-060']);
});

test('an acceptance lets those older than a week go, and the oldest of too many', () => {
  const sendingAcceptedAt = (sendingId: string, age: number) => ({
    sendingId,
    acceptedAt: new Date(now.getTime() - age).toISOString(),
    sendingState: SENT_STATE,
  });
  const idsAfter = (sendings: Parameters<typeof acceptedSendingsWithAcceptance>[0]) =>
    acceptedSendingsWithAcceptance(sendings, 'new', now).map(({ sendingId }) => sendingId);
  const week = ACCEPTED_SENDING_KEPT_MILLISECONDS;
  expect(idsAfter([sendingAcceptedAt('old', week + 1), sendingAcceptedAt('kept', week)])).toEqual([
    'kept',
    'new',
  ]);
  const many = Array.from({ length: ACCEPTED_SENDING_KEPT_LIMIT }, (_, index) =>
    sendingAcceptedAt(`${index}`, 0),
  );
  expect(idsAfter(many).slice(0, 1)).toEqual(['1']);
});
