import { useState } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import {
  LISTING_OPERATION_LANE,
  type ListingEnd,
} from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { answerPress, type PressAnswer } from '#screens/kit/notices/answerPress.ts';
import { type FailedChange, useFailedChange } from '#screens/kit/saving/useFailedChange.ts';
import { listProduct } from '#screens/productFields/savingBeforeListing.ts';
import type { ConfirmedSendingOutcome } from '#screens/server/product/requestedConfirmationSending.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';

type SendOperation<DoneBody> = () => Promise<ConfirmedSendingOutcome<DoneBody>>;

/** How to tell from a later reading that an operation arrived, though its answer got lost. */
export type ExpectedResult = Omit<FailedChange<ProductDetail>, 'notice'> & {
  /** Shown for an operation whose effect the seller doesn't see at the place of the press. */
  readonly pressAnswer?: PressAnswer;
};

type Sending = <Answer>(send: () => Promise<Answer>) => Promise<ListingEnd<Answer>>;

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
  const [isSending, setIsSending] = useState(false);
  const [awaitedReadingNumber, setAwaitedReadingNumber] = useState(0);
  const failedChange = useFailedChange({
    record: product,
    readingNumber,
    account,
    showNotice: setNotice,
  });

  const sendBy = async <DoneBody>(
    sending: Sending,
    send: SendOperation<DoneBody>,
    { pressAnswer, ...expectedResult }: ExpectedResult = {},
  ): Promise<{ readonly doneBody: DoneBody } | null> => {
    failedChange.clear();
    setIsSending(true);
    const end = await sending(async () => {
      const sent = await send();
      if (sent.end === SaveEnd.SAVED) setAwaitedReadingNumber(nextReadingNumber());
      return sent;
    });
    setIsSending(false);
    if (!end.isSent) {
      // A notice that asks to save the input first ends once that is saved.
      const isInputHolding = account.hasUnsavedText();
      failedChange.tell({
        notice: end.notice,
        isDoneOn: isInputHolding ? () => !account.hasUnsavedText() : undefined,
      });
      return null;
    }
    const { answer } = end;
    if (answer.end === SaveEnd.SAVED) {
      if (pressAnswer) answerPress(pressAnswer);
      return answer;
    }
    const { notice } = answer;
    if (notice) {
      failedChange.tell(
        answer.end === SaveEnd.NOT_REACHED ? { ...expectedResult, notice } : { notice },
      );
    }
    return null;
  };
  /** Gives null when it wasn't done. */
  const run = <DoneBody>(send: SendOperation<DoneBody>, expectedResult?: ExpectedResult) =>
    sendBy(
      async (sendNow) => ({
        isSent: true,
        answer: await account.enqueue(LISTING_OPERATION_LANE, sendNow),
      }),
      send,
      expectedResult,
    );

  return {
    isSending,
    /** Until the screen shows what came of it: a second press would do it twice. */
    isBusy: isSending || readingNumber < awaitedReadingNumber,
    run,
    /** A listing that still waits for typed text or photos to be saved is given up. */
    runWithdrawal: <DoneBody>(send: SendOperation<DoneBody>, expectedResult?: ExpectedResult) => {
      account.tellWithdrawal();
      return run(send, expectedResult);
    },
    /** Saves first what was typed. */
    runListing: <DoneBody>(send: SendOperation<DoneBody>, expectedResult?: ExpectedResult) =>
      sendBy((sendNow) => listProduct(account, sendNow), send, expectedResult),
  };
}
