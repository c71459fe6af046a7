import * as z from 'zod/mini';
import type { PriceEdit } from '#screens/catalogue/fields/committedPrice.ts';
import { type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import type { AutoRelistChoice } from './autoRelist.ts';
import type {
  ProductCondition,
  ShippingDurationSetting,
  ShippingPayerSetting,
} from './listingStateEnums.ts';

// What the seller changes about a product. A missing field stays as it is, null clears it. Prices are
// in yen.

export type ProductContentEdit = PriceEdit & {
  readonly productFields?: {
    readonly name?: string;
    readonly description?: string;
    readonly condition?: ProductCondition;
    readonly shippingPayer?: ShippingPayerSetting;
    readonly shippingDuration?: ShippingDurationSetting;
    /** `INHERIT`, `UNDECIDED` or a prefecture's name in capital Latin letters. */
    readonly shippingOriginPrefecture?: string;
  };
  readonly variations?: readonly {
    readonly variationId: number;
    readonly name?: string | null;
    readonly titleOverride?: string | null;
    readonly descriptionOverride?: string | null;
    readonly skuCode?: string | null;
    readonly janCode?: string | null;
  }[];
};

/** A marketplace price that the server removed with an edit: the marketplace now follows its origin. */
export const removedPlatformPrice = record({
  listingSwitchId: z.int(),
  platformCode: z.string(),
  differenceFromOriginPriceYen: z.int(),
});
export type RemovedPlatformPrice = RecordOf<typeof removedPlatformPrice>;

export type ProductToCreate = {
  readonly name: string;
  readonly description: string;
  readonly basePrice: number;
  readonly condition: ProductCondition;
  readonly skuCode: string | null;
};

export type VariationToAdd = {
  readonly name: string;
  readonly stock: number;
  /** Null follows the product's price. */
  readonly variationPrice: number | null;
  readonly skuCode: string | null;
  readonly janCode: string | null;
  readonly chosenListingSwitches: readonly {
    readonly listingSettingId: number;
    readonly isOn: boolean;
  }[];
  readonly platformPrices: readonly {
    readonly listingSettingId: number;
    readonly price: number;
  }[];
};

/** What one marketplace gets instead of the product's own content and settings. */
export type ListingSettingEdit = {
  readonly titleOverride?: string | null;
  readonly descriptionOverride?: string | null;
  /** The shipping values are the server's words; `INHERIT` follows the product. */
  readonly shippingPayer?: string | null;
  readonly shippingDuration?: string | null;
  readonly shippingOriginPrefecture?: string | null;
  /** In the order in which they are sent; none chosen sends the product's first ones. */
  readonly selectedProductImageIds?: readonly number[];
  readonly autoRelistChoice?: AutoRelistChoice;
};

/** Stock that comes back to a variation which had none. */
export type StockRestoration = {
  readonly stockBefore: number;
  readonly stockAfter: number;
  /** Where the variation is listed again. */
  readonly listingSwitchIdsToList: readonly number[];
};
