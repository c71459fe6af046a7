import { newSettlement, settlementsOf } from '../accounting/settlements.ts';
import { japanDateOf } from '../accounting/sourceSettlement.ts';
import { startBulkOperation } from '../bulkOperations/startBulkOperation.ts';
import type { PlatformCode } from '../listings/listing.ts';
import type { Product } from '../products/product.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { newId, type ServerState, sellerOf } from '../sellerState.ts';

const DAY_SECONDS = 86_400;

type Sale = readonly [
  daysAgo: number,
  code: PlatformCode,
  productName: string,
  gross: number,
  fee: number,
  shipping: number,
];

const SALES: readonly Sale[] = [
  [2, 'MERCARI', 'デニムジャケット M', 5200, 520, 750],
  [5, 'RAKUMA', 'ガラスの花瓶', 1800, 108, 700],
  [9, 'YAHOO_FURIMA', '文庫本 5 冊セット', 980, 49, 230],
  [13, 'MERCARI_SHOPS', '手作りのマグカップ', 2200, 220, 750],
  [16, 'MERCARI', '革の財布', 3400, 340, 210],
  [24, 'YAHOO_AUCTION', '古いラジオ', 8800, 880, 0],
  [31, 'MERCARI', 'ニットの帽子', 1500, 150, 210],
  [37, 'RAKUMA', 'レインブーツ 24cm', 2900, 174, 850],
  [44, 'MERCARI_SHOPS', '手作りのマグカップ', 4400, 440, 750],
  [52, 'MERCARI', '木のおもちゃ', 2100, 210, 750],
  [58, 'YAHOO_FURIMA', 'スカーフ', 1200, 60, 230],
];

/** Two months of sales, up to today: the accounting page opens with the month that it is. */
export function putSettlements(state: ServerState, now: Date): void {
  const seller = sellerOf(state);
  const { settlements } = settlementsOf(seller);
  const dayBefore = (days: number) => japanDateOf(now.getTime() / 1000 - days * DAY_SECONDS);
  const put = (
    [daysAgo, platformCode, productName, grossAmount, feeAmount, sellerShippingAmount]: Sale,
    saleReferenceId: string,
    more: Partial<Parameters<typeof newSettlement>[0]> = {},
  ) => {
    const date = dayBefore(daysAgo);
    settlements.push(
      newSettlement({
        settlementId: newId(state),
        platformAccountId: accountInUseOf(seller, platformCode)?.platformAccountId ?? 0,
        platformCode,
        externalSettlementId: saleReferenceId,
        saleReferenceId,
        productName,
        quantity: 1,
        grossAmount,
        feeAmount,
        sellerShippingAmount,
        dates: { ordered: dayBefore(daysAgo + 4), shipped: date, completed: date },
        ...more,
      }),
    );
  };
  SALES.forEach((sale, index) => {
    put(sale, `sale-${index + 1}`);
  });
  // One was collected at the door, and one came back.
  put([20, 'MERCARI', '折りたたみの椅子', 6500, 650, 1700], 'sale-chair', { optionFeeAmount: 500 });
  const mugs: Sale = [11, 'MERCARI_SHOPS', '手作りのマグカップ', 2200, 220, 750];
  put(mugs, 'sale-4', {
    kind: 'REVERSAL',
    dates: {
      ordered: dayBefore(17),
      shipped: dayBefore(13),
      completed: dayBefore(13),
      cancelled: dayBefore(11),
    },
  });
}

/** The main PC was switched off while it lowered prices. */
export function putStoppedPriceChange(
  state: ServerState,
  products: readonly Product[],
  now: Date,
): void {
  startBulkOperation(
    { now, seller: sellerOf(state), state },
    {
      kind: 'SET_PRICE',
      creatingRequestId: 'try-out-prices',
      parameters: {
        price_rounding_unit_yen: 10,
        base_price_change: {
          kind: 'ADJUST',
          amount: null,
          adjustment: { kind: 'PERCENT', adjustment_value: '-10' },
        },
        platform_price_changes: {},
      },
      items: () =>
        products.map(({ name, productId }, index) => ({
          productId,
          targetName: name,
          ...(index === 0 && { outcome: 'DONE' as const, sentAt: now.toISOString() }),
        })),
    },
  );
}
