import { expect, test } from 'vitest';
import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { type ListingAnswer, NOT_READ_LISTING } from '#screens/catalogue/trades/listingAnswers.ts';
import { listedMessageThreadsOf } from '#screens/catalogue/trades/messageLines.ts';
import { EMPTY_READ_MARKS } from '#screens/catalogue/trades/readMarks.ts';
import {
  routeStateWithTradeFromSale,
  SoldSaleTradeState,
  type TradeFromSale,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { SAMPLE_NOW, sampleArrival, sampleInbox } from '../sampleMessages.ts';
import {
  factsOfThreadsAfterReading,
  NO_FACTS_OF_THREAD,
  nextLineToReadThreadOf,
  platformPhotoOf,
} from './threadFacts.ts';
import {
  listingOfLineWithTradeFromSale,
  openedThreadOfTradeFromSale,
  tradeFromSaleOfRouteState,
} from './tradeOpenedFromSale.ts';

const SOLD_TRADE = {
  soldPrice: null,
  soldAt: '2026-03-06T00:00:00.000Z',
  tradeState: SoldSaleTradeState.IN_PROGRESS,
  saleId: 7,
};
const TRADE_FROM_SALE: TradeFromSale = {
  platformAccountId: 1,
  platformCode: 'RAKUMA',
  itemName: 'カメラ',
  trade: { externalItemId: 'm1', urlId: 'u', externalVariantId: 'v', externalSaleId: null },
  canReply: true,
  productId: 5,
  soldTrade: SOLD_TRADE,
};

test('a trade from a sale is taken field by field', () => {
  const received = { ...TRADE_FROM_SALE, trade: { ...TRADE_FROM_SALE.trade, more: 1 }, more: 1 };
  expect(tradeFromSaleOfRouteState(routeStateWithTradeFromSale(received))).toEqual(TRADE_FROM_SALE);
});

test.each<[string, unknown]>([
  ['nothing', null],
  ['another state', { from: 'list' }],
  ['a price below zero', { soldTrade: { ...SOLD_TRADE, soldPrice: -1 } }],
  ['no sale with the id 0', { soldTrade: { ...SOLD_TRADE, saleId: 0 } }],
  ['an unknown state of the trade', { soldTrade: { ...SOLD_TRADE, tradeState: 'SOLD' } }],
  ['no date', { soldTrade: { ...SOLD_TRADE, soldAt: 'yesterday' } }],
  ['an empty part of the address', { trade: { ...TRADE_FROM_SALE.trade, urlId: '' } }],
  ['a broken product id', { productId: 1.5 }],
])('opens no trade for %s', (_, changes) => {
  const tradeFromSale = changes && { ...TRADE_FROM_SALE, ...changes };
  const routeState = changes && 'from' in Object(changes) ? changes : { tradeFromSale };
  expect(tradeFromSaleOfRouteState(routeState)).toBeNull();
});

test('the sale tells what the server does not know of its listing', () => {
  const { lineIdentity } = openedThreadOfTradeFromSale(TRADE_FROM_SALE, []);
  const listing: ListingAnswer = {
    ...NOT_READ_LISTING,
    soldTrade: { ...SOLD_TRADE, soldPrice: 900 },
  };
  expect(listingOfLineWithTradeFromSale(listing, lineIdentity, TRADE_FROM_SALE)).toEqual({
    ...listing,
    product: { productId: '5', productName: 'カメラ', coverImageUrl: null },
  });
  expect(listingOfLineWithTradeFromSale(listing, '1:TRADE:m2', TRADE_FROM_SALE)).toBe(listing);
});

const OUTSIDE = { answerState: 'READ', product: null, soldTrade: null } as ListingAnswer;
const PRODUCT = { productId: '1', productName: 'カメラ', coverImageUrl: null };

test('threads are read for a photo only where nothing else brings one', () => {
  const inquiryOf = (externalOrderId: string | null) => ({
    targetKind: MessageThreadTargetKind.SHOP_INQUIRY as const,
    externalInquiryId: `inquiry-${externalOrderId}`,
    externalProductId: null,
    externalOrderId,
  });
  const inbox = {
    ...sampleInbox(1, 'MERCARI_SHOPS', {
      tradeMessageArrivals: [
        sampleArrival('outside'),
        sampleArrival('ours'),
        sampleArrival('pictured', { productPhotoUrl: 'https://a.example/1' }),
        sampleArrival('general', { threadTarget: inquiryOf(null) }),
        sampleArrival('ordered', { threadTarget: inquiryOf('o1') }),
      ],
    }),
    hasProductPhotoInThreadReading: true,
    hasProductPhotoInShopInquiryThreadReading: true,
  };
  const lines = listedMessageThreadsOf([inbox], [], EMPTY_READ_MARKS, SAMPLE_NOW).map((line) => ({
    ...line,
    listing: line.lineIdentity.endsWith('ours') ? { ...OUTSIDE, product: PRODUCT } : OUTSIDE,
  }));
  const shown = new Set(lines.map((line) => line.lineIdentity));
  const read = new Map<string, typeof NO_FACTS_OF_THREAD>();
  for (;;) {
    const line = nextLineToReadThreadOf(lines, shown, read, null);
    if (!line) break;
    expect(platformPhotoOf(line, read)).toEqual({ photoUrl: null, isWaiting: true });
    read.set(line.lineIdentity, NO_FACTS_OF_THREAD);
    expect(platformPhotoOf(line, read)).toEqual({ photoUrl: null, isWaiting: false });
  }
  expect([...read.keys()]).toEqual(['1:TRADE:outside', '1:SHOP_INQUIRY:inquiry-o1']);
  expect(nextLineToReadThreadOf(lines, shown, new Map(), '1:TRADE:outside')?.lineIdentity).toBe(
    '1:SHOP_INQUIRY:inquiry-o1',
  );
  expect(nextLineToReadThreadOf(lines, new Set(), new Map(), null)).toBeNull();
});

test('a thread that can not be read again keeps what it told', () => {
  const facts = { ...NO_FACTS_OF_THREAD, partnerName: '山田' };
  const failed = factsOfThreadsAfterReading(new Map(), 'line', NO_FACTS_OF_THREAD);
  expect(failed.has('line')).toBe(true);
  const read = factsOfThreadsAfterReading(failed, 'line', facts);
  expect(factsOfThreadsAfterReading(read, 'line', NO_FACTS_OF_THREAD).get('line')).toBe(facts);
});
