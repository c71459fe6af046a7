import { derivedOnce } from '../derivedOnce.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import {
  APP_ONLY_SHIPPING_METHOD,
  isShippingMethodChosen,
  isShippingMethodIncomplete,
  isShippingMethodUsable,
  SHIPPING_METHOD_FIELDS,
} from '../masters/shippingMethods.ts';
import { isWithoutName, type Product, variationsInUse } from '../products/product.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import {
  type ListingPage,
  type ListingSetting,
  type ListingTask,
  variationIdsOn,
} from './listing.ts';
import { isSilent, pageBeforeOf, taskOfSwitch } from './listingTasks.ts';
import { listingFieldsToSendOf, pageContentOf, shippingToSendOf } from './pageContent.ts';

export type NeedsSettingReason =
  | 'PRICES_DIFFER_ON_SAME_PRICE_PAGE'
  | 'CONDITION_NOT_ACCEPTED'
  | 'REQUIRED_LISTING_FIELD_MISSING'
  | 'SHIPPING_METHOD_REQUIRED_FIELD_MISSING'
  | 'LISTING_FIELD_VALUE_NOT_CHOOSABLE'
  | 'PRODUCT_NAME_EMPTY'
  | 'DESCRIPTION_EMPTY'
  | 'PRICE_BELOW_PLATFORM_MINIMUM'
  | 'SHIPPING_SETTING_MISSING'
  | 'SHIPPING_METHOD_NOT_USABLE_WITH_PAYER'
  | 'PLATFORM_DEFAULT_SHIPPING_METHOD_NOT_USABLE_WITH_PAYER';

/** What the seller has to fill in before the marketplace takes the product, or some of its variations. */
export function needsSettingReasonsOf(
  product: Product,
  setting: ListingSetting,
  settings: SellerSettings,
  variationIds = variationIdsInUse(product),
): readonly NeedsSettingReason[] {
  const platform = PLATFORMS[setting.platformCode];
  const pages = variationIdsOfPagesToBe(product, setting, variationIds).map((ids) =>
    pageContentOf(product, setting, ids, settings),
  );
  const prices = pages.flatMap(({ variations }) => variations.map(({ price }) => price));
  const listingFields = listingFieldsToSendOf(setting, settings);
  const shipping = shippingToSendOf(product, setting, settings);
  const methodField = SHIPPING_METHOD_FIELDS[setting.platformCode];
  const isMethodUsable = isShippingMethodUsable(
    setting.platformCode,
    listingFields,
    shipping.payer,
  );
  const isMethodOfProduct = isShippingMethodChosen(setting);
  const isUnmet: Readonly<Record<NeedsSettingReason, boolean>> = {
    // One page with all variations has one price.
    PRICES_DIFFER_ON_SAME_PRICE_PAGE: platform.hasVariants && new Set(prices).size > 1,
    CONDITION_NOT_ACCEPTED: product.condition === 'UNSET',
    REQUIRED_LISTING_FIELD_MISSING: missingListingFieldsOf(setting, settings).length > 0,
    SHIPPING_METHOD_REQUIRED_FIELD_MISSING: isShippingMethodIncomplete(
      setting.platformCode,
      listingFields,
      shipping.payer,
    ),
    LISTING_FIELD_VALUE_NOT_CHOOSABLE: listingFields[methodField] === APP_ONLY_SHIPPING_METHOD,
    PRODUCT_NAME_EMPTY: isNameMissing(product, setting, variationIds),
    DESCRIPTION_EMPTY: pages.some(({ description }) => description.trim() === ''),
    PRICE_BELOW_PLATFORM_MINIMUM: prices.some((price) => price < platform.lowestPrice),
    SHIPPING_SETTING_MISSING: Object.values(shipping).includes('INHERIT'),
    SHIPPING_METHOD_NOT_USABLE_WITH_PAYER: !isMethodUsable && isMethodOfProduct,
    PLATFORM_DEFAULT_SHIPPING_METHOD_NOT_USABLE_WITH_PAYER: !isMethodUsable && !isMethodOfProduct,
  };
  const reasons = Object.keys(isUnmet) as NeedsSettingReason[]; // the record names each once
  return reasons.filter((reason) => isUnmet[reason]);
}

