import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Notification, notificationsOf } from '../notifications/notify.ts';
import { type Route, route } from '../route.ts';
import { notAccepted, refused } from '../routeAnswer.ts';
import type { SellerState } from '../sellerState.ts';
import { competingSalesOf, shortageOfTrade } from './competingSales.ts';
import {
  cancelSale,
  registeredCancellationFields,
  registeredCancellationOf,
} from './saleCancellations.ts';
import { findVariation, piecesOf, shortageOf } from './soldPieces.ts';
import { findPageOfTrade, type TradePlace } from './tradeLookup.ts';

const competingTradeState = z.enum([
  'IN_PROGRESS',
  'COMPLETED',
  'CANCELLED_AWAITING_STOCK_RETURN',
  'UNKNOWN',
]);

/** One piece was sold on several marketplaces: the seller says which sale is the one. */
export const doubleSaleRoutes: readonly Route[] = [
  route(
    'GET api/notifications/{notification_id}/competing-sales/',
    {
      answer: {
        notification_id: z.int(),
        is_unresolved: z.boolean(),
        unresolved_shortage: z.int(),
        product_id: z.int(),
        product_name: z.string(),
        variation_name: z.string().nullable(),
        competing_sales: z.array(
          z.strictObject({
            sale_id: z.int(),
            platform_code: platformCode,
            platform_name: z.string(),
            sold_at: z.iso.datetime(),
            quantity: z.int(),
            shortage: z.int(),
            trade_state: competingTradeState,
          }),
        ),
      },
    },
    ({ seller, slots }) => {
      const notification = notificationOf(seller, slots.notification_id);
      const variationId = notification?.kind === 'DOUBLE_SALE' ? notification.variationId : null;
      const found = variationId === null ? null : findVariation(seller, variationId);
      if (!found) throw notAccepted(404, ABSENT);
      const { product, variation } = found;
      const shortage = shortageOf(seller, variation.variationId);
      return {
        notification_id: slots.notification_id,
        is_unresolved: shortage > 0,
        unresolved_shortage: shortage,
        product_id: product.productId,
        product_name: product.name,
        variation_name: variation.name,
        competing_sales: competingSalesOf(seller, variation.variationId).flatMap((place) => {
          const code = findPageOfTrade(seller, place)?.setting.platformCode;
          if (!code) return [];
          const { trade } = place;
          const pieces = piecesOf(place.product, trade).filter(
            (one) => one.variationId === variation.variationId,
          );
          return {
            sale_id: trade.saleId,
            platform_code: code,
            platform_name: PLATFORMS[code].name,
            sold_at: trade.soldAt,
            quantity: pieces.reduce((total, { quantity }) => total + quantity, 0),
            shortage: shortageOfTrade(place, variation.variationId),
            trade_state: competingTradeStateOf(place),
          };
        }),
      };
    },
  ),

  route(
    'POST api/notifications/{notification_id}/choose-cancelled-trade/',
    { body: { sale_id: z.int() }, answer: registeredCancellationFields },
    ({ body, slots, ...surroundings }) => {
      const { seller } = surroundings;
      const { variationId } = doubleSaleNoticeOf(seller, slots.notification_id);
      const place = competingSalesOf(seller, variationId).find(
        ({ trade }) => trade.saleId === body.sale_id,
      );
      if (!place) throw refused('SALE_ABSENT', 'E-CANCEL-301');
      if (place.trade.cancellation) throw refused('SALE_ALREADY_CANCELLED', 'E-CANCEL-302');
      const cancellation = cancelSale(surroundings, place, 'CANCELLED', { isToldBySeller: true });
      return registeredCancellationOf(place, cancellation);
    },
  ),

  route(
    'POST api/notifications/{notification_id}/acknowledge-double-sale/',
    { body: { unresolved_shortage_seen_by_seller: z.int() } },
    ({ body, seller, slots }) => {
      const { variationId } = doubleSaleNoticeOf(seller, slots.notification_id);
      const shortage = shortageOf(seller, variationId);
      if (shortage === 0) throw refused('DOUBLE_SALE_NOTICE_RESOLVED', 'E-NOTICE-524');
      if (shortage !== body.unresolved_shortage_seen_by_seller) {
        throw refused('UNRESOLVED_SHORTAGE_CHANGED', 'E-NOTICE-524');
      }
      for (const { trade } of competingSalesOf(seller, variationId)) {
        const isIt = (one: { readonly variationId: number }) => one.variationId === variationId;
        trade.uncountedPieces.push(...trade.shortages.filter(isIt));
        trade.shortages = trade.shortages.filter((one) => !isIt(one));
      }
      return {};
    },
  ),
];

const ABSENT = 'E-NOTICE-521';

function notificationOf(seller: SellerState, id: number): Notification | undefined {
  return notificationsOf(seller).notifications.find(({ notificationId }) => notificationId === id);
}

function doubleSaleNoticeOf(seller: SellerState, id: number): { readonly variationId: number } {
  const notification = notificationOf(seller, id);
  if (!notification) throw refused('NOTIFICATION_ABSENT', ABSENT);
  if (notification.kind !== 'DOUBLE_SALE' || notification.variationId === null) {
    throw refused('NOT_DOUBLE_SALE_NOTICE', 'E-NOTICE-523');
  }
  return { variationId: notification.variationId };
}

function competingTradeStateOf({ trade }: TradePlace): z.infer<typeof competingTradeState> {
  if (trade.cancellation) return 'CANCELLED_AWAITING_STOCK_RETURN';
  return trade.tradeState === 'COMPLETED' ? 'COMPLETED' : 'IN_PROGRESS';
}
