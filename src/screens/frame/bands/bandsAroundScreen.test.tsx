import { useLocation } from 'react-router';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { sampleItemCountsOf } from '#screens/bulkHistory/sampleBulkHistory.ts';
import type {
  FinishedItemCounts,
  RunningBulkOperation,
} from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import {
  useCanLogInToPlatformsHere,
  useFrameBandsReadingRequest,
  useRereadOnBulkOperationEnd,
} from '#screens/navigation/frameBandsHandedDown.tsx';
import { FrameBands } from './FrameBands.tsx';
import { SAMPLE_RELISTING } from './sampleRelisting.ts';
import type { FrameBandsPorts } from './useFrameBands.ts';

const STARTED_WITHDRAWAL = {
  bulkOperationId: '11',
  operationKind: BulkOperationKind.WITHDRAW,
  itemCount: 2,
};
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED };
const rereadScreen = vi.fn();
const workLine = page.getByRole('region', { name: '一括の進み具合' });

beforeEach(async () => {
  rereadScreen.mockReset();
  await page.viewport(1280, 800);
});

test('a bulk operation is aborted from its line, and its end leads to the result', async () => {
  const { port, state } = serverWith([SAMPLE_RELISTING]);
  drawBands(port);
  await expect.element(workLine).toMatchTextContent(/^再出品しています 4 \/ 10/);
  // The line keeps its button over the history, which itself can't abort a running operation.
  await workLine.getByRole('button', { name: /詳しく/ }).click();
  await page.getByRole('link', { name: '一括の履歴を見る' }).click();
  await workLine.getByRole('button', { name: '中止' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '残りを中止する' }).click();
  await expect.element(workLine).toMatchTextContent(/中止しました/);
  expect(port.abortBulkOperation).toHaveBeenCalledExactlyOnceWith('9');
  expect(rereadScreen).not.toHaveBeenCalled();

  port.readFinishedBulkOperationOutcome.mockResolvedValue(NOT_REACHED as never);
  state.running = [];
  await page.getByRole('button', { name: '読み直す' }).click();
  await expect.element(workLine).toMatchTextContent(/終わりました/);
  expect(rereadScreen).toHaveBeenCalledOnce();
  await expect.poll(() => port.readFinishedBulkOperationOutcome).toHaveResolvedWith(NOT_REACHED);
  port.readFinishedBulkOperationOutcome.mockReset();
  await page.getByRole('button', { name: '読み直す' }).click();
  await workLine.getByRole('link', { name: /できなかった 2 件を見る/ }).click();
  await expect.element(page.getByText('/screens/bulk-history/9')).toBeVisible();
  await expect.element(workLine).not.toBeInTheDocument();
});

test('several operations open as a list, where a stopped one is answered', async () => {
  const stopped = { ...SAMPLE_RELISTING, bulkOperationId: '10', isAwaitingResumeAnswer: true };
  const { port, state } = serverWith([SAMPLE_RELISTING, stopped]);
  drawBands(port);
  await workLine.getByRole('button', { name: /詳しく/ }).click();
  const list = page.getByRole('dialog', { name: '終わっていない一括' });
  await list.getByRole('button', { name: '続きを送る' }).click();
  await expect.element(list.getByText('止まっています')).not.toBeInTheDocument();
  expect(port.answerResumeQuestion.mock.lastCall?.slice(0, 3)).toEqual([
    '10',
    'CONTINUE_SENDING',
    'this',
  ]);
  await list.getByRole('button', { name: '閉じる' }).click();

  state.running = [stopped];
  await page.getByRole('button', { name: '読み直す' }).click();
  const continuing = workLine.getByRole('button', { name: '続きを送る' });
  await expect.element(continuing).toBeVisible();

  // The line has no such button where it would lie on the screen's main one, or where the history has it.
  await page.viewport(900, 800);
  await expect.element(continuing).not.toBeInTheDocument();
  await page.viewport(1280, 800);
  await expect.element(continuing).toBeVisible();
  await workLine.getByRole('button', { name: /詳しく/ }).click();
  await list.getByRole('link', { name: '一括の履歴を見る' }).click();
  await expect.element(continuing).not.toBeInTheDocument();
  await expect.element(workLine).toMatchTextContent(/止まっています/);
  await page.viewport(900, 800);
  await expect.element(workLine).not.toMatchTextContent(/止まっています/);
});

async function endWithdrawalAtOnce(
  counts: Pick<FinishedItemCounts, 'itemCountByState' | 'declinedReasonCounts'>,
) {
  const { port } = serverWith([]);
  port.readFinishedBulkOperationOutcome.mockResolvedValue(
    done({ failedItemCount: 0, wasAborted: false }),
  );
  port.readFinishedItemCounts.mockResolvedValue(done({ ...counts, excludedPlatformCounts: [] }));
  drawBands(port);
  await page.getByRole('button', { name: '取り下げる' }).click();
  return port;
}

test('an operation that ended within its start is told, with what nobody had foreseen', async () => {
  await endWithdrawalAtOnce({
    itemCountByState: sampleItemCountsOf({ DECLINED: 2 }),
    declinedReasonCounts: [{ reason: 'PRODUCT_DELETION_NOT_CONFIRMED', itemCount: 2 }],
  });
  await expect.element(workLine).toMatchTextContent(/終わりました.*2 件.*商品ごと削除になる/);
  await workLine.getByRole('button', { name: '閉じる' }).click();
  await page.getByRole('button', { name: '読み直す' }).click();
  await expect.element(workLine).not.toBeInTheDocument();
});

