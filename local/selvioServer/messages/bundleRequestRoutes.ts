import { z } from 'zod';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { type Route, route } from '../route.ts';
import { notAccepted, refused } from '../routeAnswer.ts';
import { detectSale } from '../sales/saleIntakes.ts';
import type { SellerState } from '../sellerState.ts';
import { isLeased } from '../taskClaim.ts';
import { bundleListingFields, putBundleProduct } from './bundleProduct.ts';
import {
  type BundleRequest,
  findBundleRequest,
  isExpired,
  isPerhapsAccepted,
} from './bundleRequests.ts';
import { endIncompleteBundles } from './endIncompleteBundles.ts';
import {
  refusalOfObstacle,
  requestedListingsOf,
  saleObstacle,
  saleObstaclesOf,
} from './requestedListings.ts';

/** A buyer wants several listings at one price, and the seller answers. */
export const bundleRequestRoutes: readonly Route[] = [
  route(
    'GET api/bundle-requests/{bundle_request_id}/question/',
    {
      answer: {
        bundle_request_id: z.int(),
        platform_account_id: z.int(),
        suggested_price: z.int(),
        request_outcome: z.enum(['BUNDLED', 'DECLINED', 'EXPIRED']).nullable(),
        bundle_accept_task_state: z
          .enum(['WAITING', 'IN_FLIGHT', 'UNCERTAIN', 'FAILED'])
          .nullable(),
        requested_listings: z.array(
          z.strictObject({
            external_item_id: z.string(),
            product_id: z.int().nullable(),
            product_name: z.string().nullable(),
            variation_id: z.int().nullable(),
            variation_name: z.string().nullable(),
            sale_obstacle: saleObstacle.nullable(),
          }),
        ),
        candidate_listings: z.array(
          z.strictObject({ external_item_id: z.string(), price: z.int() }),
        ),
      },
    },
    ({ now, seller, slots }) => {
      const request = findBundleRequest(seller, slots.bundle_request_id);
      if (!request) throw notAccepted(404, ABSENT);
      const suggestedPrice = request.suggestedPrice ?? 0;
      const listings = requestedListingsOf(seller, request);
      const obstacles = saleObstaclesOf(seller, listings);
      return {
        bundle_request_id: request.bundleRequestId,
        platform_account_id: request.platformAccountId,
        suggested_price: suggestedPrice,
        request_outcome: isExpired(request, now) ? ('EXPIRED' as const) : outcomeOf(request),
        bundle_accept_task_state: acceptTaskStateOf(request, now),
        requested_listings: listings.map((one, index) => ({
          external_item_id: one.externalItemId,
          product_id: one.place?.product.productId ?? null,
          product_name: one.place?.product.name ?? null,
          variation_id: one.variation?.variationId ?? null,
          variation_name: one.variation?.name ?? null,
          sale_obstacle: obstacles[index] ?? null,
        })),
        candidate_listings: request.candidates.map(({ externalItemId, price }) => ({
          external_item_id: externalItemId,
          price: price ?? suggestedPrice,
        })),
      };
    },
  ),

  route(
    'POST api/bundle-requests/{bundle_request_id}/accept/',
    { body: { chosen_shipping_values: z.null() } },
    ({ now, seller, slots }) => {
      const request = openRequestOf(seller, slots.bundle_request_id);
      // The answer to an earlier press got lost: the accept is on its way already.
      if (request.state === 'WAITING' || request.state === 'UNCERTAIN') return {};
      const isOver = request.validUntil !== null && new Date(request.validUntil) <= now;
      if (isOver) throw refused('BUNDLE_REQUEST_EXPIRED', 'E-BUNDLE-525');
      const obstacles = saleObstaclesOf(seller, requestedListingsOf(seller, request));
      const obstacle = obstacles.find((one) => one !== null);
      if (obstacle) throw refusalOfObstacle(obstacle);
      request.state = 'WAITING';
      request.retriedFrom = null;
      request.errorNumber = null;
      return {};
    },
  ),

  route('POST api/bundle-requests/{bundle_request_id}/decline/', {}, ({ seller, slots }) => {
    const request = openRequestOf(seller, slots.bundle_request_id);
    if (isPerhapsAccepted(request)) throw refused('ACCEPT_BEING_SENT', 'E-BUNDLE-601');
    request.state = 'DECLINED';
    return {};
  }),

  route(
    'POST api/bundle-requests/{bundle_request_id}/confirm-bundle-listing/',
    {
      body: {
        component_variation_ids: z.array(z.int()).min(1),
        bundle_listing: bundleListingFields,
        external_item_id: z.string().min(1),
        url_id: z.null(),
        observed_state: z.enum(['OPEN', 'PAUSED', 'SOLD']),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { seller } = surroundings;
      const request = openRequestOf(seller, slots.bundle_request_id);
      const { platformAccountId } = request;
      const { bundle_listing, component_variation_ids, external_item_id, observed_state } = body;
      if (findPageOfItem(seller, platformAccountId, external_item_id)) {
        throw refused('BUNDLE_LISTING_ALREADY_REGISTERED', 'E-BUNDLE-733');
      }
      putBundleProduct(surroundings, component_variation_ids, {
        ...bundle_listing,
        platformAccountId,
        externalItemId: external_item_id,
        state: observed_state === 'SOLD' ? 'OPEN' : observed_state,
      });
      request.state = 'BUNDLED';
      if (observed_state !== 'SOLD') {
        endIncompleteBundles(surroundings, component_variation_ids);
      } else {
        detectSale(surroundings, {
          platformAccountId,
          externalItemId: external_item_id,
          urlId: null,
          detectedVia: 'RECONCILE',
        });
      }
      return {};
    },
  ),
];

const ABSENT = 'E-BUNDLE-522';

function openRequestOf(seller: SellerState, id: number): BundleRequest {
  const request = findBundleRequest(seller, id);
  if (!request) throw refused('BUNDLE_REQUEST_ABSENT', ABSENT);
  if (request.state === 'BUNDLED') throw refused('BUNDLE_REQUEST_ALREADY_BUNDLED', 'E-BUNDLE-523');
  if (request.state === 'DECLINED') {
    throw refused('BUNDLE_REQUEST_ALREADY_DECLINED', 'E-BUNDLE-524');
  }
  return request;
}

function outcomeOf({ state }: BundleRequest): 'BUNDLED' | 'DECLINED' | null {
  return state === 'BUNDLED' || state === 'DECLINED' ? state : null;
}

function acceptTaskStateOf(request: BundleRequest, now: Date) {
  switch (request.state) {
    case 'WAITING':
      if (isLeased(request, now)) return 'IN_FLIGHT' as const;
      return isPerhapsAccepted(request) ? ('UNCERTAIN' as const) : ('WAITING' as const);
    case 'FAILED':
      return request.state;
    default:
      return null;
  }
}
