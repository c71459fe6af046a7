import { z } from 'zod';
import { isStopped, mainPcOf } from '../executor/mainPc.ts';
import { type PlatformCode, platformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { changedAnswersOf, isMarketplaceClosed } from '../sales/salesListProgresses.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';

/** One odd answer may be chance. */
const FAILURES_UNTIL_SUSPICION = 3;

export const platformChangeRoutes: readonly Route[] = [
  route(
    'GET api/platform-change-suspicions/',
    {
      answer: {
        platform_change_suspicions: z.array(
          z.strictObject({
            platform_code: platformCode,
            platform_name: z.string(),
            failure_count: z.int(),
            latest_failed_at: z.iso.datetime(),
          }),
        ),
        closed_platforms: z.array(
          z.strictObject({ platform_code: platformCode, platform_name: z.string() }),
        ),
      },
    },
    ({ now, seller, state }) => {
      const failures = state.sellers.flatMap(changedAnswersOf);
      return {
        platform_change_suspicions: platformCode.options.flatMap((code) => {
          const own = failures.filter((one) => one.platformCode === code);
          const failureCount = own.reduce((total, one) => total + one.failureCount, 0);
          const latestFailedAt = own
            .map((one) => one.lastFailedAt)
            .sort()
            .at(-1);
          if (!latestFailedAt || failureCount < FAILURES_UNTIL_SUSPICION) return [];
          return {
            platform_code: code,
            platform_name: PLATFORMS[code].name,
            failure_count: failureCount,
            latest_failed_at: latestFailedAt,
          };
        }),
        closed_platforms: closedPlatformsOf(seller, now).map((code) => ({
          platform_code: code,
          platform_name: PLATFORMS[code].name,
        })),
      };
    },
  ),
];

/**
 * What waits for a closed marketplace goes out by itself later. While the main PC is off it would not, so none
 * is named.
 */
function closedPlatformsOf(seller: SellerState, now: Date): readonly PlatformCode[] {
  const { device } = mainPcOf(seller);
  if (!device || isStopped(device, now)) return [];
  return platformCode.options.filter((code) => {
    const account = accountInUseOf(seller, code);
    return account !== null && isMarketplaceClosed(seller, account);
  });
}
