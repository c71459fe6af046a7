import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { confirmDialog, settleConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { beginAppBusy } from '#screens/session/busyWorkStores.ts';
import { UNCONNECTED_SELVIO_APP_SCREEN_HOST } from '#screens/session/screenHost/screenHost.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { ScreenHostProvider } from '#screens/session/screenHost/useScreenHost.tsx';
import { createUpdateRequiredStore } from '#screens/session/updateRequiredStore.ts';
import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';
import { AppUpdateBanner } from './AppUpdateBanner.tsx';
import { UpdateRequiredOverlay } from './UpdateRequiredOverlay.tsx';

const READY: UpdaterState = {
  ready: true,
  version: '2.14.0',
  releaseNotes: null,
  mandatory: true,
  phase: 'ready',
  progress: null,
  error: null,
  failures: 0,
};
const NOT_READY: UpdaterState = { ...READY, ready: false, phase: 'checking' };

const restartButton = page.getByRole('button', { name: '今すぐ再起動' });

afterEach(() => {
  vi.useRealTimers();
});

function updaterWith(firstState: UpdaterState) {
  const listeners = new Set<(state: UpdaterState) => void>();
  return {
    restart: vi.fn(async () => false),
    getState: async () => firstState,
    require: async () => firstState,
    onState: (listener: (state: UpdaterState) => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    tell: (state: UpdaterState) => {
      for (const listener of listeners) listener(state);
    },
  };
}

function drawOverlay(appUpdate: ReturnType<typeof updaterWith>) {
  const store = createUpdateRequiredStore(() => 0);
  draw(
    <>
      <ConfirmDialogHost />
      <UpdateRequiredOverlay store={store} appUpdate={appUpdate} />
    </>,
  );
  return store;
}

test('a required update covers even an open question, and keeps the keys to itself', async () => {
  const appUpdate = updaterWith(NOT_READY);
  const store = drawOverlay(appUpdate);
  const isConfirmed = confirmDialog({ title: '写真を削除しますか？' });
  await expect.element(page.getByRole('dialog')).toBeVisible();
  store.report({ minVersion: null, downloadUrl: null });

  await expect
    .element(page.getByRole('alertdialog'))
    .toHaveAccessibleName('Selvio の更新が必要です');
  const downloadPage = page.getByRole('button', { name: 'ダウンロードページを開く' });
  await expect.element(downloadPage).toHaveFocus();
  appUpdate.tell(READY);
  await expect.element(restartButton).toBeEnabled();
  await userEvent.keyboard('{Escape}{Tab}');
  await expect.element(restartButton).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(downloadPage).toHaveFocus();
  await page.getByRole('heading', { name: 'Selvio の更新が必要です' }).click();

  settleConfirmation(true);
  expect(await isConfirmed).toBe(true);
});

test('a page in a browser has the new version once it is loaded again', async () => {
  const store = createUpdateRequiredStore(() => 0);
  const host = {
    ...UNCONNECTED_SELVIO_APP_SCREEN_HOST,
    hostKind: ScreenHostKind.WEB_SCREEN,
  };
  draw(
    <ScreenHostProvider screenHost={host}>
      <UpdateRequiredOverlay store={store} />
    </ScreenHostProvider>,
  );
  store.report({ minVersion: null, downloadUrl: null });
  await expect.element(page.getByRole('button', { name: '再読み込み' })).toHaveFocus();
  await expect.element(restartButton).not.toBeInTheDocument();
});

test('a required update waits for work, counts down, and restarts once', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const appUpdate = updaterWith(READY);
  const restarting = Promise.withResolvers<boolean>();
  appUpdate.restart.mockReturnValue(restarting.promise);
  const endWork = beginAppBusy('一括操作');
  drawOverlay(appUpdate).report({ minVersion: null, downloadUrl: null });
  await expect.element(page.getByText(/実行中の処理（一括操作）/)).toBeVisible();
  await expect.element(restartButton).toBeDisabled();
  await vi.advanceTimersByTimeAsync(60_000);

  endWork();
  await vi.advanceTimersByTimeAsync(10_000);
  await expect.element(page.getByText(/あと 25 秒で再起動/)).toBeVisible();
  expect(appUpdate.restart).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(26_000);
  // The executor may need long to end its work.
  await vi.advanceTimersByTimeAsync(150_000);
  await expect.element(page.getByText('再起動しています…')).toBeVisible();
  restarting.resolve(false);
  await expect.element(page.getByText(/再起動できませんでした/)).toBeVisible();
  expect(appUpdate.restart).toHaveBeenCalledOnce();
  await expect.element(restartButton).toBeEnabled();
});

test('an update can wait, and a refused restart can be asked for again', async () => {
  const appUpdate = updaterWith(READY);
  draw(<AppUpdateBanner appUpdate={appUpdate} />);
  const card = page.getByRole('region', { name: '新しいバージョン 2.14.0 を準備しました' });
  await restartButton.click();
  expect(appUpdate.restart).toHaveBeenCalledOnce();
  await expect.element(restartButton).toBeEnabled();
  await page.getByRole('button', { name: 'あとで' }).click();
  await expect.element(card).not.toBeInTheDocument();
  appUpdate.tell({ ...READY });
  await expect.element(card).toBeVisible();
  const endWork = beginAppBusy('一括操作');
  await expect.element(restartButton).toBeDisabled();
  endWork();
});
