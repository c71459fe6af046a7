import { expect, test } from 'vitest';
import { ProductCondition } from '#screens/catalogue/product/listingStateEnums.ts';
import { bundleListingSummaryOf } from '#screens/session/executorRequests/bundleListingReading.ts';
import { ExecutorBundleListingReadingPort } from '#screens/session/executorRequests/executorBundleListingReadingPort.ts';
import { executorListingUrlIdReadingPortOf } from '#screens/session/executorRequests/executorListingUrlIdReadingPort.ts';
import { linkTargetUrlIdDecisionOf } from '#screens/session/executorRequests/linkTargetUrlId.ts';
import type { ExecutorRequestSending } from '#screens/session/executorRequests/sendExecutorRequest.ts';
import { ExecutorRequestRelayFailure } from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import { ExecutorMarketResearchPort, shrunkPhotoSizeOf } from './executorMarketResearchPort.ts';
import { notReadFollowUpsOf } from './marketResearchReadings.ts';

/** An executor window that answers every request with these fields. */
function executorAnswering(fields: object): ExecutorRequestSending {
  return {
    sendExecutorRequest: async (request) => ({
      isRelayed: true,
      executorAnswer: { isAnswered: true, requestKind: requestKindOf(request), ...fields },
    }),
  };
}

function requestKindOf(request: unknown): unknown {
  return (request as { requestKind: unknown }).requestKind;
}

const notRelayed = (relayFailure: ExecutorRequestRelayFailure): ExecutorRequestSending => ({
  sendExecutorRequest: async () => ({ isRelayed: false, relayFailure }),
});

const listing = {
  listingTaskId: 1,
  platformAccountId: 2,
  platformCode: 'MERCARI',
  externalItemId: 'm1',
};
const notRead = (notReadReason: string, errorNumber: string) => ({
  isRead: false,
  notReadReason,
  errorNumber,
  platformMessage: 'the words of the marketplace',
});
const urlIdAnswer = (listingUrlId: object) => executorAnswering({ listingUrlId });

test.each([
  { sending: urlIdAnswer({ isRead: true, urlId: 'u1' }), decided: { canSend: true, urlId: 'u1' } },
  {
    sending: notRelayed(ExecutorRequestRelayFailure.EXECUTOR_WINDOW_NOT_OPEN),
    decided: { canSend: true, urlId: null },
  },
  {
    sending: notRelayed(ExecutorRequestRelayFailure.REQUEST_NOT_ANSWERED),
    decided: { canSend: false, notice: { errorNumber: 'E-DEVICE-105' } },
  },
  {
    sending: urlIdAnswer(notRead('NOT_IN_SELLING_LIST', 'E-ASSEMBLY-152')),
    decided: {
      canSend: false,
      notice: {
        text: 'この出品は、メルカリで公開中の出品の中に見つからないため、紐付けできませんでした。メルカリで公開中かをご確認のうえ、再度お選びください。',
        errorNumber: 'E-ASSEMBLY-152',
      },
    },
  },
  {
    sending: urlIdAnswer(notRead('PLATFORM_CALL_NOT_SUCCEEDED', 'E-MERCARI-301')),
    decided: {
      canSend: false,
      notice: {
        text: 'メルカリの出品中の一覧を読み込めなかったため、紐付けできませんでした。時間をおいてから、再度お試しください。続く場合は、設定の画面でメルカリのログインをご確認ください。',
        errorNumber: 'E-MERCARI-301',
      },
    },
  },
])('an uncertain listing is linked or not: $decided', async ({ sending, decided }) => {
  const reading = await executorListingUrlIdReadingPortOf(sending).readListingUrlId(listing);
  expect(linkTargetUrlIdDecisionOf(reading, 'メルカリ')).toMatchObject(decided);
});

test('a listing is read once at a time, whichever screen asks', async () => {
  const sending = urlIdAnswer({ isRead: true, urlId: null });
  const first = executorListingUrlIdReadingPortOf(sending).readListingUrlId(listing);
  const second = await executorListingUrlIdReadingPortOf(sending).readListingUrlId(listing);
  expect(linkTargetUrlIdDecisionOf(second, 'メルカリ')).toMatchObject({
    canSend: false,
    notice: { errorNumber: 'E-SCREEN-572' },
  });
  expect(linkTargetUrlIdDecisionOf(await first, 'メルカリ')).toEqual({
    canSend: true,
    urlId: null,
  });
  const third = await executorListingUrlIdReadingPortOf(sending).readListingUrlId(listing);
  expect(third.kind).toBe('ANSWERED');
});

test('a bundle listing is read, or the seller learns why not', async () => {
  const bundleListing = {
    observedState: 'OPEN',
    title: 'T-shirt',
    description: null,
    price: 1200,
    condition: null,
    shipping: { payer: null, duration: null, originPrefecture: null },
  };
  const read = (bundleListingDetails: object) =>
    new ExecutorBundleListingReadingPort({
      requestSending: executorAnswering({ bundleListingDetails }),
    }).readBundleListing(2, 'm1');
  const reading = await read({ isRead: true, bundleListing });
  expect(reading.isRead && bundleListingSummaryOf(reading.bundleListing)).toBe(
    '「T-shirt」（1,200 円・出品中）',
  );
  expect(await read(notRead('PLATFORM_CALL_NOT_SUCCEEDED', 'E-MERCARI-301'))).toEqual({
    isRead: false,
    failureNotice: {
      text: 'まとめ商品の出品を読み込めませんでした。フリマにログインしているかを確かめて、再度お試しください。',
      errorNumber: 'E-MERCARI-301',
    },
  });
});

test('market research sends a photo that the marketplace takes, and leads to the login', async () => {
  const research = (photoBase64: string | null, marketResearch: object) =>
    new ExecutorMarketResearchPort({
      requestSending: executorAnswering({ marketResearch }),
      photoShrinking: { shrinkPhotoToJpeg: async () => photoBase64 },
    }).researchMarket({
      platformCode: 'MERCARI',
      maxPhotoLongEdge: 400,
      photo: new Blob(),
      productCondition: ProductCondition.NEW,
    });
  expect(await research(null, { isRead: true, soldListings: [] })).toMatchObject({
    failureNotice: { errorNumber: 'E-SCREEN-822' },
  });
  expect(await research('AAAA', { isRead: true, soldListings: [] })).toEqual({
    isRead: true,
    soldListings: [],
  });
  const loggedOut = await research('AAAA', notRead('PLATFORM_NOT_LOGGED_IN', 'E-ASSEMBLY-121'));
  expect(loggedOut.isRead ? [] : notReadFollowUpsOf(loggedOut.failureNotice, 'MERCARI')).toEqual([
    expect.objectContaining({ label: '設定を開く' }),
  ]);
  const failed = await research('AAAA', notRead('PLATFORM_CALL_NOT_SUCCEEDED', 'E-MERCARI-301'));
  expect(failed).toMatchObject({
    failureNotice: { text: expect.stringContaining('エラー番号（E-MERCARI-301）を添えて') },
  });
});

test.each([
  { size: [4000, 3000], shrunk: [400, 300] },
  { size: [300, 200], shrunk: [300, 200] },
  { size: [1000, 1], shrunk: [400, 1] },
])('a photo of $size becomes $shrunk', ({ size: [width = 0, height = 0], shrunk }) => {
  const result = shrunkPhotoSizeOf({ width, height }, 400);
  expect([result.width, result.height]).toEqual(shrunk);
});
