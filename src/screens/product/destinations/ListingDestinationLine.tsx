import { useState } from 'react';
import {
  ReloginActionKind,
  reloginActionOf,
} from '#screens/catalogue/platformLogins/platformAccountSetup.ts';
import { isLogoutNeededFirst } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import { PlatformChoiceLineActionKind } from '#screens/catalogue/platforms/platformChoicePolicy.ts';
import { findListingSettingOf } from '#screens/catalogue/product/listingQueries.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  type PlatformChoiceDetailOpening,
  PlatformChoiceLine,
  type PlatformChoiceLineAction,
} from '#screens/kit/platforms/PlatformChoiceLine.tsx';
import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import {
  ProductScreenFocusKind,
  productScreenFocusOfNeedsSetting,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { settingsScreenPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { NEEDS_SETTING_JUMP_LABELS } from '../attentions/needsSettingBand.ts';
import {
  type DestinationStatusLine,
  DetailOpeningWay,
  destinationLineActionOf,
  destinationStatusLineOf,
  isDestinationRefusalSaidByTrashedBand,
} from '../facts/destinationDisplay.ts';
import { itemNamesNotReflectedOf } from '../facts/itemsNotReflected.ts';
import { isStartCandidate, ListingDestinationState } from '../facts/listingDestinationState.ts';
import type { ListingDestination } from '../facts/listingDestinations.ts';
import { listingPlatformCodeOf } from '../facts/listingPlatformCode.ts';
import {
  isProductLevelNeedsSetting,
  needsSettingItemsOfDestination,
} from '../facts/needsSettingItems.ts';
import { isLinkedListingMenuOnLine } from '../linkedListings/listingPageLink.ts';
import { useLinkedListingMenu } from '../linkedListings/useLinkedListingMenu.tsx';
import { StartNoticeLines } from '../platformSheet/StartNoticeLines.tsx';
import { DestinationPlatformMark } from '../platforms/DestinationPlatformMark.tsx';
import { type ListingScreenPorts, nowOf } from '../ports/listingScreenPorts.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { destinationStatusTextOf, pageCountNoteOf, pageUnitOf } from '../variations/pageUnits.ts';
import type { ListingStartNotice } from './listingStartOutcome.ts';

type ListingDestinationLineInputs = Pick<
  ProductSectionProps,
  'ports' | 'product' | 'readingNumber' | 'account' | 'onChanged' | 'onScrollToFocus'
> & {
  readonly destination: ListingDestination;
  readonly detailOpeningWay: DetailOpeningWay;
  /** What became of the last operation on this marketplace. */
  readonly notice: ListingStartNotice | null;
  readonly onToggle: () => void;
};

/** One marketplace: whether the product goes there, how it stands there, and the ways on. */
export function ListingDestinationLine(inputs: ListingDestinationLineInputs) {
  const { product, destination, detailOpeningWay, notice, onScrollToFocus } = inputs;
  const { platformCode, toggle, toggleBlockedReason } = destination;
  const [menuNotice, setMenuNotice] = useState<CustomerNotice | null>(null);
  const lineAction = useLineAction(inputs);
  const { lineMenu, openedWindowView } = useLinkedListingMenu({
    ...inputs,
    platform: destination,
    onNotice: setMenuNotice,
  });
  const isMenuShown = isLinkedListingMenuOnLine(lineMenu !== null, lineAction?.kind ?? null);
  const statusLine = destinationStatusLineOf(destination, nowOf(inputs.ports));
  const statusText = statusTextOf(inputs, statusLine);
  return (
    <div data-listing-destination={platformCode} className="border-line not-first:border-t">
      <PlatformChoiceLine
        choice={{
          platform: destination,
          isChosen: destination.isChecked,
          unavailableReason: toggleBlockedReason ?? undefined,
        }}
        onChosenChange={toggle && inputs.onToggle}
        isCheckboxColumnReserved
        isUnavailableReasonVisuallyHidden={isDestinationRefusalSaidByTrashedBand(product)}
        statusText={statusText ?? undefined}
        statusTone={statusLine.tone}
        platformMark={<DestinationPlatformMark destination={destination} stateText={statusText} />}
        detailOpening={detailOpeningOf(inputs, statusText)}
        lineAction={lineAction}
        lineMenu={isMenuShown ? lineMenu : undefined}
      />
      <div className="flex flex-col gap-1 pr-3 pb-2 pl-22 empty:hidden pointer-coarse:pl-24.5">
        {detailNotesOf(inputs).map(({ text, focusKind }) => (
          <p key={text} className="text-xs text-warning">
            {text}
            {detailOpeningWay === DetailOpeningWay.SCROLL_TO_TABLE_LINE && (
              <button
                type="button"
                onClick={() => onScrollToFocus({ kind: focusKind, platformCode })}
                className={cn(buttonLinkClass, 'text-xs')}
              >
                確認する
              </button>
            )}
          </p>
        ))}
        {isStartCandidate(destination) && (
          <NeedsSettingReasons
            product={product}
            destination={destination}
            onScrollToFocus={onScrollToFocus}
          />
        )}
        {notice && <StartNoticeLines notice={notice} />}
        {menuNotice && <ScreenNoticeLine notice={menuNotice} tone="warning" />}
      </div>
      {openedWindowView}
    </div>
  );
}

/** Notes that the marketplace's details explain. */
function detailNotesOf({
  product,
  destination: { hasAccountQuestion, platformCode },
}: Pick<ListingDestinationLineInputs, 'product' | 'destination'>) {
  const listingSetting = findListingSettingOf(product.listingSettings, platformCode);
  const isNotReflected =
    listingSetting !== null && itemNamesNotReflectedOf(listingSetting).length > 0;
  const { MISMATCH_SECTION, PLATFORM_SECTION } = ProductScreenFocusKind;
  return [
    ...(hasAccountQuestion
      ? [{ text: 'アカウントの確認があります', focusKind: PLATFORM_SECTION }]
      : []),
    // This note leads to the changes themselves, which stand below all fields.
    ...(isNotReflected ? [{ text: '未反映の変更があります', focusKind: MISMATCH_SECTION }] : []),
  ];
}

/** Shown where the name of a setting doesn't say what is wrong with it. */
function NeedsSettingReasons({
  product,
  destination,
  onScrollToFocus,
}: Pick<ListingDestinationLineInputs, 'product' | 'destination' | 'onScrollToFocus'>) {
  return needsSettingItemsOfDestination(destination, product)
    .filter((item) => item.reasonText !== null && !isProductLevelNeedsSetting(item))
    .map(({ destination: place, reasonText }) => (
      <p key={reasonText} className="text-xs text-warning">
        {reasonText}
        <button
          type="button"
          onClick={() => onScrollToFocus(productScreenFocusOfNeedsSetting(place))}
          className={cn(buttonLinkClass, 'text-xs')}
        >
          {NEEDS_SETTING_JUMP_LABELS[place.kind]}
        </button>
      </p>
    ));
}

function statusTextOf(
  { product, destination }: Pick<ListingDestinationLineInputs, 'product' | 'destination'>,
  { text, isStandingOnly }: DestinationStatusLine,
): string | null {
  const { platformCode, isChecked } = destination;
  const detailPlatform = product.detailPlatforms?.find((one) => one.platformCode === platformCode);
  return destinationStatusTextOf({
    statusText: text,
    pageCountNote: pageCountNoteOf(pageUnitOf(detailPlatform), product, platformCode),
    isChecked,
    isStatusLabel: isStandingOnly,
  });
}

function detailOpeningOf(
  { destination, detailOpeningWay, onScrollToFocus }: ListingDestinationLineInputs,
  statusText: string | null,
): PlatformChoiceDetailOpening | undefined {
  const { platformCode, platformName, listingSettingId } = destination;
  const opening = {
    accessibleName: `${platformName}の設定を開く。${statusText ?? ''}`,
    onOpen: () => onScrollToFocus({ kind: ProductScreenFocusKind.PLATFORM_SECTION, platformCode }),
  };
  switch (detailOpeningWay) {
    case DetailOpeningWay.SHEET: {
      const hasDetails =
        listingSettingId !== null ||
        destination.state === ListingDestinationState.LISTED_ELSEWHERE ||
        destination.isAwaitingLogin ||
        destination.hasAccountQuestion;
      return hasDetails ? opening : undefined;
    }
    case DetailOpeningWay.SCROLL_TO_TABLE_LINE:
      return listingSettingId === null ? undefined : opening;
  }
}

function useLineAction({
  ports: { publicPageOpener, platformLoginWindowOpener },
  product,
  destination,
  detailOpeningWay,
}: ListingDestinationLineInputs): PlatformChoiceLineAction | undefined {
  const openScreen = useConfirmedScreenOpening();
  const action = destinationLineActionOf(destination, product, detailOpeningWay);
  switch (action?.kind) {
    case PlatformChoiceLineActionKind.OPEN_PRODUCT_PAGE:
      return (
        publicPageOpener && {
          kind: action.kind,
          onAct: () => publicPageOpener.openPublicPage(action.productPageUrl),
        }
      );
    case PlatformChoiceLineActionKind.LOG_IN:
      return (
        platformLoginWindowOpener && {
          kind: action.kind,
          onAct: () => logIn(platformLoginWindowOpener, destination, openScreen),
        }
      );
    case undefined:
      return undefined;
  }
}

function logIn(
  opener: NonNullable<ListingScreenPorts['platformLoginWindowOpener']>,
  { platformCode, awaitedLoginStanding }: ListingDestination,
  openScreen: (screenPath: string) => Promise<void>,
): void {
  const knownCode = listingPlatformCodeOf(platformCode);
  const actionKind = reloginActionOf({
    canOpenLoginWindow: knownCode !== null && opener.canOpenLoginWindow(knownCode),
    isLogoutNeededFirst: isLogoutNeededFirst(awaitedLoginStanding),
  });
  if (knownCode !== null && actionKind === ReloginActionKind.OPEN_LOGIN_WINDOW) {
    opener.openLoginWindow(knownCode);
  } else {
    void openScreen(settingsScreenPathOf(platformCode));
  }
}