test('what waits for an answer is told until the seller has given it', async () => {
  const port = await endWithdrawalAtOnce({
    itemCountByState: sampleItemCountsOf({ SUCCEEDED: 1, WARNING_HELD: 1 }),
    declinedReasonCounts: [],
  });
  await expect.element(workLine).toMatchTextContent(/1 件は警告で保留しています/);
  const itemCountByState = sampleItemCountsOf({ SUCCEEDED: 2 });
  port.readFinishedItemCounts.mockResolvedValue(
    done({ itemCountByState, declinedReasonCounts: [], excludedPlatformCounts: [] }),
  );
  await page.getByRole('button', { name: '読み直す' }).click();
  await expect.element(workLine).toMatchTextContent(/2 件すべてできました/);
});

test('a success leaves by itself, once the seller goes on', async () => {
  await endWithdrawalAtOnce({
    itemCountByState: sampleItemCountsOf({ SUCCEEDED: 2 }),
    declinedReasonCounts: [],
  });
  await expect.element(workLine).toMatchTextContent(/すべてできました/);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  vi.advanceTimersByTime(6000);
  await expect.element(workLine).toBeVisible();
  dispatchEvent(new PointerEvent('pointerdown'));
  vi.advanceTimersByTime(6000);
  await expect.element(workLine).not.toBeInTheDocument();
});

test('a main PC that has stopped elsewhere is told, and this one can take its place', async () => {
  const makeThisMainPc = vi.fn(async () => done(null));
  const { port, state, clock } = serverWith([SAMPLE_RELISTING], {
    deviceId: 'other',
    deviceName: '事務所',
    lastContactedAt: new Date(),
    isStopped: true,
  });
  drawBands(port, { makeThisMainPc, clock });
  const bands = page.getByRole('group', { name: 'お知らせの帯' });
  await expect.element(bands).toMatchTextContent(/メイン PC『事務所』の Selvio が止まっています/);
  await bands.getByRole('button', { name: /詳しく$/ }).click();
  const detail = page.getByRole('dialog', { name: 'メイン PC が止まっているとき' });
  await expect.element(detail.getByText(/^メイン PC で Selvio を開いてください/)).toBeVisible();
  await expect.element(page.getByText('ログイン: いいえ')).toBeInTheDocument();
  await detail.getByRole('button', { name: '閉じる' }).click();

  state.isReached = false;
  await page.getByRole('button', { name: '読み直す' }).click();
  state.now += 60_000;
  await page.getByRole('button', { name: '読み直す' }).click();
  await expect.element(bands).toMatchTextContent(/サーバにつながりません/);
  await expect.element(bands).toMatchTextContent(/メイン PC『事務所』の Selvio が止まっています/);
  await expect.element(workLine).toMatchTextContent(/^再出品しています 4 \/ 10/);

  await bands.getByRole('button', { name: /詳しく$/ }).click();
  await detail.getByRole('button', { name: 'この PC をメイン PC にする' }).click();
  await page.getByRole('button', { name: 'メイン PC にする', exact: true }).click();
  await expect.element(page.getByText('/screens/settings/main-pc')).toBeVisible();
  expect(makeThisMainPc).toHaveBeenCalledOnce();
});

function done<Body>(doneBody: Body) {
  return { kind: ServerAnswerKind.DONE as const, doneBody };
}

type OperatingDevice = {
  readonly deviceId: string;
  readonly deviceName: string;
  readonly lastContactedAt: Date;
  readonly isStopped: boolean;
};

function serverWith(
  running: readonly RunningBulkOperation[],
  operatingDevice: OperatingDevice | null = null,
) {
  const state = { running, isReached: true, now: Date.now() };
  const port = {
    readPlatformOperatingDevice: async () =>
      state.isReached ? done(operatingDevice) : NOT_REACHED,
    readRunningBulkOperations: async () => (state.isReached ? done(state.running) : NOT_REACHED),
    abortBulkOperation: vi.fn(async (_id: string) => done(undefined)),
    answerResumeQuestion: vi.fn(async (id: string, ..._answer: unknown[]) => {
      state.running = state.running.filter(({ bulkOperationId }) => bulkOperationId !== id);
      return done(undefined);
    }),
    readFinishedBulkOperationOutcome: vi.fn(async () =>
      done({ failedItemCount: 2, wasAborted: true }),
    ),
    readFinishedItemCounts: vi.fn(async () => done<FinishedItemCounts | null>(null)),
  };
  return { port, state, clock: { now: () => new Date(state.now) } };
}

function drawBands(serverPort: unknown, others: Partial<FrameBandsPorts> = {}): void {
  const ports = {
    serverPort: serverPort as FrameBandsPorts['serverPort'], // the answers that the bands read
    thisDeviceId: 'this',
    clock: { now: () => new Date() },
    ...others,
  };
  draw(
    <>
      <FrameBands ports={ports} historyPath="/screens/bulk-history">
        <Screen />
      </FrameBands>
      <ConfirmDialogHost />
    </>,
  );
}

function Screen() {
  const readBands = useFrameBandsReadingRequest();
  const canLogIn = useCanLogInToPlatformsHere();
  useRereadOnBulkOperationEnd(rereadScreen);
  return (
    <>
      <p>{useLocation().pathname}</p>
      <p>{`ログイン: ${canLogIn ? 'はい' : 'いいえ'}`}</p>
      <button type="button" onClick={() => readBands()}>
        読み直す
      </button>
      <button type="button" onClick={() => readBands(STARTED_WITHDRAWAL)}>
        取り下げる
      </button>
    </>
  );
}
