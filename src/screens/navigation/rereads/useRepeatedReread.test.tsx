import { expect, onTestFinished, test, vi } from 'vitest';
import { draw } from '#renderer/testing/draw.tsx';
import { useRepeatedReread } from './useRepeatedReread.ts';

const answers: PromiseWithResolvers<void>[] = [];

function reread(): Promise<void> {
  const answer = Promise.withResolvers<void>();
  answers.push(answer);
  return answer.promise;
}

function Part() {
  useRepeatedReread(reread, 60_000);
  return null;
}

test('each reread waits for the answer before, also a failed one, and none follows the end', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  vi.spyOn(console, 'error').mockReturnValue();
  const drawAnew = draw(<Part />);
  await vi.waitUntil(() => vi.getTimerCount() === 1);

  vi.advanceTimersByTime(600_000);
  expect(answers.length).toBe(1);
  answers[0]?.reject(new Error('A fault of ours.'));
  await vi.waitUntil(() => vi.getTimerCount() === 1);
  vi.advanceTimersByTime(60_000);
  expect(answers.length).toBe(2);

  drawAnew(null);
  answers[1]?.resolve();
  await answers[1]?.promise;
  expect(vi.getTimerCount()).toBe(0);
});
