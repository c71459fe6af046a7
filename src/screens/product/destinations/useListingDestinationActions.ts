import { useState } from 'react';
import { withBidLoss } from '#screens/catalogue/confirmations/bidLoss.ts';
import {
  findListingSettingOf,
  platformListingStateOf,
} from '#screens/catalogue/product/listingQueries.ts';
import { areBidsLostOn } from '#screens/catalogue/product/listingsLeftToBids.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { answerPress } from '#screens/kit/notices/answerPress.ts';
import { showUnavailableReason } from '#screens/kit/operations/unavailableReason.tsx';
import { readProductNow } from '#screens/productFields/productReading.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import {
  type ConfirmedSendingOutcome,
  outcomeOfAnswer,
  sendWithRequestedCountConfirmation,
} from '#screens/server/product/requestedConfirmationSending.ts';
import {
  isWithdrawn,
  ListingDestinationState,
  listingDestinationStateOf,
} from '../facts/listingDestinationState.ts';
import {
  type ListingDestination,
  ListingDestinationToggleKind,
} from '../facts/listingDestinations.ts';
import { listingPlatformCodeOf } from '../facts/listingPlatformCode.ts';
import {
  destinationRemovalConfirmationOf,
  platformWithdrawalConfirmationOf,
  productDeletingPageCountMarkerOf,
  productDeletingWithdrawalConfirmationOf,
  withdrawalExclusionNoticesOf,
} from '../facts/withdrawalConfirmations.ts';
import { type ExpectedResult, useListingOperation } from '../fields/useListingOperation.ts';
import {
  chooseListingDestination,
  removeIfUntouchedAfterWithdrawal,
} from '../ports/destinationChoosing.ts';
import { nowOf } from '../ports/listingScreenPorts.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import type { ListingDecidingOperation } from './listingDecidingBand.ts';
import {
  type ListingStartNotice,
  listingStartedTextOf,
  listingStartNoticesOf,
} from './listingStartOutcome.ts';

export enum DestinationSendingKind {
  /** A check box was pressed. */
  TOGGLE = 'TOGGLE',
  START = 'START',
}

/** Where the product, as it is by then, would be listed, or why nowhere. */
export type ListingStartTargetsOf = (
  latest: ProductDetail,
) => Pick<ListingDecidingOperation, 'targetPlatformCodes' | 'unavailableReason'>;

type Operation = {
  readonly kind: DestinationSendingKind;
  /** Null stands for all marketplaces together. */
  readonly platformCode: string | null;
};

/** Checked marketplaces count until the screen shows what the start made of them. */
type ChosenOnScreen = {
  readonly platformCodes: readonly string[];
  readonly firstReadingNumberWithout: number;
};

const NOTHING_CHOSEN: ChosenOnScreen = {
  platformCodes: [],
  firstReadingNumberWithout: Number.POSITIVE_INFINITY,
};

