import { useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  newServerReading,
  type ReadRecord,
  type RecordReading,
} from '#screens/catalogue/saving/recordReading.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';

export type ProductReadingPort = Pick<ListingScreenServerPort, 'readProduct'>;

export type ProductReading = ReadRecord<ProductDetail> &
  Pick<RecordReading<ProductDetail>, 'reread' | 'noticeBeforeSending'>;

/** The product that an answer window is about, the same one for as long as the window is open. */
export function useProductReading(
  { readProduct }: ProductReadingPort,
  productId: number,
): ProductReading {
  const [reading] = useState(() =>
    newServerReading(() => readProduct(productId, ScreenOperation.OPEN_PRODUCT_SCREEN)),
  );
  const { reread, noticeBeforeSending } = reading;
  return { ...useRecordReading(reading), reread, noticeBeforeSending };
}
