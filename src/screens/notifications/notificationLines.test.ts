import { expect, test } from 'vitest';
import { notificationAnswerOpeningOf } from '#screens/attentions/notificationAnswerOpening.ts';
import { AttentionSubjectKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import { EventLineActionKind } from '#screens/catalogue/lists/eventLinePolicy.ts';
import {
  FailureRetryOperationKind,
  NotificationKind,
  type ScreenNotification,
  UnsellableBundleReason,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import type { NotificationLineAction } from './notificationIntents.ts';
import {
  describeNotificationGroups,
  describeSeenNotificationLines,
  type NotificationLineAbilities,
} from './notificationLines.ts';
import { SAMPLE_NOW, sampleNotificationOf } from './sampleNotifications.ts';

const ALL_ABILITIES: NotificationLineAbilities = {
  answerOpeningOf: notificationAnswerOpeningOf,
  canAnswerUnsellableBundle: true,
  hostKind: ScreenHostKind.SELVIO_APP,
  canLogInToPlatformsHere: true,
  declaredPlatforms: [],
};
const NO_ABILITIES: NotificationLineAbilities = {
  ...ALL_ABILITIES,
  answerOpeningOf: () => null,
  canAnswerUnsellableBundle: false,
  hostKind: ScreenHostKind.WEB_SCREEN,
  canLogInToPlatformsHere: false,
};

const lineOf = (notification: ScreenNotification, abilities = ALL_ABILITIES) => {
  const { attentionLines, freshLines } = describeNotificationGroups(
    [notification],
    SAMPLE_NOW,
    abilities,
  );
  const [line] = [...attentionLines, ...freshLines];
  if (!line) throw new Error('no line');
  return line;
};

/** Such as "対応する! | 商品を開く", with a "!" after what settles the notification. */
function textOf(action: NotificationLineAction): string {
  switch (action.kind) {
    case EventLineActionKind.NONE:
      return '–';
    case EventLineActionKind.DESTINATION:
      return `→ ${action.intent.kind}`;
    case EventLineActionKind.OPERATIONS: {
      const { primary, quiet } = action;
      const mark = primary.weight === 'settling' ? '!' : '';
      return `${primary.label}${mark}${quiet ? ` | ${quiet.label}` : ''}`;
    }
  }
}

const { BULK_OPERATION, BUNDLE_REQUEST, LISTING_TASK, SALE_CANCELLATION } = AttentionSubjectKind;
const subjectOf = (subjectKind: AttentionSubjectKind) => ({
  answerSubject: { subjectKind, subjectId: 42 },
});
const failuresOf = (operationKind: FailureRetryOperationKind, errorNumbers: string[] = []) => ({
  operationKind,
  errorNumbers,
});
const TO_ACT = { isInformational: false };

test.each<[keyof typeof NotificationKind | null, Partial<ScreenNotification>, string, string]>([
  ['LISTED', {}, '→ open-product', '→ open-product'],
  ['LISTED', { product: null }, '–', '–'],
  [null, TO_ACT, '商品を開く', '商品を開く'],
  // What waits for an answer.
  [
    'LISTING_WARNING',
    { ...TO_ACT, ...subjectOf(LISTING_TASK) },
    '対応する! | 商品を開く',
    '商品を開く',
  ],
  ['LISTING_WARNING', TO_ACT, '対応する', '対応する'],
  ['SALE_CANCELLED', { ...TO_ACT, ...subjectOf(LISTING_TASK) }, '商品を開く', '商品を開く'],
  ['SALE_CANCELLED', { ...TO_ACT, ...subjectOf(SALE_CANCELLATION), product: null }, '–', '–'],
  [
    'BUNDLE_REQUESTED',
    { ...TO_ACT, ...subjectOf(BUNDLE_REQUEST), product: null },
    '対応する!',
    '–',
  ],
  ['DOUBLE_SALE', TO_ACT, '対応する!', '商品を開く'],
  // Failures: of one product, of an account, and of several kinds.
  ['LISTING_FAILED', TO_ACT, '商品を開く', '商品を開く'],
  [
    'LISTING_FAILED',
    { ...TO_ACT, product: null },
    'まとめて再試行! | 失敗を 1 件ずつ見る',
    'まとめて再試行! | 失敗を 1 件ずつ見る',
  ],
  ['LISTING_FAILED', { ...TO_ACT, product: null, platformAccountId: null }, '–', '–'],
  [
    'BULK_FINISHED',
    { bulkFailureRetries: [failuresOf(FailureRetryOperationKind.LISTING_TASK, ['E-1'])] },
    'まとめて再試行!',
    'まとめて再試行!',
  ],
  ['BULK_FINISHED', {}, '→ open-bulk-history', '→ open-bulk-history'],
  [
    'BULK_STOPPED',
    { ...TO_ACT, ...subjectOf(BULK_OPERATION) },
    '続きを送る! | 中止する',
    '続きを送る! | 中止する',
  ],
  ['BULK_STOPPED', subjectOf(BULK_OPERATION), '–', '–'],
  ['NOT_LOGGED_IN', TO_ACT, 'ログインはこちら', '設定を開く'],
  ['SALE_UNLINKED', TO_ACT, '売却を開く', '売却を開く'],
  // A bundle that can't be sold any more.
  [
    'BUNDLE_COMPONENT_NOT_SELLABLE',
    {
      ...TO_ACT,
      unsellableBundle: { notSellableReason: UnsellableBundleReason.BUNDLE_SELLABLE_QUANTITY_ZERO },
    },
    '承諾を取り下げる! | 在庫を調整',
    '→ open-product',
  ],
  [
    'BUNDLE_COMPONENT_NOT_SELLABLE',
    {
      ...TO_ACT,
      unsellableBundle: { notSellableReason: UnsellableBundleReason.ACCOUNT_CANNOT_SELL },
    },
    '承諾を取り下げる!',
    '→ open-product',
  ],
  [
    'BUNDLE_COMPONENT_NOT_SELLABLE',
    { ...TO_ACT, platformAccountId: null },
    '商品を開く',
    '商品を開く',
  ],
])('%s %o offers %s, and where less is possible %s', (kind, changes, offer, lesserOffer) => {
  const notificationKind = kind && NotificationKind[kind];
  const notification = sampleNotificationOf(1, { notificationKind, ...changes });
  expect(textOf(lineOf(notification).action)).toBe(offer);
  expect(textOf(lineOf(notification, NO_ABILITIES).action)).toBe(lesserOffer);
});

test('a line names what its title does not', () => {
  const subjectNameOf = (changes: Partial<ScreenNotification>) =>
    lineOf(sampleNotificationOf(1, changes)).subject?.name;
  expect(subjectNameOf({})).toBe('メルカリ・デニムジャケット');
  expect(subjectNameOf({ title: '「デニムジャケット」を出品しました' })).toBe('メルカリ');
  expect(subjectNameOf({ title: 'メルカリに出品しました' })).toBe('デニムジャケット');
  expect(subjectNameOf({ product: null })).toBe('メルカリ');
  expect(subjectNameOf({ product: null, bodyTexts: ['メルカリです。'] })).toBeUndefined();
});

test('a sale tells in its own line that the product is not listed again', () => {
  const soldNotice = {
    soldPrice: 0,
    currency: 'JPY',
    stockBeforeSale: 2,
    stockAfterSale: 1,
    platformStates: [],
  };
  const sold = { notificationKind: NotificationKind.SOLD, saleId: 5, soldNotice, bodyTexts: ['a'] };
  const skipped = { notificationKind: NotificationKind.RELIST_SKIPPED };
  const { freshLines } = describeNotificationGroups(
    [
      sampleNotificationOf(1, { ...skipped, saleId: 5 }),
      sampleNotificationOf(2, sold),
      sampleNotificationOf(3, { ...skipped, saleId: 6 }),
    ],
    SAMPLE_NOW,
    ALL_ABILITIES,
  );
  expect(freshLines).toMatchObject([
    {
      notificationId: 2,
      bodyTexts: [],
      soldFacts: { priceText: '¥0', stockText: '在庫 2 → 1' },
      consequenceNoteTexts: ['在庫が残っていますが、自動では再出品しません。'],
      action: { kind: 'operations' },
    },
    { notificationId: 3, consequenceNoteTexts: [] },
  ]);
});

test('what was settled can only be looked at', () => {
  const doubleSale = { notificationKind: NotificationKind.DOUBLE_SALE, isInformational: false };
  const [settled, news] = describeSeenNotificationLines(
    [sampleNotificationOf(9, doubleSale), sampleNotificationOf(1)],
    SAMPLE_NOW,
    ALL_ABILITIES,
  );
  expect(settled).toMatchObject({
    markTone: 'plain',
    stateMarkText: '対応済み',
    action: { intent: { kind: 'open-product' } },
  });
  expect(news?.stateMarkText).toBeUndefined();
});
