import { ScreenFrameErrorNumber } from '#screens/catalogue/errors/screenFrameErrorNumber.ts';
import {
  type NeedsSettingDestination,
  NeedsSettingDestinationKind,
} from '#screens/catalogue/product/needsSettingReasons.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { SCREEN_FRAME_ROOT_PATH } from './screenPaths.ts';

export const PRODUCT_SCREEN_PATH = 'listing';
export const PRODUCT_NUMBER_PATH_PARAMETER = 'productId';
export const PRODUCT_SCREEN_ROUTE_PATH = `${PRODUCT_SCREEN_PATH}/:${PRODUCT_NUMBER_PATH_PARAMETER}`;

/** The section that the product screen brings into view when it opens. */
export enum ProductScreenFocusKind {
  ATTENTIONS = 'ATTENTIONS',
  PLATFORM_SECTION = 'PLATFORM_SECTION',
  MISMATCH_SECTION = 'MISMATCH_SECTION',
  NEEDS_SETTINGS = 'NEEDS_SETTINGS',
  LISTING_FIELDS_SECTION = 'LISTING_FIELDS_SECTION',
  CATEGORY_ATTRIBUTES_SECTION = 'CATEGORY_ATTRIBUTES_SECTION',
  PRICE_SECTION = 'PRICE_SECTION',
  SHIPPING_SECTION = 'SHIPPING_SECTION',
  COMMON_SETTINGS = 'COMMON_SETTINGS',
  PRODUCT_CONTENT = 'PRODUCT_CONTENT',
  STOCK_AND_VARIATIONS = 'STOCK_AND_VARIATIONS',
}

type ProductWideFocusKind =
  | ProductScreenFocusKind.ATTENTIONS
  | ProductScreenFocusKind.NEEDS_SETTINGS
  | ProductScreenFocusKind.COMMON_SETTINGS
  | ProductScreenFocusKind.PRODUCT_CONTENT
  | ProductScreenFocusKind.STOCK_AND_VARIATIONS;

export type ProductScreenFocus =
  | { readonly kind: ProductWideFocusKind }
  | {
      readonly kind: Exclude<ProductScreenFocusKind, ProductWideFocusKind>;
      readonly platformCode: string;
    };

export function productScreenPathOf(
  productId: number,
  focus: ProductScreenFocus | null = null,
): string {
  if (!Number.isSafeInteger(productId) || productId < 1) {
    throw new CallerMistakeError(
      ScreenFrameErrorNumber.PRODUCT_SCREEN_PATH_FROM_NON_PRODUCT_NUMBER,
      { productId },
    );
  }
  const path = `${SCREEN_FRAME_ROOT_PATH}/${PRODUCT_SCREEN_PATH}/${productId}`;
  if (focus === null) return path;
  const query = new URLSearchParams({
    focus: FOCUS_BY_KIND[focus.kind].pathValue,
    ...('platformCode' in focus && { platform: focus.platformCode }),
  });
  return `${path}?${query}`;
}

export function readProductScreenFocus(queryText: string): ProductScreenFocus | null {
  const query = new URLSearchParams(queryText);
  const kind = Object.values(ProductScreenFocusKind).find(
    (one) => FOCUS_BY_KIND[one].pathValue === query.get('focus'),
  );
  if (kind === undefined) return null;
  if (isProductWide(kind)) return { kind };
  const platformCode = query.get('platform') ?? '';
  return /^[A-Z][A-Z0-9_]*$/.test(platformCode) ? { kind, platformCode } : null;
}

export function readProductNumberOnPath(
  text: string | undefined,
):
  | { readonly isProductNumber: true; readonly productId: number }
  | { readonly isProductNumber: false; readonly notice: CustomerNotice } {
  const productId = Number(text);
  if (text && /^[1-9]\d*$/.test(text) && Number.isSafeInteger(productId)) {
    return { isProductNumber: true, productId };
  }
  const { customerGuide, number } = ScreenFrameErrorNumber.PRODUCT_SCREEN_PATH_NOT_PRODUCT_NUMBER;
  return { isProductNumber: false, notice: { text: customerGuide, errorNumber: number } };
}

export function productScreenAnchorIdOf(focus: ProductScreenFocus): string {
  const { anchorId } = FOCUS_BY_KIND[focus.kind];
  // The price has one place for all marketplaces.
  return 'platformCode' in focus && focus.kind !== ProductScreenFocusKind.PRICE_SECTION
    ? `${anchorId}-${focus.platformCode}`
    : anchorId;
}

export function platformLinePriceAnchorIdOf(platformCode: string): string {
  return `platform-line-price-${platformCode}`;
}

/** The screen scrolls to the first of these that it shows. */
export function productScreenAnchorOrderOf(focus: ProductScreenFocus): readonly string[] {
  const linePlatformCode = platformCodeOpenedOnArrivalOf(focus);
  return [
    ...(linePlatformCode === null ? [] : [platformLinePriceAnchorIdOf(linePlatformCode)]),
    productScreenAnchorIdOf(focus),
    ...FOCUS_BY_KIND[focus.kind].triedAfter.map((kind) =>
      productScreenAnchorIdOf(focusOf(kind, 'platformCode' in focus ? focus.platformCode : '')),
    ),
  ];
}

