import { z } from 'zod';
import { type Route, route } from '../route.ts';
import { notAccepted } from '../routeAnswer.ts';
import { platformAccountsOf } from '../seller/platformAccounts.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { importRequestRecord, importRequestsOf } from './importRequests.ts';
import { awaitedUrlIdsOf, listingsAwaitingItemIdOf } from './listingsAwaitingItemId.ts';

export const listingsAwaitingItemIdRoutes: readonly Route[] = [
  route(
    'GET api/listings-awaiting-item-id/',
    {
      query: { platform_account_id: z.coerce.number().int() },
      answer: {
        listings_awaiting_item_id: z.array(z.strictObject({ url_id: z.string() })),
      },
    },
    ({ query, seller }) => {
      requireAccountInUse(seller, query.platform_account_id);
      return {
        listings_awaiting_item_id: awaitedUrlIdsOf(seller, query.platform_account_id).map(
          (url_id) => ({ url_id }),
        ),
      };
    },
  ),

  route(
    'POST api/listings-awaiting-item-id/match/',
    {
      body: {
        platform_account_id: z.int(),
        listing_identifiers: z.array(
          z.strictObject({ url_id: z.string(), external_item_id: z.string() }),
        ),
      },
      answer: { linking_started_count: z.int() },
    },
    ({ body, seller, state }) => {
      const platformAccountId = body.platform_account_id;
      requireAccountInUse(seller, platformAccountId);
      const itemIds = new Map(
        body.listing_identifiers.map((one) => [one.url_id, one.external_item_id]),
      );
      const awaiting = listingsAwaitingItemIdOf(seller);
      const isMatched = (one: (typeof awaiting.listings)[number]) =>
        one.platformAccountId === platformAccountId && itemIds.has(one.urlId);
      const matched = awaiting.listings.filter(isMatched);
      for (const { productId, urlId } of matched) {
        importRequestsOf(seller).requests.push(
          importRequestRecord.parse({
            importRequestId: newId(state),
            platformAccountId,
            externalItemId: itemIds.get(urlId),
            urlId,
            linkTargetProductId: productId,
          }),
        );
      }
      awaiting.listings = awaiting.listings.filter((one) => !isMatched(one));
      return { linking_started_count: matched.length };
    },
  ),
];

function requireAccountInUse(seller: SellerState, id: number): void {
  const isInUse = platformAccountsOf(seller).accounts.some(
    (one) => one.platformAccountId === id && one.releaseCause === null,
  );
  if (!isInUse) throw notAccepted(404, 'E-PLATFORMACCOUNT-101');
}
