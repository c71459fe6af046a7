import { useEffect, useSyncExternalStore } from 'react';
import type { ReadRecord, RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';

/** Reads a record when its view opens and after every save, and draws anew after every reading. */
export function useRecordReading<RecordValue>(
  reading: RecordReading<RecordValue>,
  account?: SavingAccount,
): ReadRecord<RecordValue> {
  useEffect(() => {
    void reading.reread();
    return account?.listenForSaveEnd(reading.reread);
  }, [reading, account]);
  return useSyncExternalStore(reading.listenForChange, reading.latest);
}
