import { z } from 'zod';
import { leaseExtensionRoute } from '../executor/leaseExtensionRoute.ts';
import { retryTimeAfter } from '../executor/listingTaskSendingRoutes.ts';
import { requireMainPc } from '../executor/mainPc.ts';
import { listingFieldValues } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { notify } from '../notifications/notify.ts';
import { type Route, route } from '../route.ts';
import { skipped } from '../routeAnswer.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { claimTask, endClaim, isDue } from '../taskClaim.ts';
import { putBundleProduct } from './bundleProduct.ts';
import {
  type BundleRequest,
  bundleRequestsOf,
  findBundleRequest,
  isPerhapsAccepted,
} from './bundleRequests.ts';
import { endIncompleteBundles } from './endIncompleteBundles.ts';
import { requestedListingsOf, saleObstaclesOf, sharedShippingOf } from './requestedListings.ts';

export const bundleAcceptTaskRoutes: readonly Route[] = [
  route(
    'POST api/bundle-accept-tasks/claim/',
    {
      body: { platform_account_id: z.int(), device_id: z.string() },
      answer: {
        claimed_bundle_accept_task: z
          .strictObject({
            bundle_request_id: z.int(),
            claim_id: z.string(),
            lease_duration_seconds: z.int(),
            platform_account_id: z.int(),
            external_bundle_request_id: z.string(),
            suggested_price: z.int(),
            shipping_payer: z.enum(['SELLER', 'BUYER']),
            shipping_duration: z.enum(['WITHIN_1_2_DAYS', 'WITHIN_2_3_DAYS', 'WITHIN_4_7_DAYS']),
            shipping_origin_prefecture: z.string(),
            shipping_method: z.string(),
          })
          .nullable(),
      },
    },
    ({ body, now, seller, state }) => {
      requireMainPc(seller, body.device_id);
      const request = bundleRequestsOf(seller).requests.find(
        (one) => one.platformAccountId === body.platform_account_id && isDue(one, now),
      );
      if (!request) return { claimed_bundle_accept_task: null };
      const { externalBundleRequestId, suggestedPrice } = request;
      const listings = requestedListingsOf(seller, request);
      const shipping = sharedShippingOf(seller, listings);
      // An accept takes the listings, so they are no obstacle once the request is perhaps accepted.
      const isObstructed =
        !isPerhapsAccepted(request) &&
        saleObstaclesOf(seller, listings).some((obstacle) => obstacle !== null);
      if (
        externalBundleRequestId === null ||
        suggestedPrice === null ||
        !shipping ||
        isObstructed
      ) {
        // The listings have changed since the seller said yes.
        if (isPerhapsAccepted(request)) askWhetherAccepted({ now, seller, state }, request);
        else askAgain({ now, seller, state }, request);
        return { claimed_bundle_accept_task: null };
      }
      return {
        claimed_bundle_accept_task: {
          bundle_request_id: request.bundleRequestId,
          ...claimTask(request, String(newId(state)), body.device_id, now),
          platform_account_id: request.platformAccountId,
          external_bundle_request_id: externalBundleRequestId,
          suggested_price: suggestedPrice,
          ...shipping,
        },
      };
    },
  ),

  leaseExtensionRoute('bundle-accept-tasks', claimedRequestOf),

  route(
    'POST api/bundle-accept-tasks/{bundle_request_id}/register-result/',
    {
      body: {
        claim_id: z.string(),
        report_kind: z.enum(['ACCEPTED', 'RELEASED', 'FAILED', 'UNCERTAIN']),
        accepted_bundle_listing: z
          .strictObject({
            external_item_id: z.string(),
            title: z.string(),
            description: z.string(),
            price: z.int(),
            condition: z.string().nullable(),
            listing_fields: listingFieldValues,
          })
          .optional(),
        release_reason: z.enum(['LOGGED_OUT', 'TRANSIENT_FAILURE']).optional(),
        last_failure: z
          .strictObject({ error_number: z.string(), platform_message: z.string().nullable() })
          .nullable()
          .optional(),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { now, seller } = surroundings;
      const request = claimedRequestOf(seller, slots.bundle_request_id);
      endClaim(request, body.claim_id);
      switch (body.report_kind) {
        case 'ACCEPTED': {
          const { accepted_bundle_listing: listing } = body;
          if (!listing) {
            askWhetherAccepted(surroundings, request);
            break;
          }
          const { external_item_id: externalItemId, ...content } = listing;
          const { platformAccountId } = request;
          if (!findPageOfItem(seller, platformAccountId, externalItemId)) {
            const ids = requestedListingsOf(seller, request).flatMap(
              ({ variation }) => variation?.variationId ?? [],
            );
            putBundleProduct(surroundings, ids, {
              ...content,
              platformAccountId,
              externalItemId,
              state: 'OPEN',
            });
            endIncompleteBundles(surroundings, ids);
          }
          request.state = 'BUNDLED';
          break;
        }
        case 'RELEASED':
          request.retriedFrom =
            body.release_reason === 'TRANSIENT_FAILURE' ? retryTimeAfter(now) : null;
          break;
        case 'FAILED':
          failToAccept(surroundings, request, body.last_failure?.error_number ?? 'E-BUNDLE-702');
          break;
        case 'UNCERTAIN':
          askWhetherAccepted(surroundings, request);
          break;
      }
      return {};
    },
  ),
];

/** No further try would help: the request itself tells which piece is gone. */
function askAgain(surroundings: Surroundings, request: BundleRequest): void {
  request.state = 'AWAITING_REPLY';
  tellOfRequest(surroundings, request, {
    kind: 'BUNDLE_REQUESTED',
    title: 'まとめ依頼を承諾できなくなりました',
  });
}

function failToAccept(
  surroundings: Surroundings,
  request: BundleRequest,
  errorNumber: string,
): void {
  request.state = 'FAILED';
  request.errorNumber = errorNumber;
  tellOfRequest(surroundings, request, {
    kind: 'BUNDLE_ACCEPT_FAILED',
    title: 'まとめ依頼の承諾を送信できませんでした',
  });
}

type Surroundings = Parameters<typeof notify>[0];

function tellOfRequest(
  surroundings: Surroundings,
  { bundleRequestId, platformAccountId }: BundleRequest,
  told: Pick<Parameters<typeof notify>[1], 'bodyTexts' | 'kind' | 'title'>,
): void {
  notify(surroundings, {
    ...told,
    platformCode: platformAccountOf(surroundings.seller, platformAccountId).platformCode,
    platformAccountId,
    answerSubject: { subjectKind: 'BUNDLE_REQUEST', subjectId: bundleRequestId },
  });
}

function askWhetherAccepted(surroundings: Surroundings, request: BundleRequest): void {
  request.state = 'UNCERTAIN';
  tellOfRequest(surroundings, request, {
    kind: 'BUNDLE_MATCH_UNCONFIRMED',
    title: 'まとめ依頼の承諾が届いたか分かりません',
    bodyTexts: [
      // An imported bundle would be a product of its own, whose sale takes nothing from the products in it.
      'フリマの出品一覧をご確認ください。まとめ商品があれば、取り込まずにお待ちください。売れたら、「売却」で「まとめ商品として紐付ける」を選んでください（中の商品の在庫が減ります）。',
    ],
  });
}

/** A request that waits no more was settled by somebody else. */
function claimedRequestOf(seller: SellerState, id: number): BundleRequest {
  const request = findBundleRequest(seller, id);
  if (request?.state !== 'WAITING') throw skipped();
  return request;
}
