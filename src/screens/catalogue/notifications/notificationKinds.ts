import * as z from 'zod/mini';
import {
  ifKnown,
  listOf,
  listOfPresent,
  openChoice,
  type RecordOf,
  record,
  time,
} from '#shared/serverClient/serverRecords.ts';
import { AttentionSubjectKind } from '../attentions/attentionKinds.ts';

export enum NotificationKind {
  LISTING_FAILED = 'LISTING_FAILED',
  LISTING_WARNING = 'LISTING_WARNING',
  PAGE_SYNC_WARNING = 'PAGE_SYNC_WARNING',
  PAGE_PRICE_MISMATCH = 'PAGE_PRICE_MISMATCH',
  LISTING_UNCERTAIN = 'LISTING_UNCERTAIN',
  NOT_LOGGED_IN = 'NOT_LOGGED_IN',
  APP_UPDATE_REQUIRED = 'APP_UPDATE_REQUIRED',
  ACCOUNT_DELETED_AT_PROVIDER = 'ACCOUNT_DELETED_AT_PROVIDER',
  ACCOUNT_TAKEN_OVER = 'ACCOUNT_TAKEN_OVER',
  UNREGISTERED_ACCOUNT_AT_MIGRATION = 'UNREGISTERED_ACCOUNT_AT_MIGRATION',
  LISTINGS_NOT_COPIED_AT_MIGRATION = 'LISTINGS_NOT_COPIED_AT_MIGRATION',
  PRODUCT_RESTORED_FROM_TRASH_AT_MIGRATION = 'PRODUCT_RESTORED_FROM_TRASH_AT_MIGRATION',
  PAGE_SYNC_FAILED = 'PAGE_SYNC_FAILED',
  SOLD = 'SOLD',
  PAGE_STOPPED_EXTERNALLY = 'PAGE_STOPPED_EXTERNALLY',
  BUNDLE_CLOSED_UNSOLD = 'BUNDLE_CLOSED_UNSOLD',
  BUNDLE_REQUESTED = 'BUNDLE_REQUESTED',
  BUNDLE_MATCH_UNCONFIRMED = 'BUNDLE_MATCH_UNCONFIRMED',
  BUNDLE_SOURCE_REOPENED = 'BUNDLE_SOURCE_REOPENED',
  BUNDLE_ACCEPT_FAILED = 'BUNDLE_ACCEPT_FAILED',
  BUNDLE_ACCEPT_EXPIRED = 'BUNDLE_ACCEPT_EXPIRED',
  BUNDLE_COMPONENT_NOT_SELLABLE = 'BUNDLE_COMPONENT_NOT_SELLABLE',
  CROSS_LISTING_WITHDRAWN = 'CROSS_LISTING_WITHDRAWN',
  LISTED = 'LISTED',
  RELIST_SKIPPED = 'RELIST_SKIPPED',
  DOUBLE_SALE = 'DOUBLE_SALE',
  SALE_CANCELLED = 'SALE_CANCELLED',
  SALE_UNLINKED = 'SALE_UNLINKED',
  SALE_UNCONFIRMED = 'SALE_UNCONFIRMED',
  BULK_FINISHED = 'BULK_FINISHED',
  BULK_STOPPED = 'BULK_STOPPED',
  SALES_LIST_STALLED = 'SALES_LIST_STALLED',
  PAGE_LISTING_FIELD_MISMATCH = 'PAGE_LISTING_FIELD_MISMATCH',
  PRODUCT_DELETION_AWAITING_TRADES = 'PRODUCT_DELETION_AWAITING_TRADES',
  VARIATION_REMOVAL_AWAITING_TRADES = 'VARIATION_REMOVAL_AWAITING_TRADES',
  PURCHASE_GREETING_NOT_SENT = 'PURCHASE_GREETING_NOT_SENT',
  PLATFORM_PRICES_FOLLOWED = 'PLATFORM_PRICES_FOLLOWED',
  ONLY_NOTIFIED_FAILURES = 'ONLY_NOTIFIED_FAILURES',
  PLATFORM_VALUES_ADOPTED = 'PLATFORM_VALUES_ADOPTED',
}

/** Failures that can be tried again together. */
export enum FailureRetryOperationKind {
  LISTING_TASK = 'LISTING_TASK',
  /** Contents of listed pages that the marketplace did not accept. */
  REJECTED_CONTENT = 'REJECTED_CONTENT',
  BUNDLE_ACCEPT_TASK = 'BUNDLE_ACCEPT_TASK',
  IMPORT_REQUEST = 'IMPORT_REQUEST',
}

/** How a sold product stands on a marketplace since. */
export enum SoldNoticePlatformState {
  SOLD = 'SOLD',
  /** Still on sale, since the withdrawal fails. */
  WITHDRAWAL_FAILING = 'WITHDRAWAL_FAILING',
  ON_SALE = 'ON_SALE',
  PAUSED = 'PAUSED',
  WITHDRAWN_BY_SALE = 'WITHDRAWN_BY_SALE',
  ENDED = 'ENDED',
}

