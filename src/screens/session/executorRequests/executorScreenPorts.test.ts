import { expect, test } from 'vitest';
import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import type { ExecutorRequestRelayResult } from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import { executorRequestResultOf } from './executorRequestResult.ts';
import { ExecutorSnapshotRefreshScreenPort } from './executorScreenPorts.ts';
import { sendExecutorRequestAndReadResult } from './sendExecutorRequest.ts';

const request = { requestKind: ExecutorRequestKind.REQUEST_CONFIRMATION_NOW } as const;
const answered = { isAnswered: true, requestKind: request.requestKind };
const refused = { isAnswered: false, refusal: 'EXECUTOR_NOT_RUNNING', errorNumber: 'E-OTHER-001' };

test.each([
  { relayResult: { isRelayed: true, executorAnswer: answered }, expected: null },
  { relayResult: { isRelayed: true, executorAnswer: refused }, expected: 'E-ASSEMBLY-102' },
  { relayResult: { isRelayed: true, executorAnswer: {} }, expected: 'E-SCREEN-766' },
  {
    relayResult: { isRelayed: false, relayFailure: 'REQUEST_NOT_ANSWERED' },
    expected: 'E-DEVICE-105',
  },
  { relayResult: { isRelayed: false, relayFailure: 'toString' }, expected: 'E-SCREEN-766' },
  { relayResult: undefined, expected: 'E-SCREEN-766' },
])('$relayResult is told as $expected', ({ expected, relayResult }) => {
  const result = executorRequestResultOf(request, relayResult);
  expect(result.isAnswered ? null : result.failureNotice.errorNumber).toBe(expected);
});

test('a sending that throws is an answer too', async () => {
  const sending = { sendExecutorRequest: () => Promise.reject(new Error('gone')) };
  expect(await sendExecutorRequestAndReadResult(sending, request)).toMatchObject({
    isAnswered: false,
    failureNotice: { errorNumber: 'E-SCREEN-766' },
  });
});

test('the end of an earlier refresh is not taken for the end of the present one', async () => {
  const answers: ((kind?: string) => void)[] = [];
  const port = new ExecutorSnapshotRefreshScreenPort({
    requestSending: {
      sendExecutorRequest: (asked) => {
        const { requestKind } = asked as { requestKind: string };
        const { promise, resolve } = Promise.withResolvers<ExecutorRequestRelayResult>();
        answers.push((kind) => {
          const snapshotRefreshStatuses = [
            { platformAccountId: 3, snapshotRefreshStatus: { kind } },
          ];
          resolve({
            isRelayed: true,
            executorAnswer: {
              isAnswered: true,
              requestKind,
              ...(kind && { snapshotRefreshStatuses }),
            },
          });
        });
        return promise;
      },
    },
  });
  const kindShown = () => port.latestStatuses().get(3)?.kind;

  const firstRequest = port.requestSnapshotRefresh([3]);
  expect(kindShown()).toBe(SnapshotRefreshStatusKind.READING);
  await port.rereadStatuses();
  expect(answers).toHaveLength(1);
  answers[0]?.();
  await firstRequest;

  const overtakenReading = port.rereadStatuses();
  const secondRequest = port.requestSnapshotRefresh([3]);
  answers[1]?.('READ');
  await overtakenReading;
  expect(kindShown()).toBe(SnapshotRefreshStatusKind.READING);
  answers[2]?.();
  await secondRequest;

  const reading = port.rereadStatuses();
  answers[3]?.('READ');
  await reading;
  expect(kindShown()).toBe(SnapshotRefreshStatusKind.READ);
});
