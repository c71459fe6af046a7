import { z } from 'zod';
import { notify } from '../notifications/notify.ts';
import { type Route, route } from '../route.ts';
import { notAccepted } from '../routeAnswer.ts';
import { type PlatformAccount, platformAccountsOf } from '../seller/platformAccounts.ts';
import { newId, type SellerState, sellerPart } from '../sellerState.ts';
import { bundleRequestRecord, bundleRequestsOf } from './bundleRequests.ts';

const readPositionRecord = z.object({
  platformAccountId: z.int(),
  listKind: z.enum(['INBOX', 'NOTICE']),
  readUpToAt: z.iso.datetime(),
});

const inboxReadPositionsOf = sellerPart(
  'inboxReadPositions',
  z.object({ positions: z.array(readPositionRecord).default([]) }),
);

const readPosition = z.strictObject({
  list_kind: readPositionRecord.shape.listKind,
  read_up_to_at: z.iso.datetime(),
});

/** How far the executor has read what marketplaces tell the seller, and the buyers' wishes in it. */
export const inboxReadRoutes: readonly Route[] = [
  route(
    'GET api/platform-accounts/{platform_account_id}/inbox-read-positions/',
    { answer: { read_positions: z.array(readPosition) } },
    ({ seller, slots }) => {
      const { platformAccountId } = accountOf(seller, slots.platform_account_id);
      return {
        read_positions: inboxReadPositionsOf(seller)
          .positions.filter((one) => one.platformAccountId === platformAccountId)
          .map((one) => ({ list_kind: one.listKind, read_up_to_at: one.readUpToAt })),
      };
    },
  ),

  route(
    'POST api/inbox-read-positions/accept-read/',
    {
      body: {
        platform_account_id: z.int(),
        bundle_requests: z.array(
          z.strictObject({
            external_bundle_request_id: z.string(),
            suggested_price: z.int(),
            requested_at: z.iso.datetime(),
            valid_until: z.iso.datetime(),
            requested_external_item_ids: z.array(z.string()),
          }),
        ),
        read_positions: z
          .array(readPosition)
          .min(1)
          .refine((all) => new Set(all.map((one) => one.list_kind)).size === all.length),
      },
    },
    ({ body, ...surroundings }) => {
      const { seller, state } = surroundings;
      const { platformAccountId, platformCode } = accountOf(seller, body.platform_account_id);
      const { requests } = bundleRequestsOf(seller);
      for (const request of body.bundle_requests) {
        const isKnown = requests.some(
          (one) =>
            one.platformAccountId === platformAccountId &&
            one.externalBundleRequestId === request.external_bundle_request_id,
        );
        if (isKnown) continue;
        const bundleRequestId = newId(state);
        requests.push(
          bundleRequestRecord.parse({
            bundleRequestId,
            platformAccountId,
            externalBundleRequestId: request.external_bundle_request_id,
            suggestedPrice: request.suggested_price,
            requestedAt: request.requested_at,
            validUntil: request.valid_until,
            requestedExternalItemIds: request.requested_external_item_ids,
          }),
        );
        notify(surroundings, {
          kind: 'BUNDLE_REQUESTED',
          title: 'まとめ買いの依頼が届きました',
          platformCode,
          platformAccountId,
          answerSubject: { subjectKind: 'BUNDLE_REQUEST', subjectId: bundleRequestId },
        });
      }
      const kept = inboxReadPositionsOf(seller);
      for (const { list_kind, read_up_to_at } of body.read_positions) {
        const position = kept.positions.find(
          (one) => one.platformAccountId === platformAccountId && one.listKind === list_kind,
        );
        if (!position) {
          kept.positions.push({
            platformAccountId,
            listKind: list_kind,
            readUpToAt: read_up_to_at,
          });
        } else if (new Date(read_up_to_at) > new Date(position.readUpToAt)) {
          position.readUpToAt = read_up_to_at;
        }
      }
      return {};
    },
  ),
];

function accountOf(seller: SellerState, id: number): PlatformAccount {
  const account = platformAccountsOf(seller).accounts.find((one) => one.platformAccountId === id);
  if (!account) throw notAccepted(404, 'E-BUNDLE-851');
  return account;
}
