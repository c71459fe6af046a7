import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LoginReportOutcomeKind } from '#executor/jobs/login/loginReportsForScreen.ts';
import { PlatformMessagesNotReadReason } from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { type ReadingAnswer, RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { EMPTY_READ_MARKS, markOpened } from '#screens/catalogue/trades/readMarks.ts';
import { executorRequestNotSentResult } from '#screens/session/executorRequests/executorRequestResult.ts';
import {
  type PlatformMessagesCountPorts,
  usePlatformMessagesCount,
} from './usePlatformMessagesCount.ts';

test('an inbox that fails keeps its count, and what is opened leaves it at once', async () => {
  let inboxes = [inboxWith(1, ['a', 'b']), inboxWith(2, ['c'])];
  let readMarks = EMPTY_READ_MARKS;
  let tellOfReadMarks = () => {};
  const inboxReading = new RecordReading(async () => ({ isRead: true, record: inboxes }));
  const ports = {
    inboxReading,
    readMarksPort: {
      readReadMarks: () => readMarks,
      listenForReadMarks: (tell: () => void) => {
        tellOfReadMarks = tell;
        return () => {};
      },
    },
    clock: { now: () => new Date() },
  };
  draw(<Count ports={ports} />);
  const count = page.getByRole('status');
  await expect.element(count).toHaveTextContent('3');

  inboxes = [notReadInbox(1), inboxWith(2, ['c', 'd'])];
  await inboxReading.reread();
  await expect.element(count).toHaveTextContent('4');

  readMarks = markOpened(readMarks, ['a']);
  tellOfReadMarks();
  await expect.element(count).toHaveTextContent('3');
});

const LOGIN_REPORT = {
  platformCode: 'MERCARI',
  loggedInAccount: { externalAccountId: 'a1', displayName: 'みどり商店' },
  outcomeKind: LoginReportOutcomeKind.REGISTERED,
  inUseDisplayName: null,
} as const;

const { failureNotice } = executorRequestNotSentResult();

test('an inbox that the executor doesn’t name yet is soon looked for again', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const loggedInAccountPort = new LoginReportedAccountQuestions();
  loggedInAccountPort.rememberLoginReport(LOGIN_REPORT);
  let inboxes: readonly RelayedInbox[] = [];
  const inboxReading = new RecordReading(async () => ({ isRead: true, record: inboxes }));
  const readMarksPort = {
    readReadMarks: () => EMPTY_READ_MARKS,
    listenForReadMarks: () => () => {},
  };
  const clock = { now: () => new Date() };
  draw(<Count ports={{ inboxReading, readMarksPort, clock, loggedInAccountPort }} />);
  await expect.element(page.getByRole('status')).toHaveTextContent('0');
  inboxes = [inboxWith(1, ['a', 'b'])];
  vi.advanceTimersByTime(30_000);
  await expect.element(page.getByRole('status')).toHaveTextContent('2');
});

test.each<[string, ReadingAnswer<readonly RelayedInbox[]>]>([
  ['that waited for a login', { isRead: true, record: [notReadInbox(1)] }],
  ['for which no executor was there yet', { isRead: false, notice: failureNotice }],
])('an inbox %s is read as soon as a login is known', async (_, firstReading) => {
  const loggedInAccountPort = new LoginReportedAccountQuestions();
  const firstAnswer = Promise.withResolvers<void>();
  let readingCount = 0;
  const inboxReading = new RecordReading<readonly RelayedInbox[]>(async () => {
    readingCount += 1;
    const isFirst = readingCount === 1;
    await firstAnswer.promise;
    return isFirst ? firstReading : { isRead: true, record: [inboxWith(1, ['a', 'b'])] };
  });
  const readMarksPort = {
    readReadMarks: () => EMPTY_READ_MARKS,
    listenForReadMarks: () => () => {},
  };
  const clock = { now: () => new Date() };
  draw(<Count ports={{ inboxReading, readMarksPort, clock, loggedInAccountPort }} />);
  await expect.poll(() => readingCount).toBe(1);
  loggedInAccountPort.rememberLoginReport(LOGIN_REPORT);
  firstAnswer.resolve();
  await expect.element(page.getByRole('status')).toHaveTextContent('2');
});

function Count({ ports }: { readonly ports: PlatformMessagesCountPorts }) {
  return <output>{usePlatformMessagesCount(ports)}</output>;
}

function inboxWith(platformAccountId: number, noticeIds: readonly string[]): RelayedInbox {
  const platformNotices = noticeIds.map((externalNoticeId) => ({
    externalNoticeId,
    title: 'お知らせ',
    bodyText: null,
    arrivedAt: '2026-03-07T03:00:00.000Z',
    isActionAskedOnPlatform: false,
    pageUrl: null,
  }));
  return {
    platformAccountId,
    platformCode: 'MERCARI',
    readableTargetKinds: [],
    replyableTargetKinds: [],
    hasProductPhotoInThreadReading: false,
    hasProductPhotoInShopInquiryThreadReading: false,
    inboxViewReading: {
      isRead: true,
      read: { tradeMessageArrivals: [], platformNotices, nextPagePosition: null },
    },
  };
}

function notReadInbox(platformAccountId: number): RelayedInbox {
  return {
    ...inboxWith(platformAccountId, []),
    inboxViewReading: {
      isRead: false,
      notReadReason: PlatformMessagesNotReadReason.LOGIN_REQUIRED,
      errorNumber: 'E-LOGIN-1',
      platformMessage: null,
    },
  };
}
