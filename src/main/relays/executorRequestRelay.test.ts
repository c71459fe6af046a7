import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runAfter } from '../hostTimer.ts';
import { ExecutorRequestRelay } from './executorRequestRelay.ts';
import { ExecutorStopRelay } from './executorStopRelay.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function relayTo(window: { isOpen?: boolean; canReceive?: boolean } = {}) {
  const sent: [number, unknown][] = [];
  const ports = {
    isExecutorWindowOpen: () => window.isOpen ?? true,
    sendToExecutorWindow: (requestId: number, request: unknown) => {
      sent.push([requestId, request]);
      return window.canReceive ?? true;
    },
    runAfter,
    warn: vi.fn(),
  };
  return { sent, ports, relay: new ExecutorRequestRelay(ports) };
}

const answer = (requestId: unknown, executorAnswer: unknown) => ({
  isFromExecutorWindow: true,
  requestId,
  executorAnswer,
});

test('requests wait for the receivers, go out in order, and get their own answers', async () => {
  const { sent, relay } = relayTo();
  const first = relay.sendExecutorRequest('first');
  const second = relay.sendExecutorRequest('second');
  expect(sent).toEqual([]);
  relay.receiveReceiversPlaced();
  const third = relay.sendExecutorRequest('third');
  expect(sent).toEqual([
    [1, 'first'],
    [2, 'second'],
    [3, 'third'],
  ]);

  relay.receiveAnswer(answer(3, 'to the third'));
  relay.receiveAnswer(answer(1, 'to the first'));
  relay.receiveAnswer(answer(2, undefined));
  expect(await Promise.all([first, second, third])).toEqual([
    { isRelayed: true, executorAnswer: 'to the first' },
    { isRelayed: true, executorAnswer: undefined },
    { isRelayed: true, executorAnswer: 'to the third' },
  ]);
});

test('a request that nobody takes ends with the reason', async () => {
  const closed = relayTo({ isOpen: false });
  const deaf = relayTo({ canReceive: false });
  deaf.relay.receiveReceiversPlaced();
  expect(await closed.relay.sendExecutorRequest(null)).toEqual({
    isRelayed: false,
    relayFailure: 'EXECUTOR_WINDOW_NOT_OPEN',
  });
  expect(await deaf.relay.sendExecutorRequest(null)).toEqual({
    isRelayed: false,
    relayFailure: 'REQUEST_NOT_SENT',
  });
});

test('a request that ran out of time while it was held is never sent', async () => {
  const { sent, relay } = relayTo();
  const held = relay.sendExecutorRequest('held');
  vi.advanceTimersByTime(29_999);
  const later = relay.sendExecutorRequest('later');
  vi.advanceTimersByTime(1);
  expect(await held).toEqual({ isRelayed: false, relayFailure: 'REQUEST_NOT_ANSWERED' });

  relay.receiveReceiversPlaced();
  expect(sent).toEqual([[2, 'later']]);
  relay.receiveAnswer(answer(1, 'too late'));
  relay.receiveAnswer(answer(2, 'in time'));
  expect(await later).toEqual({ isRelayed: true, executorAnswer: 'in time' });
});

test('the end of the window ends what it was asked, and the next window starts afresh', async () => {
  const { sent, relay } = relayTo();
  relay.receiveReceiversPlaced();
  const lost = relay.sendExecutorRequest('lost');
  relay.receiveExecutorWindowGone();
  expect(await lost).toEqual({ isRelayed: false, relayFailure: 'EXECUTOR_WINDOW_GONE' });

  relay.sendExecutorRequest('for the next window');
  expect(sent).toEqual([[1, 'lost']]);
  relay.receiveReceiversPlaced();
  expect(sent).toHaveLength(2);
});

test('an answer from elsewhere or without a proper id is dropped with a warning', async () => {
  const { ports, relay } = relayTo();
  relay.receiveReceiversPlaced();
  const asked = relay.sendExecutorRequest(null);
  relay.receiveAnswer({ ...answer(1, 'forged'), isFromExecutorWindow: false });
  for (const requestId of [0, 1.5, '1', null]) relay.receiveAnswer(answer(requestId, 'forged'));
  expect(ports.warn).toHaveBeenCalledTimes(5);
  relay.receiveAnswer(answer(1, 'real'));
  expect(await asked).toEqual({ isRelayed: true, executorAnswer: 'real' });
});

test.each<[string, (relay: ExecutorStopRelay) => void]>([
  ['reports it', (relay) => relay.receiveStopped(1)],
  ['is gone', (relay) => relay.receiveExecutorWindowGone()],
  ['keeps silent for two minutes', () => vi.advanceTimersByTime(1)],
])('the executor counts as stopped when it %s', async (_what, happen) => {
  const { ports } = relayTo();
  const relay = new ExecutorStopRelay(ports);
  const onStopped = vi.fn();
  const stopping = relay.stopExecutor().then(onStopped);
  relay.receiveReceiversPlaced();
  await vi.advanceTimersByTimeAsync(119_999);
  expect(onStopped).not.toHaveBeenCalled();
  happen(relay);
  await stopping;
  expect(onStopped).toHaveBeenCalled();
});
