import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { ListingSwitchOffer } from './listingSwitchOffers.ts';

// A product that is sold through a bundle listing has no other way to be sold.

/** Null for any other product. */
export function bundleProductNoticeOf(
  bundlePage: ProductDetail['bundlePage'],
  platformName: string | null = null,
): string | null {
  if (!bundlePage) return null;
  const listing = `${platformName === null ? '' : `${platformName}の`}まとめ商品の出品`;
  return `まとめ商品は、${listing}だけで売ります。ほかのフリマには出品できず、売れた後・売れずに終わった後に再出品することもできません。`;
}

/** A bundle has no pieces of its own. Null for any other product. */
export function bundleStockTextOf(bundlePage: ProductDetail['bundlePage']): string | null {
  if (!bundlePage) return null;
  const names = bundlePage.components.map(({ productName }) => `「${productName}」`).join('');
  return `在庫は、中身の商品${names}で変えてください。`;
}

export function listingSwitchOffersForBundleProduct(
  offers: readonly ListingSwitchOffer[],
  bundlePage: ProductDetail['bundlePage'],
): readonly ListingSwitchOffer[] {
  return bundlePage ? offers.map((offer) => ({ ...offer, canTurnOn: false })) : offers;
}
