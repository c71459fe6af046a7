import { z } from 'zod';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { platformAccountsOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { FAILING_WORK } from './retryableFailures.ts';

const operationKind = z.enum([
  'LISTING_TASK',
  'REJECTED_CONTENT',
  'BUNDLE_ACCEPT_TASK',
  'IMPORT_REQUEST',
]);

const answer = { retried_count: z.int() };

export const failureRetryRoutes: readonly Route[] = [
  route(
    'GET api/platform-accounts/{platform_account_id}/retryable-failures/',
    {
      query: {
        operation_kind: operationKind,
        offset: z.coerce.number().int().min(0),
        limit: z.coerce.number().int().min(1),
      },
      answer: {
        operation_kind: operationKind,
        retryable_failure_count: z.int(),
        retryable_failures: z.array(
          z.strictObject({
            retry_target_id: z.int(),
            error_number: z.string().nullable(),
            failed_at: z.iso.datetime(),
            product_id: z.int().nullable(),
            product_name: z.string().nullable(),
          }),
        ),
      },
    },
    ({ query, seller, slots }) => {
      const failures = FAILING_WORK[query.operation_kind]
        .failuresOf(seller)
        .filter(({ platformAccountId }) => platformAccountId === slots.platform_account_id)
        .toSorted((one, other) => other.failedAt.localeCompare(one.failedAt));
      return {
        operation_kind: query.operation_kind,
        retryable_failure_count: failures.length,
        retryable_failures: failures
          .slice(query.offset, query.offset + query.limit)
          .map(({ errorNumber, failedAt, product, retryTargetId }) => ({
            retry_target_id: retryTargetId,
            error_number: errorNumber,
            failed_at: failedAt,
            product_id: product?.productId ?? null,
            product_name: product?.name ?? null,
          })),
      };
    },
  ),

  route(
    'POST api/platform-accounts/{platform_account_id}/retry-failures/',
    {
      body: { operation_kind: operationKind, error_numbers: z.array(z.string()).optional() },
      answer,
    },
    ({ body, seller, slots }) => {
      requireAccountInUse(seller, slots.platform_account_id);
      const work = FAILING_WORK[body.operation_kind];
      const ids = work
        .failuresOf(seller)
        .filter(
          ({ errorNumber, platformAccountId }) =>
            platformAccountId === slots.platform_account_id &&
            (body.error_numbers?.includes(errorNumber ?? '') ?? true),
        )
        .map(({ retryTargetId }) => retryTargetId);
      for (const id of ids) work.retry(seller, id);
      return { retried_count: ids.length };
    },
  ),

  route(
    'POST api/retryable-failures/retry-one/',
    { body: { operation_kind: operationKind, retry_target_id: z.int() }, answer },
    ({ body, seller }) => {
      const work = FAILING_WORK[body.operation_kind];
      const id = body.retry_target_id;
      const failure = work.failuresOf(seller).find(({ retryTargetId }) => retryTargetId === id);
      if (!failure) {
        throw work.isKnown(seller, id)
          ? refused('RETRY_TARGET_NOT_IN_FAILED_STATE', 'E-LISTINGTASK-932')
          : refused('RETRY_TARGET_ABSENT', 'E-LISTINGTASK-931');
      }
      requireAccountInUse(seller, failure.platformAccountId);
      work.retry(seller, id);
      return { retried_count: 1 };
    },
  ),
];

function requireAccountInUse(seller: SellerState, id: number): void {
  const account = platformAccountsOf(seller).accounts.find(
    ({ platformAccountId }) => platformAccountId === id,
  );
  if (!account) throw refused('PLATFORM_ACCOUNT_ABSENT', 'E-PLATFORMACCOUNT-101');
  if (account.releaseCause) throw refused('PLATFORM_ACCOUNT_RELEASED', 'E-PLATFORMACCOUNT-102');
}
