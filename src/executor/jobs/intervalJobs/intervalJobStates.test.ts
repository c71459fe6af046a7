import { expect, test } from 'vitest';
import { type IntervalJob, intervalJobOf, JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { createEmptyJobQueue } from '#executor/jobs/queue/jobQueue.ts';
import {
  attachIntervalJobStates,
  bringIntervalJobForward,
  bringIntervalJobForwardUnlessFailing,
  decideIntervalJobsToStart,
  finishIntervalJobRun,
  IntervalJobRunOutcome,
  type IntervalJobState,
  IntervalJobStatusKind,
  returnIntervalJobsLeftQueue,
} from './intervalJobStates.ts';
import { loginCheckIntervalJobOf } from './intervalJobs.ts';

const { FAILED, SUCCEEDED } = IntervalJobRunOutcome;
const at = (seconds: number): Date => new Date(Date.UTC(2026, 3, 1) + seconds * 1000);
const startedAt = (states: readonly IntervalJobState[], seconds: number) =>
  decideIntervalJobsToStart(states, at(seconds)).intervalJobStates;

/** Runs the job as soon as it is due and gives the seconds that it waited after each outcome. */
function waitsAfter(
  intervalJob: IntervalJob,
  outcomes: readonly IntervalJobRunOutcome[],
): number[] {
  let states = attachIntervalJobStates([intervalJob], [], at(0));
  let now = 0;
  const secondsToStart = (): number => {
    const [state] = states;
    if (state?.kind !== IntervalJobStatusKind.WAITING_FOR_NEXT_START)
      throw new Error('not waiting');
    return (state.nextStartTime.getTime() - at(now).getTime()) / 1000;
  };
  return [
    secondsToStart(),
    ...outcomes.map((outcome) => {
      now += secondsToStart();
      const { jobIdentity } = intervalJob;
      states = finishIntervalJobRun(startedAt(states, now), {
        jobIdentity,
        outcome,
        finishedAt: at(now),
      });
      return secondsToStart();
    }),
  ];
}

test.each([
  { job: loginCheckIntervalJobOf('MERCARI'), waits: [0, 300, 300, 300, 300, 300, 60] },
  { job: intervalJobOf(JobKind.RECONCILE, '3'), waits: [0, 300, 300, 300, 300, 300, 300] },
  { job: intervalJobOf(JobKind.INBOX_POLL, '3'), waits: [0, 300, 600, 1200, 2400, 3600, 120] },
  { job: intervalJobOf(JobKind.RESULT_RESEND), waits: [20, 300, 600, 1200, 2400, 3600, 300] },
  { job: intervalJobOf(JobKind.APP_METRICS_SEND), waits: [900, 900, 900, 1200, 2400, 3600, 900] },
])('$job.jobKind first waits, then after five failures and a success', ({ job, waits }) => {
  expect(waitsAfter(job, [FAILED, FAILED, FAILED, FAILED, FAILED, SUCCEEDED])).toEqual(waits);
});

test('a job brought forward while it runs starts again, unless it was not to when failing', () => {
  const { jobIdentity, ...job } = intervalJobOf(JobKind.CATEGORY_INFERENCE, '3');
  const running = startedAt(attachIntervalJobStates([{ ...job, jobIdentity }], [], at(0)), 0);
  const isDueAfter = (states: readonly IntervalJobState[], outcome: IntervalJobRunOutcome) =>
    decideIntervalJobsToStart(
      finishIntervalJobRun(states, { jobIdentity, outcome, finishedAt: at(5) }),
      at(5),
    ).intervalJobsToStart.length === 1;
  const broughtForward = bringIntervalJobForward(running, jobIdentity, at(1));
  const unlessFailing = bringIntervalJobForwardUnlessFailing(running, jobIdentity, at(1));
  expect([isDueAfter(broughtForward, FAILED), isDueAfter(broughtForward, SUCCEEDED)]).toEqual([
    true,
    true,
  ]);
  expect([isDueAfter(unlessFailing, FAILED), isDueAfter(unlessFailing, SUCCEEDED)]).toEqual([
    false,
    true,
  ]);
});

test('an account that has recovered runs its other jobs at once', () => {
  const inbox = intervalJobOf(JobKind.INBOX_POLL, '3');
  const reconcile = intervalJobOf(JobKind.RECONCILE, '3');
  let states = startedAt(attachIntervalJobStates([inbox, reconcile], [], at(0)), 0);
  for (const { jobIdentity } of [inbox, reconcile]) {
    states = finishIntervalJobRun(states, { jobIdentity, outcome: FAILED, finishedAt: at(0) });
  }
  const { jobIdentity } = inbox;
  states = bringIntervalJobForward(states, jobIdentity, at(10));
  states = startedAt(states, 10);
  states = finishIntervalJobRun(states, { jobIdentity, outcome: SUCCEEDED, finishedAt: at(12) });
  expect(decideIntervalJobsToStart(states, at(12)).intervalJobsToStart).toEqual([reconcile]);
});

test('what left the queue waits again; a run that began outside it goes on', () => {
  const jobs = [loginCheckIntervalJobOf('MERCARI'), loginCheckIntervalJobOf('RAKUMA', '4')];
  const running = startedAt(attachIntervalJobStates(jobs, [], at(0)), 0);
  const withNewAccount = attachIntervalJobStates(
    [loginCheckIntervalJobOf('MERCARI', '3'), loginCheckIntervalJobOf('RAKUMA', '4')],
    running,
    at(1),
  );
  const states = returnIntervalJobsLeftQueue(withNewAccount, createEmptyJobQueue(), at(1));
  expect(states.map(({ kind }) => kind)).toEqual(['QUEUED_OR_RUNNING', 'WAITING_FOR_NEXT_START']);
});
