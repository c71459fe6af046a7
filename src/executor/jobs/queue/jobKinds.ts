import type { DirectPlatformCallKind } from './directPlatformCallPolicy.ts';

/** What the executor does for the marketplaces, one job at a time for each account. */
export enum JobKind {
  LOGIN_CHECK = 'LOGIN_CHECK',
  /** Lowers stock and ends pages, so that nothing is sold twice. */
  PAGE_SYNC_TASKS_PROTECT = 'PAGE_SYNC_TASKS_PROTECT',
  SALE_INTAKES = 'SALE_INTAKES',
  SALES_LIST_READ = 'SALES_LIST_READ',
  RECONCILE = 'RECONCILE',
  /** Raises stock, resumes pages and sends their content. */
  PAGE_SYNC_TASKS_SELL = 'PAGE_SYNC_TASKS_SELL',
  LISTING_TASKS = 'LISTING_TASKS',
  COMMENT_TASKS = 'COMMENT_TASKS',
  BUNDLE_ACCEPT = 'BUNDLE_ACCEPT',
  PURCHASE_GREETING = 'PURCHASE_GREETING',
  /** Sends the reports of listings that the server has not taken yet. */
  RESULT_RESEND = 'RESULT_RESEND',
  INBOX_POLL = 'INBOX_POLL',
  SNAPSHOT_REFRESH = 'SNAPSHOT_REFRESH',
  IMPORT_DETAILS = 'IMPORT_DETAILS',
  SETTLEMENT_IMPORT = 'SETTLEMENT_IMPORT',
  CATEGORY_INFERENCE = 'CATEGORY_INFERENCE',
  APP_METRICS_SEND = 'APP_METRICS_SEND',
  /** Names a reading that a confirmation starts; never a job of the queue. */
  NOTIFICATION_POLL = 'NOTIFICATION_POLL',
}

/** One job of the queue, which runs at most one at a time for each account. */
export type QueuedJob = {
  readonly platformAccountId: string;
  readonly jobKind: JobKind | DirectPlatformCallKind.DIRECT_PLATFORM_WRITE;
  /** At most one job of an identity waits or is in progress. */
  readonly jobIdentity: string;
  readonly isStartedWithoutLogin?: boolean;
};

export enum QueuedJobEnding {
  FINISHED = 'FINISHED',
  /** Back to the waiting jobs, to run again. */
  CONTINUE = 'CONTINUE',
}

/** A job that runs again and again. Without an account it runs outside the queue. */
export type IntervalJob = {
  readonly jobKind: JobKind;
  readonly jobIdentity: string;
  readonly platformAccountId?: string;
  /** Only a login check has one. */
  readonly platformCode?: string;
  readonly isStartedWithoutLogin?: boolean;
};

export function intervalJobOf(jobKind: JobKind, platformAccountId?: string): IntervalJob {
  return platformAccountId === undefined
    ? { jobKind, jobIdentity: jobKind }
    : { jobKind, jobIdentity: `${jobKind}:${platformAccountId}`, platformAccountId };
}
