import { z } from 'zod';
import type { Product } from '../products/product.ts';
import { refused } from '../routeAnswer.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { type ListingPage, type ListingSetting, platformCode, variationIdsOn } from './listing.ts';
import { pageSyncsOf } from './pageSync.ts';

export const endingPageFields = z.strictObject({
  listing_page_id: z.int(),
  listing_switch_id: z.int(),
  platform_code: platformCode,
  handling: z.enum(['END', 'SOLD_OUT']),
});

type EndingPage = z.infer<typeof endingPageFields>;

/**
 * Changes the product, and refuses where that ends pages that the seller has not been asked about. As with
 * every refusal, the change is then forgotten.
 */
export function changeWithPageEndings(
  seller: SellerState,
  product: Product,
  { details = {}, errorNumber, isConfirmed }: PageEndingConfirmation,
  change: () => void,
): void {
  if (isConfirmed) {
    change();
    return;
  }
  const before = endingPagesOf(seller, product).map((one) => one.listing_page_id);
  change();
  const endingPages = endingPagesOf(seller, product).filter(
    (one) => !before.includes(one.listing_page_id),
  );
  if (endingPages.length === 0) return;
  const asked = { ...details, ending_pages: endingPages };
  throw refused('PAGE_ENDING_NOT_CONFIRMED', errorNumber, asked);
}

type PageEndingConfirmation = {
  readonly isConfirmed: boolean;
  /** Of the refusal. */
  readonly errorNumber: string;
  /** What every refusal of the route carries. */
  readonly details?: Readonly<Record<string, unknown>>;
};

/** Whether the page is to end as it is, so that nobody has to be asked about that. */
export function isPageEnding(
  seller: SellerState,
  product: Product,
  { listingPageId }: Pick<ListingPage, 'listingPageId'>,
): boolean {
  return endingPagesOf(seller, product).some((one) => one.listing_page_id === listingPageId);
}

/** Nothing of the product is to be sold there any more, and the main PC has yet to end it. */
export function isWithdrawalAwaited(
  seller: SellerState,
  product: Product,
  { pages }: Pick<ListingSetting, 'pages'>,
): boolean {
  const unended = pages.filter(({ state }) => state !== 'ENDED');
  const endingIds = endingPagesOf(seller, product)
    .filter(({ handling }) => handling === 'END')
    .map((one) => one.listing_page_id);
  return (
    unended.length > 0 &&
    // What is listed anew comes back at once.
    unended.every((page) => page.endingCause !== 'RELIST' && endingIds.includes(page.listingPageId))
  );
}

function endingPagesOf(seller: SellerState, product: Product): readonly EndingPage[] {
  return pageSyncsOf(product, sellerSettingsOf(seller)).flatMap(
    ({ ending, page, platformAccountId }) => {
      // Nobody ends the pages of an account that the seller has given up.
      if (!ending || isReleased(seller, { platformAccountId })) return [];
      const setting = product.listingSettings.find(({ pages }) =>
        pages.some(({ listingPageId }) => listingPageId === page.listingPageId),
      );
      const [variationId] = variationIdsOn(page);
      const ownSwitch = setting?.switches.find((one) => one.variationId === variationId);
      if (!setting || !ownSwitch) return [];
      return [
        {
          listing_page_id: page.listingPageId,
          listing_switch_id: ownSwitch.listingSwitchId,
          platform_code: setting.platformCode,
          handling: ending.isForGood || page.retry?.isEndingRefused ? 'END' : 'SOLD_OUT',
        },
      ];
    },
  );
}
