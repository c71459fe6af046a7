import { z } from 'zod';
import { isStopped, mainPcOf } from '../executor/mainPc.ts';
import { importRequestsOf } from '../imports/importRequests.ts';
import type { ListingPage } from '../listings/listing.ts';
import { isHeldByMismatch } from '../listings/mismatches.ts';
import { isPriceTakenDespite, needsSettingsOf } from '../listings/needsSettings.ts';
import {
  isKeptForOrders,
  isSellingForEarlierPrice,
  type PageSync,
  pageSyncsOf,
} from '../listings/pageSync.ts';
import { commentTasksOf } from '../messages/commentTasks.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import type { BulkOperation, BulkOperationItem } from './startBulkOperation.ts';

const SECONDS_UNTIL_HELD = 90;

export const bulkItemState = z.enum([
  'SUCCEEDED',
  'FAILED',
  'DECLINED',
  'DISMISSED',
  'UNCERTAIN',
  'WARNING_HELD',
  'ABORTED',
  'SUPERSEDED',
  'AWAITING_RESULT',
  'PENDING',
]);

type BulkItemState = z.infer<typeof bulkItemState>;

export type BulkItemStanding = {
  readonly state: BulkItemState;
  readonly reason: string | null;
  readonly errorNumber: string | null;
};

/** What a marketplace has still to do, or could not. A task that is done is gone. */
type TaskStanding = BulkItemStanding & {
  /** Of a page, which can be changed again: until when the marketplace has taken the changes. */
  readonly page: Pick<ListingPage, 'contentTakenAt' | 'toldAt'> | null;
  /**
   * A page may refuse what it is to say, and still follow in how much it sells. Where something is missing, it gets
   * the price, and the texts wait. Null where it is about all.
   */
  readonly part: 'CONTENT' | 'TEXTS' | 'PRICE' | 'STOCK' | null;
};

/** By the task's id. A page has one for each part. */
export type TaskStandings = ReadonlyMap<number, readonly TaskStanding[]>;

export type BulkProgress = {
  /** Without what was aborted: it tells how far the operation has come. */
  readonly decidedCount: number;
  readonly pendingCount: number;
  /** What a marketplace still has to do. */
  readonly awaitingResultCount: number;
};

/** The main PC changes the prices product by product; all else is done by the server at once. */
export function areItemsSentOneByOne({ kind }: Pick<BulkOperation, 'kind'>): boolean {
  return kind === 'SET_PRICE';
}

export function bulkProgressOf(operation: BulkOperation, tasks: TaskStandings): BulkProgress {
  const states = operation.items.map((item) => standingOf(operation, item, tasks).state);
  const countOf = (state: BulkItemState) => states.filter((one) => one === state).length;
  const pendingCount = countOf('PENDING');
  const awaitingResultCount = countOf('AWAITING_RESULT');
  return {
    pendingCount,
    awaitingResultCount,
    decidedCount: states.length - pendingCount - awaitingResultCount - countOf('ABORTED'),
  };
}

/** What counts for an item that has several tasks. */
const WORST_FIRST: readonly BulkItemState[] = [
  'AWAITING_RESULT',
  'FAILED',
  'UNCERTAIN',
  'WARNING_HELD',
];

/** What counts for an item of which nothing was done. */
const UNDONE_FIRST: readonly BulkItemState[] = [...WORST_FIRST, 'DECLINED', 'SUPERSEDED'];

