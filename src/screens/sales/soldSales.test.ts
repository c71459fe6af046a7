import { expect, test } from 'vitest';
import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { StatusColor } from '#screens/catalogue/lists/statusColor.ts';
import type { SoldSale } from '#screens/catalogue/sales/saleRecords.ts';
import {
  SaleCancellationCause,
  SoldSaleTradeState,
  StockReturnState,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { sampleSale } from './sampleSalesScreen.ts';
import { moreSalesTextOf, soldSaleViewOf, tradeFromSaleOf } from './soldSales.ts';

const READ_AT = new Date('2026-03-10T00:00:00Z');
const returned = (stockReturnState: StockReturnState) => ({
  cancellation: { cancellationCause: SaleCancellationCause.RETURNED, stockReturnState },
});

test.each<[string, Partial<SoldSale>, object, string]>([
  [
    'a trade that goes on',
    {},
    {
      soldAtText: '03/07 14:05',
      soldPrice: { amountText: '¥12,800', isVoided: false },
      tradeBadge: { label: '取引中', color: StatusColor.GRAY },
    },
    '2026/03/07 14:05、メルカリ、1 個、12,800 円、取引中',
  ],
  [
    'of last year in Japan, without a price',
    { soldAt: new Date('2025-12-31T14:59:00Z'), soldPrice: null, quantity: 3 },
    { soldAtText: '2025/12/31 23:59', soldPrice: { amountText: null } },
    '2025/12/31 23:59、メルカリ、3 個、確認中、取引中',
  ],
  [
    'returned, with the stock still to be chosen',
    returned(StockReturnState.PENDING),
    {
      soldPrice: { isVoided: true },
      tradeBadge: { label: '返品された', color: StatusColor.AMBER },
      cautionText: '在庫を戻すかの選択待ち',
    },
    '2026/03/07 14:05、メルカリ、1 個、12,800 円、返品された・在庫を戻すかの選択待ち',
  ],
  [
    'returned, with the stock back',
    returned(StockReturnState.RESTORED),
    { tradeBadge: { color: StatusColor.GRAY }, cautionText: null },
    '2026/03/07 14:05、メルカリ、1 個、12,800 円、返品された・在庫を戻した',
  ],
  [
    'expired without a record of its cancellation',
    { tradeState: SoldSaleTradeState.EXPIRED },
    { soldPrice: { isVoided: true }, tradeBadge: { label: '期限切れ' } },
    '2026/03/07 14:05、メルカリ、1 個、12,800 円、期限切れ',
  ],
])('%s', (_, changes, view, details) => {
  const shown = soldSaleViewOf(sampleSale(1, changes), READ_AT);
  expect(shown).toMatchObject(view);
  expect(shown.detailLines.map(({ shownText }) => shownText).join('、')).toBe(details);
});

test('the list tells how many sales it leaves out', () => {
  const sales = [sampleSale(1), sampleSale(2)];
  expect(moreSalesTextOf({ sales, totalCount: 17 })).toBe(
    'ほかに 15 件あります（新しい 2 件を並べています）',
  );
  expect(moreSalesTextOf({ sales, totalCount: 2 })).toBeNull();
});

test('the messages of a trade open where its account can read them, and never those of the next buyer', () => {
  const trade = {
    externalItemId: 'm1',
    urlId: 'm1',
    externalVariantId: 'm1',
    externalSaleId: null,
  };
  const sale = sampleSale(1, { tradeToMessage: trade, variationName: 'M' });
  const kindsOf = (readableTargetKinds: readonly MessageThreadTargetKind[]) => [
    { platformAccountId: 1, readableTargetKinds, replyableTargetKinds: [] },
  ];
  const readable = kindsOf([MessageThreadTargetKind.TRADE]);
  expect(tradeFromSaleOf(sale, [sale], readable)).toMatchObject({
    itemName: 'デニムジャケット M',
    canReply: false,
    trade,
    soldTrade: { soldAt: '2026-03-07T05:05:00.000Z', saleId: 1 },
  });
  expect(tradeFromSaleOf(sampleSale(1), [], readable)).toBeNull();
  expect(tradeFromSaleOf(sale, [], kindsOf([MessageThreadTargetKind.SHOP_INQUIRY]))).toBeNull();
  expect(tradeFromSaleOf({ ...sale, platformAccountId: 2 }, [], readable)).toBeNull();
  expect(tradeFromSaleOf(sale, [], null)).toBeNull();

  const cancelled = { ...sale, tradeState: SoldSaleTradeState.CANCELLED };
  const next = { ...sale, saleId: 2 };
  const sales = [next, cancelled];
  expect(tradeFromSaleOf(cancelled, [cancelled], readable)).not.toBeNull();
  expect(tradeFromSaleOf(cancelled, sales, readable)).toBeNull();
  expect(tradeFromSaleOf(next, sales, readable)).not.toBeNull();
});
