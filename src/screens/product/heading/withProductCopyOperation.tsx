import { useRef, useState } from 'react';
import { useInRouterContext } from 'react-router';
import { toast } from 'sonner';
import { noticeOfUnsavedInput } from '#screens/catalogue/saving/productInputSaving.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useFailedChange } from '#screens/kit/saving/useFailedChange.ts';
import { useConfirmedLeaving } from '#screens/navigation/leaving/confirmedLeaving.ts';
import { useProductScreenOpening } from '#screens/navigation/useProductScreenOpening.tsx';
import { WindowOrders } from '#screens/server/bulkOperations/windowOrders.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { HeadingBandNotice } from './HeadingBandNotice.tsx';
import type { HeadingBandOperation } from './ProductMoreOperations.tsx';
import {
  isProductCopyOffered,
  PRODUCT_COPY_OPERATION_LABEL,
  ProductCopyEnd,
  productCopyOutcomeOf,
} from './productCopy.ts';
import type { HeadingBandWithPorts } from './withProductTrashingOperation.tsx';

export function withProductCopyOperation(HeadingBand: HeadingBandWithPorts): HeadingBandWithPorts {
  const HeadingBandWithCopying: HeadingBandWithPorts = (inputs) => {
    const copying = useProductCopyOperation(inputs);
    return (
      <>
        <HeadingBand {...inputs} additionalOperations={copying ? [copying] : []} />
        <HeadingBandNotice notice={copying?.failureNotice ?? null} />
      </>
    );
  };
  // The copy opens on a screen of its own.
  return (inputs) =>
    useInRouterContext() ? (
      <HeadingBandWithCopying {...inputs} />
    ) : (
      <HeadingBand {...inputs} additionalOperations={[]} />
    );
}

/** Null when the product can't be copied. */
export function useProductCopyOperation({
  ports: { productCopyServerPort: serverPort },
  product,
  account,
}: Pick<ProductSectionProps<'productCopyServerPort'>, 'ports' | 'product' | 'account'>):
  | (HeadingBandOperation & { readonly failureNotice: CustomerNotice | null })
  | null {
  const { productId } = product;
  const openProduct = useProductScreenOpening();
  const leave = useLatestValue(useConfirmedLeaving());
  const isShown = useIsShown();
  const isRunning = useRef(false);
  const [{ orderOnce }] = useState(() => new WindowOrders());
  const [failureNotice, setFailureNotice] = useState<CustomerNotice | null>(null);
  const failedChange = useFailedChange({
    record: product,
    account,
    showNotice: setFailureNotice,
  });
  if (!serverPort || !isProductCopyOffered(product, true)) return null;

  const copy = async () => {
    if (isRunning.current) return;
    isRunning.current = true;
    failedChange.clear();
    // The copy takes over what the server has: texts and photos that are on their way belong to it.
    if (!(await account.flush())) {
      isRunning.current = false;
      failedChange.tell({ notice: noticeOfUnsavedInput(account, '複製') });
      return;
    }
    const { answer } = await orderOnce(
      { orderText: `copy of product ${productId}` },
      (creatingRequestId) => serverPort.copyProduct(productId, creatingRequestId),
    );
    isRunning.current = false;
    const outcome = productCopyOutcomeOf(answer);
    if (outcome.end === ProductCopyEnd.FAILED) {
      failedChange.tell({ notice: outcome.notice });
      return;
    }
    toast.success(outcome.text);
    // What was typed meanwhile is asked about first.
    if (isShown.current) leave.current(() => openProduct(outcome.copiedProductId));
  };

  return {
    label: PRODUCT_COPY_OPERATION_LABEL,
    onSelect: () =>
      void copy().catch((error: unknown) => {
        console.error('[listingScreen] 複製の結末を出せなかった（useProductCopyOperation）', error);
      }),
    failureNotice,
  };
}
