export type OperationProgressBandView = {
  readonly countText: string;
  /** A whole number from 0 to 100. */
  readonly percent: number;
  readonly isFinished: boolean;
  readonly waitingText: string | null;
};

export enum WorkLineTone {
  PLAIN = 'plain',
  ATTENTION = 'attention',
  DANGER = 'danger',
  SUCCESS = 'success',
  WAITING = 'waiting',
}

/** What a work line opens: a screen, or whatever its action does. */
export enum WorkLineOpeningTargetKind {
  SCREEN = 'screen',
  PRESS = 'press',
}

export const MAX_WORK_LINE_OPERATIONS = 2;

export function operationProgressBandOf({
  finishedCount,
  totalCount,
  isAwaitingOperatingDevice,
}: {
  readonly finishedCount: number;
  readonly totalCount: number;
  readonly isAwaitingOperatingDevice: boolean;
}): OperationProgressBandView {
  const isFinished = totalCount > 0 && finishedCount >= totalCount;
  return {
    countText: `${finishedCount} / ${totalCount}`,
    percent: totalCount === 0 ? 0 : Math.min(Math.floor((finishedCount * 100) / totalCount), 100),
    isFinished,
    waitingText: isAwaitingOperatingDevice && !isFinished ? 'メイン PC の受け取り待ち' : null,
  };
}

export function shownWorkLineOperationsOf<Operation>(
  operations?: readonly Operation[] | null,
): readonly Operation[] {
  return operations?.slice(0, MAX_WORK_LINE_OPERATIONS) ?? [];
}
