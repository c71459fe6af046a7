import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { type NamedPlatform, PLATFORM_FALLBACK_NAME } from '../platforms/platformNames.ts';
import { AiGenerationState, PageStopCause, ProductState } from './listingStateEnums.ts';
import { areBidsLostOn } from './listingsLeftToBids.ts';
import type { ListingSetting, ProductDetail, ProductVariation } from './productDetail.ts';
import { organizationSectionOf } from './productOrganization.ts';

export type ProductContentSectionValues = {
  readonly savedContent: {
    readonly name: string;
    readonly description: string;
    readonly variations: readonly {
      readonly variationId: number;
      readonly name: string | null;
      readonly skuCode: string | null;
      readonly janCode: string | null;
    }[];
  };
  readonly aiGenerationState: AiGenerationState;
  readonly variationOverrides: readonly {
    readonly variationId: number;
    readonly titleOverride: string | null;
    readonly descriptionOverride: string | null;
    readonly inheritedTitle: string;
    readonly inheritedDescription: string;
  }[];
};

/** Prices are in yen. */
export type StockPriceSectionValues = {
  readonly variationStocks: readonly VariationStock[];
  readonly variationPrices: readonly {
    readonly variationId: number;
    readonly name: string | null;
    readonly variationPrice: number | null;
  }[];
  readonly platformPriceListingSwitches: readonly {
    readonly listingSwitchId: number;
    /** Null where the product has only one variation. */
    readonly variationName: string | null;
    readonly platformCode: string;
    readonly platformPrice: number | null;
    readonly isPlatformAccountReleased: boolean;
  }[];
  /** What a new variation can be listed with. */
  readonly addableListingSettings: readonly {
    readonly listingSettingId: number;
    readonly platformCode: string;
    readonly isPlatformAccountReleased: boolean;
    readonly platformHasVariants: boolean;
    readonly hasUnendedPage: boolean;
    /** What all variations cost there. Null where their prices differ. */
    readonly priceOfAll: number | null;
  }[];
  readonly selectedPlatforms: readonly NamedPlatform[];
  readonly platformNames: readonly {
    readonly platformCode: string;
    readonly displayName: string;
  }[];
  /** The marketplaces where the end of a listing deletes its page. */
  readonly productDeletingPlatformName: string;
};

export type VariationStock = {
  readonly variationId: number;
  readonly name: string | null;
  readonly stock: number;
  readonly apparentStockQuantity: number | null;
  readonly detailedAllocation: NonNullable<ProductVariation['detailedAllocation']>;
  readonly listingSwitches: readonly {
    readonly listingSwitchId: number;
    readonly platformCode: string;
    readonly isOn: boolean;
    readonly platformHasQuantity: boolean;
    readonly isPlatformAccountReleased: boolean;
    /** Its page is still there, and sells whatever comes into stock. */
    readonly isPageKept: boolean;
  }[];
};

export enum ProductDetailLineKind {
  STOCK_AND_VARIATIONS = 'STOCK_AND_VARIATIONS',
  ORGANIZATION = 'ORGANIZATION',
}

export enum OverviewStockKind {
  /** The product has one variation, whose stock is changed there. */
  STOCK_FIELD = 'STOCK_FIELD',
  STOCK_TOTAL = 'STOCK_TOTAL',
  NONE = 'NONE',
}

export type OverviewStock<Variation> =
  | { readonly kind: OverviewStockKind.STOCK_FIELD; readonly variation: Variation }
  | { readonly kind: OverviewStockKind.STOCK_TOTAL; readonly stockTotal: number }
  | { readonly kind: OverviewStockKind.NONE };

export function productDetailLineKindsOf(
  product: ProductDetail,
  hasProductDetailPort: boolean,
): readonly ProductDetailLineKind[] {
  if (!hasProductDetailPort) return [];
  return [
    ...(stockPriceSectionValuesOf(product) ? [ProductDetailLineKind.STOCK_AND_VARIATIONS] : []),
    ...(organizationSectionOf(product) ? [ProductDetailLineKind.ORGANIZATION] : []),
  ];
}