/** An item that waits for marketplaces stands as its tasks do, also where only a part of it was done. */
export function standingOf(
  { createdAt, kind }: Pick<BulkOperation, 'createdAt' | 'kind'>,
  item: BulkOperationItem,
  tasks: TaskStandings,
): BulkItemStanding {
  const { errorNumber, outcome, reason, sentAt, taskIds } = item;
  const state = outcome === 'DONE' ? 'SUCCEEDED' : outcome;
  const ownStanding: BulkItemStanding = { state, reason, errorNumber };
  if (outcome === 'SUPERSEDED') return ownStanding;
  const parts = partsChangedBy(kind);
  const left = taskIds
    .flatMap((taskId) => tasks.get(taskId) ?? [])
    .filter(({ page, part }) => {
      // A price that went alone leaves content behind that the page has yet to take.
      const isWithContent = parts.includes('CONTENT') && part !== 'PRICE';
      const takenAt = isWithContent ? page?.contentTakenAt : page?.toldAt;
      // What a page has not taken by now comes from a later change.
      const isOfLaterChange = (takenAt ?? '') > (sentAt ?? createdAt);
      return (part === null || parts.includes(part)) && !isOfLaterChange;
    });
  const isNothingDone = outcome === 'DONE' && left.length === taskIds.length;
  const worst = (isNothingDone ? UNDONE_FIRST : WORST_FIRST).find((one) =>
    left.some((task) => task.state === one),
  );
  return left.find((task) => task.state === worst) ?? ownStanding;
}

/**
 * A listing that is planned for later has nothing to wait for until its time, if that is to be told. What an
 * account that was given up had yet to do will never be done, and what the seller has yet to fill in or answer is
 * held.
 */
export function taskStandingsOf(seller: SellerState, now: Date | null = null): TaskStandings {
  const settings = sellerSettingsOf(seller);
  const standings = new Map<number, readonly TaskStanding[]>();
  const put = (
    id: number,
    state: string,
    errorNumber: string | null,
    { page = null, part = null, reason = 'PLATFORM_FAILURE' }: Partial<TaskStanding> = {},
  ) => {
    const isFailed = state === 'FAILED';
    const standing = {
      state: STATE_OF_TASK[state] ?? 'AWAITING_RESULT',
      reason: isFailed ? reason : null,
      errorNumber: isFailed ? errorNumber : null,
      page,
      part,
    };
    standings.set(id, [...(standings.get(id) ?? []), standing]);
  };
  const putPage = (
    account: Parameters<typeof isReleased>[1],
    state: string,
    { page, part }: { readonly page: ListingPage; readonly part: TaskStanding['part'] },
  ) => {
    if (isReleased(seller, account)) {
      const reason = 'PLATFORM_ACCOUNT_RELEASED';
      put(page.listingPageId, 'FAILED', 'E-PLATFORMACCOUNT-102', { page, part, reason });
    } else put(page.listingPageId, state, page.contentIssue?.errorNumber ?? null, { page, part });
  };
  for (const product of seller.products) {
    const needsSettings = needsSettingsOf(product, settings);
    const incompleteIds = needsSettings.map(({ subjectId }) => subjectId);
    for (const setting of product.listingSettings) {
      for (const { failure, listingTaskId, scheduledAt, state } of setting.tasks) {
        if (state === 'WAITING' && now && new Date(scheduledAt) > now) continue;
        const isHeld = state === 'WAITING' && incompleteIds.includes(listingTaskId);
        const errorNumber = failure?.errorNumber ?? UNKNOWN_PLATFORM_ANSWER;
        put(listingTaskId, isHeld ? 'WARNING_HELD' : state, errorNumber);
      }
      for (const id of setting.givenUpTaskIds) put(id, 'GIVEN_UP', null);
      for (const id of setting.soldOutTaskIds) standings.set(id, [SOLD_OUT]);
      for (const page of setting.pages) {
        const { contentIssue } = page;
        const isMismatching = isHeldByMismatch(product, setting, page, settings);
        const isHeld =
          page.state !== 'ENDED' && (incompleteIds.includes(page.listingPageId) || isMismatching);
        const isPriceTaken =
          !contentIssue &&
          !isMismatching &&
          needsSettings.some(
            ({ reasons, subjectId }) =>
              subjectId === page.listingPageId && isPriceTakenDespite(reasons),
          );
        const state =
          (contentIssue && STATE_OF_CONTENT_ISSUE[contentIssue.state]) ??
          (isHeld ? 'WARNING_HELD' : null);
        if (state) putPage(setting, state, { page, part: isPriceTaken ? 'TEXTS' : 'CONTENT' });
      }
    }
    for (const sync of pageSyncsOf(product, settings)) {
      if (isKeptForOrders(sync)) continue;
      const contentPart = sync.isPriceAlone ? 'PRICE' : 'CONTENT';
      const part = sync.content ? (isToldOfStock(sync) ? null : contentPart) : 'STOCK';
      putPage(sync, 'WAITING', { page: sync.page, part });
      if (!sync.content && isSellingForEarlierPrice(sync)) {
        putPage(sync, 'WAITING', { page: sync.page, part: 'PRICE' });
      }
    }
  }
  const { replacedIds, requests } = importRequestsOf(seller);
  for (const id of replacedIds) put(id, 'GIVEN_UP', null);
  for (const { errorNumber, importRequestId, state } of requests) {
    if (state === 'DECLINED') standings.set(importRequestId, [LISTING_GONE]);
    else put(importRequestId, state, errorNumber);
  }
  for (const { commentTaskId, errorNumber, failureReason, state } of commentTasksOf(seller).tasks) {
    put(commentTaskId, state, errorNumber ?? UNKNOWN_PLATFORM_ANSWER, { reason: failureReason });
  }
  return standings;
}

