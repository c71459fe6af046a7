export enum DecidingStatusTone {
  PLAIN = 'plain',
  ATTENTION = 'attention',
  DANGER = 'danger',
}

export enum DecidingBandArrangement {
  /** Status and operations share one row, which wraps when it must. */
  SIDE_BY_SIDE = 'side-by-side',
  /** The status stands above the row of operations, where a row has no room for both. */
  STACKED = 'stacked',
  /** Full-width operations one under another, the primary first. */
  OPERATIONS_STACKED = 'operations-stacked',
}

export enum DecidingOperationIcon {
  CAMERA = 'camera',
  PHOTO_LIBRARY = 'photo-library',
  SPLIT = 'split',
  RESTORE = 'restore',
}

export enum DecidingBandPinning {
  /** Sticks to the bottom of the screen while the screen is narrow. */
  NARROW_SCREEN_BOTTOM = 'narrow-screen-bottom',
  NONE = 'none',
}

export type DecidingProgress = {
  readonly completedCount: number;
  readonly totalCount: number;
};

export const MAX_SECONDARY_DECIDING_OPERATIONS = 2;

/** From 0 to 100, not rounded. */
export function progressPercentOf({ completedCount, totalCount }: DecidingProgress): number {
  const share = completedCount / totalCount;
  if (totalCount <= 0 || !Number.isFinite(share)) return 0;
  return Math.min(Math.max(share * 100, 0), 100);
}

export function shownSecondaryOperationsOf<Operation>(
  operations?: readonly Operation[] | null,
): readonly Operation[] {
  return operations?.slice(0, MAX_SECONDARY_DECIDING_OPERATIONS) ?? [];
}
