import { expect, test, vi } from 'vitest';
import {
  ExecutorRequestRelayFailure,
  type ExecutorRequestRelayResult,
} from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import { serverWriteReportingToExecutorOf } from './serverWriteReportingToExecutor.ts';

test('all that is written during one request leads to a single further one', async () => {
  const answers: ((result: ExecutorRequestRelayResult) => void)[] = [];
  const sendExecutorRequest = () =>
    new Promise<ExecutorRequestRelayResult>((resolve) => answers.push(resolve));
  const reporting = serverWriteReportingToExecutorOf({ sendExecutorRequest });
  const notRelayed = {
    isRelayed: false,
    relayFailure: ExecutorRequestRelayFailure.EXECUTOR_WINDOW_GONE,
  } as const;
  for (let count = 0; count < 5; count += 1) reporting?.reportServerWriteSucceeded();
  expect(answers).toHaveLength(1);
  answers[0]?.(notRelayed);
  await vi.waitUntil(() => answers.length === 2);
  answers[1]?.(notRelayed);
  await new Promise(setImmediate);
  expect(answers).toHaveLength(2);
  reporting?.reportServerWriteSucceeded();
  expect(answers).toHaveLength(3);
});
