import { useState } from 'react';
import { withBidLoss } from '#screens/catalogue/confirmations/bidLoss.ts';
import { areBidsLostOn } from '#screens/catalogue/product/listingsLeftToBids.ts';
import type {
  ListingPage,
  ListingSetting,
  ListingSwitch,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  noticeOfListingSwitchTurnedOn,
  UnmetExistenceCondition,
} from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { answerPress } from '#screens/kit/notices/answerPress.ts';
import { useWindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import {
  outcomeOfAnswer,
  sendWithRequestedCountConfirmation,
} from '#screens/server/product/requestedConfirmationSending.ts';
import { isLivePage } from '../facts/listingDestinationState.ts';
import {
  listingSwitchWithdrawalConfirmationOf,
  productDeletingWithdrawalConfirmationOf,
  withdrawalOrderedOf,
} from '../facts/withdrawalConfirmations.ts';
import { type ExpectedResult, useListingOperation } from '../fields/useListingOperation.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { PageUnit, pageUnitOf } from '../variations/pageUnits.ts';
import type { StoppedVariation } from './listingSwitchOffers.ts';

export type TurnedOnVariation = {
  readonly isJoiningPage: boolean;
  /** Why it isn't listed. */
  readonly reasonTexts: readonly string[];
};

const NOTHING_TOLD: TurnedOnVariation = { isJoiningPage: false, reasonTexts: [] };

/** Lists and withdraws single variations on one marketplace, one at a time. */
export function useListingSwitchActions({
  ports: { serverPort, productDetailServerPort },
  product,
  platformCode,
  platformName,
  setNotice,
  ...record
}: Pick<
  ProductSectionProps<'serverPort' | 'productDetailServerPort'>,
  'ports' | 'readingNumber' | 'account'
> & {
  /** Null while it isn't read. */
  readonly product: ProductDetail | null;
  readonly platformCode: string;
  readonly platformName: string;
  readonly setNotice: (notice: CustomerNotice | null) => void;
}) {
  const [turnedOn, setTurnedOn] = useState<TurnedOnVariation>(NOTHING_TOLD);
  const { isSending, isBusy, runListing, runWithdrawal } = useListingOperation({
    ...record,
    product,
    setNotice,
  });
  // A sheet around this stays open while something is sent, since it tells the outcome.
  useWindowClosingHold(isSending);

  const detailPlatform = product?.detailPlatforms?.find((one) => one.platformCode === platformCode);

  return {
    /** What is to be told of the variation that was turned on last. */
    turnedOn,
    isSending: isBusy,

    turnOnListing: async (listingSwitchId: number) => {
      setTurnedOn(NOTHING_TOLD);
      const result = await runListing(
        async () =>
          outcomeOfAnswer(await serverPort.turnOnListingSwitch(listingSwitchId), { platformName }),
        // A variation whose switch is on may still wait to be listed.
        expecting(
          listingSwitchId,
          ({ listingTask, variationId }, { listingPages }) =>
            listingTask !== null ||
            listingPages.some((page) => isLivePage(page) && isVariationOn(page, variationId)),
        ),
      );
      if (!result) return;
      const { unmetExistenceConditions } = result.doneBody;
      // A shop's page is there already, and takes the variation in.
      const isJoiningPage =
        pageUnitOf(detailPlatform) === PageUnit.PRODUCT &&
        unmetExistenceConditions.join() === UnmetExistenceCondition.UNENDED_PAGE_ON_LISTING_SETTING;
      const reasonTexts = isJoiningPage
        ? []
        : noticeOfListingSwitchTurnedOn(result.doneBody).reasonTexts;
      setTurnedOn({ isJoiningPage, reasonTexts });
      if (!isJoiningPage && reasonTexts.length === 0) {
        answerPress({ orderedText: `${platformName}に出品します` });
      }
    },

    turnOffListing: async (listingSwitchId: number, stoppedVariation: StoppedVariation | null) => {
      const question = listingSwitchWithdrawalConfirmationOf(platformName, stoppedVariation);
      const asked = withBidLoss(question, areBidsLostOn([platformCode], product));
      if (!productDetailServerPort || !(await askConfirmation(asked))) return;
      setTurnedOn(NOTHING_TOLD);
      await runWithdrawal(
        () =>
          sendWithRequestedCountConfirmation(
            (confirmedCount) =>
              productDetailServerPort.turnOffListingSwitch(listingSwitchId, confirmedCount),
            (request) => productDeletingWithdrawalConfirmationOf(request, platformName),
            { platformName },
          ),
        {
          ...expecting(listingSwitchId, ({ isOn, listingTask }) => !isOn && listingTask === null),
          pressAnswer: withdrawalOrderedOf(platformName),
        },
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
