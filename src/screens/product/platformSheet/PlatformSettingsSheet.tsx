import { InfoIcon, LockIcon } from 'lucide-react';
import { useState } from 'react';
import { isLogoutNeededFirst } from '#screens/catalogue/platformLogins/platformLoginStanding.ts';
import {
  choosePageToShow,
  findListingSettingOf,
  platformListingStateOf,
  unregisteredAccountPagesOf,
} from '#screens/catalogue/product/listingQueries.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { RELEASE_CAUSE_TEXTS } from '#screens/catalogue/product/productScreenWords.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { StatusBadge, type StatusBadgeRecord } from '#screens/kit/conditions/StatusBadge.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { ProductScreenFocusKind } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { LISTED_ELSEWHERE_TEXT } from '../facts/destinationDisplay.ts';
import { ListingDestinationState } from '../facts/listingDestinationState.ts';
import { isLoginNeededDestination, type ListingDestination } from '../facts/listingDestinations.ts';
import { listingPlatformCodeOf } from '../facts/listingPlatformCode.ts';
import { listingPageLinkOf } from '../linkedListings/listingPageLink.ts';
import { SALE_AFTER_WITHDRAWAL_TEXT } from '../platforms/CardStatusLine.tsx';
import { DestinationPlatformMark } from '../platforms/DestinationPlatformMark.tsx';
import { PlatformAccountQuestionBlock } from '../platforms/PlatformAccountQuestionBlock.tsx';
import { TurnedOnVariationLines } from '../platforms/PlatformListingCard.tsx';
import { PlatformRefusalNotices } from '../platforms/PlatformRefusalNotices.tsx';
import { sheetStatusBadgesOf } from '../platforms/platformSettingSheetContents.ts';
import { ReloginNotice } from '../platforms/ReloginNotice.tsx';
import {
  PublicPageButton,
  UnregisteredAccountPagesBlock,
} from '../platforms/UnregisteredAccountPagesBlock.tsx';
import { useListingSwitchActions } from '../platforms/useListingSwitchActions.ts';
import { useReloginRequest, useSetupActions } from '../platforms/usePlatformAccountSetup.ts';
import { scrollToProductScreenFocus } from '../ports/productScreenScrolling.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { ProductPageVariationsNotice } from '../variations/PageUnitNoticeList.tsx';
import { PlatformLoginAction } from './PlatformLoginAction.tsx';
import { PlatformSheetSettings } from './PlatformSheetSettings.tsx';
import { SheetCallout, SheetCalloutTone } from './SheetCallout.tsx';
import { type StartNotice, StartNoticeLines } from './StartNoticeLines.tsx';

type PlatformSettingsSheetInputs = Pick<
  ProductSectionProps,
  | 'ports'
  | 'product'
  | 'readingNumber'
  | 'account'
  | 'onChanged'
  | 'onProductReread'
  | 'onScrollToFocus'
> & {
  readonly destination: ListingDestination;
  readonly statusText: string | null;
  readonly statusBadge: StatusBadgeRecord | null;
  /** What became of the last operation on this marketplace. */
  readonly startNotice: StartNotice | null;
  readonly isOpen: boolean;
  readonly onClose: () => void;
};

/** Everything about listing the product on one marketplace, over a narrow screen. */
export function PlatformSettingsSheet(inputs: PlatformSettingsSheetInputs) {
  const { destination, statusText, isOpen, onClose } = inputs;
  const platformCode = listingPlatformCodeOf(destination.platformCode);
  return (
    <ScreenWindow
      isOpen={isOpen}
      onOpenChange={(opens) => {
        if (!opens) onClose();
      }}
      title={destination.platformName}
      titleLeading={<DestinationPlatformMark destination={destination} stateText={statusText} />}
      centerWindowClassName="max-w-[35rem]"
      showsCloseMark
    >
      {platformCode !== null && <PlatformSheetBody {...inputs} platformCode={platformCode} />}
    </ScreenWindow>
  );
}

type SheetBodyInputs = PlatformSettingsSheetInputs & { readonly platformCode: string };

