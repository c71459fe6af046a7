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
  const triggerAfter = (milliseconds: number) => {
    vi.advanceTimersByTime(milliseconds);
    for (const listener of [...listeners]) listener();
    return reread.mock.calls.length;
  };
  expect([triggerAfter(0), triggerAfter(500), triggerAfter(500)]).toEqual([1, 1, 1]);
  vi.advanceTimersByTime(1000);
  expect(reread).toHaveBeenCalledTimes(2);
  // The next one counts from the delayed reread.
  expect(triggerAfter(1999)).toBe(2);
  drawAnew(null);
  await vi.waitUntil(() => listeners.size === 0);
  vi.advanceTimersByTime(10_000);
  expect(reread).toHaveBeenCalledTimes(2);
});
