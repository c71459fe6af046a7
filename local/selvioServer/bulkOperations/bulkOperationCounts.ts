import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import type { BulkOperation } from './startBulkOperation.ts';

export const excludedPlatformCounts = z.array(
  z.strictObject({
    platform_code: platformCode,
    platform_name: z.string(),
    sell_refusal_reason: z.enum([
      'PLATFORM_UNAVAILABLE',
      'PLATFORM_NOT_SELECTED',
      'ACCOUNT_RELEASED',
      'NEEDS_SETTING',
    ]),
    item_count: z.int(),
  }),
);

/** Marketplaces that the seller has asked for and that got nothing, with the products that it concerns. */
export function excludedPlatformCountsOf({
  items,
}: BulkOperation): z.infer<typeof excludedPlatformCounts> {
  const leftOut = [
    { reason: 'PLATFORM_NOT_SELECTED', codes: items.flatMap((one) => one.excludedPlatformCodes) },
    { reason: 'NEEDS_SETTING', codes: items.flatMap((one) => one.unreadyPlatformCodes) },
  ] as const;
  return platformCode.options.flatMap((code) =>
    leftOut
      .map(({ codes, reason }) => ({
        platform_code: code,
        platform_name: PLATFORMS[code].name,
        sell_refusal_reason: reason,
        item_count: codes.filter((one) => one === code).length,
      }))
      .filter(({ item_count }) => item_count > 0),
  );
}
