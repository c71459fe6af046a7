import { ChevronDownIcon, XIcon } from 'lucide-react';
import { useId, useState } from 'react';
import { NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import {
  buttonLinkClass,
  buttonPrimaryClass,
  buttonQuietClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { phraseWrappingTextClass } from '#screens/kit/basics/controlClasses.ts';
import { WINDOW_CLOSE_LABEL } from '#screens/kit/windows/windowLooks.ts';
import { useAppBusy } from '#screens/session/busyWorkStores.ts';
import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { parseReleaseNotes } from './releaseNotes.ts';
import { useRestart } from './useRestart.ts';
import { type AppUpdate, useUpdaterState } from './useUpdaterState.ts';

/** Offers a restart into a downloaded update. */
export function AppUpdateBanner({
  appUpdate = windowBridge().appUpdate,
}: {
  readonly appUpdate?: AppUpdate | undefined;
}) {
  const updaterState = useUpdaterState(appUpdate, readUpdaterState, logReadingFailure);
  // Whatever the updater tells next brings the card back, with its details closed.
  const [dismissedState, setDismissedState] = useState<UpdaterState | null>(null);
  const [detailedState, setDetailedState] = useState<UpdaterState | null>(null);
  const { isRestarting, restart } = useRestart(appUpdate, logRestartFailure);
  const titleId = useId();
  if (!updaterState?.ready || updaterState === dismissedState) return null;
  const { version, releaseNotes } = updaterState;
  const notes = parseReleaseNotes(releaseNotes);
  const areDetailsOpen = updaterState === detailedState;
  const dismiss = () => setDismissedState(updaterState);
  return (
    <section
      aria-labelledby={titleId}
      className={cn(
        'fixed right-4 bottom-4 z-popover flex max-h-[calc(100dvh-2rem)] w-[min(24rem,calc(100vw-2rem))] flex-col gap-3 overflow-y-auto rounded-xl border bg-white p-4 shadow-xl',
        // Above the tabs of a narrow frame.
        'max-lg:bottom-20 max-lg:max-h-[calc(100dvh-6rem)]',
        notes?.required ? 'border-2 border-mark' : 'border-line-strong',
      )}
    >
      <div className="flex items-start gap-2">
        <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2 gap-y-1">
          <h2 id={titleId} className={cn('font-semibold', phraseWrappingTextClass)}>
            {version
              ? `新しいバージョン ${version} を準備しました`
              : '新しいバージョンを準備しました'}
          </h2>
          {notes?.required && (
            <span className="rounded-sm bg-warning-ground px-1.5 py-0.5 text-xs font-semibold text-warning">
              必ず更新
            </span>
          )}
        </div>
        <button
          type="button"
          aria-label={WINDOW_CLOSE_LABEL}
          onClick={dismiss}
          className={cn(buttonQuietClass, '-mt-1 -mr-1 size-7 p-0')}
        >
          <XIcon aria-hidden="true" />
        </button>
      </div>
      {notes && (
        <ReleaseNotes
          notes={notes}
          areDetailsOpen={areDetailsOpen}
          onToggle={() => setDetailedState(areDetailsOpen ? null : updaterState)}
        />
      )}
      <RestartOffer
        isRequired={notes?.required ?? false}
        isRestarting={isRestarting}
        onRestart={restart}
        onLater={dismiss}
      />
    </section>
  );
}

function ReleaseNotes({
  notes: { summary, details },
  areDetailsOpen,
  onToggle,
}: {
  readonly notes: NonNullable<ReturnType<typeof parseReleaseNotes>>;
  readonly areDetailsOpen: boolean;
  readonly onToggle: () => void;
}) {
  return (
    <div className="flex flex-col items-start gap-1">
      <p className={cn('leading-6 text-ink-soft', !areDetailsOpen && 'line-clamp-2')}>{summary}</p>
      {details.length > 0 && (
        <button
          type="button"
          aria-expanded={areDetailsOpen}
          onClick={onToggle}
          className={cn(buttonLinkClass, '-ml-2')}
        >
          {areDetailsOpen ? '詳細を閉じる' : '詳細を見る'}
          <ChevronDownIcon aria-hidden="true" className={cn(areDetailsOpen && 'rotate-180')} />
        </button>
      )}
      {areDetailsOpen && (
        <div className="max-h-48 w-full overflow-y-auto rounded-lg bg-fill p-3 text-xs leading-5">
          {details.map(({ kind, text }, position) =>
            kind === 'heading' ? (
              // biome-ignore lint/suspicious/noArrayIndexKey: the same line may stand twice in the notes
              <p key={position} className="font-semibold not-first:mt-2">
                {text}
              </p>
            ) : (
              // biome-ignore lint/suspicious/noArrayIndexKey: the same line may stand twice in the notes
              <p key={position} className="flex gap-1.5">
                <span aria-hidden="true">—</span>
                <span className="min-w-0 wrap-anywhere">{text}</span>
              </p>
            ),
          )}
        </div>
      )}
    </div>
  );
}

function RestartOffer({
  isRequired,
  isRestarting,
  onRestart,
  onLater,
}: {
  readonly isRequired: boolean;
  readonly isRestarting: boolean;
  readonly onRestart: () => void;
  readonly onLater: () => void;
}) {
  const { busy, labels } = useAppBusy();
  return (
    <>
      <p className="text-xs leading-5 text-ink-faint">
        {isRequired
          ? '不具合の修正を含みます。お手数ですが再起動をお願いします。'
          : '再起動すると適用されます。Selvio を閉じて 10 分たつと、自動で適用されます。'}
      </p>
      {busy && (
        <NoticeBand
          tone={NoticeBandTone.ATTENTION}
          text={`${labels[0] ?? '処理'}が実行中のため、今は再起動できません。`}
          supplement="途中で終了すると出品が中途半端な状態で止まります。"
          isSupplementForWidePlacementOnly={false}
        />
      )}
      <div className="flex flex-wrap justify-end gap-2">
        <button
          type="button"
          disabled={isRestarting}
          onClick={onLater}
          className={buttonQuietClass}
        >
          あとで
        </button>
        <button
          type="button"
          disabled={busy || isRestarting}
          onClick={onRestart}
          className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
        >
          {isRestarting ? '再起動中…' : '今すぐ再起動'}
        </button>
      </div>
    </>
  );
}

function readUpdaterState(appUpdate: AppUpdate): Promise<UpdaterState> {
  return appUpdate.getState();
}

function logReadingFailure(failure: unknown): void {
  console.warn('[AppUpdateBanner] getState 失敗', failure);
}

function logRestartFailure(failure: unknown): void {
  console.error('[AppUpdateBanner] restart 失敗', failure);
}
