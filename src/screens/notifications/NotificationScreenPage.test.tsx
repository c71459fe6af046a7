import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type {
  NotificationScreenPorts,
  NotificationServerPort,
} from '#screens/attentions/notificationScreenPorts.ts';
import { AttentionSubjectKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  NotificationKind,
  SoldNoticePlatformState,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { FrameBandsReadingRequestProvider } from '#screens/navigation/frameBandsHandedDown.tsx';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import { NotificationScreenPage } from './NotificationScreenPage.tsx';
import {
  doneOf,
  NOT_REACHED,
  notificationsAnswerOf,
  SAMPLE_NOW,
  sampleNotificationOf,
  sampleNotificationPorts,
} from './sampleNotifications.ts';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const FAILED_LISTINGS = sampleNotificationOf(8, {
  notificationKind: NotificationKind.LISTING_FAILED,
  isInformational: false,
  title: '出品できませんでした',
  product: null,
});

function drawScreen(ports: NotificationScreenPorts, readFrameBands = () => {}) {
  draw(
    <FrameBandsReadingRequestProvider value={readFrameBands}>
      <NotificationScreenPage ports={ports} />
      <ConfirmDialogHost />
    </FrameBandsReadingRequestProvider>,
  );
}

test('news is marked read once, and stays while the list is read again', async () => {
  const markNotificationsRead = vi
    .fn<NotificationServerPort['markNotificationsRead']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValue(doneOf(null));
  const readNotifications = vi
    .fn<NotificationServerPort['readNotifications']>()
    .mockResolvedValueOnce(notificationsAnswerOf([sampleNotificationOf(1), FAILED_LISTINGS]))
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValue(notificationsAnswerOf([FAILED_LISTINGS]));
  const reportRereadNotFinished = vi.fn();
  let trigger = () => {};
  drawScreen(
    sampleNotificationPorts([], {
      server: { markNotificationsRead, readNotifications },
      rereadTriggers: {
        listenForRereadTrigger: (kind, reread) => {
          if (kind === ScreenRereadTriggerKind.NOTIFICATIONS) trigger = reread;
          return () => {};
        },
        reportRereadNotFinished,
      },
    }),
  );
  const news = page.getByRole('button', { name: /^出品しました/ });
  await expect.element(news).toBeVisible();
  trigger();
  await expect.element(button('再読み込み')).toBeVisible();
  await expect.element(news).toBeVisible();
  expect(reportRereadNotFinished).toHaveBeenCalledWith(ScreenRereadTriggerKind.NOTIFICATIONS);
  trigger();
  await expect.element(button('再読み込み')).not.toBeInTheDocument();
  await expect.element(news).toBeVisible();
  // The first marking had failed.
  await expect.poll(() => markNotificationsRead.mock.calls).toEqual([[[1]], [[1]]]);
  await expect.element(page.getByText(/E-SCREEN-101/)).not.toBeInTheDocument();
});

test('a sale tells where the product is still on sale, and how long ago it was, as time goes on', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const saleWith = (state: SoldNoticePlatformState) =>
    sampleNotificationOf(1, {
      notificationKind: NotificationKind.SOLD,
      title: '商品が売れました',
      soldNotice: {
        soldPrice: 1500,
        currency: 'JPY',
        stockBeforeSale: 1,
        stockAfterSale: 0,
        platformStates: [{ platformCode: 'RAKUMA', platformName: 'ラクマ', state }],
      },
    });
  const readNotifications = vi
    .fn<NotificationServerPort['readNotifications']>()
    .mockResolvedValueOnce(notificationsAnswerOf([saleWith(SoldNoticePlatformState.ON_SALE)]))
    .mockResolvedValue(notificationsAnswerOf([]));
  const seen = [saleWith(SoldNoticePlatformState.WITHDRAWN_BY_SALE)];
  let tellListingStates = () => {};
  let now = SAMPLE_NOW;
  drawScreen(
    sampleNotificationPorts([], {
      server: {
        readNotifications,
        readSeenNotifications: async () => doneOf({ notifications: seen }),
      },
      rereadTriggers: {
        listenForRereadTrigger: (kind, reread) => {
          if (kind === ScreenRereadTriggerKind.LISTING_STATES) tellListingStates = reread;
          return () => {};
        },
        reportRereadNotFinished: () => {},
      },
      clock: { now: () => now },
    }),
  );
  await expect.element(page.getByRole('img', { name: 'ラクマ: 販売中' })).toBeVisible();
  tellListingStates();
  await expect.element(page.getByRole('img', { name: 'ラクマ: 取り下げ済み' })).toBeVisible();
  await expect.element(page.getByText('1 分前')).toBeVisible();
  now = new Date(SAMPLE_NOW.getTime() + 4 * 60_000);
  vi.advanceTimersByTime(60_000);
  await expect.element(page.getByText('5 分前')).toBeVisible();
});

test('that nothing waits for the seller is said on the first page alone, where it would stand', async () => {
  const news = Array.from({ length: 60 }, (_, index) => sampleNotificationOf(index + 1));
  drawScreen(
    sampleNotificationPorts([], {
      server: {
        readNotifications: async ({ limit, offset }) =>
          notificationsAnswerOf([FAILED_LISTINGS, ...news].slice(offset, offset + limit), 61),
      },
    }),
  );
  await button('次へ').click();
  await expect.element(page.getByText('61 件中 2〜51 件')).toBeVisible();
  await expect.element(page.getByText('対応が必要なことはありません')).not.toBeInTheDocument();
});

