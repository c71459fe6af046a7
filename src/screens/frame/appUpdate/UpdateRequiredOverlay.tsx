import {
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useSyncExternalStore,
} from 'react';
import { createPortal } from 'react-dom';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { phraseWrappingTextClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  backgroundWorkStore,
  useAppBusy,
  useBackgroundWork,
} from '#screens/session/busyWorkStores.ts';
import { DownloadPageButton } from '#screens/session/login/DownloadPageButton.tsx';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { updateRequiredStore } from '#screens/session/updateRequiredStore.ts';
import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { mandatoryRestartStatusOf } from './mandatoryRestartStatus.ts';
import { useMandatoryRestart } from './useMandatoryRestart.ts';
import { type AppUpdate, useUpdaterState } from './useUpdaterState.ts';

type UpdateRequiredOverlayInputs = {
  readonly store?: typeof updateRequiredStore;
  readonly backgroundWork?: typeof backgroundWorkStore;
  readonly appUpdate?: AppUpdate | undefined;
};

type MandatoryUpdateInputs = Required<Omit<UpdateRequiredOverlayInputs, 'appUpdate'>> & {
  readonly appUpdate: AppUpdate | undefined;
};

const TITLE = 'Selvio の更新が必要です';
const UPDATE_REQUIRED_TEXT = '新しいバージョンへの更新が必要になりました。';
const AUTOMATIC_WORK_STOPPED_TEXT = '売れた商品の確認などの自動の処理は止まります。';

export function useUpdateRequired(store = updateRequiredStore) {
  return useSyncExternalStore(store.subscribe, store.getSnapshot);
}

/** Covers everything once the server no longer serves this version, until the new one has started. */
export function UpdateRequiredOverlay({
  store = updateRequiredStore,
  backgroundWork = backgroundWorkStore,
  appUpdate = windowBridge().appUpdate,
}: UpdateRequiredOverlayInputs) {
  const isRequired = useUpdateRequired(store).required;
  const isWebPage = useScreenHost().hostKind === ScreenHostKind.WEB_SCREEN;
  // Beside the page's own tree, which an open window hides from screen readers.
  return (
    isRequired &&
    createPortal(
      isWebPage ? (
        <WebPageUpdate />
      ) : (
        <MandatoryUpdate store={store} backgroundWork={backgroundWork} appUpdate={appUpdate} />
      ),
      document.body,
    )
  );
}

/** In a browser a reload is enough: the server has the new version ready. */
function WebPageUpdate() {
  return (
    <CoveringDialog
      description={`${UPDATE_REQUIRED_TEXT}再読み込みすると、新しいバージョンになります。`}
    >
      <button
        type="button"
        onClick={() => location.reload()}
        className={cn(buttonPrimaryClass, buttonSizeClass.large)}
      >
        再読み込み
      </button>
    </CoveringDialog>
  );
}

function MandatoryUpdate({ store, backgroundWork, appUpdate }: MandatoryUpdateInputs) {
  const updaterState = useUpdaterState(appUpdate, requireUpdate, logRequireFailure);
  const appBusy = useAppBusy();
  const backgroundBusy = useBackgroundWork(backgroundWork);
  const busy = appBusy.busy || backgroundBusy.busy;
  const { plan, isRestarting, hasFailed, restart } = useMandatoryRestart(
    appUpdate,
    updaterState,
    busy,
  );
  const status = mandatoryRestartStatusOf({
    plan,
    isRestarting,
    hasFailed,
    updaterState,
    busyLabels: [...appBusy.labels, ...backgroundBusy.labels],
  });
  useEffect(notifyOutsideSelvio, []);
  const canRestart =
    updaterState?.ready === true && !busy && updaterState.phase !== 'unsupported' && !isRestarting;
  return (
    <CoveringDialog
      description={`${UPDATE_REQUIRED_TEXT}自動でダウンロードし、準備ができたら再起動して更新します。更新が終わるまで、${AUTOMATIC_WORK_STOPPED_TEXT}`}
    >
      <StatusLine {...status} />
      {updaterState?.phase === 'downloading' && !updaterState.ready && (
        <DownloadProgress percent={updaterState.progress ?? 0} />
      )}
      <div className="flex flex-wrap gap-2">
        <button
          type="button"
          disabled={!canRestart}
          onClick={restart}
          className={cn(buttonPrimaryClass, buttonSizeClass.large)}
        >
          今すぐ再起動
        </button>
        <DownloadPageButton store={store} size="large" />
      </div>
      <p className="text-xs leading-5 text-ink-faint">
        うまく更新できないときは、ダウンロードページから新しいバージョンをインストールしてください。
      </p>
    </CoveringDialog>
  );
}

