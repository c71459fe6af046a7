import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { type Notification, notificationsOf, notify } from './notify.ts';

/** Listings that no product has, and that may be one. What is still unread of earlier ones is told with them. */
export function notifyOfUnlinkedListings(
  surroundings: ListingSurroundings,
  platformAccountId: number,
  alike: readonly { readonly externalItemId: string; readonly productId: number }[],
): void {
  const kept = notificationsOf(surroundings.seller);
  const unread = kept.notifications.filter(
    (one) =>
      !one.isRead && one.platformAccountId === platformAccountId && one.externalItemIds.length > 0,
  );
  kept.notifications = kept.notifications.filter((one) => !unread.includes(one));
  const externalItemIds = [
    ...unread.flatMap((one) => one.externalItemIds),
    ...alike.map(({ externalItemId }) => externalItemId),
  ];
  const isOne = externalItemIds.length === 1;
  const { platformCode } = platformAccountOf(surroundings.seller, platformAccountId);
  notify(surroundings, {
    kind: 'ONLY_NOTIFIED_FAILURES',
    title: titleOf(platformCode, externalItemIds.length),
    bodyTexts: [
      `同じ商品なら、${isOne ? '商品を開き、いちばん下の「ID 紐付け」' : '「取り込み」'}で紐付けてください。紐付けるまでは、ほかのフリマで売れても取り下げられません。`,
    ],
    platformCode,
    platformAccountId,
    productId: isOne ? (alike[0]?.productId ?? null) : null,
    externalItemIds,
  });
}

/** Whether the seller has read it or not. */
export function unlinkedItemIdsToldOf(
  seller: SellerState,
  platformAccountId: number,
): ReadonlySet<string> {
  const told = notificationsOf(seller).notifications.filter(
    (one) => one.platformAccountId === platformAccountId,
  );
  return new Set(told.flatMap(({ externalItemIds }) => externalItemIds));
}

/** They belong to a product now, or are gone. What is told of several tells only of the others. */
export function settleUnlinkedListings(
  seller: SellerState,
  platformAccountId: number,
  isSettled: (externalItemId: string) => boolean,
): void {
  for (const one of notificationsOf(seller).notifications) {
    const { externalItemIds, platformCode } = one;
    if (one.isRead || !platformCode || one.platformAccountId !== platformAccountId) continue;
    if (!externalItemIds.some(isSettled)) continue;
    one.externalItemIds = externalItemIds.filter((id) => !isSettled(id));
    one.title = titleOf(platformCode, one.externalItemIds.length);
    one.isRead = one.externalItemIds.length === 0;
  }
}

const titleOf = (platformCode: NonNullable<Notification['platformCode']>, count: number): string =>
  `${PLATFORMS[platformCode].name}に、Selvio の商品と同じかもしれない出品が${count > 1 ? ` ${count} 件` : ''}あります`;
