import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLostAnswer } from '#screens/kit/saving/useLostAnswer.ts';
import { isRestoringBandShownOf } from '../facts/destinationDisplay.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';

export type ProductRestoringOutcome = {
  readonly isRestored: boolean;
  readonly failureNotice: CustomerNotice | null;
};

export type ProductRestoring = {
  readonly isOffered: boolean;
  readonly isRestoring: boolean;
  readonly outcome: ProductRestoringOutcome;
  readonly restoreProduct: () => Promise<void>;
};

export const NOT_YET_RESTORED: ProductRestoringOutcome = { isRestored: false, failureNotice: null };

const HandedDownRestoring = createContext<ProductRestoring | null>(null);

/** Two bands of the page show how taking the product out of the trash goes. */
export function ProductRestoringProvider({
  ports: { productDetailServerPort: serverPort },
  product,
  onChanged,
  children,
}: {
  readonly ports: Pick<ListingScreenPorts, 'productDetailServerPort'>;
  /** Null while it isn't read. */
  readonly product: Pick<ProductDetail, 'productId' | 'state'> | null;
  readonly onChanged: () => Promise<void>;
  readonly children: ReactNode;
}) {
  const [isRestoring, setIsRestoring] = useState(false);
  const [last, setLast] = useState<{
    readonly productId: number;
    readonly outcome: ProductRestoringOutcome;
  } | null>(null);
  const productId = product?.productId;
  const lookForResult = useLostAnswer(product?.state);
  const isOffered = product !== null && isRestoringBandShownOf(product, serverPort !== undefined);

  const restoring = useMemo<ProductRestoring>(
    () => ({
      isOffered,
      isRestoring,
      outcome: last && last.productId === productId ? last.outcome : NOT_YET_RESTORED,
      restoreProduct: async () => {
        if (!serverPort || productId === undefined) return;
        setIsRestoring(true);
        const answer = await serverPort.restoreProduct(productId);
        const setRestored = () =>
          setLast({ productId, outcome: { isRestored: true, failureNotice: null } });
        if (answer.kind === ServerAnswerKind.DONE) setRestored();
        else {
          const failureNotice = noticeOfFailedAnswer(answer);
          setLast({ productId, outcome: { isRestored: false, failureNotice } });
          lookForResult({
            isDoneOn: (latestState) => latestState === ProductState.ACTIVE,
            onFoundDone: setRestored,
          });
        }
        await onChanged();
        setIsRestoring(false);
      },
    }),
    [isOffered, isRestoring, last, productId, serverPort, onChanged, lookForResult],
  );
  return <HandedDownRestoring value={restoring}>{children}</HandedDownRestoring>;
}

export function useProductRestoring(): ProductRestoring | null {
  return useContext(HandedDownRestoring);
}
