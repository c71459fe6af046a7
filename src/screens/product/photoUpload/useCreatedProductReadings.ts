import { useEffect, useRef, useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import {
  type CreatedProduct,
  type CreatedProductReading,
  type CreatedProductReadingRequest,
  type CreatedProductReadingStage,
  createdProductReadingNoticesOf,
  createdProductSummaryOf,
  productReadingRequestsOf,
  readingAfterAnswerOf,
  readingAnswerOf,
} from './createdProductReadings.ts';

/** Names and covers of the products that were made, a few read at a time. */
export function useCreatedProductReadings(
  serverPort: Pick<ListingScreenServerPort, 'readProduct'>,
  createdProducts: readonly CreatedProduct[],
) {
  const isShown = useIsShown();
  const requestedStages = useRef(new Map<number, CreatedProductReadingStage>());
  const [inFlightCount, setInFlightCount] = useState(0);
  const [readings, setReadings] = useState<ReadonlyMap<number, CreatedProductReading>>(new Map());

  useEffect(() => {
    const read = async ({ productId, stage }: CreatedProductReadingRequest) => {
      const answer = await serverPort.readProduct(
        productId,
        ScreenOperation.OPEN_PHOTO_UPLOAD_SCREEN,
      );
      if (!isShown.current) return;
      setReadings((all) =>
        new Map(all).set(
          productId,
          readingAfterAnswerOf(all.get(productId), stage, readingAnswerOf(answer)),
        ),
      );
      setInFlightCount((count) => count - 1);
    };
    const requests = productReadingRequestsOf(
      createdProducts,
      requestedStages.current,
      inFlightCount,
    );
    if (requests.length === 0) return;
    for (const request of requests) {
      requestedStages.current.set(request.productId, request.stage);
      void read(request);
    }
    setInFlightCount((count) => count + requests.length);
  }, [serverPort, createdProducts, inFlightCount, isShown]);

  return {
    createdProducts: createdProducts.map((product) =>
      createdProductSummaryOf(product, readings.get(product.productId)),
    ),
    readingNotices: createdProductReadingNoticesOf(createdProducts, readings),
  };
}
