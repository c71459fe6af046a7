import { expect, test } from 'vitest';
import { categoryInferenceIntervalJobsOf } from './intervalJobs.ts';

test.each([
  { requiresLogin: true, loggedIn: ['3'], startedWithoutLogin: [false] },
  { requiresLogin: true, loggedIn: [], startedWithoutLogin: [] },
  { requiresLogin: false, loggedIn: [], startedWithoutLogin: [true] },
  { requiresLogin: null, loggedIn: ['3'], startedWithoutLogin: [] },
])('jobs that ask for categories, by what the server has declared: %o', (one) => {
  const jobs = categoryInferenceIntervalJobsOf(
    [{ platformAccountId: '3', platformCode: 'MERCARI' }],
    [{ platformCode: 'MERCARI', requiresLoginForCategoryInference: one.requiresLogin }],
    new Set(one.loggedIn),
  );
  expect(jobs.map((job) => job.isStartedWithoutLogin)).toEqual(one.startedWithoutLogin);
});
