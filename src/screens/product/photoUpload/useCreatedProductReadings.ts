import { useCallback, useEffect, useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import {
  REREADING_AFTER_FAILURE_MILLISECONDS,
  useRepeatedReread,
} from '#screens/navigation/rereads/useRepeatedReread.ts';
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
  const [requestedStages, setRequestedStages] = useState<
    ReadonlyMap<number, CreatedProductReadingStage>
  >(new Map());
  const [inFlightCount, setInFlightCount] = useState(0);
  const [readings, setReadings] = useState<ReadonlyMap<number, CreatedProductReading>>(new Map());
  const latestReadings = useLatestValue(readings);
  const readFailedAgain = useCallback(async () => {
    const hasFailed = (productId: number) =>
      latestReadings.current.get(productId)?.failureNotice != null;
    setRequestedStages((stages) => new Map([...stages].filter(([id]) => !hasFailed(id))));
  }, [latestReadings]);
  useRepeatedReread(readFailedAgain, REREADING_AFTER_FAILURE_MILLISECONDS);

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
    const requests = productReadingRequestsOf(createdProducts, requestedStages, inFlightCount);
    if (requests.length === 0) return;
    setRequestedStages(
      (stages) =>
        new Map([
          ...stages,
          ...requests.map(({ productId, stage }) => [productId, stage] as const),
        ]),
    );
    for (const request of requests) void read(request);
    setInFlightCount((count) => count + requests.length);
  }, [serverPort, createdProducts, requestedStages, inFlightCount, isShown]);

  return {
    createdProducts: createdProducts.map((product) =>
      createdProductSummaryOf(product, readings.get(product.productId)),
    ),
    readingNotices: createdProductReadingNoticesOf(createdProducts, readings),
  };
}
