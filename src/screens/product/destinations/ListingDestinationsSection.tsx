import { useCallback, useId, useSyncExternalStore } from 'react';
import { useLocation } from 'react-router';
import {
  type NoticeFollowUp,
  NoticeFollowUpKind,
} from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import { PlatformChoiceListShape } from '#screens/catalogue/platforms/platformChoicePolicy.ts';
import {
  PLATFORM_FALLBACK_NAME,
  platformNameOf,
} from '#screens/catalogue/platforms/platformNames.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { LISTING_SCREEN_PLATFORM_CODES } from '#screens/catalogue/product/productScreenWords.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  edgeToEdgeSectionClass,
  edgeToEdgeSectionHeadingClass,
} from '#screens/kit/basics/edgeToEdgeClasses.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { ContentsFold } from '#screens/kit/layouts/ContentsFold.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { PlatformChoiceLineList } from '#screens/kit/platforms/PlatformChoiceLine.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { useConfirmedLeaving } from '#screens/navigation/leaving/confirmedLeaving.ts';
import { useUnsavedWorkKinds } from '#screens/navigation/leaving/unsavedWork.tsx';
import {
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
  productScreenFocusOfNeedsSetting,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { useOtherProductOpening } from '#screens/navigation/useProductScreenOpening.tsx';
import { productFieldFocusOf } from '#screens/productFields/productSavingPlaces.ts';
import { useReportedPlatformLogins } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import {
  DetailOpeningWay,
  destinationBadgeOf,
  destinationDetailOpeningWayOf,
  destinationStatusLineOf,
  isListingFailed,
} from '../facts/destinationDisplay.ts';
import { isDraftProduct } from '../facts/draftProduct.ts';
import { type ListingDestination, listingDestinationsOf } from '../facts/listingDestinations.ts';
import { PlatformSettingsSheet } from '../platformSheet/PlatformSettingsSheet.tsx';
import { type ListingScreenPorts, nowOf } from '../ports/listingScreenPorts.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { ListingDecidingBand } from './ListingDecidingBand.tsx';
import { ListingDestinationLine } from './ListingDestinationLine.tsx';
import { listingDecidingBandOf } from './listingDecidingBand.ts';
import { nextCreatedProductIdOf, productIdAfterListingStartOf } from './listingStartOutcome.ts';
import { PlannedListingActions } from './PlannedListingActions.tsx';
import { useDestinationToggling } from './useDestinationToggling.ts';
import {
  DestinationSendingKind,
  type ListingStartTargetsOf,
  useListingDestinationActions,
} from './useListingDestinationActions.ts';

/** The marketplace whose settings a narrow frame shows over the page. */
export type PlatformSheetOpening = {
  readonly platformCode: string | null;
  readonly isOpen: boolean;
};

const SECTION_NAME = '出品先';

/** Where the product is sold, and the button that lists it there. Its key is the id of the product. */
export function ListingDestinationsSection(
  inputs: ProductSectionProps & {
    readonly sheet: PlatformSheetOpening;
    readonly onSheetClose: () => void;
  },
) {
  const { ports, product, account, onScrollToFocus, sheet, onSheetClose } = inputs;
  const headingId = useId();
  const isNarrowFrame = useIsNarrowFrameWidth();
  const detailOpeningWay = destinationDetailOpeningWayOf(isNarrowFrame);
  const actions = useListingDestinationActions(inputs);
  const { sendingKind, sectionNotice } = actions;
  const destinationsOf = useDestinations(inputs, actions.platformCodesChosenOnScreen);
  const destinations = destinationsOf(product);
  const toggle = useDestinationToggling(destinations, actions);
  const nextProduct = useNextCreatedProduct(inputs);
  const hasTextAwaitingButton = useSyncExternalStore(
    account.listenForChange,
    account.hasTextAwaitingButton,
  );

  const sheetDestination =
    detailOpeningWay === DetailOpeningWay.SHEET
      ? destinations.find((one) => one.platformCode === sheet.platformCode)
      : undefined;

  const bandContentOf = (shownProduct: ProductDetail) =>
    listingDecidingBandOf({
      destinations: destinationsOf(shownProduct),
      product: shownProduct,
      canStartListing: ports.serverPort.startProductListing !== undefined,
      hasTextAwaitingButton,
      isSending: sendingKind === DestinationSendingKind.START,
      nextCreatedProductId: nextProduct.productId,
      hasStartedListing: actions.hasStartedListing,
    });
  const start = async (targetsOf: ListingStartTargetsOf, scheduledAt?: Date) => {
    const noticeCount = await actions.startListing(targetsOf, scheduledAt);
    if (noticeCount !== null) nextProduct.openAfterStart(noticeCount);
  };
  const linesOf = (shownDestinations: readonly ListingDestination[], groupLabel: string) => (
    <PlatformChoiceLineList groupLabel={groupLabel} shape={PlatformChoiceListShape.LINED}>
      {shownDestinations.map((destination) => (
        <ListingDestinationLine
          key={destination.platformCode}
          {...inputs}
          destination={destination}
          detailOpeningWay={detailOpeningWay}
          notice={actions.destinationNoticeOf(destination.platformCode)}
          onToggle={() => toggle(destination)}
        />
      ))}
    </PlatformChoiceLineList>
  );
  const otherDestinations = destinations.filter((one) => one.isInOtherPlatforms);
  const otherPlatformsLabel = `ほかのフリマ（${otherDestinations.length}）`;
  return (
    <section
      id={
        isDraftProduct(product)
          ? productScreenAnchorIdOf({ kind: ProductScreenFocusKind.NEEDS_SETTINGS })
          : undefined
      }
      aria-labelledby={headingId}
      className={cn(edgeToEdgeSectionClass, 'scroll-mt-4 overflow-clip')}
    >
      <div className={cn(edgeToEdgeSectionHeadingClass, 'flex items-center gap-1')}>
        <h2 id={headingId}>{SECTION_NAME}</h2>
        <InfoHint label={SECTION_NAME}>
          出品先にチェックを入れても出品は始まりません。「出品する」で出品します。
        </InfoHint>
      </div>
      {linesOf(
        destinations.filter((one) => !one.isInOtherPlatforms),
        SECTION_NAME,
      )}
      {otherDestinations.length > 0 && (
        <div className="px-4">
          <ContentsFold label={otherPlatformsLabel} contentNames={namesOf(otherDestinations)}>
            <div className="-mx-4">{linesOf(otherDestinations, 'ほかのフリマ')}</div>
          </ContentsFold>
        </div>
      )}
      <PlannedListingActions {...inputs} destinations={destinations} />
      {sectionNotice && (
        <div data-listing-start-notice="" className="px-4 py-2">
          <ScreenNoticeLine
            notice={sectionNotice}
            followUps={waysToUnsavedFieldOf(inputs, destinations)}
          />
        </div>
      )}
      <ListingDecidingBand
        content={bandContentOf(product)}
        destinations={destinations}
        isBusy={sendingKind !== null}
        clock={ports.clock}
        onStart={() => start((latest) => bandContentOf(latest).operation)}
        onScheduledStart={(targetPlatformCodes, scheduledAt) =>
          start(() => ({ targetPlatformCodes, unavailableReason: null }), scheduledAt)
        }
        onStepToNextProduct={nextProduct.open}
        onPlatformOpened={(platformCode) =>
          onScrollToFocus({ kind: ProductScreenFocusKind.PLATFORM_SECTION, platformCode })
        }
        onNeedsSettingPressed={(destination) =>
          onScrollToFocus(productScreenFocusOfNeedsSetting(destination))
        }
      />
      {sheetDestination && (
        <PlatformSettingsSheet
          key={sheetDestination.platformCode}
          {...inputs}
          destination={sheetDestination}
          statusText={destinationStatusLineOf(sheetDestination, nowOf(ports)).text}
          statusBadge={
            // A failed listing has a notice of its own.
            isListingFailed(sheetDestination)
              ? null
              : destinationBadgeOf(sheetDestination, nowOf(ports))
          }
          startNotice={actions.destinationNoticeOf(sheetDestination.platformCode)}
          isOpen={sheet.isOpen}
          onClose={onSheetClose}
        />
      )}
    </section>
  );
}

function useDestinations(
  { ports }: Pick<ProductSectionProps, 'ports'>,
  platformCodesChosenOnScreen: readonly string[],
): (product: ProductDetail) => readonly ListingDestination[] {
  const { serverPort, productDetailServerPort, loggedInAccountPort } = ports;
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const circumstances = {
    platforms: LISTING_SCREEN_PLATFORM_CODES.map((platformCode) => ({
      platformCode,
      platformName: platformNameOf(platformCode, [], declaredPlatforms),
    })),
    platformCodesWithAccountQuestion: usePlatformCodesWithAccountQuestion(loggedInAccountPort),
    reportedLoginByPlatformCode: useReportedPlatformLogins(loggedInAccountPort),
    platformCodesChosenOnScreen,
    abilities: {
      canAddSelectedPlatforms: serverPort.addSelectedPlatforms !== undefined,
      canRemoveFromDestinations: serverPort.removeListingSetting !== undefined,
      canWithdraw: productDetailServerPort !== undefined,
    },
  };
  return (product) => listingDestinationsOf({ ...circumstances, product });
}

function usePlatformCodesWithAccountQuestion(
  port: ListingScreenPorts['loggedInAccountPort'],
): readonly string[] {
  const listen = useCallback(
    (tell: () => void) => port?.listenForAccountQuestionChange(tell) ?? (() => {}),
    [port],
  );
  const codesText = useSyncExternalStore(listen, () =>
    LISTING_SCREEN_PLATFORM_CODES.filter(
      (code) => port && (port.readAccountQuestion(code) ?? port.readReloginRequest(code)),
    ).join(),
  );
  return codesText === '' ? [] : codesText.split(',');
}

/** The next of the products that were made together with this one. */
function useNextCreatedProduct({
  product,
  account,
}: Pick<ProductSectionProps, 'product' | 'account'>) {
  const { state } = useLocation();
  const openOtherProduct = useOtherProductOpening();
  const leave = useConfirmedLeaving();
  const isShown = useIsShown();
  const productId = nextCreatedProductIdOf(state, product.productId);
  const readUnsavedWorkKinds = useUnsavedWorkKinds();
  return {
    productId,
    open: () => {
      if (productId !== null) leave(() => openOtherProduct(productId, state));
    },
    /** Moves on by itself, but never away from what the seller is typing. */
    openAfterStart: (noticeCount: number) => {
      const openedProductId = productIdAfterListingStartOf(noticeCount, productId);
      const hasUnsavedWork = readUnsavedWorkKinds().length > 0 || account.hasUnsavedText();
      const mayLeave = isShown.current && !hasUnsavedWork;
      if (openedProductId !== null && mayLeave) openOtherProduct(openedProductId, state);
    },
  };
}

/** Leads to the unsaved text that holds the listing, which may be out of view. */
function waysToUnsavedFieldOf(
  { account, product, onScrollToFocus }: ProductSectionProps,
  destinations: readonly ListingDestination[],
): readonly NoticeFollowUp[] {
  const [focus] = account
    .unsavedFieldIds()
    .flatMap((fieldId) => productFieldFocusOf(fieldId, product) ?? []);
  if (!focus) return [];
  const placeName =
    'platformCode' in focus
      ? destinations.find((one) => one.platformCode === focus.platformCode)?.platformName
      : UNSAVED_FIELD_PLACE_NAMES.get(focus.kind);
  return [
    {
      kind: NoticeFollowUpKind.OPERATION,
      label: `${placeName ?? PLATFORM_FALLBACK_NAME}の欄へ`,
      onPress: () => onScrollToFocus(focus),
    },
  ];
}

const UNSAVED_FIELD_PLACE_NAMES: ReadonlyMap<ProductScreenFocusKind, string> = new Map([
  [ProductScreenFocusKind.PRODUCT_CONTENT, '商品の内容'],
  [ProductScreenFocusKind.COMMON_SETTINGS, '共通設定'],
  [ProductScreenFocusKind.STOCK_AND_VARIATIONS, '在庫と種類'],
]);

function namesOf(destinations: readonly ListingDestination[]): readonly string[] {
  return destinations.map((one) => one.platformName);
}
