import type { ListingSetting, ProductDetail } from './productDetail.ts';

/** What a variation is listed for on a marketplace. 0 while nobody has entered a price. */
export function listingSwitchPriceOf(
  { platformPrice, variationId }: ListingSetting['listingSwitches'][number],
  { basePrice, variations }: Pick<ProductDetail, 'basePrice' | 'variations'>,
): number {
  const variation = variations.find((one) => one.variationId === variationId);
  return platformPrice ?? variation?.variationPrice ?? basePrice;
}