test('who comes back to the window finds what has happened meanwhile, and so does who stays', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const readNotifications = vi
    .fn<NotificationServerPort['readNotifications']>()
    .mockResolvedValue(notificationsAnswerOf([]));
  drawScreen(sampleNotificationPorts([], { server: { readNotifications } }));
  await expect.element(page.getByText('通知はありません')).toBeVisible();
  readNotifications.mockResolvedValue(notificationsAnswerOf([FAILED_LISTINGS]));
  window.dispatchEvent(new Event('focus'));
  await expect.element(page.getByText('出品できませんでした')).toBeVisible();
  readNotifications.mockResolvedValue(notificationsAnswerOf([]));
  vi.advanceTimersByTime(60_000);
  await expect.element(page.getByText('通知はありません')).toBeVisible();
});

test('a notification sends once at a time, whatever the others do', async () => {
  const answers = [Promise.withResolvers<void>(), Promise.withResolvers<void>()] as const;
  const retryAccountFailures = vi.fn<NotificationServerPort['retryAccountFailures']>(
    async (accountId) => {
      await answers[accountId - 1]?.promise;
      return doneOf({ retriedCount: accountId });
    },
  );
  const notifications = [
    FAILED_LISTINGS,
    { ...FAILED_LISTINGS, notificationId: 9, platformAccountId: 2 },
  ];
  drawScreen(sampleNotificationPorts(notifications, { server: { retryAccountFailures } }));
  await button('まとめて再試行').first().click();
  await button('まとめて再試行').click();
  await expect.element(button('送っています…').first()).toHaveAttribute('aria-disabled', 'true');
  await expect.element(button('送っています…').last()).toHaveAttribute('aria-disabled', 'true');
  answers[1].resolve();
  await expect.element(page.getByText('2 件を再試行します。')).toBeVisible();
  await expect.element(button('送っています…')).toHaveLength(1);
  answers[0].resolve();
  await expect.element(page.getByText('1 件を再試行します。')).toBeVisible();
  expect(retryAccountFailures).toHaveBeenCalledTimes(2);
});

test('a stopped bulk operation is only aborted once the seller has confirmed it', async () => {
  const answerResumeQuestion = vi.fn<NotificationServerPort['answerResumeQuestion']>(async () =>
    doneOf({ wasAborted: true }),
  );
  const stopped = sampleNotificationOf(1, {
    notificationKind: NotificationKind.BULK_STOPPED,
    isInformational: false,
    answerSubject: { subjectKind: AttentionSubjectKind.BULK_OPERATION, subjectId: 42 },
  });
  // The frame's band asks the same question, and has to learn of the answer.
  const readFrameBands = vi.fn();
  drawScreen(
    sampleNotificationPorts([stopped], { server: { answerResumeQuestion } }),
    readFrameBands,
  );
  await button('中止する').click();
  await button('やめる').click();
  await button('中止する').click();
  await expect.element(button('残りを中止する')).toHaveAttribute('aria-disabled', 'false');
  await button('残りを中止する').click();
  await expect.element(page.getByText('一括操作を中止しました。')).toBeVisible();
  expect(answerResumeQuestion).toHaveBeenCalledOnce();
  expect(readFrameBands).toHaveBeenCalledOnce();
});

test('an operation whose answer got lost has failed only while its notification stands there', async () => {
  let notifications = [FAILED_LISTINGS];
  const retryAccountFailures = vi.fn(async () => NOT_REACHED);
  drawScreen(
    sampleNotificationPorts([], {
      server: {
        readNotifications: async () => notificationsAnswerOf(notifications),
        retryAccountFailures,
      },
    }),
  );
  await button('まとめて再試行').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  notifications = [];
  await button('まとめて再試行').click();
  await expect.element(page.getByText('通知はありません')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  expect(retryAccountFailures).toHaveBeenCalledTimes(2);
});

test('what fails among the notifications seen before is told there', async () => {
  const seen = { ...FAILED_LISTINGS, isInformational: true };
  drawScreen(
    sampleNotificationPorts([], {
      server: {
        readSeenNotifications: async () => doneOf({ notifications: [seen] }),
        retryAccountFailures: async () => NOT_REACHED,
      },
    }),
  );
  await button('既読の通知を表示').click();
  await button('まとめて再試行').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
});

test('failures are tried again one by one', async () => {
  const failures = ['コート', 'カメラ'].map((productName, index) => ({
    retryTargetId: index + 1,
    errorNumber: null,
    failedAt: new Date('2026-03-10T02:00:00Z'),
    productName,
  }));
  const retried = new Set<number>();
  const readRetryableFailures: NotificationServerPort['readRetryableFailures'] = async () => {
    const left = failures.filter(({ retryTargetId }) => !retried.has(retryTargetId));
    return doneOf({ retryableFailureCount: left.length, retryableFailures: left });
  };
  const retryOneFailure: NotificationServerPort['retryOneFailure'] = async (_kind, id) => {
    retried.add(id);
    return doneOf({ retriedCount: 1 });
  };
  drawScreen(
    sampleNotificationPorts([FAILED_LISTINGS], {
      server: { readRetryableFailures, retryOneFailure },
    }),
  );
  await button('失敗を 1 件ずつ見る').click();
  await expect.element(page.getByRole('dialog', { name: 'メルカリの出品の失敗' })).toBeVisible();
  await button('再試行').first().click();
  await expect.element(page.getByText('再試行します。', { exact: true })).toBeVisible();
  await expect.element(page.getByText('コート')).not.toBeInTheDocument();
  await button('再試行').click();
  await expect.element(page.getByText('再試行できる失敗はありません。')).toBeVisible();
});