function CoveringDialog({
  description,
  children,
}: {
  readonly description: string;
  readonly children: ReactNode;
}) {
  const dialog = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  const descriptionId = useId();
  useEffect(() => {
    // The browser's topmost layer lies above every window and toast, and leaves nothing else to press.
    dialog.current?.showModal();
    // A window below the overlay would close at Escape.
    const swallowEscape = (event: globalThis.KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    addEventListener('keydown', swallowEscape, { capture: true });
    return () => removeEventListener('keydown', swallowEscape, { capture: true });
  }, []);
  return (
    <dialog
      ref={dialog}
      role="alertdialog"
      aria-labelledby={titleId}
      aria-describedby={descriptionId}
      onKeyDown={moveFocusAmongButtons}
      // A window below would take a press on the overlay for one outside itself.
      onPointerDown={(event) => event.stopPropagation()}
      className="pointer-events-auto m-0 flex size-full max-h-none max-w-none items-center justify-center overflow-y-auto bg-canvas p-4 text-ink"
    >
      <div className={cn(surfaceClass, 'my-auto flex w-full max-w-lg flex-col gap-4 p-6')}>
        <h2 id={titleId} className={cn('text-xl font-semibold', phraseWrappingTextClass)}>
          {TITLE}
        </h2>
        <p id={descriptionId} className="leading-6 text-ink-soft">
          {description}
        </p>
        {children}
      </div>
    </dialog>
  );
}

const STATUS_CLASS = {
  alarm: 'bg-danger-ground text-danger',
  caution: 'bg-warning-ground text-warning',
  plain: 'bg-fill text-ink',
} as const;

function StatusLine({ tone, text }: ReturnType<typeof mandatoryRestartStatusOf>) {
  return (
    <p
      role={tone === 'alarm' ? 'alert' : 'status'}
      className={cn('rounded-lg p-3 leading-6 font-medium tabular-nums', STATUS_CLASS[tone])}
    >
      {text}
    </p>
  );
}

function DownloadProgress({ percent }: { readonly percent: number }) {
  return (
    <div
      role="progressbar"
      aria-label="ダウンロード"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      className="h-1.5 overflow-hidden rounded-full bg-fill"
    >
      <div className="h-full bg-accent" style={{ width: `${percent}%` }} />
    </div>
  );
}

function moveFocusAmongButtons(event: KeyboardEvent<HTMLDialogElement>): void {
  if (event.key !== 'Tab') return;
  event.preventDefault();
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('button:enabled')];
  const focused = buttons.findIndex((button) => button.matches(':focus'));
  const next = event.shiftKey ? Math.max(focused, 0) - 1 : (focused + 1) % buttons.length;
  buttons.at(next)?.focus();
}

function requireUpdate(appUpdate: AppUpdate): Promise<UpdaterState> {
  return appUpdate.require();
}

function logRequireFailure(failure: unknown): void {
  console.error('[updateRequired] app-update:require 失敗', failure);
}

/** The seller may be looking elsewhere, while sales are no longer noticed. */
function notifyOutsideSelvio(): void {
  if (!('Notification' in globalThis)) return;
  try {
    new Notification(TITLE, {
      body: `新しいバージョンに自動で更新します。更新が終わるまで、${AUTOMATIC_WORK_STOPPED_TEXT}`,
    });
  } catch (failure) {
    console.warn('[updateRequired] OS の通知に失敗', failure);
  }
}
