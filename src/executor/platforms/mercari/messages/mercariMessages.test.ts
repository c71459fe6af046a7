import { expect, test } from 'vitest';
import { openMarketplaces } from '../../../../../local/marketplaces/openMarketplaces.ts';
import {
  readMercariAcceptedBundleListing,
  readMercariBundleRequest,
  readMercariNoticeListPage,
} from './mercariBundleRecords.ts';
import { isMercariCommentBodySendable, readMercariPageComments } from './mercariCommentRecords.ts';
import { readMercariInboxView, readMercariTradeMessageThread } from './mercariMessageRecords.ts';

const ENTRY = { uuid: 'u1', created: '2026-04-01T10:00:00+09:00', title: '評価してください' };
const MESSAGE = {
  ...ENTRY,
  uuid: 'u2',
  kind: 'IncomingMessage',
  message: '届きました',
  args: '{"item_id":"m1","item_name":"皿"}',
};

test('the inbox parts messages from notices, newest first', async () => {
  await using marketplaces = await openMarketplaces();
  const later = { ...MESSAGE, uuid: 'u3', created: '2026-04-01T01:00:00.5Z' };
  const notice = { ...ENTRY, title: undefined, message: '本人確認をしてください' };
  const { mercariStaticContent, mercariWeb } = marketplaces.origins;
  const read = readMercariInboxView({ data: [MESSAGE, notice, later], nextPageToken: 'next' });
  expect(read).toMatchObject({
    tradeMessageArrivals: [
      { externalArrivalId: 'u3' },
      {
        externalArrivalId: 'u2',
        arrivalText: '届きました',
        pageUrl: `${mercariWeb}/item/m1`,
        productPhotoUrl: `${mercariStaticContent}/thumb/item/jpeg/m1_1.jpg`,
      },
    ],
    platformNotices: [{ title: '本人確認をしてください', bodyText: null, pageUrl: null }],
    nextPagePosition: 'next',
  });
  expect(readMercariInboxView({ data: [], nextPageToken: 'next' })?.nextPagePosition).toBeNull();
});

const NOTICE = {
  kind: 'BundleRequestCreated',
  created: '2026-04-01T10:00:00Z',
  intent: '{"extra":{"bundle_id":"b1"}}',
};
const REQUEST = {
  name: 'b1',
  suggestedPrice: 1500,
  createTime: '2026-04-01T10:00:00Z',
  expireTime: '2026-04-02T10:00:00Z',
  items: [{ itemId: 'm1' }],
};
const ACCEPTED = {
  name: 'listings/m9',
  item: { displayName: 'まとめ売り', description: '', price: { units: '1500' } },
};
const COMMENT = { id: '1234567890123456789', message: 'a\r\nb\rc', created: 1_775_000_000 };
const commented = (comment: object) => ({
  data: { seller: { id: 7 }, comments: [{ ...COMMENT, ...comment }] },
});
const thread = (message: object) => ({
  result: 'OK',
  data: [{ id: 1, body: 'a\r\nb\rc', created: 1_775_000_000, user_id: 7, ...message }],
});

const readRequest = (body: unknown) => readMercariBundleRequest(body, 'b1');
const readThread = (body: unknown) => readMercariTradeMessageThread(body, '7');

test.each([
  ['a message of no item', readMercariInboxView, { data: [{ ...MESSAGE, args: '{}' }] }],
  ['a notice without its time', readMercariInboxView, { data: [{ uuid: 'u', title: 'a' }] }],
  [
    'a bundle by number',
    readMercariNoticeListPage,
    { data: [{ ...NOTICE, intent: '{"extra":{"bundle_id":1}}' }] },
  ],
  ['another bundle request', readRequest, { ...REQUEST, name: 'purchases/b1' }],
  ['a bundle for nothing', readRequest, { ...REQUEST, suggestedPrice: 0 }],
  ['a bundle of nothing', readRequest, { ...REQUEST, items: [] }],
  [
    'an accepted bundle without its id',
    readMercariAcceptedBundleListing,
    { ...ACCEPTED, name: 'listings/' },
  ],
  [
    'an accepted bundle with half a yen',
    readMercariAcceptedBundleListing,
    { ...ACCEPTED, item: { ...ACCEPTED.item, price: { units: '1.5' } } },
  ],
  ['a comment of nobody', readMercariPageComments, commented({})],
  ['a thread message without its text', readThread, thread({ body: null })],
])('an answer with %s is not read in part', (_, read, body) => {
  expect(read(body)).toBeNull();
});

test('bundle answers, comments and threads are read as they were written', () => {
  const notices = {
    data: [
      { ...NOTICE, kind: 'Liked' },
      { ...NOTICE, intent: 'odd' },
      { ...NOTICE, created: REQUEST.expireTime },
    ],
  };
  expect(readMercariNoticeListPage(notices)?.arrivals).toMatchObject([
    { externalBundleRequestId: 'b1' },
    { externalBundleRequestId: null },
  ]);
  expect(readRequest(REQUEST)).toMatchObject({ requestedExternalItemIds: ['m1'] });
  expect(readMercariAcceptedBundleListing(ACCEPTED)).toMatchObject({
    externalItemId: 'm9',
    price: 1500,
    condition: null,
    listingFields: {},
  });
  const user = { id: '7', name: '', status: 'dead' };
  expect(readMercariPageComments(commented({ user }))).toMatchObject([
    {
      externalCommentId: COMMENT.id,
      body: 'a\nb\nc',
      isWrittenBySeller: true,
      writerName: null,
      isDeletedBySeller: true,
    },
  ]);
  expect(readThread(thread({ user: { name: '店' } }))).toMatchObject({
    messages: [{ body: 'a\nb\rc', isSentBySeller: true, senderName: '店' }],
    partnerName: null,
    partnerId: null,
  });
  expect(readThread(thread({ user_id: 8 }))).toMatchObject({ partnerId: '8' });
});

test('the length of a comment is counted in signs, not in halves of them', () => {
  expect(isMercariCommentBodySendable('𠮷'.repeat(1000))).toBe(true);
});
