import {
  type CommittedPrice,
  CommittedPriceKind,
} from '#screens/catalogue/fields/committedPrice.ts';
import { sortInSellerOrder } from '#screens/catalogue/fields/sellerOrder.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  InitialPriceAdjustment,
  SelectedPlatformInSettings,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { isWholeNumber, parseExactDecimal } from '#shared/priceChange/exactDecimal.ts';
import {
  adjustPrice,
  type PriceAdjustment,
  PriceAdjustmentKind,
} from '#shared/priceChange/priceAdjustment.ts';
import {
  type OneProductPriceChange,
  type PricedSwitch,
  type ProductPriceFacts,
  pricedSwitchesOfOneProductPriceChange,
} from '#shared/priceChange/priceChangeDecisions.ts';

// Prices are in yen. The origin price is the one that a marketplace takes without a price of its own.

export enum OriginPriceSource {
  BASE_PRICE = 'BASE_PRICE',
  VARIATION_PRICE = 'VARIATION_PRICE',
}

export type SellerPriceSettings = {
  readonly isPlatformPriceEnabled: boolean;
  readonly priceRoundingUnitYen: number;
  /** By marketplace: how its first price differs from the origin price. */
  readonly initialPriceAdjustments: ReadonlyMap<string, PriceAdjustment>;
};

/** What the seller is asked before a price is changed that marketplaces follow. */
export type PriceChangeConfirmation = {
  readonly isWindowNeeded: boolean;
  readonly lines: readonly PriceChangeLine[];
};

/** One variation on one marketplace. */
export type PriceChangeLine = {
  readonly listingSwitchId: number;
  readonly platformCode: string;
  readonly platformName: string;
  /** Null where the product has only one variation. */
  readonly variationName: string | null;
  readonly originPrice: number;
  /** Null where the marketplace takes the origin price. */
  readonly platformPrice: number | null;
  readonly newOriginPrice: number;
  readonly originPriceSource: OriginPriceSource;
  /** Its own switch, and all others where the marketplace takes one price for all variations. */
  readonly listingSwitchIdsOfPrice: readonly number[];
  /** What is proposed while the marketplace has no price of its own. */
  readonly adjustmentOfOriginPrice: PriceAdjustment;
  readonly firstAdjustment: PriceAdjustment;
  readonly firstPrice: number;
};

export type PriceChangeSummary = {
  /** Null where the change is of the whole product. */
  readonly variationName: string | null;
  readonly priceBefore: number;
  readonly priceAfter: number;
};

export type PriceNaming = {
  readonly selectedPlatforms: readonly NamedPlatform[];
  /** In the product's order. */
  readonly variations: readonly {
    readonly variationId: number;
    readonly variationName: string | null;
  }[];
};

/** For a seller whose marketplaces all take the same price. */
export const SETTINGS_WITHOUT_PLATFORM_PRICES: SellerPriceSettings = {
  isPlatformPriceEnabled: false,
  priceRoundingUnitYen: 1,
  initialPriceAdjustments: new Map(),
};

/** Null when an initial adjustment can't be read: guessing it would set wrong prices. */
export function sellerPriceSettingsOf({
  isPlatformPriceEnabled,
  sellerCommonSettings: { priceRoundingUnitYen },
  selectedPlatforms,
}: Pick<SellerSettings, 'isPlatformPriceEnabled'> & {
  readonly sellerCommonSettings: Pick<
    SellerSettings['sellerCommonSettings'],
    'priceRoundingUnitYen'
  >;
  readonly selectedPlatforms: readonly (Pick<SelectedPlatformInSettings, 'platformCode'> & {
    readonly sellerPlatformPreference: {
      readonly initialPriceAdjustment: InitialPriceAdjustment | null;
    };
  })[];
}): SellerPriceSettings | null {
  const initialPriceAdjustments = new Map<string, PriceAdjustment>();
  for (const { platformCode, sellerPlatformPreference } of selectedPlatforms) {
    const { initialPriceAdjustment } = sellerPlatformPreference;
    if (!initialPriceAdjustment) continue;
    const adjustment = readInitialPriceAdjustment(initialPriceAdjustment);
    if (!adjustment) return null;
    initialPriceAdjustments.set(platformCode, adjustment);
  }
  return { isPlatformPriceEnabled, priceRoundingUnitYen, initialPriceAdjustments };
}

