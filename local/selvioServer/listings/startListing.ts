import { z } from 'zod';
import type { Product } from '../products/product.ts';
import { Refusal } from '../routeAnswer.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { chooseDestination } from './addListingSetting.ts';
import { type ListingSetting, type PlatformCode, platformCode } from './listing.ts';
import { taskOfSwitch } from './listingTasks.ts';
import { type ListingSurroundings, listSwitches, unmetConditionsOf } from './listSwitches.ts';
import { isVariationNameMissing, needsSettingReasonsOf } from './needsSettings.ts';
import { removeListingSetting } from './removeListingSetting.ts';
import { isToEndAsWithdrawn, turnOnAgain } from './withdraw.ts';

export const platformOutcomeFields = z.strictObject({
  platform_code: platformCode,
  refusal_reason: z.string().nullable(),
  error_number: z.string().nullable(),
  needs_setting_reasons: z.array(z.string()),
  listing_switch_outcomes: z.array(
    z.strictObject({
      listing_switch_id: z.int(),
      variation_id: z.int(),
      listing_task_id: z.int().nullable(),
      refusal_reason: z.string().nullable(),
      error_number: z.string().nullable(),
      unmet_existence_conditions: z.array(z.string()),
    }),
  ),
});

export type PlatformOutcome = z.infer<typeof platformOutcomeFields>;

/**
 * Turns the product's switches for a marketplace on and makes its listing tasks, at once or for a time
 * planned. What hinders it stands in the outcome; then nothing has changed.
 */
export function startListing(
  surroundings: ListingSurroundings,
  product: Product,
  code: PlatformCode,
  scheduledAt: string | null,
  /** Where the others are to stay as they are. */
  chosenSwitchIds: readonly number[] | null = null,
): PlatformOutcome {
  const outcome = {
    platform_code: code,
    refusal_reason: null,
    error_number: null,
    needs_setting_reasons: [],
    listing_switch_outcomes: [],
  };
  if (product.isTrashed) {
    return { ...outcome, refusal_reason: 'PRODUCT_TRASHED', error_number: 'E-PRODUCT-502' };
  }
  const earlierCount = product.listingSettings.length;
  const setting = settingOrRefusal(surroundings, product, code);
  if (setting instanceof Refusal) {
    return { ...outcome, refusal_reason: 'PLATFORM_NOT_SELECTED', error_number: 'E-SELECTION-001' };
  }
  const settings = sellerSettingsOf(surroundings.seller);
  const reasons = needsSettingReasonsOf(product, setting, settings);
  if (reasons.length > 0 || isVariationNameMissing(product)) {
    if (product.listingSettings.length > earlierCount) removeListingSetting(product, setting);
    return {
      ...outcome,
      refusal_reason: 'NEEDS_SETTING',
      error_number: 'E-SWITCH-110',
      needs_setting_reasons: [...reasons],
    };
  }
  if (scheduledAt !== null) {
    // With their switches on again, they would sell on until the time planned for the new listing, and after it.
    for (const page of setting.pages) {
      if (isToEndAsWithdrawn(setting, page)) page.endingCause ??= 'WITHDRAWN';
    }
  }
  const ids = chosenSwitchIds ?? switchIdsToListOf(setting);
  turnOnAgain(surroundings.seller, setting, ids);
  // What has failed or was held is tried anew.
  const isSettled = ({ listingSwitchIds, state }: (typeof setting.tasks)[number]) =>
    (state === 'FAILED' || state === 'WARNING_HELD') &&
    listingSwitchIds.some((id) => ids.includes(id));
  const settled = setting.tasks.filter(isSettled);
  if (settled.length > 0) setting.tasks = setting.tasks.filter((one) => !isSettled(one));
  listSwitches(surroundings, product, setting, ids, scheduledAt === null ? {} : { scheduledAt });
  return {
    ...outcome,
    listing_switch_outcomes: setting.switches.map((one) => ({
      listing_switch_id: one.listingSwitchId,
      variation_id: one.variationId,
      listing_task_id: taskOfSwitch(setting, one)?.listingTaskId ?? null,
      refusal_reason: null,
      error_number: null,
      unmet_existence_conditions: taskOfSwitch(setting, one)
        ? []
        : [...unmetConditionsOf(surroundings.seller, product, setting, one)],
    })),
  };
}

/** Where others are sold, what the seller has left out stays away. */
function switchIdsToListOf({ switches }: ListingSetting): readonly number[] {
  const isSoldHere = switches.some(({ isLeftOut, isOn }) => isOn && !isLeftOut);
  return switches
    .filter(({ isLeftOut }) => !isSoldHere || !isLeftOut)
    .map(({ listingSwitchId }) => listingSwitchId);
}

function settingOrRefusal(
  surroundings: ListingSurroundings,
  product: Product,
  code: PlatformCode,
): ListingSetting | Refusal {
  try {
    return chooseDestination(surroundings, product, code);
  } catch (failure) {
    if (failure instanceof Refusal) return failure;
    throw failure;
  }
}
