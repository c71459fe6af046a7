import { useState } from 'react';
import type {
  ListingPage,
  ListingSetting,
  ListingSwitch,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { noticeOfListingSwitchTurnedOn } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import {
  outcomeOfAnswer,
  sendWithRequestedCountConfirmation,
} from '#screens/server/product/requestedConfirmationSending.ts';
import { isLivePage } from '../facts/listingDestinationState.ts';
import {
  listingSwitchWithdrawalConfirmationOf,
  productDeletingWithdrawalConfirmationOf,
} from '../facts/withdrawalConfirmations.ts';
import { type ExpectedResult, useListingOperation } from '../fields/useListingOperation.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import type { StoppedVariation } from './listingSwitchOffers.ts';

/** Lists and withdraws single variations on one marketplace, one at a time. */
export function useListingSwitchActions({
  ports: { serverPort, productDetailServerPort },
  product,
  platformName,
  setNotice,
  ...record
}: Pick<
  ProductSectionProps<'serverPort' | 'productDetailServerPort'>,
  'ports' | 'readingNumber' | 'account'
> & {
  /** Null while it isn't read. */
  readonly product: ProductDetail | null;
  readonly platformName: string;
  readonly setNotice: (notice: CustomerNotice | null) => void;
}) {
  const [reasonTexts, setReasonTexts] = useState<readonly string[]>([]);
  const { isBusy, run, runListing } = useListingOperation({ ...record, product, setNotice });

  return {
    /** Why the variation turned on last isn't listed. */
    reasonTexts,
    isSending: isBusy,

    turnOnListing: async (listingSwitchId: number) => {
      setReasonTexts([]);
      const turnedOn = await runListing(
        async () =>
          outcomeOfAnswer(await serverPort.turnOnListingSwitch(listingSwitchId), { platformName }),
        // One that is on may still wait to be listed.
        expecting(
          listingSwitchId,
          ({ listingTask, variationId }, { listingPages }) =>
            listingTask !== null ||
            listingPages.some((page) => isLivePage(page) && isVariationOn(page, variationId)),
        ),
      );
      if (turnedOn) setReasonTexts(noticeOfListingSwitchTurnedOn(turnedOn.doneBody).reasonTexts);
    },

    turnOffListing: async (listingSwitchId: number, stoppedVariation: StoppedVariation | null) => {
      const question = listingSwitchWithdrawalConfirmationOf(platformName, stoppedVariation);
      if (!productDetailServerPort || !(await askConfirmation(question))) return;
      setReasonTexts([]);
      await run(
        () =>
          sendWithRequestedCountConfirmation(
            (confirmedCount) =>
              productDetailServerPort.turnOffListingSwitch(listingSwitchId, confirmedCount),
            (request) => productDeletingWithdrawalConfirmationOf(request, platformName),
            { platformName },
          ),
        expecting(listingSwitchId, ({ isOn, listingTask }) => !isOn && listingTask === null),
      );
    },
  };
}

function expecting(
  listingSwitchId: number,
  isExpected: (listingSwitch: ListingSwitch, listingSetting: ListingSetting) => boolean,
): ExpectedResult {
  return {
    isDoneOn: ({ listingSettings }) =>
      listingSettings.some((setting) =>
        setting.listingSwitches.some(
          (one) => one.listingSwitchId === listingSwitchId && isExpected(one, setting),
        ),
      ),
  };
}

function isVariationOn({ listedVariations = [] }: ListingPage, variationId: number): boolean {
  return listedVariations.some((one) => one.variationId === variationId && !one.isRemoved);
}
