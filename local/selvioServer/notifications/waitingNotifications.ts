import { createHash } from 'node:crypto';
import { isHeld } from '../bulkOperations/bulkProgress.ts';
import { bulkOperationsOf, contentTextOf } from '../bulkOperations/startBulkOperation.ts';
import { isLoginAwaited } from '../executor/platformLogins.ts';
import { questionOf } from '../messages/bundleAttentions.ts';
import { findBundleRequest } from '../messages/bundleRequests.ts';
import type { Attention } from '../products/attention.ts';
import { attentionsOf } from '../products/productAttentions.ts';
import { versionOf } from '../recordVersion.ts';
import { questionAfter } from '../sales/saleCancellations.ts';
import { saleIntakesOf } from '../sales/saleIntakes.ts';
import { findVariation, shortageOf } from '../sales/soldPieces.ts';
import { findTradeOfCancellation } from '../sales/tradeLookup.ts';
import { platformAccountsOf, settingsInUseOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { heldPlansOf, isOfHeldPlan } from './heldPlans.ts';
import { type Notification, newStandingNotification, notificationsOf } from './notify.ts';
import { FAILING_WORK } from './retryableFailures.ts';

export type SortedNotifications = {
  /** What the seller has to settle, what was sold, other news, and last what went as ordered. The latest ones first. */
  readonly unread: readonly Notification[];
  readonly waitingIds: ReadonlySet<number>;
  /** Read, or settled. The latest ones first. */
  readonly seen: readonly Notification[];
};

/** A question stays until its matter is settled, wherever that was done. All else goes once it was read. */
export function sortedNotificationsOf(kept: SellerState, now: Date): SortedNotifications {
  const seller = settled(kept);
  const all = [...standingNotificationsOf(seller, now), ...notificationsOf(seller).notifications]
    .sort((one, other) => one.createdAt.localeCompare(other.createdAt))
    .reverse();
  const waitingIds = new Set<number>();
  const [waiting, fresh, seen]: [Notification[], Notification[], Notification[]] = [[], [], []];
  const toldMatters = new Set<string>();
  for (const notification of all) {
    const matter = matterOf(notification);
    if (matter === null) (notification.isRead ? seen : fresh).push(notification);
    else if (toldMatters.has(matter) || !isWaiting(seller, notification, now)) {
      seen.push(notification);
    } else {
      // Of several about the same, the latest one asks.
      toldMatters.add(matter);
      waitingIds.add(notification.notificationId);
      waiting.push(notification);
    }
  }
  return { unread: [...waiting, ...fresh], waitingIds, seen };
}

/** Another text as soon as a screen would show something else. */
export function notificationVersionOf(
  seller: SellerState,
  { unread, waitingIds }: SortedNotifications,
): string {
  // Some keep their id while the number in their title changes.
  const waiting = unread
    .filter(({ notificationId }) => waitingIds.has(notificationId))
    .map(({ notificationId, title }) => [notificationId, title]);
  const waitingHash = createHash('sha256').update(JSON.stringify(waiting)).digest('hex');
  return `${versionOf(notificationsOf(seller))}-${waitingHash}`;
}

/** Sales that the seller has to settle, with and without a notification. */
export function saleAttentionCountOf(
  seller: SellerState,
  { unread, waitingIds }: SortedNotifications,
): number {
  const isOfSale = ({ kind, notificationId }: Notification) =>
    waitingIds.has(notificationId) && (kind === 'DOUBLE_SALE' || kind === 'SALE_CANCELLED');
  const intakes = saleIntakesOf(seller).intakes.filter(
    ({ state }) => state === 'UNLINKED' || state === 'UNCONFIRMED',
  );
  return unread.filter(isOfSale).length + intakes.length;
}

/** Null where nothing is asked. */
export function matterOf(notification: Notification): string | null {
  const { answerSubject, kind, platformAccountId, productId, saleIntakeId, variationId } =
    notification;
  if (kind === 'DOUBLE_SALE') return `${kind} ${variationId}`;
  if (kind === 'SALE_UNLINKED' || kind === 'SALE_UNCONFIRMED') return `SALE_INTAKE ${saleIntakeId}`;
  if (kind === 'BUNDLE_COMPONENT_NOT_SELLABLE' || isOfHeldPlan(notification)) {
    return `${kind} ${productId}`;
  }
  if (kind === 'NOT_LOGGED_IN' || isOfAccountsFailures(notification)) {
    return `${kind} ${platformAccountId}`;
  }
  // Nobody asks about a bulk operation that has come to its end.
  if (!answerSubject || kind === 'BULK_FINISHED') return null;
  const { subjectId, subjectKind } = answerSubject;
  return `${ATTENTION_BY_KIND[kind] ?? subjectKind} ${subjectId}`;
}

function isWaiting(seller: SellerState, notification: Notification, now: Date): boolean {
  const { answerSubject, kind, productId, saleIntakeId, variationId } = notification;
  if (kind === 'DOUBLE_SALE') return variationId !== null && shortageOf(seller, variationId) > 0;
  if (kind === 'SALE_UNLINKED' || kind === 'SALE_UNCONFIRMED') {
    return saleIntakesOf(seller).intakes.some(
      (one) =>
        one.saleIntakeId === saleIntakeId &&
        one.state === (kind === 'SALE_UNLINKED' ? 'UNLINKED' : 'UNCONFIRMED'),
    );
  }
  if (kind === 'NOT_LOGGED_IN') return isLoginAwaited(seller, notification);
  // These are worked out anew for each answer, and are there only as long as they hold.
  if (
    kind === 'BUNDLE_COMPONENT_NOT_SELLABLE' ||
    isOfAccountsFailures(notification) ||
    isOfHeldPlan(notification)
  ) {
    return true;
  }
  if (!answerSubject) return false;
  const { subjectId, subjectKind } = answerSubject;
  switch (subjectKind) {
    case 'LISTING_TASK':
    case 'LISTING_PAGE': {
      const product = seller.products.find((one) => one.productId === productId);
      return (
        product !== undefined &&
        attentionsOf(seller, product, now).some(
          (one: Attention) =>
            one.subject_kind === subjectKind &&
            one.subject_id === subjectId &&
            one.kind === (ATTENTION_BY_KIND[kind] ?? one.kind),
        )
      );
    }
    case 'SALE_CANCELLATION': {
      const place = findTradeOfCancellation(seller, subjectId);
      return place !== null && questionAfter(place.product, place.trade) !== 'NONE';
    }
    case 'BUNDLE_REQUEST': {
      const request = findBundleRequest(seller, subjectId);
      return request !== null && questionOf(seller, request, now) === QUESTION_BY_KIND[kind];
    }
    case 'BULK_OPERATION':
      return bulkOperationsOf(seller).operations.some(
        (one) => one.bulkOperationId === subjectId && isHeld(one, now),
      );
  }
}

/** Several things may be asked about one page. */
const ATTENTION_BY_KIND: Readonly<Record<string, Attention['kind']>> = {
  PAGE_PRICE_MISMATCH: 'PLATFORM_PRICE_MISMATCH',
  PAGE_LISTING_FIELD_MISMATCH: 'PLATFORM_LISTING_FIELD_MISMATCH',
  PAGE_SYNC_WARNING: 'WARNING_REPLY_AWAITED',
  PAGE_SYNC_FAILED: 'CONTENT_SYNC_FAILED',
};

const QUESTION_BY_KIND: Readonly<Record<string, ReturnType<typeof questionOf>>> = {
  BUNDLE_REQUESTED: 'BUNDLE_REQUEST_REPLY_AWAITED',
  BUNDLE_MATCH_UNCONFIRMED: 'BUNDLE_PAGE_CONFIRMATION_AWAITED',
  BUNDLE_ACCEPT_FAILED: 'BUNDLE_ACCEPT_FAILED',
};

/** Nobody told these: they hold since time went by, or since something elsewhere has changed. */
function standingNotificationsOf(seller: SellerState, now: Date): readonly Notification[] {
  const stopped = bulkOperationsOf(seller)
    .operations.filter((one) => isHeld(one, now))
    .map((operation) =>
      newStandingNotification(operation.bulkOperationId, {
        kind: 'BULK_STOPPED',
        title: '一括操作が途中で止まっています',
        bodyTexts: [contentTextOf(operation)],
        createdAt:
          operation.items
            .flatMap(({ sentAt }) => sentAt ?? [])
            .sort()
            .at(-1) ?? now.toISOString(),
        answerSubject: { subjectKind: 'BULK_OPERATION', subjectId: operation.bulkOperationId },
      }),
    );
  const bundles = seller.products.filter(({ bundleComponents }) => bundleComponents !== null);
  const unsellable = bundles.flatMap((product) => {
    const setting = settingsInUseOf(seller, product).find(({ pages }) =>
      pages.some(({ state }) => state !== 'ENDED'),
    );
    if (!setting || !notSellableReasonOf(seller, product)) return [];
    return newStandingNotification(product.productId, {
      kind: 'BUNDLE_COMPONENT_NOT_SELLABLE',
      title: 'まとめ買いの商品を販売できません',
      createdAt: product.updatedAt,
      productId: product.productId,
      platformCode: setting.platformCode,
      platformAccountId: setting.platformAccountId,
    });
  });
  return [...stopped, ...unsellable, ...heldPlansOf(seller, now), ...accountsFailuresOf(seller)];
}

function isOfAccountsFailures({ kind, productId }: Notification): boolean {
  return productId === null && TRIED_AGAIN_TOGETHER.some((one) => one.kind === kind);
}

/** Several failures of one kind on one account can be tried again together. */
function accountsFailuresOf(seller: SellerState): readonly Notification[] {
  return TRIED_AGAIN_TOGETHER.flatMap(({ idOf, kind, titleEnd, work }) => {
    const failures = work.failuresOf(seller);
    const inUse = platformAccountsOf(seller).accounts.filter((one) => one.releaseCause === null);
    return inUse.flatMap(({ platformAccountId, platformCode }) => {
      const [first, ...others] = failures.filter(
        (one) => one.platformAccountId === platformAccountId,
      );
      if (!first || others.length === 0) return [];
      const failedAt = [first, ...others].map((one) => one.failedAt).sort();
      return newStandingNotification(idOf(platformAccountId), {
        kind,
        title: `${failedAt.length} ${titleEnd}`,
        createdAt: failedAt.at(-1) ?? first.failedAt,
        platformCode,
        platformAccountId,
      });
    });
  });
}

/** Each keeps its id while the seller mends one failure after another: the PC tells of new ones. */
const TRIED_AGAIN_TOGETHER = [
  {
    idOf: (platformAccountId: number) => platformAccountId,
    kind: 'LISTING_FAILED',
    titleEnd: '件の出品が失敗しています',
    work: FAILING_WORK.LISTING_TASK,
  },
  {
    idOf: (platformAccountId: number) => -platformAccountId,
    kind: 'PAGE_SYNC_FAILED',
    titleEnd: '件の内容を反映できていません',
    work: FAILING_WORK.REJECTED_CONTENT,
  },
] as const;

/** Why a product made of several can't be sold. Null where it can. */
export function notSellableReasonOf(
  seller: SellerState,
  { bundleComponents }: SellerState['products'][number],
): string | null {
  for (const { quantityPerSet, variationId } of bundleComponents ?? []) {
    const found = findVariation(seller, variationId);
    if (!found || found.product.isTrashed) return 'REQUESTED_PRODUCT_TRASHED_OR_DELETED';
    if (found.variation.isDeleted) return 'REQUESTED_VARIATION_DELETED';
    if (found.variation.stock < quantityPerSet) return 'BUNDLE_SELLABLE_QUANTITY_ZERO';
  }
  return null;
}
