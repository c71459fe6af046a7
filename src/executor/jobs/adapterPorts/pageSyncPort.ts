import type { ImageToSend } from '../shared/listingTaskRecords.ts';
import type {
  PageReadingBeforeSending,
  PageSyncSendingPlan,
  PageToSync,
} from '../shared/pageSyncRecords.ts';
import type {
  PageCheckOutcome,
  PageRereadOutcome,
  PageSyncSendingOutcome,
} from '../shared/pageSyncReport.ts';
import type { PlatformCallOutcome } from './platformCallOutcome.ts';

export type PageSyncPort = {
  readonly readPageBeforeSending: (
    page: PageToSync,
  ) => Promise<PlatformCallOutcome<PageReadingBeforeSending>>;
  readonly sendPageSync: (
    page: PageToSync,
    plan: PageSyncSendingPlan,
    images: readonly ImageToSend[],
  ) => Promise<PageSyncSendingOutcome>;
  readonly rereadPage: (page: PageToSync) => Promise<PageRereadOutcome>;
  readonly checkPage: (page: PageToSync) => Promise<PageCheckOutcome>;
};
