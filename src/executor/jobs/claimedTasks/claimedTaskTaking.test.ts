import { expect, test } from 'vitest';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { ClaimedTaskEnding, TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import { carryOutEach, takeClaim } from './claimedTaskTaking.ts';

test('a refused claim gives nothing out and is told with its job', () => {
  const refusals: unknown[] = [];
  const claimRefusals = {
    reportTaskClaimRefused: (...refusal: unknown[]) => refusals.push(refusal),
  };
  const job = { platformAccountId: '3', jobKind: JobKind.SALE_INTAKES };
  const refused = { kind: TaskClaimAnswerKind.REFUSED, errorNumber: 'E-TASK-1' } as const;
  expect(takeClaim({ claimRefusals }, job, refused)).toBeNull();
  expect(takeClaim({ claimRefusals }, job, { kind: TaskClaimAnswerKind.NOT_DELIVERED })).toBeNull();
  expect(refusals).toEqual([['3', 'SALE_INTAKES', 'E-TASK-1']]);
});

test('a task that fails unexpectedly keeps no other from being carried out', async () => {
  const failures: unknown[] = [];
  const jobFailures = { reportUnexpectedJobFailure: (failure: unknown) => failures.push(failure) };
  const endings = await carryOutEach({ jobFailures }, ['1', '2', '3'], async (taskId) => {
    if (taskId === '2') throw taskId;
    return ClaimedTaskEnding.DONE;
  });
  expect(endings).toEqual(['DONE', 'NOT_DONE', 'DONE']);
  expect(failures).toEqual(['2']);
});
