import { expect, test } from 'vitest';
import { intervalJobOf, JobKind, type QueuedJob } from './jobKinds.ts';
import {
  addJobsToQueue,
  createEmptyJobQueue,
  decideEndingOfTaskSendingJob,
  decideJobsToStart,
  finishJob,
  reassignAccountsOfQueuedJobs,
  returnJobToQueueToContinue,
} from './jobQueue.ts';

const jobOf = (platformAccountId: string, jobKind: JobKind): QueuedJob => ({
  platformAccountId,
  jobKind,
  jobIdentity: `${jobKind}:${platformAccountId}`,
});
const queueOf = (...jobs: QueuedJob[]) => addJobsToQueue(createEmptyJobQueue(), jobs);
const identities = (jobs: readonly QueuedJob[]) => jobs.map(({ jobIdentity }) => jobIdentity);
const { BUNDLE_ACCEPT, COMMENT_TASKS, LISTING_TASKS, LOGIN_CHECK, PAGE_SYNC_TASKS_PROTECT } =
  JobKind;
const { SALES_LIST_READ } = JobKind;

test('one job an account starts, the protecting one first', () => {
  const queue = queueOf(
    jobOf('A', SALES_LIST_READ),
    jobOf('A', PAGE_SYNC_TASKS_PROTECT),
    jobOf('B', COMMENT_TASKS),
    jobOf('B', BUNDLE_ACCEPT),
  );
  const loggedIn = new Set(['A', 'B']);
  const first = decideJobsToStart(queue, loggedIn);
  expect(identities(first.jobsToStart)).toEqual(['PAGE_SYNC_TASKS_PROTECT:A', 'COMMENT_TASKS:B']);
  const next = decideJobsToStart(finishJob(first.jobQueue, jobOf('B', COMMENT_TASKS)), loggedIn);
  expect(identities(next.jobsToStart)).toEqual(['BUNDLE_ACCEPT:B']);
});

test('withdrawals wait for no other work of their account, and a login check is alone', () => {
  const loggedIn = new Set(['A']);
  const listing = jobOf('A', LISTING_TASKS);
  const withdrawal = jobOf('A', PAGE_SYNC_TASKS_PROTECT);
  const { jobQueue } = decideJobsToStart(queueOf(listing), loggedIn);
  const later = [jobOf('A', LOGIN_CHECK), jobOf('A', COMMENT_TASKS), withdrawal];
  const beside = decideJobsToStart(addJobsToQueue(jobQueue, later), loggedIn);
  expect(identities(beside.jobsToStart)).toEqual([withdrawal.jobIdentity]);
  const after = decideJobsToStart(finishJob(beside.jobQueue, listing), loggedIn);
  expect(after.jobsToStart).toEqual([]);
  const last = decideJobsToStart(finishJob(after.jobQueue, withdrawal), loggedIn);
  expect(identities(last.jobsToStart)).toEqual(['LOGIN_CHECK:A']);
});

test('jobs of logged-out accounts leave, but for login checks and accounts being checked', () => {
  const queue = queueOf(
    jobOf('A', LOGIN_CHECK),
    jobOf('B', LISTING_TASKS),
    jobOf('C', LISTING_TASKS),
  );
  const decision = decideJobsToStart(queue, new Set(), new Set(['C']));
  expect(identities(decision.jobsToStart)).toEqual(['LOGIN_CHECK:A']);
  expect(identities(decision.jobsOfLoggedOutAccounts)).toEqual(['LISTING_TASKS:B']);
  expect(identities(decision.jobQueue.waitingJobs)).toEqual(['LISTING_TASKS:C']);
});

test.each([
  { jobKind: LISTING_TASKS, order: ['SALES_LIST_READ:B', 'LISTING_TASKS:A'] },
  { jobKind: COMMENT_TASKS, order: ['COMMENT_TASKS:A', 'SALES_LIST_READ:B'] },
])('a continued $jobKind job waits at its place', ({ jobKind, order }) => {
  const job = jobOf('A', jobKind);
  const { jobQueue } = decideJobsToStart(
    queueOf(job, jobOf('B', SALES_LIST_READ)),
    new Set(['A']),
    new Set(['B']),
  );
  const { waitingJobs } = returnJobToQueueToContinue(jobQueue, job);
  expect(identities(waitingJobs)).toEqual(order);
});

test('a run that did all its tasks goes on, unless a later job waits for the account', () => {
  const listing = jobOf('A', LISTING_TASKS);
  const done = { hasMoreToClaim: true, isExecutorRunning: true };
  expect(decideEndingOfTaskSendingJob(queueOf(), listing, done)).toBe('CONTINUE');
  expect(decideEndingOfTaskSendingJob(queueOf(jobOf('A', COMMENT_TASKS)), listing, done)).toBe(
    'FINISHED',
  );
  const undone = { ...done, hasMoreToClaim: false };
  expect(decideEndingOfTaskSendingJob(queueOf(), listing, undone)).toBe('FINISHED');
});

test('a job is added, finished and continued once', () => {
  const job = jobOf('A', LISTING_TASKS);
  expect(() => addJobsToQueue(queueOf(job), [job])).toThrow('E-JOB-101');
  expect(() => finishJob(queueOf(job), job)).toThrow('E-JOB-102');
  expect(() => returnJobToQueueToContinue(queueOf(job), job)).toThrow('E-JOB-201');
  expect(intervalJobOf(JobKind.RESULT_RESEND).jobIdentity).toBe('RESULT_RESEND');
});

test('a running login check that got another account keeps that one from other jobs', () => {
  const check = { ...jobOf('A', LOGIN_CHECK), jobIdentity: 'LOGIN_CHECK:MERCARI' };
  const { jobQueue } = decideJobsToStart(
    queueOf(check, jobOf('B', LISTING_TASKS)),
    new Set(),
    new Set(['B']),
  );
  const reassigned = reassignAccountsOfQueuedJobs(jobQueue, [{ ...check, platformAccountId: 'B' }]);
  expect(decideJobsToStart(reassigned, new Set(['B'])).jobsToStart).toEqual([]);
  expect(returnJobToQueueToContinue(reassigned, check).waitingJobs[0]?.platformAccountId).toBe('B');
});
