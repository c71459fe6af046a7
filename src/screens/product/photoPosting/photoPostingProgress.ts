import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import type { PhotoPostingSession } from './photoPostingSession.ts';

export type PhotoPostingProgressSending = Required<WindowBridge>['photoPosting'];

export type RunningPhotoPostingsReading = {
  readonly subscribe: (listener: () => void) => Removal;
  readonly readState: () => { readonly runningPostingIds: readonly string[] };
};

export function runningPhotoPostingsReadingOf(
  session: PhotoPostingSession,
): RunningPhotoPostingsReading {
  return {
    subscribe: session.subscribe,
    readState: () => ({ runningPostingIds: session.readRunningPostingIds() }),
  };
}

/** The host process asks before it ends Selvio while photos are being posted. */
export function sendPhotoPostingProgressOnChange(
  reading: RunningPhotoPostingsReading,
  sending: PhotoPostingProgressSending,
): Removal {
  let sentValue = false;
  const sendIfChanged = () => {
    const isInProgress = reading.readState().runningPostingIds.length > 0;
    if (isInProgress === sentValue) return;
    try {
      sending.sendPhotoPostingProgress(isInProgress);
      sentValue = isInProgress;
    } catch (failure) {
      console.error(
        `[photoPostingProgress] sendPhotoPostingProgressOnChange: 写真の投稿が途中か（${isInProgress}）を主のプロセスへ送る口が投げた（次の知らせでもう一度送る）`,
        failure,
      );
    }
  };
  sendIfChanged();
  return reading.subscribe(sendIfChanged);
}
