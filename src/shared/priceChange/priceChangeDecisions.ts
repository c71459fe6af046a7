import {
  type BasePriceChange,
  BasePriceChangeKind,
  type BulkPriceChange,
  type PlatformPriceChange,
  PlatformPriceChangeKind,
} from './bulkPriceChangeParameters.ts';
import { adjustPrice, type PriceAdjustment } from './priceAdjustment.ts';

// Prices are in yen. A variation without a price of its own follows the base price; a marketplace
// without one follows its variation. The price that it would follow is its origin price. Where all
// variations have one price, the marketplace's own price goes with the product, not with one of them.

/** A product's prices as they are read before they are changed. */
export type ProductPriceFacts = {
  readonly basePrice: number;
  readonly variations: readonly {
    readonly variationId: number;
    readonly price: number | null;
    readonly isDeleted: boolean;
  }[];
  readonly listingSwitches: readonly {
    readonly listingSwitchId: number;
    readonly variationId: number;
    readonly platformCode: string;
    readonly platformPrice: number | null;
    /** The seller sells on this marketplace. */
    readonly isPlatformSelected: boolean;
    readonly isAccountReleased: boolean;
    /** The marketplace takes one price for all variations of a product. */
    readonly hasOnePriceForAll: boolean;
  }[];
};

export type ProductPrices = {
  /** Null leaves it as it is. */
  readonly basePrice: number | null;
  readonly variationPrices: ReadonlyMap<number, number | null>;
  /** By listing switch. */
  readonly platformPrices: ReadonlyMap<number, number | null>;
};

/** With the prices that were read, so that the server can tell when they have changed since. */
export type PriceChangeToSend = {
  readonly readPrices: ProductPrices;
  readonly newPrices: ProductPrices;
};

/** What the seller entered on the product screen. A null price clears one. */
export type OneProductPriceChange = {
  /** Null leaves it as it is. */
  readonly newBasePrice: number | null;
  readonly enteredVariationPrices: ReadonlyMap<number, number | null>;
  /** By listing switch. */
  readonly enteredPlatformPrices: ReadonlyMap<number, number | null>;
};

type PricedListingSwitch = ProductPriceFacts['listingSwitches'][number];

/** A variation on a marketplace whose price a change touches. */
export type PricedSwitch = {
  readonly listingSwitch: PricedListingSwitch;
  readonly originPrice: number;
  readonly newOriginPrice: number;
  /** False where the new origin price is the base price. */
  readonly isNewOriginVariationPrice: boolean;
};

export function decidePriceChangeToSend(
  facts: ProductPriceFacts,
  change: BulkPriceChange,
): PriceChangeToSend {
  return {
    readPrices: readPricesOf(facts),
    newPrices: decideNewPricesOfBulkPriceChange(facts, change),
  };
}

export function readPricesOf(facts: ProductPriceFacts): ProductPrices {
  return {
    basePrice: facts.basePrice,
    variationPrices: variationPricesOf(facts),
    platformPrices: new Map(
      sellingSwitchesOf(facts).map((one) => [one.listingSwitchId, one.platformPrice]),
    ),
  };
}

/** The server judges the result: a price may come out at 0, below, or far too high. */
export function decideNewPricesOfBulkPriceChange(
  facts: ProductPriceFacts,
  { basePriceChange, platformPriceChanges, priceRoundingUnitYen: unit }: BulkPriceChange,
): ProductPrices {
  const isBaseChanged = basePriceChange.kind !== BasePriceChangeKind.UNCHANGED;
  const changedPriceOf = (price: number) => priceAfter(basePriceChange, price, unit);
  const newBasePrice = changedPriceOf(facts.basePrice);

  const prices = variationPricesOf(facts);
  const newPrices = new Map(
    [...prices].map(([variationId, price]) => [
      variationId,
      price !== null && isBaseChanged ? nullIfSame(changedPriceOf(price), newBasePrice) : price,
    ]),
  );

  const newPlatformPriceOf = (listingSwitch: PricedListingSwitch) => {
    const { variationId, platformCode, platformPrice, hasOnePriceForAll } = listingSwitch;
    const originPriceIn = hasOnePriceForAll ? priceForAllOf : priceOfVariation;
    const originPrice = originPriceIn(prices, facts.basePrice, variationId);
    const newOriginPrice = originPriceIn(newPrices, newBasePrice, variationId);
    const change = platformPriceChanges.get(platformCode) ?? KEEPING_DIFFERENCE;
    const newPrice = platformPriceAfter(
      change,
      { platformPrice, originPrice, newOriginPrice },
      unit,
    );
    // Null would follow the variation's own price, which may differ from the one price for all.
    return priceOfVariation(newPrices, newBasePrice, variationId) === newOriginPrice
      ? nullIfSame(newPrice, newOriginPrice)
      : newPrice;
  };
  return {
    basePrice: isBaseChanged ? newBasePrice : null,
    variationPrices: newPrices,
    platformPrices: new Map(
      sellingSwitchesOf(facts).map((one) => [one.listingSwitchId, newPlatformPriceOf(one)]),
    ),
  };
}

