import { EVERY_PRODUCT_QUERY } from '#screens/catalogue/productList/productListQuery.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';

/** Null until the products were counted once. */
export type ProductCountReading = {
  readonly countWhenFirstRead: number;
  readonly latestCount: number;
} | null;

export const PRODUCT_COUNT_NOT_READ: ProductCountReading = null;

export const EVERY_PRODUCT_COUNT_QUERY = EVERY_PRODUCT_QUERY;

/** Only the count of the answer is used. */
export const EVERY_PRODUCT_COUNT_PAGING = { offset: 0, limit: 1 } as const;

/** On a web page the seller is on the phone already. */
export function canOfferMobilePhotoUpload(hostKind: ScreenHostKind): boolean {
  return hostKind === ScreenHostKind.SELVIO_APP;
}

export function addedPhotoCountOf(imageCountAtOpening: number, imageCount: number): number {
  return Math.max(imageCount - imageCountAtOpening, 0);
}

export function productCountReadingAfter(
  previous: ProductCountReading,
  totalCount: number,
): ProductCountReading {
  return {
    countWhenFirstRead: previous?.countWhenFirstRead ?? totalCount,
    latestCount: totalCount,
  };
}

export function createdProductCountOf(reading: ProductCountReading): number {
  return reading ? Math.max(reading.latestCount - reading.countWhenFirstRead, 0) : 0;
}