/** The page is to sell more or less than before, or to end. */
export function isToldOfStock({ action, variations }: PageSync): boolean {
  return (
    action !== 'KEEP' || variations.some(({ change }) => change === 'LOWER' || change === 'RAISE')
  );
}

const declinedTask = (reason: string, errorNumber: string): TaskStanding => ({
  state: 'DECLINED',
  reason,
  errorNumber,
  page: null,
  part: null,
});

/** Of a listing that was sold or ended before it could be imported. */
const LISTING_GONE = declinedTask('LISTING_SOLD_OR_ENDED', 'E-IMPORT-307');

/** The last piece was gone before its turn came. */
const SOLD_OUT = declinedTask('OUT_OF_STOCK', 'E-BULK-202');

const UNKNOWN_PLATFORM_ANSWER = 'E-PLATFORM-001';

function partsChangedBy(kind: BulkOperation['kind']): readonly TaskStanding['part'][] {
  if (WITHOUT_CONTENT.includes(kind)) return ['STOCK'];
  return ['CONTENT', kind === 'SET_PRICE' ? 'PRICE' : 'TEXTS'];
}

/** They change how much there is to sell. */
const WITHOUT_CONTENT: readonly BulkOperation['kind'][] = ['SET_STOCK', 'TRASH', 'WITHDRAW'];

/** An accepted warning is on its way again, and content that the seller withholds stays as it is. */
const STATE_OF_CONTENT_ISSUE: Readonly<Record<string, BulkItemState>> = {
  REJECTED_BY_PLATFORM: 'FAILED',
  AWAITING_REPLY: 'WARNING_HELD',
};

const STATE_OF_TASK: Readonly<Record<string, BulkItemState>> = {
  FAILED: 'FAILED',
  GIVEN_UP: 'SUPERSEDED',
  UNCERTAIN: 'UNCERTAIN',
  WARNING_HELD: 'WARNING_HELD',
  AWAITING_ANSWER: 'WARNING_HELD',
};

/** It stopped halfway, and nobody has said since that it is to go on. */
export function isHeld({ continuedAt, items }: BulkOperation, now: Date): boolean {
  const sentTimes = items.flatMap(({ sentAt }) => sentAt ?? []).sort();
  const lastSentAt = sentTimes.at(-1);
  return (
    lastSentAt !== undefined &&
    items.some(({ outcome }) => outcome === 'PENDING') &&
    now.getTime() - new Date(lastSentAt).getTime() >= SECONDS_UNTIL_HELD * 1000 &&
    (continuedAt === null || continuedAt < lastSentAt)
  );
}

export function isMainPcWorking(seller: SellerState, now: Date): boolean {
  const { device } = mainPcOf(seller);
  return device !== null && !isStopped(device, now);
}