/** Null when the content can't be edited: the product is in the trash, or a fact is missing. */
export function productContentSectionValuesOf(
  product: ProductDetail,
): ProductContentSectionValues | null {
  if (product.state !== ProductState.ACTIVE) return null;
  const variations = presentOf(product.variations, [
    'skuCode',
    'janCode',
    'titleOverride',
    'descriptionOverride',
    'titleUsedWithoutOverride',
    'descriptionUsedWithoutOverride',
  ]);
  return (
    variations && {
      savedContent: {
        name: product.name,
        description: product.description,
        variations: variations.map(({ variationId, name, skuCode, janCode }) => ({
          variationId,
          name,
          skuCode,
          janCode,
        })),
      },
      aiGenerationState: product.aiGenerationState ?? AiGenerationState.NOT_REQUESTED,
      variationOverrides: variations.map((variation) => ({
        variationId: variation.variationId,
        titleOverride: variation.titleOverride,
        descriptionOverride: variation.descriptionOverride,
        inheritedTitle: variation.titleUsedWithoutOverride,
        inheritedDescription: variation.descriptionUsedWithoutOverride,
      })),
    }
  );
}

/**
 * What remains of several variations, or was split off them, may have a price of its own, which the product has
 * no field for beside the base price.
 */
export function ownPricedOnlyVariationOf({
  variationPrices: [variation, ...others],
}: Pick<StockPriceSectionValues, 'variationPrices'>): {
  readonly variationId: number;
  readonly price: number;
} | null {
  if (!variation || others.length > 0 || variation.variationPrice === null) return null;
  return { variationId: variation.variationId, price: variation.variationPrice };
}

/** Null when stock and prices can't be edited: the product is in the trash, or a fact is missing. */
export function stockPriceSectionValuesOf(product: ProductDetail): StockPriceSectionValues | null {
  const { listingSettings, detailPlatforms } = product;
  const variations = presentOf(product.variations, [
    'variationPrice',
    'apparentStockQuantity',
    'detailedAllocation',
  ]);
  const listingSwitches = presentOf(listingSettings.flatMap(switchesOfSetting), ['platformPrice']);
  if (product.state !== ProductState.ACTIVE || !detailPlatforms) return null;
  if (!variations || !listingSwitches) return null;
  const platformOf = ({ platformCode }: { readonly platformCode: string }) =>
    detailPlatforms.find((platform) => platform.platformCode === platformCode);
  if (!listingSettings.every(platformOf)) return null;

  const nameByVariationId = new Map(variations.map((one) => [one.variationId, one.name]));
  const priceByVariationId = new Map(
    variations.map((one) => [one.variationId, one.variationPrice ?? product.basePrice]),
  );
  const priceOfAllIn = (setting: (typeof listingSettings)[number]): number | null => {
    const [price = null, ...others] = new Set(
      setting.listingSwitches.map(
        ({ platformPrice, variationId }) => platformPrice ?? priceByVariationId.get(variationId),
      ),
    );
    return others.length === 0 ? price : null;
  };
  return {
    variationStocks: variations.map(
      ({ variationId, name, stock, apparentStockQuantity, detailedAllocation }) => ({
        variationId,
        name,
        stock,
        apparentStockQuantity,
        detailedAllocation,
        listingSwitches: listingSwitches
          .filter((one) => one.variationId === variationId)
          .map((one) => ({
            listingSwitchId: one.listingSwitchId,
            platformCode: one.platformCode,
            isOn: one.isOn,
            platformHasQuantity: platformOf(one)?.hasQuantity ?? false,
            isPlatformAccountReleased: one.isPlatformAccountReleased,
            isPageKept: one.isPageKept,
          })),
      }),
    ),
    variationPrices: variations.map(({ variationId, name, variationPrice }) => ({
      variationId,
      name,
      variationPrice,
    })),
    platformPriceListingSwitches: listingSwitches.map((one) => ({
      listingSwitchId: one.listingSwitchId,
      variationName:
        variations.length < 2 ? null : (nameByVariationId.get(one.variationId) ?? null),
      platformCode: one.platformCode,
      platformPrice: one.platformPrice,
      isPlatformAccountReleased: one.isPlatformAccountReleased,
    })),
    addableListingSettings: listingSettings.map((setting) => ({
      listingSettingId: setting.listingSettingId,
      platformCode: setting.platformCode,
      isPlatformAccountReleased: setting.releaseCause !== null,
      platformHasVariants: platformOf(setting)?.hasVariants ?? false,
      hasUnendedPage: setting.listingPages.some((page) => page.state !== PageState.ENDED),
      priceOfAll: priceOfAllIn(setting),
    })),
    selectedPlatforms: detailPlatforms
      .filter((platform) => platform.isSelected)
      .map(({ platformCode, platformName }, index) => ({
        platformCode,
        platformName,
        displayOrder: index + 1,
      })),
    platformNames: detailPlatforms.map(({ platformCode, platformName, hasVariants }) => ({
      platformCode,
      displayName: platformName,
      isLeftToBids: areBidsLostOn([platformCode], product),
      ...(variations.length > 1 &&
        !hasVariants && {
          variationNames: new Map(
            listingSwitches.flatMap(({ listingSwitchId, variationId }) => {
              const name = nameByVariationId.get(variationId);
              return name ? [[listingSwitchId, name]] : [];
            }),
          ),
        }),
    })),
    productDeletingPlatformName:
      detailPlatforms
        .filter((platform) => platform.hasQuantity)
        .map((platform) => platform.platformName)
        .join('・') || PLATFORM_FALLBACK_NAME,
  };
}

