import { type ComponentType, useRef, useState } from 'react';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { LISTING_OPERATION_LANE } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { isEndOpen, ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { useFailedChange } from '#screens/kit/saving/useFailedChange.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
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
      ProductSectionProps<'productDetailServerPort' | 'productCopyServerPort' | 'clock'>,
      'ports' | 'account'
    >
>;

export function withProductTrashingOperation(HeadingBand: HeadingBandWithPorts) {
  const HeadingBandWithTrashing: HeadingBandWithPorts = (inputs) => {
    const { ports, product, account, onProductReread, additionalOperations = [] } = inputs;
    const { productDetailServerPort: serverPort } = ports;
    const declaredPlatforms = useScreenDeclaredPlatforms();
    const isRunning = useRef(false);
    const [notice, setNotice] = useState<CustomerNotice | null>(null);
    const failedChange = useFailedChange({ record: product, account, showNotice: setNotice });

    const trash = async () => {
      if (isRunning.current || !serverPort) return;
      isRunning.current = true;
      failedChange.clear();
      const outcome = await sendProductTrashing({
        product,
        platformNames: declaredPlatforms.map(({ platformCode, platformName }) => ({
          platformCode,
          displayName: platformName,
        })),
        trash: (isPageEndingConfirmed) => {
          account.tellWithdrawal();
          return account.enqueue(LISTING_OPERATION_LANE, () =>
            serverPort.trashProduct(product.productId, isPageEndingConfirmed),
          );
        },
        askUser: askConfirmation,
      });
      if (outcome.end === ProductTrashingEnd.ANSWERED) {
        const { answer } = outcome;
        const isDoneOn = ({ state }: ProductDetail) => state === ProductState.TRASHED;
        if (answer.kind !== ServerAnswerKind.DONE) {
          const notice = noticeOfFailedAnswer(answer);
          failedChange.tell({ notice, isDoneOn: isEndOpen(answer) ? isDoneOn : undefined });
        }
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
