import { expect, test, vi } from 'vitest';
import { serverWriteReportingToExecutorOf } from './serverWriteReportingToExecutor.ts';

test('all that is written during one request leads to a single further one', async () => {
  const requests: PromiseWithResolvers<{ isRelayed: false; reason: 'NOT_ANSWERED' }>[] = [];
  const sendExecutorRequest = vi.fn(() => {
    const request = Promise.withResolvers<{ isRelayed: false; reason: 'NOT_ANSWERED' }>();
    requests.push(request);
    return request.promise;
  });
  const reporting = serverWriteReportingToExecutorOf({ sendExecutorRequest } as never); // its answer isn't read
  for (let count = 0; count < 5; count += 1) reporting?.reportServerWriteSucceeded();
  expect(sendExecutorRequest).toHaveBeenCalledOnce();
  requests[0]?.reject();
  await vi.waitUntil(() => requests.length === 2);
  requests[1]?.reject();
  await vi.waitUntil(() => requests.length === 2);
});
