import {
  type BasePriceChange,
  type BulkOperationParameters,
  type PlatformPriceChange,
  type ShippingMethodChange,
  ShippingMethodChoice,
  type ShippingSettings,
  type StockChange,
  StockChangeMethod,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { StartableBulkOperationKind } from '#screens/catalogue/productList/productListEnums.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { serverTimeTextOf } from '../screenServerPort.ts';

type Body = Readonly<Record<string, unknown>>;

type ParametersOf<Kind extends StartableBulkOperationKind> = Extract<
  BulkOperationParameters,
  { readonly kind: Kind }
>;

type ListingParameters = ParametersOf<
  | StartableBulkOperationKind.WITHDRAW
  | StartableBulkOperationKind.START_LISTING
  | StartableBulkOperationKind.RESCHEDULE
  | StartableBulkOperationKind.SET_AUTO_RELIST
>;

/** Throws for what the window's form should never have let through. */
export function bulkOperationParametersBodyOf(parameters: BulkOperationParameters): Body {
  switch (parameters.kind) {
    case StartableBulkOperationKind.WITHDRAW:
      return {
        platform_codes: parameters.withdrawalTargets.platformCodes,
        listing_switch_ids: parameters.withdrawalTargets.listingSwitchIds,
      };
    case StartableBulkOperationKind.START_LISTING: {
      const { platformCodes, schedule } = parameters;
      return {
        platform_codes: platformCodes,
        first_scheduled_at: schedule && scheduledAtTextOf(schedule.firstScheduledAt),
        products_per_scheduled_time: schedule?.spreading?.productsPerScheduledTime ?? null,
        scheduling_interval_minutes: schedule?.spreading?.schedulingIntervalMinutes ?? null,
      };
    }
    case StartableBulkOperationKind.RESCHEDULE:
      return {
        platform_codes: parameters.platformCodes,
        scheduled_at: scheduledAtTextOf(parameters.scheduledAt),
      };
    case StartableBulkOperationKind.SET_AUTO_RELIST:
      return {
        platform_code: parameters.platformCode,
        auto_relist_choice: parameters.autoRelistChoice,
      };
    default:
      return editingParametersBodyOf(parameters);
  }
}

/** For the kinds that change the products themselves. */
export function editingParametersBodyOf(
  parameters: Exclude<BulkOperationParameters, ListingParameters>,
): Body {
  switch (parameters.kind) {
    case StartableBulkOperationKind.COPY_LISTING:
    case StartableBulkOperationKind.RESTORE_FROM_TRASH:
      return {};
    case StartableBulkOperationKind.TRASH:
      return confirmedPageEndingOf(parameters);
    case StartableBulkOperationKind.DELETE_FROM_TRASH:
      return { deletion_confirmed: parameters.deletionConfirmed };
    case StartableBulkOperationKind.SET_STOCK:
      return { ...stockChangeBodyOf(parameters.stockChange), ...confirmedPageEndingOf(parameters) };
    case StartableBulkOperationKind.SET_TAGS_AND_MEMO:
      return tagsAndMemoBodyOf(parameters);
    case StartableBulkOperationKind.SET_CATEGORY:
      return { platform_code: parameters.platformCode, category_id: parameters.categoryId };
    case StartableBulkOperationKind.ADOPT_SUGGESTED_CATEGORY:
      return { platform_code: parameters.platformCode };
    case StartableBulkOperationKind.SET_SHIPPING_METHOD:
      return {
        platform_code: parameters.platformCode,
        ...shippingMethodBodyOf(parameters.shippingMethod),
      };
    case StartableBulkOperationKind.SET_SHIPPING:
      return { shipping_settings: shippingSettingsBodyOf(parameters.shippingSettings) };
    case StartableBulkOperationKind.SET_PRICE:
      return {
        base_price_change: {
          kind: parameters.basePriceChange.kind,
          amount: parameters.basePriceChange.amount,
          adjustment: adjustmentBodyOf(parameters.basePriceChange),
        },
        platform_price_changes: Object.fromEntries(
          Object.entries(parameters.platformPriceChanges).map(([platformCode, change]) => [
            platformCode,
            { kind: change.kind, adjustment: adjustmentBodyOf(change) },
          ]),
        ),
      };
  }
}

function scheduledAtTextOf(time: Date): string {
  if (!Number.isNaN(time.getTime())) return serverTimeTextOf(time);
  throw new CallerMistakeError(ServerPortErrorNumber.BULK_LISTING_FIRST_SCHEDULED_AT_NOT_TIME);
}

/** Trashing products or changing their stock may end listings, so the seller must have agreed. */
function confirmedPageEndingOf({
  kind,
  pageEndingConfirmed,
}: ParametersOf<StartableBulkOperationKind.TRASH | StartableBulkOperationKind.SET_STOCK>): Body {
  if (pageEndingConfirmed) return { page_ending_confirmed: true };
  throw new CallerMistakeError(ServerPortErrorNumber.BULK_PAGE_ENDING_NOT_CONFIRMED, {
    operationKindText: kind,
  });
}

function stockChangeBodyOf({ method, quantity }: StockChange): Body {
  const lowest = method === StockChangeMethod.SET_TO ? 0 : 1;
  if (Number.isSafeInteger(quantity) && quantity >= lowest) {
    return { stock_change_method: method, stock_quantity: quantity };
  }
  throw new CallerMistakeError(ServerPortErrorNumber.BULK_STOCK_QUANTITY_OUT_OF_RANGE, {
    quantity,
    method,
  });
}

function tagsAndMemoBodyOf({
  memoChange,
  tagNamesToAdd,
  tagNamesToRemove,
}: ParametersOf<StartableBulkOperationKind.SET_TAGS_AND_MEMO>): Body {
  const tagName = tagNamesToAdd.find((name) => tagNamesToRemove.includes(name));
  if (tagName !== undefined) {
    throw new CallerMistakeError(ServerPortErrorNumber.BULK_TAG_NAME_IN_BOTH_LISTS, { tagName });
  }
  if (tagNamesToAdd.length === 0 && tagNamesToRemove.length === 0 && memoChange === null) {
    throw new CallerMistakeError(ServerPortErrorNumber.BULK_TAGS_AND_MEMO_NOTHING_TO_CHANGE);
  }
  return {
    tag_names_to_add: tagNamesToAdd,
    tag_names_to_remove: tagNamesToRemove,
    memo_change_method: memoChange?.method ?? null,
    memo_text: memoChange?.text ?? null,
  };
}

function shippingMethodBodyOf(change: ShippingMethodChange): Body {
  if (change.choice === ShippingMethodChoice.INHERIT) {
    return { shipping_method_choice: change.choice, shipping_method: null };
  }
  if (change.method.trim() === '') {
    throw new CallerMistakeError(ServerPortErrorNumber.BULK_SHIPPING_METHOD_VALUE_BLANK);
  }
  return { shipping_method_choice: change.choice, shipping_method: change.method };
}

function shippingSettingsBodyOf({
  shippingDuration,
  shippingOriginPrefecture,
  shippingPayer,
}: ShippingSettings): Body {
  const given = Object.entries({
    shipping_payer: shippingPayer,
    shipping_duration: shippingDuration,
    shipping_origin_prefecture: shippingOriginPrefecture,
  }).filter(([, value]) => value !== undefined);
  if (given.length > 0) return Object.fromEntries(given);
  throw new CallerMistakeError(ServerPortErrorNumber.BULK_SHIPPING_SETTINGS_EMPTY);
}

function adjustmentBodyOf({
  adjustment,
}: Pick<BasePriceChange | PlatformPriceChange, 'adjustment'>): Body | null {
  return adjustment && { kind: adjustment.kind, adjustment_value: adjustment.adjustmentValue };
}
