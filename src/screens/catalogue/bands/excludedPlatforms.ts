import * as z from 'zod/mini';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

/** Why a bulk operation leaves out what is on a marketplace. In the server's words. */
export enum SellRefusalReason {
  PLATFORM_UNAVAILABLE = 'PLATFORM_UNAVAILABLE',
  PLATFORM_NOT_SELECTED = 'PLATFORM_NOT_SELECTED',
  ACCOUNT_RELEASED = 'ACCOUNT_RELEASED',
}

/** None where the server leaves them out. */
export const excludedPlatformCounts = z._default(
  listOf(
    record({
      platformName: z.string(),
      /** A `SellRefusalReason`, or a word that only the server knows yet. */
      sellRefusalReason: z.string(),
      itemCount: z.int(),
    }),
  ),
  [],
);

export function excludedPlatformsTextOf(
  counts: RecordOf<typeof excludedPlatformCounts>,
): string | null {
  if (counts.length === 0) return null;
  return counts
    .map(
      ({ itemCount, platformName, sellRefusalReason }) =>
        `${platformName}を外したもの ${itemCount} 件（${reasonTextOf(sellRefusalReason)}）`,
    )
    .join('・');
}

function reasonTextOf(reason: string): string {
  switch (reason) {
    case SellRefusalReason.PLATFORM_NOT_SELECTED:
      return '利用するフリマに選ばれていない';
    case SellRefusalReason.PLATFORM_UNAVAILABLE:
      return '今は使えないフリマ';
    default:
      return '出品できない状態';
  }
}
