import { expect, test } from 'vitest';
import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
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

test('statuses are read while an account is being read and somebody listens', async () => {
  const statusKinds = ['READING', 'READ'];
  const sent: string[] = [];
  const ticks = new Set<() => void>();
  const port = new ExecutorSnapshotRefreshScreenPort({
    requestSending: {
      sendExecutorRequest: async (asked) => {
        const { requestKind } = asked as { requestKind: string };
        sent.push(requestKind);
        const snapshotRefreshStatuses = [
          { platformAccountId: 3, snapshotRefreshStatus: { kind: statusKinds.shift() } },
        ];
        return {
          isRelayed: true,
          executorAnswer: {
            isAnswered: true,
            requestKind,
            ...(requestKind === 'READ_SNAPSHOT_REFRESH_STATUSES' && { snapshotRefreshStatuses }),
          },
        };
      },
    },
    statusReadingTimer: {
      repeatEvery: (_interval, action) => {
        ticks.add(action);
        return () => ticks.delete(action);
      },
    },
  });
  const seen: (string | undefined)[] = [];
  const unsubscribe = port.subscribeSnapshotRefreshStatuses((statuses) =>
    seen.push(statuses.get(3)?.kind),
  );
  const passTime = async () => {
    for (const tick of ticks) tick();
    await new Promise((resolve) => setImmediate(resolve));
  };
  statusKinds.unshift('-');
  port.requestSnapshotRefresh([3]);
  await passTime();
  await passTime();
  await passTime();
  await passTime();
  expect(seen).toEqual([
    undefined,
    SnapshotRefreshStatusKind.READING,
    SnapshotRefreshStatusKind.READING,
    SnapshotRefreshStatusKind.READ,
  ]);
  expect(sent).toHaveLength(3);
  expect(ticks.size).toBe(0);
  unsubscribe();
});
