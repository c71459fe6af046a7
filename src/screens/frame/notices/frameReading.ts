import { useCallback, useSyncExternalStore } from 'react';
import type { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  REREADING_AFTER_FAILURE_MILLISECONDS,
  useRepeatedReread,
} from '#screens/navigation/rereads/useRepeatedReread.ts';

/** Where no executor works, nothing else tells of new notices. */
export const NOTICE_REREADING_MILLISECONDS = 60_000;

/**
 * What the frame shows around the screens: null before the first answer, and without a reading. A failed
 * reading is soon repeated, since nobody is told of it, and the next occasion may be hours away.
 */
export function useFrameReading<RecordValue>(reading: RecordReading<RecordValue> | null): {
  readonly record: RecordValue | null;
  readonly reread: () => Promise<void>;
} {
  const reread = useCallback(async () => reading?.reread(), [reading]);
  const rereadAfterFailure = useCallback(async () => {
    if (reading?.latest().notice) await reading.reread();
  }, [reading]);
  useRepeatedReread(rereadAfterFailure, REREADING_AFTER_FAILURE_MILLISECONDS);
  return { record: useLatestRecord(reading), reread };
}

export function useLatestRecord<RecordValue>(
  reading: RecordReading<RecordValue> | null,
): RecordValue | null {
  return useSyncExternalStore(
    reading?.listenForChange ?? listenToNothing,
    () => reading?.latest().record ?? null,
  );
}

const listenToNothing = () => () => {};