/** The switches whose origin price or own price a change on the product screen changes. */
export function pricedSwitchesOfOneProductPriceChange(
  facts: ProductPriceFacts,
  change: OneProductPriceChange,
): readonly PricedSwitch[] {
  const newBasePrice = change.newBasePrice ?? facts.basePrice;
  const prices = variationPricesOf(facts);
  const newPrices = new Map(
    [...prices].map(([variationId, price]) => {
      const enteredPrice = change.enteredVariationPrices.get(variationId);
      if (enteredPrice === undefined) return [variationId, price];
      const isCleared = enteredPrice === null || enteredPrice < 1;
      return [variationId, isCleared ? null : nullIfSame(enteredPrice, newBasePrice)];
    }),
  );
  return facts.listingSwitches
    .filter((one) => prices.has(one.variationId) && !one.isAccountReleased)
    .map((listingSwitch) => {
      const { variationId, platformPrice, hasOnePriceForAll } = listingSwitch;
      const isForAll = hasOnePriceForAll && platformPrice !== null && change.newBasePrice !== null;
      const originPriceIn = isForAll ? priceForAllOf : priceOfVariation;
      return {
        listingSwitch,
        originPrice: originPriceIn(prices, facts.basePrice, variationId),
        newOriginPrice: originPriceIn(newPrices, newBasePrice, variationId),
        isNewOriginVariationPrice: !isForAll && newPrices.get(variationId) !== null,
      };
    })
    .filter(
      ({ listingSwitch, originPrice, newOriginPrice }) =>
        originPrice !== newOriginPrice ||
        (listingSwitch.isPlatformSelected &&
          change.enteredPlatformPrices.has(listingSwitch.listingSwitchId)),
    );
}

const KEEPING_DIFFERENCE: PlatformPriceChange = {
  kind: PlatformPriceChangeKind.KEEP_CURRENT_DIFFERENCE,
};

type VariationPrices = ReadonlyMap<number, number | null>;

function priceOfVariation(prices: VariationPrices, basePrice: number, variationId: number): number {
  return prices.get(variationId) ?? basePrice;
}

/** The base price, unless all variations have the same other one. */
export function priceForAllOf(prices: VariationPrices, basePrice: number): number {
  const [price = basePrice, ...others] = new Set(
    [...prices.values()].map((one) => one ?? basePrice),
  );
  return others.length === 0 ? price : basePrice;
}

/** Deleted variations have no part in a change. */
function variationPricesOf({ variations }: ProductPriceFacts): VariationPrices {
  return new Map(
    variations.filter((one) => !one.isDeleted).map((one) => [one.variationId, one.price]),
  );
}

function sellingSwitchesOf(facts: ProductPriceFacts): readonly PricedListingSwitch[] {
  const prices = variationPricesOf(facts);
  return facts.listingSwitches.filter(
    (one) => prices.has(one.variationId) && !one.isAccountReleased && one.isPlatformSelected,
  );
}

function priceAfter(change: BasePriceChange, price: number, unit: number): number {
  switch (change.kind) {
    case BasePriceChangeKind.UNCHANGED:
      return price;
    case BasePriceChangeKind.SET_TO:
      return change.amount;
    case BasePriceChangeKind.ADJUST:
      return adjustPriceIfAny(price, change.adjustment, unit);
  }
}

/** Where there is no price to start from, the marketplace's own is all that the seller has entered, and stays. */
function platformPriceAfter(
  change: PlatformPriceChange,
  {
    platformPrice,
    originPrice,
    newOriginPrice,
  }: {
    readonly platformPrice: number | null;
    readonly originPrice: number;
    readonly newOriginPrice: number;
  },
  unit: number,
): number | null {
  const currentPrice = platformPrice ?? (originPrice || null);
  switch (change.kind) {
    case PlatformPriceChangeKind.KEEP_CURRENT_DIFFERENCE:
      return platformPrice === null || originPrice === 0
        ? platformPrice
        : newOriginPrice + platformPrice - originPrice;
    case PlatformPriceChangeKind.ADJUST_FROM_BASE:
      return newOriginPrice === 0
        ? platformPrice
        : adjustPrice(newOriginPrice, change.adjustment, unit);
    case PlatformPriceChangeKind.ADJUST_FROM_CURRENT:
      return currentPrice && adjustPrice(currentPrice, change.adjustment, unit);
    case PlatformPriceChangeKind.KEEP_CURRENT_PRICE:
      return currentPrice;
    case PlatformPriceChangeKind.CLEAR:
      // Not simply null: with one price for all, that could follow a single variation's price.
      return newOriginPrice || null;
  }
}

/** A draft may have no price yet. Raised by 500 yen together with others, it would be listed at 500. */
function adjustPriceIfAny(price: number, adjustment: PriceAdjustment, unit: number): number {
  return price === 0 ? 0 : adjustPrice(price, adjustment, unit);
}

/** A price that equals the one it would follow anyway is not kept as one of its own. */
function nullIfSame(price: number | null, followedPrice: number): number | null {
  return price === followedPrice ? null : price;
}