/** Why a bundle that was accepted can't be sold any more. */
export enum UnsellableBundleReason {
  /** A component lacks stock. */
  BUNDLE_SELLABLE_QUANTITY_ZERO = 'BUNDLE_SELLABLE_QUANTITY_ZERO',
  REQUESTED_PRODUCT_TRASHED_OR_DELETED = 'REQUESTED_PRODUCT_TRASHED_OR_DELETED',
  REQUESTED_VARIATION_DELETED = 'REQUESTED_VARIATION_DELETED',
  ACCOUNT_CANNOT_SELL = 'ACCOUNT_CANNOT_SELL',
}

/** What the seller can do other than withdraw the acceptance. */
export enum UnsellableBundleAlternativeKind {
  ADJUST_STOCK = 'ADJUST_STOCK',
  RESTORE_FROM_TRASH = 'RESTORE_FROM_TRASH',
}

const { BULK_OPERATION, BUNDLE_REQUEST, LISTING_PAGE, LISTING_TASK, SALE_CANCELLATION } =
  AttentionSubjectKind;
const ANSWERABLE_SUBJECTS = {
  BULK_OPERATION,
  BUNDLE_REQUEST,
  LISTING_PAGE,
  LISTING_TASK,
  SALE_CANCELLATION,
};

/** Null for a subject that only the server knows yet. */
const answerSubject = z.pipe(
  record({ subjectKind: openChoice(ANSWERABLE_SUBJECTS), subjectId: z.int() }),
  z.transform(({ subjectId, subjectKind }) => subjectKind && { subjectId, subjectKind }),
);

/** Without the kinds that only the server knows yet. */
const bulkFailureRetries = z.pipe(
  listOf(
    record({
      operationKind: openChoice(FailureRetryOperationKind),
      errorNumbers: listOf(z.string()),
    }),
  ),
  z.transform((retries) =>
    retries.flatMap(({ errorNumbers, operationKind }) =>
      operationKind ? { errorNumbers, operationKind } : [],
    ),
  ),
);

const soldNoticePlatform = record({
  platformCode: z.string(),
  platformName: z.string(),
  state: z.enum(SoldNoticePlatformState),
});

const soldNotice = record({
  soldPrice: z.nullable(z.int()),
  currency: z.nullable(z.string()),
  stockBeforeSale: z.nullable(z.int()),
  stockAfterSale: z.nullable(z.int()),
  /** Without the states that only the server knows yet. */
  platformStates: listOfPresent(ifKnown('state', SoldNoticePlatformState, soldNoticePlatform)),
});

/** The server writes the texts, so a kind that this version doesn't know is shown as well. */
export const screenNotification = record(
  {
    notificationId: z.int(),
    notificationKind: openChoice(NotificationKind),
    /** Otherwise the seller has to act. */
    isInformational: z.boolean(),
    title: z.string(),
    bodyTexts: listOf(z.string()),
    createdAt: time,
    product: z.nullable(
      record({
        productId: z.int(),
        productName: z.string(),
        coverImageUrl: z.nullable(z.string()),
      }),
    ),
    platform: z.nullable(record({ platformCode: z.string(), platformName: z.string() })),
    platformAccountId: z.nullable(z.int()),
    /** What an answer to the notification is about. */
    answerSubject: z._default(z.nullable(answerSubject), null),
    saleId: z._default(z.nullable(z.int()), null),
    soldNotice: z._default(z.nullable(soldNotice), null),
    /** Told with `BUNDLE_COMPONENT_NOT_SELLABLE`. */
    unsellableBundle: z.catch(
      z.nullable(record({ notSellableReason: z.enum(UnsellableBundleReason) })),
      null,
    ),
    bulkFailureRetries: z._default(bulkFailureRetries, []),
  },
  { unsellableBundle: 'display_values' },
);

export const retryableFailuresPage = record({
  /** On all pages. */
  retryableFailureCount: z.int(),
  retryableFailures: listOf(
    record({
      retryTargetId: z.int(),
      errorNumber: z.nullable(z.string()),
      failedAt: time,
      productName: z.nullable(z.string()),
    }),
  ),
});

export type ScreenNotification = RecordOf<typeof screenNotification>;
export type SoldNotice = RecordOf<typeof soldNotice>;
export type RetryableFailuresPage = RecordOf<typeof retryableFailuresPage>;
export type RetryableFailure = RetryableFailuresPage['retryableFailures'][number];

export function unsellableBundleAlternativeOf(
  reason: UnsellableBundleReason | null,
): UnsellableBundleAlternativeKind | null {
  switch (reason) {
    case UnsellableBundleReason.BUNDLE_SELLABLE_QUANTITY_ZERO:
      return UnsellableBundleAlternativeKind.ADJUST_STOCK;
    case UnsellableBundleReason.REQUESTED_PRODUCT_TRASHED_OR_DELETED:
      return UnsellableBundleAlternativeKind.RESTORE_FROM_TRASH;
    case UnsellableBundleReason.REQUESTED_VARIATION_DELETED:
    case UnsellableBundleReason.ACCOUNT_CANNOT_SELL:
    case null:
      return null;
  }
}
