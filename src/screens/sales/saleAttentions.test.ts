import { expect, test } from 'vitest';
import type { AnswerWindowPorts } from '#screens/attentions/notificationAnswerOpening.ts';
import { AttentionSubjectKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  NotificationKind,
  type ScreenNotification,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { readSaleAttentionNotifications } from './saleAttentionNotifications.ts';
import { saleAttentionsOf } from './saleAttentions.ts';
import { done, NOT_REACHED, sampleSaleIntake } from './sampleSalesScreen.ts';

const { DOUBLE_SALE, SALE_CANCELLED, SALE_UNLINKED } = NotificationKind;
const NOW = new Date('2026-03-10T00:00:00Z');

function notificationOf(
  notificationId: number,
  notificationKind: NotificationKind,
  changes: Partial<ScreenNotification> = {},
): ScreenNotification {
  return {
    notificationId,
    notificationKind,
    isInformational: false,
    title: '取引がキャンセルされました',
    bodyTexts: [],
    createdAt: NOW,
    product: { productId: 7, productName: '靴', coverImageUrl: null },
    platform: null,
    platformAccountId: 1,
    answerSubject: { subjectKind: AttentionSubjectKind.SALE_CANCELLATION, subjectId: 3 },
    saleId: null,
    soldNotice: null,
    unsellableBundle: null,
    bulkFailureRetries: [],
    ...changes,
  };
}

test('the newest comes first, and at one moment a notification before a sale to be assigned', () => {
  const ago = (minutes: number) => new Date(NOW.getTime() - minutes * 60_000);
  const attentions = saleAttentionsOf(
    [notificationOf(1, DOUBLE_SALE, { createdAt: ago(5) })],
    [
      sampleSaleIntake(2, { firstSeenAt: ago(5) }),
      sampleSaleIntake(3, { firstSeenAt: ago(5) }),
      sampleSaleIntake(1, { firstSeenAt: ago(1) }),
    ],
    NOW,
    {},
  );
  expect(attentions.map(({ elapsedText, identity }) => [identity, elapsedText])).toEqual([
    ['sale-intake:1', '1 分前'],
    ['notification:1', '5 分前'],
    ['sale-intake:3', '5 分前'],
    ['sale-intake:2', '5 分前'],
  ]);
});

test('a sold listing that has nothing but its ID names it once', () => {
  const unknown = { listingTitle: null, product: null, externalItemId: 'x9' };
  const [attention] = saleAttentionsOf([], [sampleSaleIntake(1, unknown)], NOW, {});
  const texts = [attention?.subject?.name, ...(attention?.bodyTexts ?? [])].join(' ');
  expect(texts.match(/x9/g)).toHaveLength(1);
});

// Only whether they are there matters.
const ANSWER_PORTS = { answerPorts: {}, doubleSaleAnswerServerPort: {} } as AnswerWindowPorts;

test.each<[NotificationKind, Partial<ScreenNotification>, AnswerWindowPorts, object]>([
  [
    SALE_CANCELLED,
    {},
    ANSWER_PORTS,
    {
      operation: { kind: 'ANSWER_NOTIFICATION', label: '対応する' },
      productPath: '/screens/listing/7',
    },
  ],
  [
    SALE_CANCELLED,
    {},
    {},
    { operation: { label: '対応する', productPath: '/screens/listing/7?focus=attentions' } },
  ],
  [DOUBLE_SALE, {}, ANSWER_PORTS, { operation: { label: '対応する' }, productPath: null }],
  [DOUBLE_SALE, {}, {}, { operation: { label: '商品を開く', productPath: '/screens/listing/7' } }],
  [DOUBLE_SALE, { product: null }, ANSWER_PORTS, { operation: null, subject: null }],
])('%s %o offers what can be done about it, case %#', (kind, changes, ports, attention) => {
  expect(saleAttentionsOf([notificationOf(1, kind, changes)], [], NOW, ports)).toMatchObject([
    attention,
  ]);
});

test('notifications are read as far as the seller has to act, each one once', async () => {
  const all = [
    notificationOf(1, SALE_CANCELLED),
    ...Array.from({ length: 99 }, (_, index) => notificationOf(index + 2, SALE_UNLINKED)),
    // The first one again: one that arrived between the readings has moved it to the second page.
    notificationOf(1, SALE_CANCELLED),
    notificationOf(200, DOUBLE_SALE),
    notificationOf(201, DOUBLE_SALE, { isInformational: true }),
  ];
  const offsets: number[] = [];
  const readFrom = (notifications: ScreenNotification[], totalCount: number) =>
    readSaleAttentionNotifications({
      readNotifications: ({ limit, offset }) => {
        offsets.push(offset);
        const page = notifications.slice(offset, offset + limit);
        return done({ notifications: page, totalCount, saleAttentionCount: 0 });
      },
    });
  const answer = await readFrom(all, 900);
  expect(answer).toMatchObject({
    doneBody: {
      notifications: [{ notificationId: 1 }, { notificationId: 200 }],
      isCutShort: false,
    },
  });
  expect(offsets).toEqual([0, 100]);

  const endless = Array.from({ length: 900 }, (_, index) => notificationOf(index, SALE_UNLINKED));
  expect(await readFrom(endless, 900)).toMatchObject({ doneBody: { isCutShort: true } });
  expect(offsets).toHaveLength(7);
});

test('a page that can not be read fails the whole reading', async () => {
  const readNotifications = async () => NOT_REACHED;
  expect(await readSaleAttentionNotifications({ readNotifications })).toEqual(NOT_REACHED);
});
