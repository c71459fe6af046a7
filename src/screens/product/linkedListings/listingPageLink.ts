import { PlatformChoiceLineActionKind } from '#screens/catalogue/platforms/platformChoicePolicy.ts';
import type {
  ListingPage,
  ListingSetting,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

export enum ListingPageLinkKind {
  PUBLIC_PAGE = 'PUBLIC_PAGE',
  /** The item is a draft, which only the seller's own list there shows. */
  DRAFT_LIST = 'DRAFT_LIST',
}

export type ListingPageLink = {
  readonly kind: ListingPageLinkKind;
  readonly url: string;
  readonly label: string;
};

/** The way to an item on its marketplace; null when there is none. */
export function listingPageLinkOf({
  publicUrl,
  platformCode,
  platformName,
}: {
  readonly publicUrl: string | null;
  readonly platformCode: string;
  readonly platformName: string;
}): ListingPageLink | null {
  if (publicUrl) {
    return { kind: ListingPageLinkKind.PUBLIC_PAGE, url: publicUrl, label: '商品ページを開く' };
  }
  return publicUrl === null && platformCode === 'RAKUMA'
    ? {
        kind: ListingPageLinkKind.DRAFT_LIST,
        url: `${marketplaceOrigins().rakumaWeb}/draft`,
        label: `${platformName}の下書きで見る`,
      }
    : null;
}

/** A listing may have a title of its own, and tells its size where each size has a listing. */
export function listedTitleOf(
  {
    detailPlatforms,
    name,
    variations,
  }: Pick<ProductDetail, 'detailPlatforms' | 'name' | 'variations'>,
  { platformCode, titleOverride }: Pick<ListingSetting, 'platformCode' | 'titleOverride'>,
  { listedVariations = [] }: Pick<ListingPage, 'listedVariations'>,
): string {
  const hasVariants = detailPlatforms?.find(
    (one) => one.platformCode === platformCode,
  )?.hasVariants;
  const only = variations.find(
    ({ variationId }) => variationId === listedVariations[0]?.variationId,
  );
  const title = titleOverride ?? name;
  if (hasVariants || !only) return title;
  const ending = only.name ? ` ${only.name}` : '';
  return (
    (!titleOverride && only.titleOverride) || (title.endsWith(ending) ? title : title + ending)
  );
}

/** Whoever has to log in first has nothing else to do on the line. */
export function isLinkedListingMenuOnLine(
  hasMenu: boolean,
  lineActionKind: PlatformChoiceLineActionKind | null,
): boolean {
  return hasMenu && lineActionKind !== PlatformChoiceLineActionKind.LOG_IN;
}

/** The marketplace that shows the listings of the given one as its own too. */
export function crossListedPlatformCodeOf(
  { listingSettings }: Pick<ProductDetail, 'listingSettings'>,
  platformCode: string,
): string | null {
  const crossListed = listingSettings.find(({ listingSwitches }) =>
    listingSwitches.some(
      ({ crossListingDisplay }) => crossListingDisplay?.sourcePlatformCode === platformCode,
    ),
  );
  return crossListed?.platformCode ?? null;
}
