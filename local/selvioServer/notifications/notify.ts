import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { newId, type SellerState, type ServerState, sellerPart } from '../sellerState.ts';

export const notificationKind = z.enum([
  'LISTING_FAILED',
  'LISTING_WARNING',
  'PAGE_SYNC_WARNING',
  'PAGE_PRICE_MISMATCH',
  'LISTING_UNCERTAIN',
  'NOT_LOGGED_IN',
  'APP_UPDATE_REQUIRED',
  'ACCOUNT_DELETED_AT_PROVIDER',
  'ACCOUNT_TAKEN_OVER',
  'UNREGISTERED_ACCOUNT_AT_MIGRATION',
  'LISTINGS_NOT_COPIED_AT_MIGRATION',
  'PRODUCT_RESTORED_FROM_TRASH_AT_MIGRATION',
  'PAGE_SYNC_FAILED',
  'SOLD',
  'PAGE_STOPPED_EXTERNALLY',
  'BUNDLE_CLOSED_UNSOLD',
  'BUNDLE_REQUESTED',
  'BUNDLE_MATCH_UNCONFIRMED',
  'BUNDLE_SOURCE_REOPENED',
  'BUNDLE_ACCEPT_FAILED',
  'BUNDLE_ACCEPT_EXPIRED',
  'BUNDLE_COMPONENT_NOT_SELLABLE',
  'CROSS_LISTING_WITHDRAWN',
  'LISTED',
  'RELIST_SKIPPED',
  'DOUBLE_SALE',
  'SALE_CANCELLED',
  'SALE_UNLINKED',
  'SALE_UNCONFIRMED',
  'BULK_FINISHED',
  'BULK_STOPPED',
  'SALES_LIST_STALLED',
  'PAGE_LISTING_FIELD_MISMATCH',
  'PRODUCT_DELETION_AWAITING_TRADES',
  'VARIATION_REMOVAL_AWAITING_TRADES',
  'PURCHASE_GREETING_NOT_SENT',
  'PLATFORM_PRICES_FOLLOWED',
  'ONLY_NOTIFIED_FAILURES',
  'PLATFORM_VALUES_ADOPTED',
]);

const notificationRecord = z.object({
  notificationId: z.int(),
  kind: notificationKind,
  createdAt: z.iso.datetime(),
  isRead: z.boolean().default(false),
  title: z.string(),
  bodyTexts: z.array(z.string()).default([]),
  productId: z.int().nullable().default(null),
  platformCode: platformCode.nullable().default(null),
  platformAccountId: z.int().nullable().default(null),
  saleId: z.int().nullable().default(null),
  /** The one that was sold, or that is missing. */
  variationId: z.int().nullable().default(null),
  saleIntakeId: z.int().nullable().default(null),
  /** Where a product was listed since the seller looked last. */
  listedPlatformCodes: z.array(platformCode).default([]),
  /** What the seller is asked about. */
  answerSubject: z
    .object({
      subjectKind: z.enum([
        'LISTING_TASK',
        'LISTING_PAGE',
        'SALE_CANCELLATION',
        'BUNDLE_REQUEST',
        'BULK_OPERATION',
      ]),
      subjectId: z.int(),
    })
    .nullable()
    .default(null),
});

export type Notification = z.infer<typeof notificationRecord>;

/** The latest one is the last. */
export const notificationsOf = sellerPart(
  'notifications',
  z.object({ notifications: z.array(notificationRecord).default([]) }),
);

type NewNotification = Omit<
  z.input<typeof notificationRecord>,
  'notificationId' | 'createdAt' | 'isRead'
>;

export function notify(
  {
    now,
    seller,
    state,
  }: { readonly now: Date; readonly seller: SellerState; readonly state: ServerState },
  notification: NewNotification,
): Notification {
  const added = notificationRecord.parse({
    ...notification,
    notificationId: newId(state),
    createdAt: now.toISOString(),
  });
  notificationsOf(seller).notifications.push(added);
  return added;
}

/** What has ended there is on sale there again: nobody has to list or link it any more. */
export function settleStopOf(
  seller: SellerState,
  place: Pick<Notification, 'platformAccountId' | 'productId'>,
  variationIds: readonly number[],
): void {
  for (const one of notificationsOf(seller).notifications) {
    const isOfPlace =
      one.kind === 'PAGE_STOPPED_EXTERNALLY' &&
      one.productId === place.productId &&
      one.platformAccountId === place.platformAccountId &&
      (one.variationId === null || variationIds.includes(one.variationId));
    if (isOfPlace) one.isRead = true;
  }
}

/** One that nobody has told: it holds by itself, and has the id of what it is about. */
export function newStandingNotification(
  notificationId: number,
  notification: NewNotification & Pick<Notification, 'createdAt'>,
): Notification {
  return notificationRecord.parse({ ...notification, notificationId });
}
