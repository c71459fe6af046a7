import type { ComponentProps } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { draw } from '#renderer/testing/draw.tsx';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { doneOf, NOT_REACHED, refusalOf } from '#screens/notifications/sampleNotifications.ts';
import { SAMPLE_SCREEN_PRODUCT } from '#screens/product/sampleProductScreen.ts';
import type { AttentionAnswerServerPort } from '#screens/server/attentions/attentionAnswerServer.ts';
import type { SnapshotRefreshStatusesOnScreen } from '#screens/session/executorRequests/executorRequestResult.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';
import { AttentionAnswerWindow } from './AttentionAnswerWindow.tsx';
import { attentionQuestionOf } from './attentionQuestions.ts';

const button = (name: string) => page.getByRole('button', { name, exact: true });

/** Gives a function that draws the window after the product has stopped to ask. */
function openWindow(
  answerListingTaskWarning: AttentionAnswerServerPort['answerListingTaskWarning'],
) {
  const question = attentionQuestionOf(
    {
      kind: AttentionKind.WARNING_REPLY_AWAITED,
      subjectKind: AttentionSubjectKind.LISTING_TASK,
      subjectId: 4,
      platformAccountId: 1,
      warningContentHash: null,
    },
    null,
  );
  const windowAsking = (questions: (typeof question)[]) => (
    <AttentionAnswerWindow
      isOpen
      product={SAMPLE_SCREEN_PRODUCT}
      questions={questions.flatMap((one) => one ?? [])}
      platformName="ラクマ"
      ports={{
        attentionAnswerServerPort: createScriptedScreenPort<AttentionAnswerServerPort>({
          answerListingTaskWarning,
        }),
      }}
      onAnswered={() => {}}
      noticeBeforeSending={async () => null}
      onClose={() => {}}
    />
  );
  const drawAnew = draw(windowAsking([question]));
  return () => drawAnew(windowAsking([]));
}

test('a question stays until its answer is there, though the product asks it no longer', async () => {
  const answer = Promise.withResolvers<void>();
  const stopAsking = openWindow(async () => {
    await answer.promise;
    return doneOf(null);
  });
  await button('そのまま出品する').click();
  stopAsking();
  await expect.element(page.getByText(/^ラクマが出品の前に警告を返しました。/)).toBeVisible();
  answer.resolve();
  await expect.element(page.getByText('選んだ内容を送りました。')).toBeVisible();
  await expect.element(page.getByRole('dialog', { name: '対応を選ぶ' })).toBeVisible();
});

test('who answers otherwise after a lost answer hears that the first one counts', async () => {
  const answerListingTaskWarning = vi
    .fn<AttentionAnswerServerPort['answerListingTaskWarning']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValue(refusalOf('LISTING_TASK_NOT_WARNING_HELD'));
  openWindow(answerListingTaskWarning);
  await button('そのまま出品する').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await button('やめる').click();
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/この確認には、すでに答えています。/);
});

test('a refused question goes once the product asks it no longer', async () => {
  const stopAsking = openWindow(async () => refusalOf('CONTENT_ISSUE_REWRITTEN'));
  await button('そのまま出品する').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  stopAsking();
  await expect.element(button('そのまま出品する')).not.toBeInTheDocument();
});

test('the uncertain listing can be linked once the marketplace has shown it', async () => {
  let statuses: SnapshotRefreshStatusesOnScreen = new Map();
  const listeners = new ChangeListeners('');
  const requestSnapshotRefresh = vi.fn(async () => {});
  const candidate = { platformAccountId: 1, externalItemId: 'r7', title: '革の手帳' };
  drawQuestion(AttentionKind.LISTING_RESULT_UNCERTAIN, {
    attentionAnswerServerPort: createScriptedScreenPort<AttentionAnswerServerPort>({}),
    importScreenPorts: {
      serverPort: {
        readLinkCandidates: async () =>
          doneOf({ linkCandidates: statuses.size === 0 ? [] : [candidate] }),
      },
      snapshotRefreshPort: {
        latestStatuses: () => statuses,
        listenForStatusChange: (listener) => listeners.add(listener),
        requestSnapshotRefresh,
        rereadStatuses: async () => {},
      },
    },
  });
  await expect.element(page.getByText('ラクマの出品中の一覧を読んでいます…')).toBeVisible();
  expect(requestSnapshotRefresh).toHaveBeenCalledExactlyOnceWith([1]);
  statuses = new Map([[1, { kind: SnapshotRefreshStatusKind.READ }]]);
  listeners.tellAll();
  await page.getByRole('radio', { name: '革の手帳（r7）' }).click();
  await expect.element(button('この出品と紐付ける')).toBeEnabled();
});

/** About a listing on Rakuma. */
function drawQuestion(
  kind: AttentionKind,
  ports: ComponentProps<typeof AttentionAnswerWindow>['ports'],
): void {
  const question = attentionQuestionOf(
    {
      kind,
      subjectKind: AttentionSubjectKind.LISTING_TASK,
      subjectId: 4,
      platformAccountId: 1,
      warningContentHash: null,
    },
    null,
  );
  draw(
    <AttentionAnswerWindow
      isOpen
      product={SAMPLE_SCREEN_PRODUCT}
      questions={question ? [question] : []}
      platformName="ラクマ"
      ports={ports}
      onAnswered={() => {}}
      noticeBeforeSending={async () => null}
      onClose={() => {}}
    />,
  );
}
