import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

export function mercariItemPageUrlOf(externalItemId: string): string {
  return `${marketplaceOrigins().mercariWeb}/item/${encodeURIComponent(externalItemId)}`;
}

/** The item's first photo, made small. */
export function mercariItemThumbnailUrlOf(externalItemId: string): string {
  const fileName = `${encodeURIComponent(externalItemId)}_1.jpg`;
  return `${marketplaceOrigins().mercariStaticContent}/thumb/item/jpeg/${fileName}`;
}
