import { useState } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useLostAnswer } from '#screens/kit/saving/useLostAnswer.ts';
import { LISTING_OPERATION_LANE } from '#screens/productFields/productSavingPlaces.ts';
import { saveInputBeforeListing } from '#screens/productFields/savingBeforeListing.ts';
import type { ConfirmedSendingOutcome } from '#screens/server/product/requestedConfirmationSending.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';

type SendOperation<DoneBody> = () => Promise<ConfirmedSendingOutcome<DoneBody>>;

/** How to tell from a later reading that an operation arrived, though its answer got lost. */
export type ExpectedResult = {
  readonly isDoneOn: (product: ProductDetail) => boolean;
  readonly onFoundDone?: () => void;
};

/**
 * For what lists or withdraws a product, or settles where it can be listed. The account reads the product
 * again afterwards.
 */
export function useListingOperation({
  product = null,
  readingNumber,
  account,
  setNotice,
}: Pick<ProductSectionProps, 'readingNumber' | 'account'> & {
  /** In which expected results are looked for. */
  readonly product?: ProductDetail | null;
  /** Null when an operation starts. A failure is also told when its view has gone. */
  readonly setNotice: (notice: CustomerNotice | null) => void;
}) {
  const isShown = useIsShown();
  const [isSending, setIsSending] = useState(false);
  const [awaitedReadingNumber, setAwaitedReadingNumber] = useState(0);
  const lookForResult = useLostAnswer(product);

  /** Gives null when it wasn't done. */
  const run = async <DoneBody>(
    send: SendOperation<DoneBody>,
    expectedResult: ExpectedResult | null = null,
    saveInput: () => Promise<CustomerNotice | null> = async () => null,
  ): Promise<{ readonly doneBody: DoneBody } | null> => {
    setNotice(null);
    lookForResult(null);
    setIsSending(true);
    const inputNotice = await saveInput();
    const outcome: ConfirmedSendingOutcome<DoneBody> = inputNotice
      ? { end: SaveEnd.REFUSED, notice: inputNotice }
      : await account.enqueue(LISTING_OPERATION_LANE, async () => {
          const sent = await send();
          if (sent.end === SaveEnd.SAVED) setAwaitedReadingNumber(nextReadingNumber());
          return sent;
        });
    setIsSending(false);
    if (outcome.end === SaveEnd.SAVED) return outcome;
    if (outcome.notice && isShown.current) {
      setNotice(outcome.notice);
      if (expectedResult) {
        lookForResult({
          isDoneOn: (latest) => latest !== null && expectedResult.isDoneOn(latest),
          onFoundDone: () => {
            setNotice(null);
            expectedResult.onFoundDone?.();
          },
        });
      }
    } else if (outcome.notice) {
      void account.tellUnsavedChange(outcome.notice, expectedResult?.isDoneOn);
    }
    return null;
  };

  return {
    /** Until the screen shows what came of it: a second press would do it twice. */
    isBusy: isSending || readingNumber < awaitedReadingNumber,
    run,
    /** Saves first what was typed. */
    runListing: <DoneBody>(send: SendOperation<DoneBody>, expectedResult?: ExpectedResult) =>
      run(send, expectedResult, () => saveInputBeforeListing(account)),
  };
}