/** Those behind `REQUIRED_LISTING_FIELD_MISSING`. */
function missingListingFieldsOf(
  setting: ListingSetting,
  settings: SellerSettings,
): readonly string[] {
  const fields = listingFieldsToSendOf(setting, settings);
  return PLATFORMS[setting.platformCode].requiredListingFields.filter(
    (name) => (fields[name] ?? '') === '',
  );
}

/** Where each variation has a page of its own, one of them may lack what the others have. */
function variationIdsOfPagesToBe(
  product: Product,
  { platformCode }: ListingSetting,
  variationIds: readonly number[],
): readonly (readonly number[])[] {
  return PLATFORMS[platformCode].hasVariants
    ? [variationIdsInUse(product)]
    : variationIds.map((id) => [id]);
}

function variationIdsInUse(product: Product): readonly number[] {
  return variationsInUse(product).map(({ variationId }) => variationId);
}

/** True also where a title would name only the variation that the page sells. */
function isNameMissing(
  product: Product,
  { platformCode, titleOverride }: ListingSetting,
  variationIds: readonly number[],
): boolean {
  const names = PLATFORMS[platformCode].hasVariants
    ? [product.name]
    : product.variations
        .filter(({ variationId }) => variationIds.includes(variationId))
        .map((one) => one.titleOverride ?? product.name);
  return names.some((name) => isWithoutName(product, titleOverride ?? name));
}

/**
 * The one without a name is mostly the piece that the product began with, before the seller added its sizes:
 * it isn't there, and would be sold. And a page of several variations would take no change.
 */
export function isVariationNameMissing(product: Product): boolean {
  const variations = variationsInUse(product);
  return variations.length > 1 && variations.some(({ name }) => !name?.trim());
}

/** A page of several variations takes none that joins it, and no other change, while one of them has no name. */
export function isJoiningHeld(product: Product, { platformCode }: ListingSetting): boolean {
  return PLATFORMS[platformCode].hasVariants && isVariationNameMissing(product);
}

/**
 * Whether a listing that was ordered before the product got more sizes waits for the name of its size. What has
 * been listed there, perhaps by this order, is a piece of its own.
 */
export function isNameAwaited(
  product: Product,
  setting: ListingSetting,
  task: ListingTask,
): boolean {
  if (!isVariationNameMissing(product) || isSilent(task) || pageBeforeOf(setting, task)) {
    return false;
  }
  return (
    PLATFORMS[setting.platformCode].hasVariants ||
    setting.switches.some(
      ({ listingSwitchId, variationId }) =>
        task.listingSwitchIds.includes(listingSwitchId) &&
        product.variations.some((one) => one.variationId === variationId && !one.name?.trim()),
    )
  );
}

/** An open page keeps its fields and its shipping where Selvio has none. */
const KEPT_BY_PAGES: readonly NeedsSettingReason[] = [
  'REQUIRED_LISTING_FIELD_MISSING',
  'SHIPPING_METHOD_REQUIRED_FIELD_MISSING',
  'LISTING_FIELD_VALUE_NOT_CHOOSABLE',
  'SHIPPING_SETTING_MISSING',
];

/** What a listing to be waits for. What those of other sizes lack doesn't matter to it. */
export function taskNeedsSettingReasonsOf(
  product: Product,
  setting: ListingSetting,
  { listingSwitchIds }: Pick<ListingTask, 'listingSwitchIds'>,
  settings: SellerSettings,
): readonly NeedsSettingReason[] {
  const variationIds = setting.switches
    .filter(({ listingSwitchId }) => listingSwitchIds.includes(listingSwitchId))
    .map(({ variationId }) => variationId);
  return needsSettingReasonsOf(product, setting, settings, variationIds);
}

/** Why a page that is there can't get the new content. */
export function pageNeedsSettingReasonsOf(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): readonly NeedsSettingReason[] {
  return needsSettingReasonsOf(product, setting, settings, variationIdsOn(page)).filter(
    (reason) => !KEPT_BY_PAGES.includes(reason),
  );
}

/** Something else is missing, which a new price for an open page doesn't have to wait for. */
export function isPriceTakenDespite(reasons: readonly NeedsSettingReason[]): boolean {
  return reasons.length > 0 && !reasons.some((reason) => ABOUT_PRICES.includes(reason));
}