export function priceChangeConfirmationOf({
  product,
  naming,
  isProductOnSale,
  committedPrice,
  settings: { isPlatformPriceEnabled, priceRoundingUnitYen, initialPriceAdjustments },
}: {
  readonly product: ProductPriceFacts;
  readonly naming: PriceNaming;
  /** Codes of the marketplaces where the product is on sale. */
  readonly isProductOnSale: ReadonlySet<string>;
  readonly committedPrice: CommittedPrice;
  readonly settings: SellerPriceSettings;
}): PriceChangeConfirmation {
  const change = changeFollowedByPlatformsOf(committedPrice);
  if (!isPlatformPriceEnabled || !change) return { isWindowNeeded: false, lines: [] };
  const touchedSwitches = pricedSwitchesOfOneProductPriceChange(product, change).filter(
    ({ listingSwitch }) => listingSwitch.isPlatformSelected,
  );
  const hasSeveralVariations = product.variations.filter((one) => !one.isDeleted).length > 1;
  const hasSamePriceForAll = ({ listingSwitch }: PricedSwitch) =>
    hasSeveralVariations && listingSwitch.hasOnePriceForAll;
  /** One price for all variations can't follow the change of a single one. */
  const isPriceKept = (touched: PricedSwitch) =>
    committedPrice.kind === CommittedPriceKind.VARIATION_PRICE && hasSamePriceForAll(touched);
  const adjustmentOfOriginPriceOf = (touched: PricedSwitch): PriceAdjustment => {
    const { listingSwitch, originPrice, newOriginPrice } = touched;
    const { platformCode } = listingSwitch;
    if (isPriceKept(touched)) return yenAdjustmentOf(originPrice - newOriginPrice);
    const initialAdjustment = initialPriceAdjustments.get(platformCode);
    // The initial adjustment is meant for a first price.
    return initialAdjustment && !isProductOnSale.has(platformCode)
      ? initialAdjustment
      : yenAdjustmentOf(0);
  };
  const lineOf = (touched: PricedSwitch): PriceChangeLine => {
    const { listingSwitch, originPrice, newOriginPrice, isNewOriginVariationPrice } = touched;
    const { listingSwitchId, variationId, platformCode, platformPrice } = listingSwitch;
    const line = {
      listingSwitchId,
      platformCode,
      platformName: platformNameOf(platformCode, naming.selectedPlatforms),
      variationName: hasSeveralVariations ? variationNameOf(naming, variationId) : null,
      originPrice,
      newOriginPrice,
      originPriceSource: isNewOriginVariationPrice
        ? OriginPriceSource.VARIATION_PRICE
        : OriginPriceSource.BASE_PRICE,
      listingSwitchIdsOfPrice: hasSamePriceForAll(touched)
        ? switchIdsInUseOn(platformCode, product)
        : [listingSwitchId],
      adjustmentOfOriginPrice: adjustmentOfOriginPriceOf(touched),
    };
    return lineWithPlatformPrice(line, platformPrice, priceRoundingUnitYen);
  };
  const inVariationOrder = touchedSwitches.toSorted(
    (one, other) => variationRankOf(naming, one) - variationRankOf(naming, other),
  );
  return {
    isWindowNeeded: touchedSwitches.some((touched) => {
      const { platformCode, platformPrice } = touched.listingSwitch;
      return (
        (platformPrice ?? touched.originPrice) !== touched.originPrice ||
        initialPriceAdjustments.has(platformCode) ||
        (isPriceKept(touched) && isProductOnSale.has(platformCode))
      );
    }),
    lines: sortInSellerOrder(inVariationOrder.map(lineOf), naming.selectedPlatforms),
  };
}

