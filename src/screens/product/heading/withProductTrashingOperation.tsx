import { type ComponentType, useRef, useState } from 'react';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { useLostAnswer } from '#screens/kit/saving/useLostAnswer.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { LISTING_OPERATION_LANE } from '#screens/productFields/productSavingPlaces.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { HeadingBandNotice } from './HeadingBandNotice.tsx';
import type { ProductHeadingBandInputs } from './ProductHeadingBand.tsx';
import {
  isProductTrashingOffered,
  PRODUCT_TRASHING_BUTTON_LABEL,
  ProductTrashingEnd,
  sendProductTrashing,
} from './productTrashing.ts';

/** A heading band whose further operations call the server. */
export type HeadingBandWithPorts = ComponentType<
  ProductHeadingBandInputs &
    Pick<
      ProductSectionProps<'productDetailServerPort' | 'productCopyServerPort'>,
      'ports' | 'account'
    >
>;

export function withProductTrashingOperation(HeadingBand: HeadingBandWithPorts) {
  const HeadingBandWithTrashing: HeadingBandWithPorts = (inputs) => {
    const { ports, product, account, onProductReread, additionalOperations = [] } = inputs;
    const { productDetailServerPort: serverPort } = ports;
    const declaredPlatforms = useScreenDeclaredPlatforms();
    const isShown = useIsShown();
    const isRunning = useRef(false);
    const [notice, setNotice] = useState<CustomerNotice | null>(null);
    const lookForResult = useLostAnswer(product);

    const trash = async () => {
      if (isRunning.current || !serverPort) return;
      isRunning.current = true;
      setNotice(null);
      const outcome = await sendProductTrashing({
        product,
        platformNames: declaredPlatforms.map(({ platformCode, platformName }) => ({
          platformCode,
          displayName: platformName,
        })),
        trash: (isPageEndingConfirmed) =>
          account.enqueue(LISTING_OPERATION_LANE, () =>
            serverPort.trashProduct(product.productId, isPageEndingConfirmed),
          ),
        askUser: askConfirmation,
      });
      if (outcome.end === ProductTrashingEnd.ANSWERED) {
        const { answer } = outcome;
        const failure = answer.kind === ServerAnswerKind.DONE ? null : noticeOfFailedAnswer(answer);
        setNotice(failure);
        // Else the seller would take its listings for withdrawn.
        const isDoneOn = ({ state }: ProductDetail) => state === ProductState.TRASHED;
        if (failure && !isShown.current) void account.tellUnsavedChange(failure, isDoneOn);
        lookForResult(failure && { isDoneOn, onFoundDone: () => setNotice(null) });
        await onProductReread();
      }
      isRunning.current = false;
    };

    const trashing = {
      label: PRODUCT_TRASHING_BUTTON_LABEL,
      isDangerous: true,
      onSelect: () => void trash(),
    };
    const isOffered = isProductTrashingOffered(product, serverPort !== undefined);
    return (
      <>
        <HeadingBand
          {...inputs}
          additionalOperations={
            isOffered ? [...additionalOperations, trashing] : additionalOperations
          }
        />
        <HeadingBandNotice notice={notice} />
      </>
    );
  };
  return HeadingBandWithTrashing;
}
