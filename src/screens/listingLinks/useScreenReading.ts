import { useMemo } from 'react';
import { newServerReading, type ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';

/** Another `read` makes another record, which is null until it is answered. */
export function useScreenReading<RecordValue>(
  read: () => Promise<ServerAnswer<RecordValue>>,
): ReadRecord<RecordValue> & { readonly reread: () => Promise<void> } {
  const reading = useMemo(() => newServerReading(read), [read]);
  return { ...useRecordReading(reading), reread: reading.reread };
}
