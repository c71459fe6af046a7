import { useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import type { ProductReadingPort } from './useProductReading.ts';

/** The products that a bundle is made of, with their own listings. Null until they are read. */
export function useBundledProducts(
  { bundlePage }: Pick<ProductDetail, 'bundlePage'>,
  productReadingPort: ProductReadingPort | undefined,
) {
  const [reading] = useState(() => {
    const productIds = new Set(bundlePage?.components.map(({ productId }) => productId));
    return productReadingPort && productIds.size > 0
      ? newServerReading(() => readProducts(productReadingPort, [...productIds]))
      : NOTHING_TO_READ;
  });
  const { record, notice } = useRecordReading(reading);
  return {
    bundledProducts: reading === NOTHING_TO_READ ? [] : record,
    readingNotice: notice,
    reread: reading.reread,
  };
}

const NOTHING_TO_READ = newServerReading<readonly ProductDetail[]>(async () => ({
  kind: ServerAnswerKind.DONE,
  doneBody: [],
}));

async function readProducts(
  { readProduct }: ProductReadingPort,
  productIds: readonly number[],
): Promise<ServerAnswer<readonly ProductDetail[]>> {
  const products: ProductDetail[] = [];
  for (const answer of await Promise.all(
    productIds.map((productId) => readProduct(productId, ScreenOperation.OPEN_PRODUCT_SCREEN)),
  )) {
    if (answer.kind === ServerAnswerKind.DONE) products.push(answer.doneBody);
    // A product that was deleted for good sells nothing.
    else if (answer.kind !== ServerAnswerKind.ABSENT) return answer;
  }
  return { kind: ServerAnswerKind.DONE, doneBody: products };
}
