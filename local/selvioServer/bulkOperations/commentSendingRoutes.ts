import { z } from 'zod';
import { type PlatformCode, platformCode, variationIdsOn } from '../listings/listing.ts';
import { findPage } from '../listings/listingLookup.ts';
import { maxPublicCommentLengthOf } from '../masters/declarationRoutes.ts';
import { sendComment } from '../messages/commentTasks.ts';
import type { Product } from '../products/product.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { settingsInUseOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { type BulkTarget, namedProducts, orderedProductsOf, targetFields } from './bulkTargets.ts';
import { startBulkOperation } from './startBulkOperation.ts';

const DECLINE_ERROR_NUMBERS = {
  NO_LISTED_VARIATION_ON_PAGE: 'E-COMMENT-187',
  NO_PAGE_ON_PLATFORM_WITH_PUBLIC_COMMENTS: 'E-COMMENT-188',
} as const;

const commentSendingPlan = z.strictObject({
  items: z.array(
    z.strictObject({
      product_id: z.int(),
      target_name: z.string(),
      declined_reason: z
        .enum(['NO_LISTED_VARIATION_ON_PAGE', 'NO_PAGE_ON_PLATFORM_WITH_PUBLIC_COMMENTS'])
        .nullable(),
      error_number: z.string().nullable(),
      listing_page_ids: z.array(z.int()),
      platform_codes: z.array(platformCode),
    }),
  ),
  products_waiting_in_other_bulk_operation: namedProducts,
  exceeded_comment_limits: z.array(
    z.strictObject({
      platform_code: platformCode,
      max_comment_length: z.int(),
      comment_body_length: z.int(),
    }),
  ),
  applicable_item_count: z.int(),
  target_page_count: z.int(),
  target_platform_codes: z.array(platformCode),
});

type CommentSendingPlan = z.infer<typeof commentSendingPlan>;

/** The same comment under many listings. Nobody can take it back. */
export const commentSendingRoutes: readonly Route[] = [
  route(
    'POST api/bulk-operations/start-comment-sending/',
    {
      body: {
        ...targetFields,
        comment_body: z.string(),
        /** A request without it is refused, and the refusal holds the preview. */
        is_irrevocability_confirmed: z.boolean(),
        creating_request_id: z.string().min(1),
      },
      answer: {
        bulk_operation_id: z.int(),
        is_already_started: z.boolean(),
        comment_sending_plan: commentSendingPlan.nullable(),
      },
      refusal: { comment_sending_plan: commentSendingPlan.nullable() },
    },
    ({ body, ...surroundings }) => {
      const { now, seller } = surroundings;
      let plan: CommentSendingPlan | null = null;
      const { bulkOperationId, isAlreadyStarted } = startBulkOperation(surroundings, {
        kind: 'SEND_COMMENT',
        creatingRequestId: body.creating_request_id,
        parameters: { comment_body: body.comment_body },
        items: () => {
          // Also products whose price is yet to change: their buyers wait for an answer.
          const targets = orderedProductsOf(seller, body, now);
          if (targets.length === 0) {
            throw refused('NO_TARGET_PRODUCTS', 'E-COMMENT-182', { comment_sending_plan: null });
          }
          plan = planOf(seller, targets, body.comment_body);
          requireSendable(plan, body);
          return plan.items.map((item) => ({
            productId: item.product_id,
            targetName: item.target_name,
            outcome: item.declined_reason ? ('DECLINED' as const) : ('DONE' as const),
            reason: item.declined_reason,
            errorNumber: item.error_number,
            taskIds: item.listing_page_ids.flatMap((id) => {
              const place = findPage(seller, id);
              return place ? [sendComment(surroundings, place, body.comment_body)] : [];
            }),
          }));
        },
      });
      return {
        bulk_operation_id: bulkOperationId,
        is_already_started: isAlreadyStarted,
        comment_sending_plan: plan,
      };
    },
  ),
];

function requireSendable(
  plan: CommentSendingPlan,
  body: { readonly comment_body: string; readonly is_irrevocability_confirmed: boolean },
): void {
  const details = { comment_sending_plan: plan };
  if (plan.applicable_item_count === 0) {
    throw refused('NO_APPLICABLE_PRODUCTS', 'E-COMMENT-183', details);
  }
  if (body.comment_body.trim() === '') {
    throw refused('COMMENT_BODY_BLANK', 'E-COMMENT-184', details);
  }
  if (plan.exceeded_comment_limits.length > 0) {
    throw refused('COMMENT_BODY_TOO_LONG', 'E-COMMENT-102', details);
  }
  if (!body.is_irrevocability_confirmed) {
    throw refused('IRREVOCABILITY_NOT_CONFIRMED', 'E-COMMENT-185', details);
  }
}

function planOf(
  seller: SellerState,
  targets: readonly BulkTarget[],
  commentBody: string,
): CommentSendingPlan {
  const items = targets.map(({ name, product, productId }) => {
    const { declinedReason, pages } = commentedPagesOf(seller, product);
    return {
      product_id: productId,
      target_name: name,
      declined_reason: declinedReason,
      error_number: declinedReason && DECLINE_ERROR_NUMBERS[declinedReason],
      listing_page_ids: pages.map(({ id }) => id),
      platform_codes: [...new Set(pages.map(({ code }) => code))],
    };
  });
  const codes = [...new Set(items.flatMap((item) => item.platform_codes))];
  const length = [...commentBody].length;
  return {
    items,
    products_waiting_in_other_bulk_operation: [],
    exceeded_comment_limits: codes
      .map((code) => ({
        platform_code: code,
        max_comment_length: maxPublicCommentLengthOf(code) ?? 0,
        comment_body_length: length,
      }))
      .filter((one) => one.comment_body_length > one.max_comment_length),
    applicable_item_count: items.filter(({ declined_reason }) => !declined_reason).length,
    target_page_count: items.flatMap((item) => item.listing_page_ids).length,
    target_platform_codes: codes,
  };
}

function commentedPagesOf(
  seller: SellerState,
  product: Product | null,
): {
  readonly declinedReason: keyof typeof DECLINE_ERROR_NUMBERS | null;
  readonly pages: readonly { readonly id: number; readonly code: PlatformCode }[];
} {
  const onSale = (product ? settingsInUseOf(seller, product) : []).flatMap(
    ({ pages, platformCode: code }) =>
      pages
        .filter((page) => page.state === 'OPEN' && variationIdsOn(page).length > 0)
        .map(({ listingPageId }) => ({ id: listingPageId, code })),
  );
  if (onSale.length === 0) return { declinedReason: 'NO_LISTED_VARIATION_ON_PAGE', pages: [] };
  const pages = onSale.filter(({ code }) => maxPublicCommentLengthOf(code) !== null);
  return {
    declinedReason: pages.length === 0 ? 'NO_PAGE_ON_PLATFORM_WITH_PUBLIC_COMMENTS' : null,
    pages,
  };
}
