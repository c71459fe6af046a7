import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { listingDestinationsOf } from './listingDestinations.ts';
import { hasStock, listingStartViewOf } from './listingStart.ts';

export const DRAFT_PRODUCT_LABEL = '下書き';

/** What the seller typed into a draft is saved as soon as the field is left. */
export const IS_DRAFT_PRODUCT_INPUT_AUTO_SAVED = true;

export enum ProductInputSaveTiming {
  ON_LEAVING_FIELD = 'ON_LEAVING_FIELD',
  ON_SAVE_PRESS = 'ON_SAVE_PRESS',
}

/** What a draft needs next. */
export enum DraftProductBandPhase {
  CHOOSE_LISTING_DESTINATIONS = 'CHOOSE_LISTING_DESTINATIONS',
  ADD_STOCK = 'ADD_STOCK',
  FILL_NEEDS_SETTINGS = 'FILL_NEEDS_SETTINGS',
  LOG_IN_TO_LISTING_DESTINATIONS = 'LOG_IN_TO_LISTING_DESTINATIONS',
  READY_TO_LIST = 'READY_TO_LIST',
}

/** A product that was never on its way to a marketplace. */
export function isDraftProduct({
  state,
  listingSettings,
}: Pick<ProductDetail, 'state' | 'listingSettings'>): boolean {
  return (
    state === ProductState.ACTIVE &&
    listingSettings.every(
      ({ hasListingAwaitingItemId, listingPages, listingSwitches }) =>
        !hasListingAwaitingItemId &&
        listingPages.length === 0 &&
        listingSwitches.every((one) => one.listingTask === null),
    )
  );
}

export function productInputSaveTimingOf(
  isDraft: boolean,
  isAutoSaved = IS_DRAFT_PRODUCT_INPUT_AUTO_SAVED,
): ProductInputSaveTiming {
  return isDraft && isAutoSaved
    ? ProductInputSaveTiming.ON_LEAVING_FIELD
    : ProductInputSaveTiming.ON_SAVE_PRESS;
}

/** Null for a product that is no draft. */
export function draftProductBandViewOf({
  product,
  isContentAutoSavedWhileDraft,
}: {
  readonly product: ProductDetail;
  readonly isContentAutoSavedWhileDraft: boolean;
}): {
  readonly phase: DraftProductBandPhase;
  readonly text: string;
  readonly autoSaveText: string | null;
} | null {
  if (!isDraftProduct(product)) return null;
  const phase = phaseOf(product);
  return {
    phase,
    text:
      phase === DraftProductBandPhase.READY_TO_LIST
        ? '入力がそろいました。「出品する」で出品できます。'
        : 'まだどのフリマにも出品していません。',
    autoSaveText: isContentAutoSavedWhileDraft
      ? '下書きの間は、入力した内容を自動で保存します。'
      : null,
  };
}

function phaseOf(product: ProductDetail): DraftProductBandPhase {
  const platformCodes = new Set(product.listingSettings.map((setting) => setting.platformCode));
  const destinations = listingDestinationsOf({
    product,
    platforms: [...platformCodes].map((platformCode) => ({ platformCode, platformName: '' })),
    platformCodesWithAccountQuestion: [],
    platformCodesChosenOnScreen: [],
    abilities: {
      canAddSelectedPlatforms: true,
      canRemoveFromDestinations: true,
      canWithdraw: true,
    },
  });
  const checkedDestinations = destinations.filter((destination) => destination.isChecked);
  if (checkedDestinations.length === 0) return DraftProductBandPhase.CHOOSE_LISTING_DESTINATIONS;
  if (!hasStock(product)) return DraftProductBandPhase.ADD_STOCK;
  if (checkedDestinations.some((destination) => destination.needsSettingCount > 0)) {
    return DraftProductBandPhase.FILL_NEEDS_SETTINGS;
  }
  return listingStartViewOf(destinations, product).targetPlatformCodes.length > 0
    ? DraftProductBandPhase.READY_TO_LIST
    : DraftProductBandPhase.LOG_IN_TO_LISTING_DESTINATIONS;
}