/** A marketplace with another price than the origin price keeps the price that it shows. */
export function lineWithPlatformPrice(
  line: Omit<PriceChangeLine, 'platformPrice' | 'firstAdjustment' | 'firstPrice'>,
  platformPrice: number | null,
  priceRoundingUnitYen: number,
): PriceChangeLine {
  const { originPrice, newOriginPrice, adjustmentOfOriginPrice } = line;
  const firstAdjustment =
    platformPrice === null || platformPrice === originPrice
      ? adjustmentOfOriginPrice
      : yenAdjustmentOf(platformPrice - newOriginPrice);
  const firstPrice = adjustPrice(newOriginPrice, firstAdjustment, priceRoundingUnitYen);
  return { ...line, platformPrice, firstAdjustment, firstPrice };
}

export function priceChangeSummaryOf(
  product: ProductPriceFacts,
  naming: PriceNaming,
  committedPrice: Exclude<CommittedPrice, { readonly kind: CommittedPriceKind.PLATFORM_PRICE }>,
): PriceChangeSummary {
  const { basePrice } = product;
  const priceOf = (variationId?: number) =>
    product.variations.find((one) => one.variationId === variationId)?.price ?? basePrice;
  if (committedPrice.kind === CommittedPriceKind.BASE_PRICE) {
    return {
      variationName: null,
      priceBefore: priceOf(committedPrice.followingVariationId),
      priceAfter: committedPrice.basePrice,
    };
  }
  const { variationId, price } = committedPrice;
  return {
    variationName: naming.variations.length > 1 ? variationNameOf(naming, variationId) : null,
    priceBefore: priceOf(variationId),
    priceAfter: price ?? basePrice,
  };
}

/** Null for a marketplace's own price, which no other price follows. */
function changeFollowedByPlatformsOf(committedPrice: CommittedPrice): OneProductPriceChange | null {
  const unchanged = {
    newBasePrice: null,
    enteredVariationPrices: new Map<number, number | null>(),
    enteredPlatformPrices: new Map<number, number | null>(),
  };
  switch (committedPrice.kind) {
    case CommittedPriceKind.BASE_PRICE: {
      const { basePrice, followingVariationId } = committedPrice;
      return {
        ...unchanged,
        newBasePrice: basePrice,
        ...(followingVariationId !== undefined && {
          enteredVariationPrices: new Map([[followingVariationId, null]]),
        }),
      };
    }
    case CommittedPriceKind.VARIATION_PRICE: {
      const { variationId, price } = committedPrice;
      return { ...unchanged, enteredVariationPrices: new Map([[variationId, price]]) };
    }
    case CommittedPriceKind.PLATFORM_PRICE:
      return null;
  }
}

function readInitialPriceAdjustment({
  kind,
  adjustmentValue,
}: InitialPriceAdjustment): PriceAdjustment | null {
  const value = parseExactDecimal(adjustmentValue);
  if (!value || !Object.values(PriceAdjustmentKind).includes(kind)) return null;
  if (kind === PriceAdjustmentKind.YEN && !isWholeNumber(value)) return null;
  return { kind, adjustmentValue: value };
}

function switchIdsInUseOn(
  platformCode: string,
  { listingSwitches, variations }: ProductPriceFacts,
): readonly number[] {
  const usedIds = variations.flatMap((one) => (one.isDeleted ? [] : [one.variationId]));
  return listingSwitches
    .filter((one) => one.platformCode === platformCode && !one.isAccountReleased)
    .flatMap((one) => (usedIds.includes(one.variationId) ? [one.listingSwitchId] : []));
}

function yenAdjustmentOf(yen: number): PriceAdjustment {
  return {
    kind: PriceAdjustmentKind.YEN,
    adjustmentValue: { coefficient: BigInt(yen), scale: 0 },
  };
}

function variationNameOf({ variations }: PriceNaming, variationId: number): string | null {
  return variations.find((one) => one.variationId === variationId)?.variationName ?? null;
}

function variationRankOf({ variations }: PriceNaming, { listingSwitch }: PricedSwitch): number {
  const index = variations.findIndex((one) => one.variationId === listingSwitch.variationId);
  return index < 0 ? variations.length : index;
}
