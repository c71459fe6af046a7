import { choosePageToShow } from '#screens/catalogue/product/listingQueries.ts';
import { PageStopCause } from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  ListingSetting,
  PlatformListingState,
} from '#screens/catalogue/product/productDetail.ts';
import { STOP_CAUSE_TEXTS } from '#screens/catalogue/product/productScreenWords.ts';
import { isLivePage } from '../facts/listingDestinationState.ts';
import { listingPageLinkOf } from '../linkedListings/listingPageLink.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { PublicPageButton } from './UnregisteredAccountPagesBlock.tsx';

export const SALE_AFTER_WITHDRAWAL_TEXT =
  '取り下げた後に売れました。フリマで取引を確認してください。';

/** Why the listing has stopped, and the way to its page. How it stands is told among the destinations. */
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
  // A withdrawn page that is still there only sells nothing until it can go.
  const isWithdrawing = page && isLivePage(page) && page.stopCause === PageStopCause.WITHDRAWN;
  const stopCauseText = page && !isWithdrawing && STOP_CAUSE_TEXTS[page.stopCause];
  const link =
    page &&
    listingPageLinkOf({ publicUrl: page.publicUrl, platformCode, platformName: displayName });
  return (
    <div className="flex flex-col gap-1 has-[>:empty:only-child]:hidden">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1 text-xs text-ink-soft empty:hidden">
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