const ABOUT_PRICES: readonly NeedsSettingReason[] = [
  'PRICES_DIFFER_ON_SAME_PRICE_PAGE',
  'PRICE_BELOW_PLATFORM_MINIMUM',
];

export type NeedsSetting = {
  readonly kind:
    | 'LISTING_TASK_MISSING_REQUIRED_FIELDS'
    | 'PAGE_CONTENT_NOT_SENDABLE'
    | 'UNLISTED_CONTENT_NOT_SENDABLE';
  readonly reasons: readonly NeedsSettingReason[];
  readonly subjectKind: 'LISTING_TASK' | 'LISTING_PAGE' | 'LISTING_SWITCH';
  readonly subjectId: number;
};

/** What waits for the seller to fill something in: listings to be made, pages, and what is still unlisted. */
export const needsSettingsOf: (
  product: Product,
  settings: SellerSettings,
) => readonly NeedsSetting[] = derivedOnce((product: Product, settings: SellerSettings) =>
  product.isTrashed
    ? []
    : product.listingSettings.flatMap((setting) =>
        needsSettingsOnPlatform(product, setting, settings),
      ),
);

function needsSettingsOnPlatform(
  product: Product,
  setting: ListingSetting,
  settings: SellerSettings,
): readonly NeedsSetting[] {
  const isComplete = needsSettingReasonsOf(product, setting, settings).length === 0;
  if (isComplete && !isVariationNameMissing(product)) return [];
  const pages = setting.pages.filter(({ state }) => state !== 'ENDED');
  const isOnPage = (variationId: number) =>
    pages.some((page: ListingPage) => variationIdsOn(page).includes(variationId));
  const hasBeenListed = product.listingSettings.some((one) => one.pages.length > 0);
  const isSoldOut = (variationId: number) =>
    hasBeenListed &&
    product.variations.some((one) => one.variationId === variationId && one.stock === 0);
  const ofTasks = setting.tasks.flatMap((task): NeedsSetting | [] => {
    const reasons = taskNeedsSettingReasonsOf(product, setting, task, settings);
    // No reason stands for a missing name: without one, Selvio only says that something is missing.
    return reasons.length > 0 || isNameAwaited(product, setting, task)
      ? {
          kind: 'LISTING_TASK_MISSING_REQUIRED_FIELDS',
          reasons,
          subjectKind: 'LISTING_TASK',
          subjectId: task.listingTaskId,
        }
      : [];
  });
  const waitingSwitches = setting.switches.filter(
    (one) =>
      !isOnPage(one.variationId) && !taskOfSwitch(setting, one) && !isSoldOut(one.variationId),
  );
  const ofJoining = waitingSwitches
    .filter(({ isOn }) => isOn && pages.length > 0 && isJoiningHeld(product, setting))
    .map(
      ({ listingSwitchId }): NeedsSetting => ({
        kind: 'LISTING_TASK_MISSING_REQUIRED_FIELDS',
        reasons: [],
        subjectKind: 'LISTING_SWITCH',
        subjectId: listingSwitchId,
      }),
    );
  const ofOthers = [
    ...pages
      .filter(({ isForBidsAlone }) => !isForBidsAlone)
      .map(
        (page): NeedsSetting => ({
          kind: 'PAGE_CONTENT_NOT_SENDABLE',
          reasons: pageNeedsSettingReasonsOf(product, setting, page, settings),
          subjectKind: 'LISTING_PAGE',
          subjectId: page.listingPageId,
        }),
      ),
    ...waitingSwitches
      // Nobody has asked for what is off where the product has been.
      .filter(({ isOn }) => isOn || setting.pages.length === 0)
      .map(
        ({ listingSwitchId }): NeedsSetting => ({
          kind: 'UNLISTED_CONTENT_NOT_SENDABLE',
          reasons: taskNeedsSettingReasonsOf(
            product,
            setting,
            { listingSwitchIds: [listingSwitchId] },
            settings,
          ),
          subjectKind: 'LISTING_SWITCH',
          subjectId: listingSwitchId,
        }),
      ),
  ].filter(({ reasons }) => reasons.length > 0);
  return [...ofTasks, ...ofJoining, ...ofOthers];
}