/** Chooses, withdraws and lists a product on its marketplaces, one at a time. */
export function useListingDestinationActions({
  ports: { serverPort, productDetailServerPort, clock },
  product,
  ...record
}: Pick<
  ProductSectionProps<'serverPort' | 'productDetailServerPort' | 'clock'>,
  'ports' | 'product' | 'readingNumber' | 'account'
>) {
  const { productId } = product;
  const [chosenOnScreen, setChosenOnScreen] = useState(NOTHING_CHOSEN);
  const [operation, setOperation] = useState<Operation | null>(null);
  /** Why the operation failed. */
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const [startNotices, setStartNotices] = useState<readonly ListingStartNotice[]>([]);
  const [hasStartedListing, setHasStartedListing] = useState(false);
  const isShown = useIsShown();
  const { isBusy, run, runListing, runWithdrawal } = useListingOperation({
    ...record,
    product,
    setNotice,
  });

  const platformCodesChosenOnScreen =
    record.readingNumber < chosenOnScreen.firstReadingNumberWithout
      ? chosenOnScreen.platformCodes
      : NOTHING_CHOSEN.platformCodes;
  const chooseOnScreen = (platformCodes: readonly string[]) =>
    setChosenOnScreen({ ...NOTHING_CHOSEN, platformCodes });

  if (chosenOnScreen.platformCodes.some((code) => isListedOrPlannedOn(code, product))) {
    // Else a marketplace would count as chosen again as soon as its listing has ended.
    setChosenOnScreen({
      ...chosenOnScreen,
      platformCodes: chosenOnScreen.platformCodes.filter(
        (code) => !isListedOrPlannedOn(code, product),
      ),
    });
  }

  const begin = (begun: Operation) => {
    setOperation(begun);
    setStartNotices([]);
  };

  const toggleDestination = async (destination: ListingDestination): Promise<void> => {
    const { platformCode, platformName, toggle, toggleBlockedReason } = destination;
    if (!toggle || toggleBlockedReason !== null || isBusy) return;
    const expecting = (isExpected: (listingSetting: ListingSetting | null) => boolean) => ({
      isDoneOn: ({ listingSettings }: ProductDetail) =>
        isExpected(findListingSettingOf(listingSettings, platformCode)),
    });
    const removed = expecting((listingSetting) => listingSetting === null);
    const toggling = { kind: DestinationSendingKind.TOGGLE, platformCode };
    const send = async (call: () => Promise<ServerAnswer>, expectedResult: ExpectedResult) => {
      begin(toggling);
      await run(async () => outcomeOfAnswer(await call(), { platformName }), expectedResult);
    };
    switch (toggle.kind) {
      case ListingDestinationToggleKind.CHOOSE_ON_SCREEN:
        chooseOnScreen([...platformCodesChosenOnScreen, platformCode]);
        return;
      case ListingDestinationToggleKind.UNCHOOSE_ON_SCREEN:
        chooseOnScreen(platformCodesChosenOnScreen.filter((code) => code !== platformCode));
        return;
      case ListingDestinationToggleKind.CHOOSE: {
        if (listingPlatformCodeOf(platformCode) === null) return;
        const { addsSelectedPlatform } = toggle;
        await send(
          () =>
            chooseListingDestination(serverPort, { productId, platformCode, addsSelectedPlatform }),
          expecting((listingSetting) => listingSetting !== null),
        );
        return;
      }
      case ListingDestinationToggleKind.REMOVE_FROM_DESTINATIONS: {
        const { removeListingSetting } = serverPort;
        if (!removeListingSetting) return;
        await send(() => removeListingSetting(toggle.listingSettingId), removed);
        return;
      }
      case ListingDestinationToggleKind.WITHDRAW: {
        if (!productDetailServerPort) return;
        const knownPageCount = productDeletingPageCountMarkerOf(product, platformCode);
        const { state } = destination;
        const question =
          state === ListingDestinationState.LISTED
            ? withBidLoss(
                platformWithdrawalConfirmationOf(platformName, knownPageCount ?? 0),
                areBidsLostOn([platformCode], product),
              )
            : destinationRemovalConfirmationOf(
                platformName,
                state === ListingDestinationState.SCHEDULED,
              );
        if (!(await askConfirmation(question))) return;
        begin(toggling);
        const withdrawn = await runWithdrawal(
          () => withdrawFrom(productDetailServerPort, knownPageCount, destination),
          expecting((listingSetting) => !listingSetting || isWithdrawn(listingSetting)),
        );
        if (!withdrawn) return;
        const [exclusionNotice] = withdrawalExclusionNoticesOf(withdrawn.doneBody);
        if (exclusionNotice) return setNotice(exclusionNotice);
        await run(async () => {
          const removal = await removeIfUntouchedAfterWithdrawal(
            serverPort,
            productId,
            destination,
          );
          return outcomeOfAnswer(removal ?? NOTHING_TO_REMOVE, { platformName });
        }, removed);
      }
    }
  };

  const withdrawFrom = (
    port: ProductDetailServerPort,
    knownPageCount: number | null,
    { platformCode, platformName }: ListingDestination,
  ) =>
    sendWithRequestedCountConfirmation(
      (confirmedCount) =>
        port.withdrawProduct(
          productId,
          { platformCodes: [platformCode], listingSwitchIds: [] },
          confirmedCount ?? knownPageCount,
        ),
      (request) => productDeletingWithdrawalConfirmationOf(request, platformName),
      { platformName },
    );

  /**
   * Saves first everything that was typed, and lists the product on the marketplaces that `targetsOf` gives for
   * it as it is then. Gives the number of those on which not everything was started, or null when the start as
   * a whole failed.
   */
  const startListing = async (
    targetsOf: ListingStartTargetsOf,
    scheduledAt?: Date,
  ): Promise<number | null> => {
    if (isBusy) return null;
    begin({ kind: DestinationSendingKind.START, platformCode: null });
    let platformCodes: readonly string[] = [];
    const started = await runListing(
      async () => {
        const latest = await readProductNow(serverPort, productId);
        if (latest.kind !== ServerAnswerKind.DONE) {
          return { end: SaveEnd.REFUSED, notice: noticeOfFailedAnswer(latest) };
        }
        const { targetPlatformCodes, unavailableReason } = targetsOf(latest.doneBody);
        if (unavailableReason !== null) return tellNothingListed(unavailableReason);
        platformCodes = targetPlatformCodes;
        return outcomeOfAnswer(
          await serverPort.startProductListing(productId, platformCodes, scheduledAt),
        );
      },
      {
        isDoneOn: (latest) => platformCodes.every((code) => isListedOrPlannedOn(code, latest)),
        onFoundDone: () => {
          setChosenOnScreen(NOTHING_CHOSEN);
          setHasStartedListing(true);
        },
      },
    );
    if (!started) return null;
    const notices = listingStartNoticesOf(started.doneBody);
    setStartNotices(notices);
    const startedCodes = platformCodes.filter(
      (code) => !notices.some((notice) => notice.platformCode === code),
    );
    if (startedCodes.length > 0) {
      answerPress({
        orderedText: listingStartedTextOf(startedCodes.length, scheduledAt, nowOf({ clock })),
      });
    }
    setChosenOnScreen((latest) => ({
      ...latest,
      firstReadingNumberWithout: nextReadingNumber(),
    }));
    setHasStartedListing(true);
    return notices.length;
  };

  /** Once the seller has left the screen, a notice tells the reason. */
  const tellNothingListed = (reason: string): ConfirmedSendingOutcome<never> => {
    if (!isShown.current) {
      return { end: SaveEnd.REFUSED, notice: { text: reason, errorNumber: '' } };
    }
    showUnavailableReason(reason);
    return { end: SaveEnd.DECLINED, notice: null };
  };

  return {
    platformCodesChosenOnScreen,
    /** Null when nothing runs. It runs until the screen shows what came of it. */
    sendingKind: isBusy ? (operation?.kind ?? null) : null,
    sendingPlatformCode: isBusy ? (operation?.platformCode ?? null) : null,
    hasStartedListing,
    /** About the start as a whole. */
    sectionNotice: operation?.platformCode === null ? notice : null,
    destinationNoticeOf: (platformCode: string): ListingStartNotice | null => {
      if (notice && operation?.platformCode === platformCode) {
        return { platformCode, texts: [notice.text], errorNumber: notice.errorNumber };
      }
      return startNotices.find((one) => one.platformCode === platformCode) ?? null;
    },
    toggleDestination,
    startListing,
  };
}

const NOTHING_TO_REMOVE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;

function isListedOrPlannedOn(
  platformCode: string,
  {
    listingSettings,
    platformListingStates,
  }: Pick<ProductDetail, 'listingSettings' | 'platformListingStates'>,
): boolean {
  const state = listingDestinationStateOf(
    findListingSettingOf(listingSettings, platformCode),
    platformListingStateOf(platformListingStates, platformCode),
  );
  return state === ListingDestinationState.LISTED || state === ListingDestinationState.SCHEDULED;
}
