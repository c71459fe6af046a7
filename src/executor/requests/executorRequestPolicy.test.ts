import { expect, test } from 'vitest';
import {
  ExecutorRequestKind,
  executorRequestAnswerOf,
  executorRequestOf,
} from './executorRequestPolicy.ts';

const account = { platformAccountId: 5, externalItemId: 'm1' };
const threadTarget = {
  targetKind: 'TRADE',
  trade: { externalItemId: 'm1', urlId: 'u', externalVariantId: 'v', externalSaleId: null },
};

test.each([
  { requestKind: 'START_AS_OPERATING_DEVICE' },
  { requestKind: 'REQUEST_SNAPSHOT_REFRESH', platformAccountIds: [] },
  { requestKind: 'READ_SNAPSHOT_REFRESH_STATUSES', platformAccountIds: [5, 5] },
  { requestKind: 'READ_LISTING_VARIATIONS', platformAccountId: 2 ** 53 - 1, externalItemId: ' ' },
  { requestKind: 'REQUEST_CATEGORY_INFERENCE_NOW', platformCode: 'NOWHERE' },
  { requestKind: 'REQUEST_SETTLEMENT_IMPORT', trigger: 'BEFORE_TAX_EXPORT' },
  { requestKind: 'REPORT_SCREEN_REREAD_NOT_FINISHED', triggerKind: 'PRODUCT_LIST' },
  {
    requestKind: 'SEND_TRADE_MESSAGE',
    platformAccountId: 5,
    threadTarget,
    messageBody: ' ',
    sendingId: 's',
  },
  { requestKind: 'DELETE_PUBLIC_COMMENT', ...account, externalCommentId: '12', deletionId: 'd' },
])('understands $requestKind and drops what it does not name', (request) => {
  expect(executorRequestOf({ ...request, extra: 1 })).toEqual(request);
});

test.each([
  null,
  [],
  'START_AS_OPERATING_DEVICE',
  {},
  { requestKind: 'toString' },
  ...[0, -3, 1.5, '5', 2 ** 53].map((platformAccountId) => ({
    requestKind: 'READ_PUBLIC_COMMENTS',
    externalItemId: 'm1',
    platformAccountId,
  })),
  { requestKind: 'READ_LISTING_VARIATIONS', platformAccountId: 5, externalItemId: '' },
  { requestKind: 'REQUEST_SNAPSHOT_REFRESH', platformAccountIds: [5, '6'] },
  { requestKind: 'REPORT_SCREEN_REREAD_NOT_FINISHED', triggerKind: 'LISTING_STATES' },
  { requestKind: 'REQUEST_SETTLEMENT_IMPORT' },
  {
    requestKind: 'READ_PLATFORM_INBOX_PAGE',
    platformAccountId: 5,
    nextPagePosition: 'x'.repeat(4097),
  },
  { requestKind: 'DELETE_PUBLIC_COMMENT', ...account, externalCommentId: '1２', deletionId: 'd' },
  {
    requestKind: 'RESEARCH_MARKET',
    platformCode: 'MERCARI',
    productCondition: null,
    photo: { photoBase64: 'AA', contentType: 'text/html' },
  },
])('does not understand %j', (received) => {
  expect(executorRequestOf(received)).toBeNull();
});

const { CHECK_LOGIN_FOR_LOGIN_WINDOW, READ_BUNDLE_LISTING_DETAILS, READ_LISTING_URL_ID } =
  ExecutorRequestKind;
const { READ_PLATFORM_INBOX_PAGE, READ_SNAPSHOT_REFRESH_STATUSES, REQUEST_CONFIRMATION_NOW } =
  ExecutorRequestKind;
const refusal = { refusal: 'EXECUTOR_NOT_RUNNING', errorNumber: 'E-ASSEMBLY-102' };
const bundleListing = {
  observedState: 'OPEN',
  title: '皿',
  description: null,
  price: null,
  condition: null,
  shipping: { payer: null, duration: null, originPrefecture: null },
};
const photoMessageArrival = {
  externalArrivalId: 'i1:m1',
  threadTarget,
  isTradeEnded: false,
  itemName: null,
  arrivalText: '',
  arrivedAt: '2026-04-02T03:00:00.000Z',
  pageUrl: null,
  productPhotoUrl: null,
  partnerName: null,
  soldPrice: null,
};
const inboxOfPhotoMessage = {
  tradeMessageArrivals: [photoMessageArrival],
  platformNotices: [],
  nextPagePosition: null,
};

test.each([
  [REQUEST_CONFIRMATION_NOW, { isAnswered: true }, true],
  [REQUEST_CONFIRMATION_NOW, { isAnswered: 'true' }, false],
  [REQUEST_CONFIRMATION_NOW, { isAnswered: true, requestKind: 'RESEARCH_MARKET' }, false],
  [REQUEST_CONFIRMATION_NOW, { isAnswered: false, ...refusal }, true],
  [REQUEST_CONFIRMATION_NOW, { isAnswered: false, ...refusal, errorNumber: '' }, false],
  [REQUEST_CONFIRMATION_NOW, { isAnswered: false, ...refusal, refusal: 'BUSY' }, false],
  [CHECK_LOGIN_FOR_LOGIN_WINDOW, { isAnswered: true, loginWindowCheckVerdict: 'CONFIRMED' }, true],
  [CHECK_LOGIN_FOR_LOGIN_WINDOW, { isAnswered: true }, false],
  [READ_LISTING_URL_ID, { isAnswered: true, listingUrlId: { isRead: true, urlId: null } }, true],
  [READ_LISTING_URL_ID, { isAnswered: true, listingUrlId: { isRead: true, urlId: '' } }, false],
  [
    READ_BUNDLE_LISTING_DETAILS,
    { isAnswered: true, bundleListingDetails: { isRead: true, bundleListing } },
    true,
  ],
  [
    READ_BUNDLE_LISTING_DETAILS,
    {
      isAnswered: true,
      bundleListingDetails: { isRead: true, bundleListing: { ...bundleListing, price: -1 } },
    },
    false,
  ],
  [
    READ_PLATFORM_INBOX_PAGE,
    {
      isAnswered: true,
      platformInboxPage: {
        platformAccountId: 5,
        inboxViewReading: { isRead: true, read: inboxOfPhotoMessage },
      },
    },
    true,
  ],
  [READ_SNAPSHOT_REFRESH_STATUSES, { isAnswered: true, snapshotRefreshStatuses: [] }, true],
  [
    READ_SNAPSHOT_REFRESH_STATUSES,
    {
      isAnswered: true,
      snapshotRefreshStatuses: [{ platformAccountId: 9, snapshotRefreshStatus: { kind: 'LATE' } }],
    },
    false,
  ],
  [
    READ_SNAPSHOT_REFRESH_STATUSES,
    {
      isAnswered: true,
      snapshotRefreshStatuses: [
        { platformAccountId: 9, snapshotRefreshStatus: { kind: 'SKIPPED' } },
      ],
    },
    false,
  ],
] as const)('the answer to %s, %j, reads: %s', (requestKind, answer, isReadable) => {
  const received = { requestKind, ...answer };
  const read = executorRequestAnswerOf({ requestKind }, received);
  if (!isReadable) expect(read).toBeNull();
  else if (answer.isAnswered === true) expect(read).toEqual(received);
  else expect(read).toEqual(answer);
});
