import {
  type ProductCondition,
  ProductState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  IS_DRAFT_PRODUCT_INPUT_AUTO_SAVED,
  ProductInputSaveTiming,
  productInputSaveTimingOf,
} from '../facts/draftProduct.ts';

/** What holds on all marketplaces that have no value of their own. */
export type ProductCommonSettings = NonNullable<ProductDetail['productShippingSettings']> & {
  readonly condition: ProductCondition;
};

export type ProductCommonSettingsForm = {
  readonly saved: ProductCommonSettings;
  readonly entered: ProductCommonSettings;
};

export enum ProductCommonSettingsSaveTiming {
  ON_CHOICE = 'ON_CHOICE',
  ON_SAVE_PRESS = 'ON_SAVE_PRESS',
}

/** Null for a product in the trash, and when the server didn't tell them. */
export function productCommonSettingsOf({
  state,
  condition,
  productShippingSettings,
}: Pick<
  ProductDetail,
  'state' | 'condition' | 'productShippingSettings'
>): ProductCommonSettings | null {
  return state === ProductState.ACTIVE && productShippingSettings
    ? { condition, ...productShippingSettings }
    : null;
}

export function productCommonSettingsSaveTimingOf(
  isDraft: boolean,
  isAutoSaved = IS_DRAFT_PRODUCT_INPUT_AUTO_SAVED,
): ProductCommonSettingsSaveTiming {
  switch (productInputSaveTimingOf(isDraft, isAutoSaved)) {
    case ProductInputSaveTiming.ON_LEAVING_FIELD:
      return ProductCommonSettingsSaveTiming.ON_CHOICE;
    case ProductInputSaveTiming.ON_SAVE_PRESS:
      return ProductCommonSettingsSaveTiming.ON_SAVE_PRESS;
  }
}
