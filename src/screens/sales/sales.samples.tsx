import { SaleIntakeAwaitingAnswerState } from '#screens/catalogue/sales/saleRecords.ts';
import {
  SaleCancellationCause,
  SoldSaleTradeState,
  StockReturnState,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { SalesScreenPage } from './SalesScreenPage.tsx';
import {
  NOT_REACHED,
  sampleSale,
  sampleSaleIntake,
  sampleSalesPorts,
} from './sampleSalesScreen.ts';

const RAKUMA = { platformAccountId: 2, platformCode: 'RAKUMA', platformName: 'ラクマ' };
const LONG_NAME = 'とても長い名前の商品'.repeat(8);

const SALES = [
  sampleSale(4),
  sampleSale(3, { ...RAKUMA, productName: 'マグカップ', variationName: '白', quantity: 2 }),
  sampleSale(2, {
    productName: 'フィルムカメラ 動作確認済み',
    tradeState: SoldSaleTradeState.COMPLETED,
    canRegisterReturn: true,
    soldAt: new Date('2025-12-28T05:05:00Z'),
  }),
];

const LONG_SALES = [
  sampleSale(3, { ...RAKUMA, productName: LONG_NAME, variationName: LONG_NAME, soldPrice: null }),
  sampleSale(2, {
    platformName: 'Yahoo!オークション',
    platformCode: 'YAHOO_AUCTION',
    productName: 'x'.repeat(130),
    soldPrice: 9_999_999,
    quantity: 1234,
    cancellation: {
      cancellationCause: SaleCancellationCause.RETURNED,
      stockReturnState: StockReturnState.PENDING,
    },
  }),
];

export const samples = declareScreenSamples('sales-screen', '売却', [
  sampleScene(StandardSampleScene.EMPTY, 'まだ売れていない', () => (
    <SalesScreenPage ports={sampleSalesPorts()} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '売れた取引と、紐付いていない売却', () => (
    <SalesScreenPage
      ports={sampleSalesPorts(SALES, [
        sampleSaleIntake(1),
        sampleSaleIntake(2, {
          ...RAKUMA,
          state: SaleIntakeAwaitingAnswerState.UNCONFIRMED,
          listingTitle: null,
          quantity: 2,
          soldPrice: null,
        }),
      ])}
    />
  )),
  sampleScene(StandardSampleScene.EDGE, '長い名前・返品・読めない売却', () => (
    <SalesScreenPage
      ports={sampleSalesPorts(LONG_SALES, [], {
        readSaleIntakesAwaitingAnswer: async () => NOT_REACHED,
      })}
    />
  )),
]);
