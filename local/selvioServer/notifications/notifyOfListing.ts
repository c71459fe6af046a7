import { type PlatformCode, platformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Notification, notificationsOf, notify } from './notify.ts';

/** One for each product: 300 that go to five marketplaces would make 1,500. */
export function notifyOfListing(
  surroundings: Parameters<typeof notify>[0],
  {
    platformCode: latestCode,
    ...listing
  }: Pick<Notification, 'platformAccountId' | 'productId' | 'variationId'> & {
    readonly platformCode: PlatformCode;
  },
): void {
  const { notifications } = notificationsOf(surroundings.seller);
  const place = notifications.findIndex(
    (one) => one.kind === 'LISTED' && !one.isRead && one.productId === listing.productId,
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
    platformAccountId: isOnOne ? listing.platformAccountId : null,
    variationId: !unread || unread.variationId === listing.variationId ? listing.variationId : null,
    listedPlatformCodes,
  });
}
