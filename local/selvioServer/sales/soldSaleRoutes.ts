import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { notAccepted, refused } from '../routeAnswer.ts';
import {
  cancelSale,
  registeredCancellationFields,
  registeredCancellationOf,
} from './saleCancellations.ts';
import { type Trade, tradeRecord } from './trade.ts';
import { findPageOfTrade, findTrade, namesOfTrade } from './tradeLookup.ts';

const SHOWN_SALES = 100;

export const soldSaleRoutes: readonly Route[] = [
  route(
    'GET api/sales/',
    {
      answer: {
        sales: z.array(
          z.strictObject({
            sale_id: z.int(),
            platform_code: platformCode,
            platform_name: z.string(),
            product_id: z.int(),
            product_name: z.string(),
            variation_name: z.string().nullable(),
            quantity: z.int(),
            sold_price: z.int().nullable(),
            sold_at: z.iso.datetime(),
            trade_state: tradeRecord.shape.tradeState.unwrap(),
            cancellation: z
              .strictObject({
                cancellation_cause: z.enum(['CANCELLED', 'EXPIRED', 'RETURNED']),
                stock_return_state: z.enum(['PENDING', 'RESTORED', 'KEPT']),
              })
              .nullable(),
            can_register_return: z.boolean(),
            platform_account_id: z.int(),
            trade_to_message: z
              .strictObject({
                external_item_id: z.string(),
                url_id: z.string(),
                external_variant_id: z.string(),
                external_sale_id: z.string().nullable(),
              })
              .nullable(),
          }),
        ),
        total_count: z.int(),
      },
    },
    ({ seller }) => {
      const places = seller.products
        .flatMap((product) => product.trades.map((trade) => ({ product, trade })))
        .sort(
          (one, other) =>
            other.trade.soldAt.localeCompare(one.trade.soldAt) ||
            other.trade.saleId - one.trade.saleId,
        );
      return {
        sales: places.slice(0, SHOWN_SALES).flatMap((place) => {
          const { product, trade } = place;
          const page = findPageOfTrade(seller, place);
          if (!page) return [];
          const code = page.setting.platformCode;
          const variation = product.variations.find(
            ({ variationId }) => variationId === trade.variationId,
          );
          return {
            sale_id: trade.saleId,
            platform_code: code,
            platform_name: PLATFORMS[code].name,
            product_id: product.productId,
            product_name: product.name,
            variation_name: variation?.name ?? null,
            quantity: trade.quantity,
            sold_price: trade.soldPrice,
            sold_at: trade.soldAt,
            trade_state: trade.tradeState,
            cancellation: trade.cancellation && {
              cancellation_cause: trade.cancellation.cause,
              stock_return_state:
                product.isDeleted && trade.cancellation.stockReturnState === 'PENDING'
                  ? 'KEPT'
                  : trade.cancellation.stockReturnState,
            },
            can_register_return: canBeReturned(trade),
            platform_account_id: page.setting.platformAccountId,
            trade_to_message: namesOfTrade(page.page, trade),
          };
        }),
        total_count: places.length,
      };
    },
  ),

  route(
    'POST api/sales/{sale_id}/register-return/',
    { answer: registeredCancellationFields },
    ({ slots, ...surroundings }) => {
      const place = findTrade(surroundings.seller, slots.sale_id);
      if (!place) throw notAccepted(404, 'E-CANCEL-301');
      if (!canBeReturned(place.trade)) throw refused('SALE_NOT_RETURNABLE', 'E-CANCEL-303');
      const cancellation = cancelSale(surroundings, place, 'RETURNED', { isToldBySeller: true });
      return registeredCancellationOf(place, cancellation);
    },
  ),
];

/** After the trade, and once. */
function canBeReturned({ cancellation, tradeState }: Trade): boolean {
  return tradeState === 'COMPLETED' && cancellation === null;
}
