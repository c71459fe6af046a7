import { afterEach, beforeEach, expect, test } from 'vitest';
import { notify } from '#local/selvioServer/notifications/notify.ts';
import { detectSale } from '#local/selvioServer/sales/saleIntakes.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import {
  FailureRetryOperationKind,
  type ScreenNotification,
  screenNotification,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import { SelvioNotificationScreenServer } from './notificationScreenServer.ts';

let server: SelvioServer;

beforeEach(async () => {
  server = await startSelvioServer();
});

afterEach(() => server.close());

test('the seller reads of a double sale and settles it', async () => {
  const port = new SelvioNotificationScreenServer(portPartsOf(server));
  const accountId = server.change((state) => {
    const surroundings = { now: new Date(), seller: sellerOf(state), state };
    const coat = putProduct(state, { name: 'コート', listedOn: ['RAKUMA', 'MERCARI'] });
    for (const { pages, platformAccountId } of coat.listingSettings) {
      const externalItemId = pages[0]?.externalItemId ?? '';
      const sale = { platformAccountId, externalItemId, urlId: null } as const;
      detectSale(surroundings, { ...sale, detectedVia: 'RECONCILE' });
    }
    notify(surroundings, { kind: 'LISTED', title: '出品しました', platformCode: 'RAKUMA' });
    return coat.listingSettings[0]?.platformAccountId ?? 0;
  });
  const read = async () => {
    const answer = await port.readNotifications({ offset: 0, limit: 50 });
    if (answer.kind !== 'DONE') throw new Error(answer.kind);
    return answer.doneBody;
  };
  const { notifications, saleAttentionCount } = await read();
  expect(saleAttentionCount).toBe(1);
  const [doubleSale, ...news] = notifications;
  expect(doubleSale).toMatchObject({
    notificationKind: 'DOUBLE_SALE',
    isInformational: false,
    platform: { platformName: 'メルカリ' },
  });
  expect(news.find(({ soldNotice }) => soldNotice)?.soldNotice).toMatchObject({
    stockBeforeSale: 1,
    stockAfterSale: 0,
    platformStates: [{ state: 'SOLD' }, { state: 'SOLD' }],
  });

  const acknowledge = (shortage: number) =>
    port.acknowledgeDoubleSale(doubleSale?.notificationId ?? 0, shortage);
  expect(await acknowledge(2)).toMatchObject({ refusalReason: 'UNRESOLVED_SHORTAGE_CHANGED' });
  expect(await acknowledge(1)).toMatchObject({ kind: 'DONE' });
  await port.markNotificationsRead(news.map(({ notificationId }) => notificationId));
  expect(await read()).toMatchObject({ totalCount: 0, saleAttentionCount: 0 });
  expect(await port.readSeenNotifications()).toMatchObject({
    doneBody: { notifications: { length: 3 } },
  });

  const { LISTING_TASK } = FailureRetryOperationKind;
  expect(
    await port.readRetryableFailures(accountId, LISTING_TASK, { offset: 0, limit: 20 }),
  ).toMatchObject({ doneBody: { retryableFailureCount: 0 } });
  for (const errorNumbers of [null, ['E-PLATFORM-001']]) {
    expect(await port.retryAccountFailures(accountId, LISTING_TASK, errorNumbers)).toMatchObject({
      doneBody: { retriedCount: 0 },
    });
  }
  expect(await port.retryOneFailure(LISTING_TASK, 1)).toMatchObject({
    refusalReason: 'RETRY_TARGET_ABSENT',
  });
});

const minimal = {
  notification_kind: 'SOLD',
  notification_id: 1,
  is_informational: true,
  title: '',
  body_texts: [],
  created_at: '2026-04-01T00:00:00Z',
  product: null,
  platform: null,
  platform_account_id: null,
};
const soldNotice = {
  sold_price: null,
  currency: null,
  stock_before_sale: null,
  stock_after_sale: null,
};
const sold = { platform_code: 'RAKUMA', platform_name: 'ラクマ', state: 'SOLD' };

test.each<[string, object, Partial<ScreenNotification>]>([
  [
    'fields left out',
    {},
    { answerSubject: null, saleId: null, soldNotice: null, bulkFailureRetries: [] },
  ],
  ['an unknown kind', { notification_kind: 'NEWER' }, { notificationKind: null }],
  [
    'an unknown subject',
    { answer_subject: { subject_kind: 'SELLER', subject_id: 1 } },
    { answerSubject: null },
  ],
  [
    'an unknown state on a marketplace',
    { sold_notice: { ...soldNotice, platform_states: [{ state: 'NEWER' }, sold] } },
    {
      soldNotice: expect.objectContaining({
        platformStates: [expect.objectContaining({ state: 'SOLD' })],
      }),
    },
  ],
  [
    'an unknown kind of failure',
    { bulk_failure_retries: [{ operation_kind: 'NEWER', error_numbers: [], failure_count: 1 }] },
    { bulkFailureRetries: [] },
  ],
  [
    'no reason why a bundle is not sellable',
    { notification_kind: 'BUNDLE_COMPONENT_NOT_SELLABLE', display_values: [] },
    { unsellableBundle: null },
  ],
])('a notification is read with %s', (_name, body, expected) => {
  const reading = new ServerBodyReading('read_notifications', 200);
  expect(reading.read(screenNotification, { ...minimal, ...body })).toMatchObject(expected);
});
