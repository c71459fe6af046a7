/** How the seller has moved through the list so far. Times are in milliseconds. */
export type ReadingPace = {
  readonly hasReadFirstTarget: boolean;
  readonly lastMovedAt: number | null;
};

export enum ReadingStart {
  READ_NOW = 'READ_NOW',
  READ_AFTER_PAUSE = 'READ_AFTER_PAUSE',
}

export const READING_PACE_ON_OPENING: ReadingPace = {
  hasReadFirstTarget: false,
  lastMovedAt: null,
};
export const SUCCESSIVE_MOVE_MILLISECONDS = 300;

/** A single move is read at once; of several quick ones only where the seller stops. */
export function readingStartAfterTargetChange(
  { hasReadFirstTarget, lastMovedAt }: ReadingPace,
  now: number,
): { readonly readingStart: ReadingStart; readonly paceAfter: ReadingPace } {
  if (!hasReadFirstTarget) {
    return {
      readingStart: ReadingStart.READ_NOW,
      paceAfter: { hasReadFirstTarget: true, lastMovedAt: null },
    };
  }
  const isSuccessive = lastMovedAt !== null && now - lastMovedAt < SUCCESSIVE_MOVE_MILLISECONDS;
  return {
    readingStart: isSuccessive ? ReadingStart.READ_AFTER_PAUSE : ReadingStart.READ_NOW,
    paceAfter: { hasReadFirstTarget: true, lastMovedAt: now },
  };
}
