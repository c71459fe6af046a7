import { expect, test } from 'vitest';
import { readServerAnswer, ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { taskReportAnswerOf, unclaimedTaskClaimAnswerOf } from './executorServerAnswers.ts';

const refusal = { answer: 'REFUSED', refusal_reason: 'X', error_number: 'E-TASK-1' };

test.each([
  [200, null, { isDelivered: true, isSkipped: false }],
  [409, { answer: 'SKIPPED' }, { isDelivered: true, isSkipped: true }],
  [409, refusal, { isDelivered: false, refusedErrorNumber: 'E-TASK-1' }],
  [429, null, { isDelivered: false }],
  [503, refusal, { isDelivered: false }],
])('a report answered %i %j', (httpStatus, answerBody, expected) => {
  const answer = readServerAnswer({ isReached: true, httpStatus, answerBody });
  expect(taskReportAnswerOf('report_task', answer)).toEqual(expected);
});

test('a report that no later sending can deliver is a fault of ours', () => {
  const answer = readServerAnswer({ isReached: true, httpStatus: 404, answerBody: null });
  expect(() => taskReportAnswerOf('report_task', answer)).toThrow('E-SERVERPORT-001');
});

test('a claim that the server did not hear claims nothing', () => {
  expect(unclaimedTaskClaimAnswerOf('claim_task', { kind: ServerAnswerKind.NOT_REACHED })).toEqual({
    kind: 'NOT_DELIVERED',
  });
});
