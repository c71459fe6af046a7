import { type ReactNode, useEffect, useState } from 'react';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { beginAppBusy } from '#screens/session/busyWorkStores.ts';
import { createUpdateRequiredStore } from '#screens/session/updateRequiredStore.ts';
import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';
import { AppUpdateBanner } from './AppUpdateBanner.tsx';
import { BULK_OPERATION_BUSY_LABEL } from './bulkOperationRestartBlocking.ts';
import { UpdateRequiredOverlay } from './UpdateRequiredOverlay.tsx';

const READY: UpdaterState = {
  ready: true,
  version: '2.14.0',
  releaseNotes: 'ラクマの出品が速くなりました。',
  mandatory: false,
  phase: 'ready',
  progress: null,
  error: null,
  failures: 0,
};

const REQUIRED_NOTES = `!必須
- 在庫が 1 点の商品が、まれに 2 つのフリマで売れたままになる不具合を直しました
- 取り込みが途中で止まることがある不具合を直しました

## 直したところ
- Yahoo!フリマの送料の計算
- 1,000 件を超える一括操作の途中の再起動
## 新しいところ
- 商品一覧の並び替え`;

export const samples = declareScreenSamples('app-update', '更新の知らせ', [
  sampleScene(StandardSampleScene.EMPTY, '必要な更新を探している', () =>
    overlay({ ready: false, phase: 'checking' }),
  ),
  sampleScene(StandardSampleScene.TYPICAL, '更新の準備ができた', () => banner({})),
  sampleScene(StandardSampleScene.EDGE, '必須の更新と一括操作', () => (
    <DuringBulkOperation>{banner({ releaseNotes: REQUIRED_NOTES })}</DuringBulkOperation>
  )),
  sampleScene('required-downloading', '必要な更新をダウンロードしている', () =>
    overlay({ ready: false, phase: 'downloading', progress: 64 }),
  ),
  sampleScene('required-failed', '必要な更新をダウンロードできない', () =>
    overlay({ ready: false, phase: 'error', error: 'インターネットに接続できませんでした。' }),
  ),
  sampleScene('required-waiting', '必要な更新が一括操作を待っている', () => (
    <DuringBulkOperation>{overlay({})}</DuringBulkOperation>
  )),
]);

function appUpdateWith(state: Partial<UpdaterState>) {
  const answer = async () => ({ ...READY, ...state });
  return { getState: answer, require: answer, onState: () => () => {}, restart: async () => false };
}

function banner(state: Partial<UpdaterState>) {
  return <SampleBanner state={state} />;
}

function SampleBanner({ state }: { readonly state: Partial<UpdaterState> }) {
  const [appUpdate] = useState(() => appUpdateWith(state));
  return <AppUpdateBanner appUpdate={appUpdate} />;
}

function overlay(state: Partial<UpdaterState>) {
  return <SampleOverlay state={state} />;
}

function SampleOverlay({ state }: { readonly state: Partial<UpdaterState> }) {
  const [appUpdate] = useState(() => appUpdateWith(state));
  const [store] = useState(() => {
    const updateRequired = createUpdateRequiredStore(() => 0);
    updateRequired.report({ minVersion: '2.14.0', downloadUrl: null });
    return updateRequired;
  });
  return <UpdateRequiredOverlay store={store} appUpdate={appUpdate} />;
}

function DuringBulkOperation({ children }: { readonly children: ReactNode }) {
  useEffect(() => beginAppBusy(BULK_OPERATION_BUSY_LABEL), []);
  return children;
}
