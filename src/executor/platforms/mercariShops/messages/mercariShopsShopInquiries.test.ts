import { expect, test } from 'vitest';
import {
  OWN_SHOPS,
  pageOfNodes,
  shopsSession,
} from '#executor/platforms/mercariShops/testing/shopsSession.ts';
import { MercariShopsShopInquiries } from './mercariShopsShopInquiries.ts';
import { readShopInquiryProductFacts } from './shopInquiryReaders.ts';

const MESSAGE = {
  id: 'message-1',
  inquiryId: 'inquiry-1',
  body: '一行\r\n二行',
  from: 'MESSAGE_FROM_SELLER',
  sentAt: 100,
  buyerUserInfo: null,
  staff: null,
};
const LINE = { name: '皿', price: 2500, quantity: 1, asset: { imageUrl: 'http://images.test/1' } };

function inquiriesWith(dataByEndpoint: Parameters<typeof shopsSession>[0]) {
  const factsNotRead: object[] = [];
  const { endpointsAsked, session } = shopsSession(dataByEndpoint);
  const log = { logShopInquiryProductFactsNotRead: (one: object) => void factsNotRead.push(one) };
  return { endpointsAsked, factsNotRead, inquiries: new MercariShopsShopInquiries(session, log) };
}

test.each([
  ['one piece', { order: { orderProducts: [LINE] } }, '皿', 2500],
  ['two pieces', { order: { orderProducts: [{ ...LINE, quantity: 2 }] } }, '皿', null],
  ['two lines', { order: { orderProducts: [LINE, LINE] } }, '皿', null],
  ['a product that is gone', { product: null }, null, null],
  ['the shop', { shopId: 'shop-1' }, null, null],
])('what an inquiry about %s tells', (_case, target, productName, soldPrice) => {
  const bodyText = JSON.stringify({ data: { inquiry: { target } } });
  expect(readShopInquiryProductFacts(bodyText)).toEqual({
    productName,
    soldPrice,
    productPhotoUrl: null,
  });
});

test('a thread is shown without its product, and never with a message of another', async () => {
  let inquiryId = 'inquiry-1';
  const { factsNotRead, inquiries } = inquiriesWith({
    InquiryMessages: () => ({ inquiryMessages: pageOfNodes([{ ...MESSAGE, inquiryId }]) }),
    ShopInquiryPage: () => null,
  });
  const read = () => inquiries.shopInquiryThreadReading.readShopInquiryThread('inquiry-1');
  expect(await read()).toMatchObject({
    succeededValue: { productName: null, messages: [{ body: '一行\n二行', senderName: null }] },
  });
  expect(factsNotRead).toMatchObject([
    { externalInquiryId: 'inquiry-1', errorNumber: 'E-ADAPTER-001' },
  ]);
  inquiryId = 'inquiry-2';
  expect(await read()).toMatchObject({ isSucceeded: false });
});

test('an inbox without a next position ends', async () => {
  const node = {
    id: 'inquiry-1',
    lastActivityAt: 100,
    lastMessage: { id: 'message-1', body: '' },
    target: { shopId: 'shop-1' },
  };
  const page = { pageInfo: { hasNextPage: true, endCursor: null }, edges: [{ node }] };
  const { inquiries } = inquiriesWith({
    OwnShops: () => OWN_SHOPS,
    ListShopInquiries: () => ({ listShopInquiries: page }),
  });
  expect(await inquiries.inboxViewing.readInboxView(null)).toMatchObject({
    succeededValue: {
      nextPagePosition: null,
      tradeMessageArrivals: [
        {
          externalArrivalId: 'inquiry-1:message-1',
          arrivalText: '',
          pageUrl: expect.stringMatching('/seller/shops/shop-1$'),
        },
      ],
    },
  });
});

test('empty ids and positions are refused with nothing sent', async () => {
  const { endpointsAsked, inquiries } = inquiriesWith({});
  const { inboxViewing, shopInquiryReply, shopInquiryThreadReading } = inquiries;
  const refusal = (errorNumber: string) => expect.objectContaining({ errorNumber });
  await expect(inboxViewing.readInboxView('')).rejects.toEqual(refusal('E-ADAPTER-221'));
  await expect(shopInquiryThreadReading.readShopInquiryThread('')).rejects.toEqual(
    refusal('E-ADAPTER-220'),
  );
  await expect(shopInquiryReply.sendShopInquiryReply('inquiry-1', 'はい', '')).rejects.toEqual(
    refusal('E-ADAPTER-222'),
  );
  expect(endpointsAsked).toEqual([]);
});