export function overviewStockOf<Variation extends Pick<ProductVariation, 'stock'>>(
  variationStocks: readonly Variation[],
): OverviewStock<Variation> {
  const [variation, ...furtherVariations] = variationStocks;
  if (!variation) return { kind: OverviewStockKind.NONE };
  if (furtherVariations.length === 0) return { kind: OverviewStockKind.STOCK_FIELD, variation };
  const stockTotal = variationStocks.reduce((total, { stock }) => total + stock, 0);
  return { kind: OverviewStockKind.STOCK_TOTAL, stockTotal };
}

/** The stock of a single variation is changed in the overview. */
export function isStockFieldInStockSection(variationCount: number): boolean {
  return variationCount !== 1;
}

const CAUSES_THAT_NEW_STOCK_ENDS: readonly PageStopCause[] = [
  PageStopCause.NONE,
  PageStopCause.STOCK_OUT,
  PageStopCause.AWAITING_STOCK,
];

function switchesOfSetting({
  platformCode,
  releaseCause,
  listingPages,
  listingSwitches,
}: ListingSetting) {
  return listingSwitches.map((one) => ({
    ...one,
    platformCode,
    isPlatformAccountReleased: releaseCause !== null,
    isPageKept: listingPages.some(
      ({ listedVariations = [], state, stopCause }) =>
        state !== PageState.ENDED &&
        CAUSES_THAT_NEW_STOCK_ENDS.includes(stopCause) &&
        listedVariations.some(({ variationId }) => variationId === one.variationId),
    ),
  }));
}

/** Where new stock is sold at once, without being listed again. */
export function platformCodesSellingNewStockOf(
  { listingSettings }: Pick<ProductDetail, 'listingSettings'>,
  variationId: number,
): readonly string[] {
  return listingSettings
    .flatMap(switchesOfSetting)
    .filter((one) => one.variationId === variationId && isSellingNewStock(one))
    .map(({ platformCode }) => platformCode);
}

export function isSellingNewStock({
  isOn,
  isPageKept,
  isPlatformAccountReleased,
}: Pick<
  VariationStock['listingSwitches'][number],
  'isOn' | 'isPageKept' | 'isPlatformAccountReleased'
>): boolean {
  return isOn && isPageKept && !isPlatformAccountReleased;
}

/** Null when the server left one of these fields out of any of the records. */
function presentOf<Item, Name extends keyof Item>(
  items: readonly Item[],
  names: readonly Name[],
): readonly WithPresent<Item, Name>[] | null {
  const isComplete = (item: Item): item is WithPresent<Item, Name> =>
    names.every((name) => item[name] !== undefined);
  return items.every(isComplete) ? items : null;
}

type WithPresent<Item, Name extends keyof Item> = Item & {
  readonly [Key in Name]-?: Exclude<Item[Key], undefined>;
};
