import { useState } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { noticeOfListingSwitchTurnedOn } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import {
  outcomeOfAnswer,
  sendWithRequestedCountConfirmation,
} from '#screens/server/product/requestedConfirmationSending.ts';
import {
  listingSwitchWithdrawalConfirmationOf,
  productDeletingWithdrawalConfirmationOf,
} from '../facts/withdrawalConfirmations.ts';
import { useListingOperation } from '../fields/useListingOperation.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import type { StoppedVariation } from './listingSwitchOffers.ts';

/** Lists and withdraws single variations on one marketplace, one at a time. */
export function useListingSwitchActions({
  ports: { serverPort, productDetailServerPort },
  platformName,
  setNotice,
  ...record
}: Pick<
  ProductSectionProps<'serverPort' | 'productDetailServerPort'>,
  'ports' | 'readingNumber' | 'account'
> & {
  readonly platformName: string;
  readonly setNotice: (notice: CustomerNotice | null) => void;
}) {
  const [reasonTexts, setReasonTexts] = useState<readonly string[]>([]);
  const { isBusy, run, runListing } = useListingOperation({ ...record, setNotice });

  return {
    /** Why the variation turned on last isn't listed. */
    reasonTexts,
    isSending: isBusy,

    turnOnListing: async (listingSwitchId: number) => {
      setReasonTexts([]);
      const turnedOn = await runListing(async () =>
        outcomeOfAnswer(await serverPort.turnOnListingSwitch(listingSwitchId), { platformName }),
      );
      if (turnedOn) setReasonTexts(noticeOfListingSwitchTurnedOn(turnedOn.doneBody).reasonTexts);
    },

    turnOffListing: async (listingSwitchId: number, stoppedVariation: StoppedVariation | null) => {
      const question = listingSwitchWithdrawalConfirmationOf(platformName, stoppedVariation);
      if (!productDetailServerPort || !(await askConfirmation(question))) return;
      setReasonTexts([]);
      await run(() =>
        sendWithRequestedCountConfirmation(
          (confirmedCount) =>
            productDetailServerPort.turnOffListingSwitch(listingSwitchId, confirmedCount),
          (request) => productDeletingWithdrawalConfirmationOf(request, platformName),
          { platformName },
        ),
      );
    },
  };
}
