import { seenInSellingList } from '../imports/listingSnapshots.ts';
import { type PlatformCode, platformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Notification, notificationsOf, notify } from './notify.ts';

/**
 * One for each product: 300 that go to five marketplaces would make 1,500. What the seller has listed by hand is told by
 * itself: she would take it for a second listing, and end hers.
 */
export function notifyOfListing(
  surroundings: Parameters<typeof notify>[0],
  {
    externalItemId,
    platformCode: latestCode,
    ...listing
  }: Pick<Notification, 'productId' | 'variationId'> & {
    readonly externalItemId: string;
    readonly platformAccountId: number;
    readonly platformCode: PlatformCode;
  },
): void {
  const { platformAccountId } = listing;
  if (seenInSellingList(surroundings.seller, { externalItemId, platformAccountId })) {
    const title = `${PLATFORMS[latestCode].name}で見つけた出品と紐付けました`;
    notify(surroundings, { kind: 'LISTED', title, platformCode: latestCode, ...listing });
    return;
  }
  const { notifications } = notificationsOf(surroundings.seller);
  const place = notifications.findIndex(
    (one) =>
      one.listedPlatformCodes.length > 0 && !one.isRead && one.productId === listing.productId,
  );
  const [unread] = place < 0 ? [] : notifications.splice(place, 1);
  const codes = new Set([...(unread?.listedPlatformCodes ?? []), latestCode]);
  const listedPlatformCodes = platformCode.options.filter((code) => codes.has(code));
  const isOnOne = listedPlatformCodes.length === 1;
  const names = listedPlatformCodes.map((code) => PLATFORMS[code].name);
  notify(surroundings, {
    kind: 'LISTED',
    title: `${names.join('・')}に出品しました`,
    productId: listing.productId,
    platformCode: isOnOne ? latestCode : null,
    platformAccountId: isOnOne ? platformAccountId : null,
    variationId: !unread || unread.variationId === listing.variationId ? listing.variationId : null,
    listedPlatformCodes,
  });
}