function PlatformSheetBody(inputs: SheetBodyInputs) {
  const { ports, product, platformCode, destination, startNotice } = inputs;
  const { platformName: displayName } = destination;
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const switchActions = useListingSwitchActions({
    ...inputs,
    platformName: displayName,
    setNotice,
  });
  const setup = useSetupActions({ ...inputs, displayName, setNotice });
  const reloginRequest = useReloginRequest(ports.loggedInAccountPort, platformCode);

  const isListedElsewhere = destination.state === ListingDestinationState.LISTED_ELSEWHERE;
  const listingSetting = isListedElsewhere
    ? null
    : findListingSettingOf(product.listingSettings, platformCode);
  const listingState = platformListingStateOf(product.platformListingStates, platformCode);
  return (
    <div className="flex flex-col gap-4">
      <SheetStatusLine {...inputs} listingSetting={listingSetting} />
      <PlatformRefusalNotices
        product={product}
        listingSetting={listingSetting}
        displayName={displayName}
      />
      <ProductPageVariationsNotice platformCode={platformCode} product={product} />
      {listingState?.hasSaleAfterWithdrawal && (
        <p className="text-xs text-warning">{SALE_AFTER_WITHDRAWAL_TEXT}</p>
      )}
      {isListedElsewhere && <ListedElsewhereBlock {...inputs} />}
      {isLoginNeededDestination(destination) && <SheetLoginCallout {...inputs} />}
      <ReloginNotice reloginRequest={reloginRequest} platformCode={platformCode} />
      <PlatformAccountQuestionBlock
        {...inputs}
        {...setup}
        displayName={displayName}
        onSetupChosen={setup.runSetup}
      />
      {startNotice && <StartNoticeLines notice={startNotice} />}
      {listingSetting && (
        <PlatformSheetSettings
          {...inputs}
          displayName={displayName}
          listingSetting={listingSetting}
          switchActions={switchActions}
          onPricePressed={() => {
            inputs.onClose();
            scrollToProductScreenFocus({
              kind: ProductScreenFocusKind.PRICE_SECTION,
              platformCode,
            });
          }}
        />
      )}
      {!isListedElsewhere && (
        <UnregisteredAccountPagesBlock
          unregisteredAccountPages={unregisteredAccountPagesOf(
            product.listingSettings,
            platformCode,
          )}
          publicPageOpener={ports.publicPageOpener}
        />
      )}
      <TurnedOnVariationLines {...switchActions.turnedOn} />
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}

function SheetStatusLine({
  ports: { publicPageOpener },
  platformCode,
  destination: { platformName, platformNeedsSettingCount },
  statusBadge,
  listingSetting,
}: SheetBodyInputs & { readonly listingSetting: ListingSetting | null }) {
  const badges = sheetStatusBadgesOf(statusBadge, platformNeedsSettingCount);
  const page = choosePageToShow(listingSetting?.listingPages ?? []);
  const link = page && listingPageLinkOf({ publicUrl: page.publicUrl, platformCode, platformName });
  if (badges.length === 0 && !link) return null;
  return (
    <div className="flex flex-wrap items-center gap-2">
      {badges.map((badge) => (
        <StatusBadge key={badge.label} {...badge} />
      ))}
      {link && (
        <div className="ml-auto">
          <PublicPageButton
            publicUrl={link.url}
            label={link.label}
            publicPageOpener={publicPageOpener}
          />
        </div>
      )}
    </div>
  );
}

function ListedElsewhereBlock({ ports, product, platformCode }: SheetBodyInputs) {
  const pages = unregisteredAccountPagesOf(product.listingSettings, platformCode);
  const causeTexts = new Set(pages.map(({ releaseCause }) => RELEASE_CAUSE_TEXTS[releaseCause]));
  return (
    <div className="flex flex-col items-start gap-2">
      <SheetCallout
        tone={SheetCalloutTone.PLAIN}
        icon={<InfoIcon />}
        title={`${LISTED_ELSEWHERE_TEXT}。ほかの出品があるので、新しく出品しません。`}
      >
        {[...causeTexts].map((text) => (
          <p key={text}>{text}</p>
        ))}
      </SheetCallout>
      {pages.map(({ listingPage }) => (
        <PublicPageButton
          key={listingPage.listingPageId}
          publicUrl={listingPage.publicUrl}
          publicPageOpener={ports.publicPageOpener}
        />
      ))}
    </div>
  );
}

function SheetLoginCallout({ ports, platformCode, destination }: SheetBodyInputs) {
  const consequenceText = 'ログインするまで、このフリマには出品しません。';
  return (
    <SheetCallout
      tone={SheetCalloutTone.ATTENTION}
      icon={<LockIcon />}
      title={`${destination.platformName}にログインしてください。`}
    >
      {ports.platformLoginWindowOpener ? (
        <>
          <p>{consequenceText}</p>
          <PlatformLoginAction
            ports={ports}
            platformCode={platformCode}
            isLogoutNeededFirst={isLogoutNeededFirst(destination.awaitedLoginStanding)}
          />
        </>
      ) : (
        <p>ログインは、メイン PC の Selvio の設定の画面で行います。{consequenceText}</p>
      )}
    </SheetCallout>
  );
}
