import { expect, onTestFinished, test, vi } from 'vitest';
import { draw } from '#renderer/testing/draw.tsx';
import { usePacedListingStatesReread } from './screenRereads.ts';

const listeners = new Set<() => void>();
const triggers = {
  listenForRereadTrigger: (_kind: string, reread: () => void) => {
    listeners.add(reread);
    return () => void listeners.delete(reread);
  },
  reportRereadNotFinished: () => {},
};
const reread = vi.fn();

function Part() {
  usePacedListingStatesReread(triggers, 2000, reread);
  return null;
}

test('a burst of triggers gives one reread at once and one after the interval, none after the end', async () => {
  const drawAnew = draw(<Part />);
  await vi.waitUntil(() => listeners.size === 1);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const callsAfter = async (milliseconds: number) => {
    await vi.advanceTimersByTimeAsync(milliseconds);
    return reread.mock.calls.length;
  };
  const triggerAfter = async (milliseconds: number) => {
    await callsAfter(milliseconds);
    for (const listener of [...listeners]) listener();
    return callsAfter(0);
  };
  expect(await triggerAfter(0)).toBe(1);
  expect(await triggerAfter(500)).toBe(1);
  expect(await triggerAfter(500)).toBe(1);
  expect(await callsAfter(1000)).toBe(2);
  // The interval begins again with the delayed reread.
  expect(await triggerAfter(1999)).toBe(2);
  const slow = Promise.withResolvers<void>();
  reread.mockReturnValueOnce(slow.promise);
  expect(await callsAfter(1)).toBe(3);
  // On a slow server readings would pile up, and hold up what the seller saves.
  for (let second = 0; second < 40; second += 5) expect(await triggerAfter(5000)).toBe(3);
  slow.resolve();
  expect(await callsAfter(0)).toBe(4);
  expect(await triggerAfter(0)).toBe(4);
  drawAnew(null);
  await vi.waitUntil(() => listeners.size === 0);
  expect(await callsAfter(10_000)).toBe(4);
});