/** The marketplace whose price line is open on arrival. */
function platformCodeOpenedOnArrivalOf(focus: ProductScreenFocus): string | null {
  return focus.kind === ProductScreenFocusKind.PRICE_SECTION ? focus.platformCode : null;
}

export function productScreenFocusOfNeedsSetting({
  kind,
  platformCode,
}: NeedsSettingDestination): ProductScreenFocus {
  return focusOf(FOCUS_KIND_BY_NEEDS_SETTING[kind], platformCode);
}

const FOCUS_BY_KIND: Readonly<
  Record<
    ProductScreenFocusKind,
    {
      readonly pathValue: string;
      readonly anchorId: string;
      readonly triedAfter: readonly ProductScreenFocusKind[];
    }
  >
> = {
  ATTENTIONS: { pathValue: 'attentions', anchorId: 'product-attentions', triedAfter: [] },
  PLATFORM_SECTION: {
    pathValue: 'platform',
    anchorId: 'platform-section',
    triedAfter: [ProductScreenFocusKind.ATTENTIONS],
  },
  MISMATCH_SECTION: {
    pathValue: 'mismatch',
    anchorId: 'mismatch-section',
    triedAfter: [ProductScreenFocusKind.ATTENTIONS],
  },
  NEEDS_SETTINGS: {
    pathValue: 'needs-settings',
    anchorId: 'product-needs-settings',
    triedAfter: [],
  },
  LISTING_FIELDS_SECTION: {
    pathValue: 'listing-fields',
    anchorId: 'listing-fields',
    triedAfter: [ProductScreenFocusKind.PLATFORM_SECTION, ProductScreenFocusKind.NEEDS_SETTINGS],
  },
  CATEGORY_ATTRIBUTES_SECTION: {
    pathValue: 'category-attributes',
    anchorId: 'category-attributes',
    triedAfter: [
      ProductScreenFocusKind.LISTING_FIELDS_SECTION,
      ProductScreenFocusKind.PLATFORM_SECTION,
      ProductScreenFocusKind.NEEDS_SETTINGS,
    ],
  },
  PRICE_SECTION: {
    pathValue: 'price',
    anchorId: 'product-price',
    triedAfter: [ProductScreenFocusKind.PLATFORM_SECTION, ProductScreenFocusKind.NEEDS_SETTINGS],
  },
  SHIPPING_SECTION: {
    pathValue: 'shipping',
    anchorId: 'shipping',
    triedAfter: [ProductScreenFocusKind.PLATFORM_SECTION, ProductScreenFocusKind.NEEDS_SETTINGS],
  },
  COMMON_SETTINGS: {
    pathValue: 'common-settings',
    anchorId: 'product-common-settings',
    triedAfter: [ProductScreenFocusKind.NEEDS_SETTINGS],
  },
  PRODUCT_CONTENT: {
    pathValue: 'product-content',
    anchorId: 'product-content',
    triedAfter: [ProductScreenFocusKind.NEEDS_SETTINGS],
  },
  STOCK_AND_VARIATIONS: {
    pathValue: 'stock-and-variations',
    anchorId: 'product-stock-and-variations',
    triedAfter: [ProductScreenFocusKind.NEEDS_SETTINGS],
  },
};

const FOCUS_KIND_BY_NEEDS_SETTING: Readonly<
  Record<NeedsSettingDestinationKind, ProductScreenFocusKind>
> = {
  [NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS]:
    ProductScreenFocusKind.LISTING_FIELDS_SECTION,
  [NeedsSettingDestinationKind.PLATFORM_CATEGORY_ATTRIBUTES]:
    ProductScreenFocusKind.CATEGORY_ATTRIBUTES_SECTION,
  [NeedsSettingDestinationKind.PLATFORM_PRICE]: ProductScreenFocusKind.PRICE_SECTION,
  [NeedsSettingDestinationKind.PLATFORM_SHIPPING]: ProductScreenFocusKind.SHIPPING_SECTION,
  [NeedsSettingDestinationKind.PLATFORM_SECTION]: ProductScreenFocusKind.PLATFORM_SECTION,
  [NeedsSettingDestinationKind.PRODUCT_CONTENT]: ProductScreenFocusKind.PRODUCT_CONTENT,
  [NeedsSettingDestinationKind.VARIATION_PRICES]: ProductScreenFocusKind.STOCK_AND_VARIATIONS,
  [NeedsSettingDestinationKind.PRODUCT_CONDITION]: ProductScreenFocusKind.COMMON_SETTINGS,
};

function focusOf(kind: ProductScreenFocusKind, platformCode: string): ProductScreenFocus {
  return isProductWide(kind) ? { kind } : { kind, platformCode };
}

function isProductWide(kind: ProductScreenFocusKind): kind is ProductWideFocusKind {
  switch (kind) {
    case ProductScreenFocusKind.ATTENTIONS:
    case ProductScreenFocusKind.NEEDS_SETTINGS:
    case ProductScreenFocusKind.COMMON_SETTINGS:
    case ProductScreenFocusKind.PRODUCT_CONTENT:
    case ProductScreenFocusKind.STOCK_AND_VARIATIONS:
      return true;
    default:
      return false;
  }
}
