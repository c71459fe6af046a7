import { choosePageToShow } from '#screens/catalogue/product/listingQueries.ts';
import { PageStopCause } from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  ListingSetting,
  PlatformListingState,
} from '#screens/catalogue/product/productDetail.ts';
import {
  AWAITING_WITHDRAWAL_BADGE,
  STOP_CAUSE_TEXTS,
} from '#screens/catalogue/product/productScreenWords.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { productScreenListingStateBadgeOf } from '../facts/destinationStatusWords.ts';
import { isLivePage } from '../facts/listingDestinationState.ts';
import { listingPageLinkOf } from '../linkedListings/listingPageLink.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { PublicPageButton } from './UnregisteredAccountPagesBlock.tsx';

export const SALE_AFTER_WITHDRAWAL_TEXT =
  '取り下げた後に売れました。フリマで取引を確認してください。';

/** How the product stands on the marketplace, and the way to its page there. */
export function CardStatusLine({
  ports: { publicPageOpener },
  platformCode,
  displayName,
  listingSetting,
  platformListingState,
}: {
  readonly ports: Pick<ListingScreenPorts, 'publicPageOpener'>;
  readonly platformCode: string;
  readonly displayName: string;
  readonly listingSetting: ListingSetting | null;
  readonly platformListingState: PlatformListingState | null;
}) {
  const page = choosePageToShow(listingSetting?.listingPages ?? []);
  if (!page && !platformListingState) return null;
  const listingState = platformListingState?.listingState;
  // A withdrawn page that is still there only sells nothing until it can go.
  const isWithdrawing = page && isLivePage(page) && page.stopCause === PageStopCause.WITHDRAWN;
  const stopCauseText = page && !isWithdrawing && STOP_CAUSE_TEXTS[page.stopCause];
  const link =
    page &&
    listingPageLinkOf({ publicUrl: page.publicUrl, platformCode, platformName: displayName });
  return (
    <div className="flex flex-col gap-1">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1 text-xs text-ink-soft">
        {listingState && (
          <StatusBadge
            {...(platformListingState.isWithdrawalAwaited
              ? AWAITING_WITHDRAWAL_BADGE
              : productScreenListingStateBadgeOf(listingState))}
          />
        )}
        {stopCauseText}
        {link && (
          <PublicPageButton
            publicUrl={link.url}
            label={link.label}
            publicPageOpener={publicPageOpener}
          />
        )}
      </div>
      {platformListingState?.hasSaleAfterWithdrawal && (
        <p className="text-xs text-warning">{SALE_AFTER_WITHDRAWAL_TEXT}</p>
      )}
    </div>
  );
}
