import { useCallback, useState } from 'react';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';

const MINUTE_MILLISECONDS = 60_000;

/** Goes on from the moment of the latest reading, so that "1 分前" doesn't stand there for an hour. */
export function useMinuteClock(clock: { readonly now: () => Date }, readAt: Date): Date {
  const [latestMinute, setLatestMinute] = useState(readAt);
  const tick = useCallback(async () => setLatestMinute(clock.now()), [clock]);
  useRepeatedReread(tick, MINUTE_MILLISECONDS);
  return latestMinute > readAt ? latestMinute : readAt;
}
