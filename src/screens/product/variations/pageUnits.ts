import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import { findListingSettingOf } from '#screens/catalogue/product/listingQueries.ts';
import type {
  DetailPlatform,
  ProductDetail,
  ProductVariation,
} from '#screens/catalogue/product/productDetail.ts';

/** What one page on a marketplace stands for. */
export enum PageUnit {
  VARIATION = 'VARIATION',
  /** The page lists all variations. */
  PRODUCT = 'PRODUCT',
}

export type Destination = Pick<DetailPlatform, 'platformCode' | 'platformName'>;

export type PageUnitNotice = {
  readonly pageUnit: PageUnit;
  readonly platforms: readonly Destination[];
  readonly text: string;
};

/** Said of a variation that joins the others on sale. */
export const ADDED_TO_UNENDED_PAGE_NOTE = '出品中の商品に追加されます';

/** Null when the server didn't tell. */
export function pageUnitOf(
  detailPlatform: Partial<Pick<DetailPlatform, 'hasVariants'>> | undefined,
): PageUnit | null {
  if (detailPlatform?.hasVariants === undefined) return null;
  return detailPlatform.hasVariants ? PageUnit.PRODUCT : PageUnit.VARIATION;
}

/** The marketplaces with an account on which the product can be listed. */
export function destinationDetailPlatformsOf({
  detailPlatforms = [],
  listingSettings,
}: ProductDetail): readonly DetailPlatform[] {
  return detailPlatforms.filter((platform) =>
    listingSettings.some(
      (setting) => setting.platformCode === platform.platformCode && setting.releaseCause === null,
    ),
  );
}

export function destinationPageUnitsOf(product: ProductDetail): {
  readonly variationPagePlatforms: readonly Destination[];
  readonly productPagePlatforms: readonly Destination[];
} {
  const destinations = destinationDetailPlatformsOf(product);
  const namedWith = (pageUnit: PageUnit) =>
    destinations.filter((platform) => pageUnitOf(platform) === pageUnit).map(namedDestinationOf);
  return {
    variationPagePlatforms: namedWith(PageUnit.VARIATION),
    productPagePlatforms: namedWith(PageUnit.PRODUCT),
  };
}

export function namedDestinationOf({ platformCode, platformName }: Destination): Destination {
  return { platformCode, platformName: platformName || PLATFORM_FALLBACK_NAME };
}

/** Tells how the variations become pages. */
export function pageUnitNoticesOf(product: ProductDetail): readonly PageUnitNotice[] {
  if (!hasSeveralVariations(product)) return [];
  const { variationPagePlatforms, productPagePlatforms } = destinationPageUnitsOf(product);
  return [
    {
      pageUnit: PageUnit.VARIATION,
      platforms: variationPagePlatforms,
      text: '種類ごとに 1 件ずつ出品します。写真は、その種類の写真です。',
    },
    {
      pageUnit: PageUnit.PRODUCT,
      platforms: productPagePlatforms,
      text: '1 つの商品ページに種類を並べます。写真は商品の写真です。',
    },
  ].filter(({ platforms }) => platforms.length > 0);
}

/** What a listing on the marketplace would carry now. */
export function variationsToListOf(
  { variations, listingSettings }: ProductDetail,
  platformCode: string,
): readonly ProductVariation[] {
  const setting = findListingSettingOf(listingSettings, platformCode);
  const switchByVariationId = new Map(
    setting?.listingSwitches.map((one) => [one.variationId, one]),
  );
  // Before the first listing no switch is on, and every variation is a candidate.
  const isAnySwitchOn = variations.some(
    ({ variationId }) => switchByVariationId.get(variationId)?.isOn,
  );
  return variations.filter(({ variationId, stock, detailedAllocation }) => {
    const ownSwitch = switchByVariationId.get(variationId);
    const allocated = detailedAllocation?.priorityOrder.find(
      ({ listingSwitchId }) => listingSwitchId === ownSwitch?.listingSwitchId,
    );
    const isHeldBack =
      detailedAllocation?.isEnabled === true && (allocated?.enteredQuantity ?? 0) < 1;
    return (
      stock >= 1 &&
      (!isAnySwitchOn || ownSwitch?.isOn === true) &&
      !isHeldBack &&
      !ownSwitch?.switchListingState?.isAwaitingStock
    );
  });
}

export function pageCountNoteOf(
  pageUnit: PageUnit | null,
  product: ProductDetail,
  platformCode: string,
): string | null {
  if (pageUnit === null || !hasSeveralVariations(product)) return null;
  const variationsToList = variationsToListOf(product, platformCode);
  // A variation in stock may be switched off there.
  if (variationsToList.length === 0) {
    return product.variations.some(({ stock }) => stock >= 1) ? null : '在庫がありません';
  }
  const onSaleIds = variationIdsOnSaleOf(product, platformCode);
  const variationsOnSale = variationsToList.filter((one) => onSaleIds.has(one.variationId));
  const count = variationsOnSale.length || variationsToList.length;
  const leftOutCount =
    variationsOnSale.length && leftOutVariationsOf(variationsToList, product, platformCode).length;
  const waitingCount = variationsToList.length - count - leftOutCount;
  const [countText, unit] =
    pageUnit === PageUnit.VARIATION
      ? [`種類ごとに ${count} 件`, '件']
      : [`1 件に ${count} 種類`, '種類'];
  return waitingCount > 0 ? `${countText}・出品待ち ${waitingCount} ${unit}` : countText;
}

/** Variations that nothing lists until the seller does. */
function leftOutVariationsOf(
  variations: readonly ProductVariation[],
  { listingSettings }: ProductDetail,
  platformCode: string,
): readonly ProductVariation[] {
  const switches = findListingSettingOf(listingSettings, platformCode)?.listingSwitches ?? [];
  return variations.filter(({ variationId }) =>
    switches.some(
      (one) => one.variationId === variationId && one.switchListingState?.isListingCandidate,
    ),
  );
}

function variationIdsOnSaleOf(
  { listingSettings }: ProductDetail,
  platformCode: string,
): ReadonlySet<number> {
  const listingSetting = findListingSettingOf(listingSettings, platformCode);
  return new Set(
    listingSetting?.listingPages
      .filter(({ state }) => state === PageState.OPEN)
      .flatMap(({ listedVariations = [] }) => listedVariations)
      .flatMap(({ isRemoved, variationId }) => (isRemoved ? [] : [variationId])),
  );
}

export function destinationStatusTextOf({
  statusText,
  pageCountNote,
  isChecked,
  isStatusLabel,
}: {
  readonly statusText: string | null;
  readonly pageCountNote: string | null;
  readonly isChecked: boolean;
  /** The status says how the product stands, not what has to be done. */
  readonly isStatusLabel: boolean;
}): string | null {
  if (!isChecked || !isStatusLabel || pageCountNote === null) return statusText;
  return statusText ? `${statusText}・${pageCountNote}` : pageCountNote;
}

/** Whether the line of the stock and the variations starts open. */
export function isStockLineOpenAtFirstOf(variationCount: number, isPhoneWidth: boolean): boolean {
  return !isPhoneWidth && variationCount >= 2;
}

function hasSeveralVariations({ variations }: Pick<ProductDetail, 'variations'>): boolean {
  return variations.length >= 2;
}
