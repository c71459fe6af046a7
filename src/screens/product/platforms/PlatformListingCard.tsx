import { type ReactNode, useState } from 'react';
import {
  findListingSettingOf,
  findListingTaskOf,
  platformListingStateOf,
  unregisteredAccountPagesOf,
} from '#screens/catalogue/product/listingQueries.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { listingDestinationStateOf } from '../facts/listingDestinationState.ts';
import { PlatformCardDisplay, platformCardDisplayOf } from '../facts/platformCardDisplay.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { ADDED_TO_UNENDED_PAGE_NOTE } from '../variations/pageUnits.ts';
import { CardStatusLine } from './CardStatusLine.tsx';
import { ListingFailureRetryLine } from './ListingFailureRetryLine.tsx';
import { ListingTaskLine } from './ListingTaskLine.tsx';
import { OpenedLineListingTaskLook, openedLineListingTaskLookOf } from './openedLine.ts';
import { PlatformAccountQuestionBlock } from './PlatformAccountQuestionBlock.tsx';
import { PlatformListingCardBody } from './PlatformListingCardBody.tsx';
import { PlatformRefusalNotices } from './PlatformRefusalNotices.tsx';
import { PlatformSettingsLine } from './PlatformSettingsLine.tsx';
import { ReloginNotice } from './ReloginNotice.tsx';
import { UnregisteredAccountPagesBlock } from './UnregisteredAccountPagesBlock.tsx';
import { type TurnedOnVariation, useListingSwitchActions } from './useListingSwitchActions.ts';
import { useReloginRequest, useSetupActions } from './usePlatformAccountSetup.ts';

export type PlatformListingCardInputs = Pick<
  ProductSectionProps,
  'ports' | 'readingNumber' | 'account' | 'onChanged' | 'onProductReread'
> & {
  readonly platformCode: string;
  /** The marketplace's name. */
  readonly displayName: string;
  /** Null while it isn't read. */
  readonly product: ProductDetail | null;
  readonly isOpen: boolean;
  readonly onOpenChange: (isOpen: boolean) => void;
  readonly platformMark: ReactNode;
};

/** One marketplace of a product, as a line that opens. Draws nothing where the product was never meant to go. */
export function PlatformListingCard(inputs: PlatformListingCardInputs) {
  const { ports, platformCode, displayName, product } = inputs;
  const { listingSettings = [], platformListingStates = [] } = product ?? {};
  const listingSetting = findListingSettingOf(listingSettings, platformCode);
  const platformListingState = platformListingStateOf(platformListingStates, platformCode);
  const unregisteredAccountPages = unregisteredAccountPagesOf(listingSettings, platformCode);

  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const switchActions = useListingSwitchActions({
    ...inputs,
    platformName: displayName,
    setNotice,
  });
  const setup = useSetupActions({ ...inputs, setNotice });
  const reloginRequest = useReloginRequest(ports.loggedInAccountPort, platformCode);

  const display = platformCardDisplayOf({
    state: listingDestinationStateOf(listingSetting, platformListingState),
    hasAccountQuestion: setup.askedAccountQuestion !== null || reloginRequest !== null,
    hasNotice:
      notice !== null ||
      switchActions.turnedOn.isJoiningPage ||
      switchActions.turnedOn.reasonTexts.length > 0,
    hasUnregisteredAccountPages: unregisteredAccountPages.length > 0,
  });
  if (display === PlatformCardDisplay.HIDDEN) return null;
  return (
    <PlatformSettingsLine
      {...inputs}
      listingSetting={listingSetting}
      optionsPort={ports.listingFieldOptionsPort}
      anchorId={productScreenAnchorIdOf({
        kind: ProductScreenFocusKind.PLATFORM_SECTION,
        platformCode,
      })}
      lineNote={display === PlatformCardDisplay.FOLDED ? '出品先に選んでいません' : null}
    >
      <div className="flex flex-col gap-4">
        <CardStatusLine
          {...inputs}
          listingSetting={listingSetting}
          platformListingState={platformListingState}
        />
        {product && (
          <PlatformRefusalNotices
            product={product}
            listingSetting={listingSetting}
            displayName={displayName}
          />
        )}
        {product && listingSetting && (
          <ListingTaskBlock {...inputs} product={product} listingSetting={listingSetting} />
        )}
        <ReloginNotice reloginRequest={reloginRequest} platformCode={platformCode} />
        <PlatformAccountQuestionBlock {...inputs} {...setup} onSetupChosen={setup.runSetup} />
        {product && listingSetting && (
          <PlatformListingCardBody
            {...inputs}
            product={product}
            listingSetting={listingSetting}
            switchActions={switchActions}
          />
        )}
        <UnregisteredAccountPagesBlock
          unregisteredAccountPages={unregisteredAccountPages}
          publicPageOpener={ports.publicPageOpener}
        />
        <TurnedOnVariationLines {...switchActions.turnedOn} />
        {notice && <ScreenNoticeLine notice={notice} />}
      </div>
    </PlatformSettingsLine>
  );
}

export function TurnedOnVariationLines({ isJoiningPage, reasonTexts }: TurnedOnVariation) {
  if (isJoiningPage) {
    return (
      <p role="status" className="text-xs text-success">
        {ADDED_TO_UNENDED_PAGE_NOTE}
      </p>
    );
  }
  return (
    reasonTexts.length > 0 && (
      <div role="status" className="flex flex-col gap-1 text-xs text-warning">
        <p>出品の予定を作成できませんでした。</p>
        {reasonTexts.map((text) => (
          <p key={text}>・{text}</p>
        ))}
      </div>
    )
  );
}

/** A failed listing stands in a box with what leads out of it. */
function ListingTaskBlock({
  displayName,
  listingSetting,
  ...inputs
}: Pick<PlatformListingCardInputs, 'ports' | 'account' | 'onChanged' | 'displayName'> & {
  readonly product: ProductDetail;
  readonly listingSetting: ListingSetting;
}) {
  const listingTask = findListingTaskOf(listingSetting);
  if (!listingTask) return null;
  const line = <ListingTaskLine listingSetting={listingSetting} platformName={displayName} />;
  switch (openedLineListingTaskLookOf(listingTask)) {
    case OpenedLineListingTaskLook.PLAIN_LINE:
      return line;
    case OpenedLineListingTaskLook.FAILURE_BOX:
      return (
        <div className="flex flex-col gap-3 rounded-lg border border-danger-line bg-danger-ground p-3">
          {line}
          <ListingFailureRetryLine
            {...inputs}
            displayName={displayName}
            listingSetting={listingSetting}
            place="opened-line"
          />
        </div>
      );
  }
}
