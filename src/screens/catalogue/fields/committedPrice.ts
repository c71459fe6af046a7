import type { ProductDetail } from '../product/productDetail.ts';

export enum CommittedPriceKind {
  BASE_PRICE = 'BASE_PRICE',
  VARIATION_PRICE = 'VARIATION_PRICE',
  PLATFORM_PRICE = 'PLATFORM_PRICE',
}

/** A price in yen that the seller entered. Without a price of its own, one follows its origin. */
export type CommittedPrice =
  | {
      readonly kind: CommittedPriceKind.BASE_PRICE;
      readonly basePrice: number;
      /** This variation gives up its own price and follows the base price. */
      readonly followingVariationId?: number;
    }
  | {
      readonly kind: CommittedPriceKind.VARIATION_PRICE;
      readonly variationId: number;
      readonly price: number | null;
    }
  | {
      readonly kind: CommittedPriceKind.PLATFORM_PRICE;
      readonly listingSwitchId: number;
      readonly price: number | null;
    };

/** The prices of a product that are changed together. */
export type PriceEdit = {
  readonly basePrice?: number;
  readonly variationPrices?: readonly {
    readonly variationId: number;
    readonly price: number | null;
  }[];
  readonly platformPrices?: readonly {
    readonly listingSwitchId: number;
    readonly price: number | null;
  }[];
};

export function priceEditOfCommittedPrice(committedPrice: CommittedPrice): PriceEdit {
  switch (committedPrice.kind) {
    case CommittedPriceKind.BASE_PRICE: {
      const { basePrice, followingVariationId } = committedPrice;
      return {
        basePrice,
        ...(followingVariationId !== undefined && {
          variationPrices: [{ variationId: followingVariationId, price: null }],
        }),
      };
    }
    case CommittedPriceKind.VARIATION_PRICE: {
      const { variationId, price } = committedPrice;
      return { variationPrices: [{ variationId, price }] };
    }
    case CommittedPriceKind.PLATFORM_PRICE: {
      const { listingSwitchId, price } = committedPrice;
      return { platformPrices: [{ listingSwitchId, price }] };
    }
  }
}

/** A price that equals the one it would follow anyway may be kept as none. */
export function isPriceEditSaved(
  { basePrice, variationPrices = [], platformPrices = [] }: PriceEdit,
  product: Pick<ProductDetail, 'basePrice' | 'variations' | 'listingSettings'>,
): boolean {
  const priceOf = (variationId: number) =>
    product.variations.find((one) => one.variationId === variationId)?.variationPrice ??
    product.basePrice;
  const listingSwitches = product.listingSettings.flatMap((setting) => setting.listingSwitches);
  return (
    (basePrice ?? product.basePrice) === product.basePrice &&
    variationPrices.every(
      ({ variationId, price }) => (price || product.basePrice) === priceOf(variationId),
    ) &&
    platformPrices.every(({ listingSwitchId, price }) =>
      listingSwitches.some(
        ({ platformPrice, variationId, ...one }) =>
          one.listingSwitchId === listingSwitchId &&
          (price ?? priceOf(variationId)) === (platformPrice ?? priceOf(variationId)),
      ),
    )
  );
}
