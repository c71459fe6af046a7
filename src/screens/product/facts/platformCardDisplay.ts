import { choosePagesToShow } from '#screens/catalogue/product/listingQueries.ts';
import type { ContentItem } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  isCheckedListingDestinationState,
  isLivePage,
  ListingDestinationState,
} from './listingDestinationState.ts';

/** How a marketplace stands in the table of marketplaces. */
export enum PlatformCardDisplay {
  OPEN = 'OPEN',
  FOLDED = 'FOLDED',
  HIDDEN = 'HIDDEN',
}

/** The marketplaces of the seller come first. */
export function orderPlatformSections(
  platformListingStates: readonly { readonly platformCode: string }[] | null,
  screenPlatformCodes: readonly string[],
): readonly { readonly platformCode: string }[] {
  const sellerCodes = (platformListingStates ?? [])
    .map((state) => state.platformCode)
    .filter((code) => screenPlatformCodes.includes(code));
  const otherCodes = screenPlatformCodes.filter((code) => !sellerCodes.includes(code));
  return [...sellerCodes, ...otherCodes].map((platformCode) => ({ platformCode }));
}

export function platformCardDisplayOf({
  state,
  hasAccountQuestion,
  hasNotice,
  hasUnregisteredAccountPages,
}: {
  readonly state: ListingDestinationState;
  readonly hasAccountQuestion: boolean;
  readonly hasNotice: boolean;
  readonly hasUnregisteredAccountPages: boolean;
}): PlatformCardDisplay {
  if (
    hasAccountQuestion ||
    hasNotice ||
    isCheckedListingDestinationState(state) ||
    state === ListingDestinationState.CONNECTING_TO_LISTING
  ) {
    return PlatformCardDisplay.OPEN;
  }
  return state === ListingDestinationState.WITHDRAWN || hasUnregisteredAccountPages
    ? PlatformCardDisplay.FOLDED
    : PlatformCardDisplay.HIDDEN;
}

export function reactionSummaryOf(reactionTotal: ProductDetail['reactionTotal']): string {
  if (!reactionTotal) return 'いいね・閲覧・コメント: 無し';
  const { likeCount, viewCount, commentCount, isPartial } = reactionTotal;
  const partText = isPartial ? '（一部のフリマを除く）' : '';
  return `いいね ${likeCount}・閲覧 ${viewCount}・コメント ${commentCount}${partText}`;
}

/** What the item on the marketplace doesn't show yet; null when it shows everything. */
export function openPageNoticeOf(
  { listingPages }: Pick<ListingSetting, 'listingPages'>,
  canRelistToReflect: boolean,
): {
  readonly itemsNotReflected: readonly ContentItem[];
  readonly canRelistToReflect: boolean;
} | null {
  const items = choosePagesToShow(listingPages)
    .filter(isLivePage)
    .flatMap((page) => page.itemsNotReflectedOnOpenPage);
  return items.length > 0 ? { itemsNotReflected: [...new Set(items)], canRelistToReflect } : null;
}
