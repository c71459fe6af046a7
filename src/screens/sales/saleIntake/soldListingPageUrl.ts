import type { SaleIntakeAwaitingAnswer } from '#screens/catalogue/sales/saleRecords.ts';
import type { BundleListing } from '#screens/session/executorRequests/bundleListingReading.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

/** Where a buyer sees the listing. Null on a marketplace that this version doesn't know. */
export function soldListingPageUrlOf(
  {
    externalItemId,
    platformCode,
  }: Pick<SaleIntakeAwaitingAnswer, 'externalItemId' | 'platformCode'>,
  { urlId = externalItemId }: Pick<BundleListing, 'urlId'>,
): string | null {
  const place = PLACE_BY_PLATFORM_CODE.get(platformCode);
  return place
    ? `${marketplaceOrigins()[place.origin]}${place.path}${encodeURIComponent(urlId)}`
    : null;
}

const PLACE_BY_PLATFORM_CODE: ReadonlyMap<
  string,
  { readonly origin: keyof MarketplaceOrigins; readonly path: string }
> = new Map([
  ['MERCARI', { origin: 'mercariWeb', path: '/item/' }],
  ['MERCARI_SHOPS', { origin: 'mercariShops', path: '/products/' }],
  ['RAKUMA', { origin: 'rakumaItemPage', path: '/' }],
  ['YAHOO_AUCTION', { origin: 'yahooAuction', path: '/jp/auction/' }],
  ['YAHOO_FURIMA', { origin: 'yahooFurimaWeb', path: '/item/' }],
]);
