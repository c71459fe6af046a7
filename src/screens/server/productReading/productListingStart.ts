import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import type { ListingStartAnswer } from '../product/productServerPorts.ts';
import { type BodyReader, serverTimeTextOf } from '../screenServerPort.ts';

/** Without a time, the product is listed at once. */
export function productListingStartBodyOf(
  platformCodes: readonly string[],
  scheduledAt?: Date,
): object {
  if (scheduledAt && Number.isNaN(scheduledAt.getTime())) {
    throw new CallerMistakeError(ServerPortErrorNumber.PRODUCT_LISTING_SCHEDULED_AT_NOT_TIME);
  }
  return {
    platform_codes: platformCodes,
    scheduled_at: scheduledAt ? serverTimeTextOf(scheduledAt) : null,
  };
}

export const readProductListingStarted: BodyReader<ListingStartAnswer> = (body, reading) => ({
  platformOutcomes: objectsOf(reading, body, 'platform_outcomes').map((platform) => ({
    platformCode: reading.textOf(platform, 'platform_code'),
    refusalReason: reading.nullableTextOf(platform, 'refusal_reason'),
    errorNumber: reading.nullableTextOf(platform, 'error_number'),
    needsSettingReasons: reading.textListOf(platform, 'needs_setting_reasons'),
    listingSwitchOutcomes: objectsOf(reading, platform, 'listing_switch_outcomes').map(
      (listingSwitch) => ({
        listingSwitchId: reading.integerOf(listingSwitch, 'listing_switch_id'),
        variationId: reading.integerOf(listingSwitch, 'variation_id'),
        listingTaskId: reading.nullableIntegerOf(listingSwitch, 'listing_task_id'),
        refusalReason: reading.nullableTextOf(listingSwitch, 'refusal_reason'),
        errorNumber: reading.nullableTextOf(listingSwitch, 'error_number'),
        unmetExistenceConditions: reading.textListOf(listingSwitch, 'unmet_existence_conditions'),
      }),
    ),
  })),
});
