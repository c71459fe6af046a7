import type { InboxListKind } from '#executor/jobs/adapterPorts/messagePorts.ts';
import {
  type IntervalJob,
  intervalJobOf,
  JobKind,
  type QueuedJob,
} from '#executor/jobs/queue/jobKinds.ts';

/** An account as the last confirmation told it. */
export type AccountWithPlatform = {
  readonly platformAccountId: string;
  readonly platformCode: string;
};

export type InboxListDeclaration = {
  readonly platformCode: string;
  readonly inboxListKindsToRead: readonly InboxListKind[];
};

export type CategoryInferenceLoginDeclaration = {
  readonly platformCode: string;
  /** Null where the server has not settled it: then no category is asked for. */
  readonly requiresLoginForCategoryInference: boolean | null;
};

/** A marketplace's login is checked also while it has no account. */
export function loginCheckIntervalJobOf(
  platformCode: string,
  platformAccountId?: string,
): IntervalJob {
  return {
    ...intervalJobOf(JobKind.LOGIN_CHECK, platformAccountId),
    platformCode,
    jobIdentity: `${JobKind.LOGIN_CHECK}:${platformCode}`,
  };
}

export function intervalJobsOfSeller(
  accounts: readonly AccountWithPlatform[],
  selectedPlatformCodes: readonly string[],
  inboxListDeclarations: readonly InboxListDeclaration[],
  accountIdsInUse: readonly string[],
): readonly IntervalJob[] {
  // The account whose jobs must not run beside the check: it may find another login.
  const accountIdToCheckWith = (platformCode: string): string | undefined => {
    const ofPlatform = accounts
      .filter((account) => account.platformCode === platformCode)
      .map(({ platformAccountId }) => platformAccountId);
    return accountIdsInUse.find((id) => ofPlatform.includes(id)) ?? ofPlatform[0];
  };
  const platformCodes = new Set([
    ...accounts.map(({ platformCode }) => platformCode),
    ...selectedPlatformCodes,
  ]);
  const platformCodesWithInbox = new Set(
    inboxListDeclarations
      .filter(({ inboxListKindsToRead }) => inboxListKindsToRead.length > 0)
      .map(({ platformCode }) => platformCode),
  );
  return [
    ...[...platformCodes].map((platformCode) =>
      loginCheckIntervalJobOf(platformCode, accountIdToCheckWith(platformCode)),
    ),
    ...accounts
      .filter(({ platformCode }) => platformCodesWithInbox.has(platformCode))
      .map(({ platformAccountId }) => intervalJobOf(JobKind.INBOX_POLL, platformAccountId)),
    intervalJobOf(JobKind.RESULT_RESEND),
  ];
}

export function categoryInferenceIntervalJobsOf(
  accounts: readonly AccountWithPlatform[],
  declarations: readonly CategoryInferenceLoginDeclaration[],
  loggedInAccountIds: ReadonlySet<string>,
): readonly IntervalJob[] {
  return accounts.flatMap(({ platformAccountId, platformCode }) => {
    const requiresLogin =
      declarations.find((one) => one.platformCode === platformCode)
        ?.requiresLoginForCategoryInference ?? null;
    if (requiresLogin === null) return [];
    if (requiresLogin && !loggedInAccountIds.has(platformAccountId)) return [];
    return [
      {
        ...intervalJobOf(JobKind.CATEGORY_INFERENCE, platformAccountId),
        isStartedWithoutLogin: !requiresLogin,
      },
    ];
  });
}

/** Null for a job without account, which runs outside the queue. */
export function queuedJobOfIntervalJob(intervalJob: IntervalJob): QueuedJob | null {
  const { isStartedWithoutLogin, jobIdentity, jobKind, platformAccountId } = intervalJob;
  if (platformAccountId === undefined) return null;
  return {
    platformAccountId,
    jobKind,
    jobIdentity,
    ...(isStartedWithoutLogin === undefined ? {} : { isStartedWithoutLogin }),
  };
}

export function queuedJobsOfIntervalJobs(
  intervalJobs: readonly IntervalJob[],
): readonly QueuedJob[] {
  return intervalJobs.flatMap((intervalJob) => queuedJobOfIntervalJob(intervalJob) ?? []);
}

/** Null when no account of the marketplace is left: then there is nothing to check. */
export function platformCodeToCheckLoginAtRun(
  accounts: readonly AccountWithPlatform[],
  states: readonly { readonly intervalJob: IntervalJob }[],
  jobIdentity: string,
): string | null {
  const platformCode = states.find(({ intervalJob }) => intervalJob.jobIdentity === jobIdentity)
    ?.intervalJob.platformCode;
  return platformCode !== undefined &&
    accounts.some((account) => account.platformCode === platformCode)
    ? platformCode
    : null;
}
