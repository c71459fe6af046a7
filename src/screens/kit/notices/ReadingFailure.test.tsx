import { expect, onTestFinished, test, vi } from 'vitest';
import { draw } from '#renderer/testing/draw.tsx';
import { ReadingFailure } from './ReadingFailure.tsx';

test('what could not be read is read again until it can be, one reading at a time', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const slow = Promise.withResolvers<void>();
  const reread = vi.fn().mockReturnValueOnce(slow.promise);
  const notice = { text: 'サーバに接続できませんでした。', errorNumber: 'E-SCREEN-101' };
  const drawAnew = draw(<ReadingFailure notice={notice} onReread={reread} />);
  await vi.waitUntil(() => vi.getTimerCount() > 0);
  await vi.advanceTimersByTimeAsync(90_000);
  expect(reread).toHaveBeenCalledTimes(1);
  slow.resolve();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(reread).toHaveBeenCalledTimes(2);
  drawAnew(null);
  await vi.waitUntil(() => vi.getTimerCount() === 0);
});
