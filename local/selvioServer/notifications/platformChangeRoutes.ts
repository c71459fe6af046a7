import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { changedAnswersOf } from '../sales/salesListProgresses.ts';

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
      },
    },
    ({ state }) => {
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
      };
    },
  ),
];
