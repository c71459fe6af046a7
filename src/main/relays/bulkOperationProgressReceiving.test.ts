import { expect, test, vi } from 'vitest';
import { BulkOperationProgressReceiving } from './bulkOperationProgressReceiving.ts';

test('a bulk operation is in progress as its window last said, and never without the window', () => {
  const warn = vi.fn();
  const progress = new BulkOperationProgressReceiving(warn);
  const heard: boolean[] = [];
  progress.onChange((isInProgress) => heard.push(isInProgress));

  progress.receive(true, true);
  progress.receive(true, true);
  progress.receive(false, false);
  progress.receive('false', true);
  expect(warn).toHaveBeenCalledTimes(2);
  expect(progress.isInProgress).toBe(true);
  progress.receiveWindowGone();
  progress.receiveWindowGone();
  expect(heard).toEqual([true, false]);
});
