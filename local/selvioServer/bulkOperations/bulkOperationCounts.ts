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
    ]),
    item_count: z.int(),
  }),
);

/** Marketplaces that the seller has asked for without using them, with the products that it concerns. */
export function excludedPlatformCountsOf({
  items,
}: BulkOperation): z.infer<typeof excludedPlatformCounts> {
  return platformCode.options
    .map((code) => ({
      platform_code: code,
      platform_name: PLATFORMS[code].name,
      sell_refusal_reason: 'PLATFORM_NOT_SELECTED' as const,
      item_count: items.filter((one) => one.excludedPlatformCodes.includes(code)).length,
    }))
    .filter(({ item_count }) => item_count > 0);
}
