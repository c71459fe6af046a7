import { z } from 'zod';
import { leaseExtensionRoute } from '../executor/leaseExtensionRoute.ts';
import { requireMainPc } from '../executor/mainPc.ts';
import { receivedFile } from '../receivedContent.ts';
import { type Route, route } from '../route.ts';
import { skipped } from '../routeAnswer.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { claimTask, endClaim, isDue } from '../taskClaim.ts';
import { finishImport } from './finishImport.ts';
import { giveUpReading } from './giveUpReading.ts';
import { type ImportRequest, importRequestsOf } from './importRequests.ts';
import { listingDetails } from './readListing.ts';

const MAX_CLAIMED = 10;
const MILLISECONDS_BEFORE_RETRY = 60_000;
const FAILED_READINGS_BEFORE_GIVING_UP = 5;

export const importRequestRoutes: readonly Route[] = [
  route(
    'POST api/import-requests/claim/',
    {
      body: { platform_account_id: z.int(), device_id: z.string() },
      answer: {
        claimed_import_requests: z.array(
          z.strictObject({
            import_request_id: z.int(),
            claim_id: z.string(),
            lease_duration_seconds: z.int(),
            platform_account_id: z.int(),
            external_item_id: z.string(),
            should_read_price: z.boolean(),
            can_be_without_price: z.boolean(),
          }),
        ),
      },
    },
    ({ body, now, seller, state }) => {
      requireMainPc(seller, body.device_id);
      const due = importRequestsOf(seller)
        .requests.filter(
          (one) => one.platformAccountId === body.platform_account_id && isDue(one, now),
        )
        .slice(0, MAX_CLAIMED);
      return {
        claimed_import_requests: due.map((request) => ({
          import_request_id: request.importRequestId,
          ...claimTask(request, String(newId(state)), body.device_id, now),
          platform_account_id: request.platformAccountId,
          external_item_id: request.externalItemId,
          should_read_price: true,
          can_be_without_price: true,
        })),
      };
    },
  ),

  leaseExtensionRoute('import-requests', requestOf),

  route(
    'POST api/import-requests/{import_request_id}/report-details/',
    {
      body: {
        claim_id: z.string(),
        outcome: z.enum([
          'DETAILS',
          'TRANSIENT_FAILURE',
          'LISTING_ABSENT',
          'SOLD_OR_ENDED',
          'UNAUTHENTICATED',
        ]),
        listing_state: z.enum(['OPEN', 'PAUSED', 'SOLD', 'TRADING', 'ENDED']).optional(),
        listing_details: listingDetails.optional(),
        images: z.array(receivedFile).max(20).optional(),
        last_failure: z
          .string()
          .transform((text): unknown => JSON.parse(text))
          .pipe(
            z.strictObject({ error_number: z.string(), platform_message: z.string().nullable() }),
          )
          .optional(),
      },
    },
    ({ body, photoFiles, slots, ...surroundings }) => {
      const { now, seller } = surroundings;
      const request = requestOf(seller, slots.import_request_id);
      endClaim(request, body.claim_id);
      if (body.outcome === 'TRANSIENT_FAILURE' || body.outcome === 'UNAUTHENTICATED') {
        request.retriedFrom = new Date(now.getTime() + MILLISECONDS_BEFORE_RETRY).toISOString();
        if (body.outcome === 'TRANSIENT_FAILURE') request.failedReadingCount += 1;
        request.errorNumber = body.last_failure?.error_number ?? request.errorNumber;
        if (request.failedReadingCount >= FAILED_READINGS_BEFORE_GIVING_UP) {
          giveUpReading(surroundings, request);
        }
        return {};
      }
      const { images = [], listing_details, listing_state } = body;
      if (listing_details && (listing_state === 'OPEN' || listing_state === 'PAUSED')) {
        request.listing = {
          ...listing_details,
          photoPaths: images.map(({ bytes }) => photoFiles.add(bytes)),
          state: listing_state,
          claimedAt: request.claim?.claimedAt ?? null,
        };
        request.state = 'READ';
      } else {
        request.state = 'DECLINED';
        request.wasSold = listing_state === 'SOLD' || listing_state === 'TRADING';
      }
      finishImport(surroundings, request);
      return {};
    },
  ),
];

/** A request that is gone was settled by somebody else. */
function requestOf(seller: SellerState, id: number): ImportRequest {
  const request = importRequestsOf(seller).requests.find((one) => one.importRequestId === id);
  if (request?.state !== 'WAITING') throw skipped();
  return request;
}
