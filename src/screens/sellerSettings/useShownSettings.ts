import { useSyncExternalStore } from 'react';
import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import { type ReadValue, SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import type { SavedSettings } from './savedSettings.ts';

/** One for all pages of the settings. */
export type SettingsSavingPlace = {
  readonly account: SavingAccount;
  readonly savedSettings: SavedSettings;
};

/** One record of the settings as all of its editors show it. */
export type ShownSettings<Settings extends object> = {
  /** As read, with what was saved since. */
  readonly settings: Settings;
  /** An answer got lost, and no reading has told yet whether its edit arrived. */
  readonly isInDoubt: boolean;
  /** Some edit of the settings is on its way. All editors are disabled then. */
  readonly isSending: boolean;
  /**
   * Saves after all earlier edits. `save` gets the settings as they are by then. If they are in doubt after a
   * lost answer, it also has to send what seems to apply already. With a notice they could not be read anew,
   * and nothing may be built on them.
   */
  readonly saveInTurn: <
    End extends { readonly end: SaveEnd; readonly savedEdit: Partial<Settings> | null },
  >(
    save: (
      current: Settings,
      isInDoubt: boolean,
      readingNotice: CustomerNotice | null,
    ) => Promise<End>,
  ) => Promise<End>;
  /** For a change that failed when its editor had gone. */
  readonly tellUnsavedChange: SavingAccount['tellUnsavedChange'];
};

/** A record id stands for one record: the common settings, or a marketplace's preference. */
export function useShownSettings<Settings extends object>(
  { account, savedSettings }: SettingsSavingPlace,
  recordId: string,
  read: ReadValue<Settings>,
  /**
   * For a record with a field that holds many values and is sent whole: another device may have set one of
   * them.
   */
  readAnew?: () => Promise<ReadRecord<Settings>>,
): ShownSettings<Settings> {
  useSyncExternalStore(account.listenForChange, account.changeCount);
  const latestRead = useLatestValue(read);
  return {
    settings: savedSettings.over(recordId, read),
    isInDoubt: savedSettings.isInDoubt(recordId, read),
    isSending: account.isSaving(),
    tellUnsavedChange: account.tellUnsavedChange,
    saveInTurn: (save) =>
      account.enqueue('settings', async () => {
        const { notice, record, readingNumber } = (await readAnew?.()) ?? NOT_READ_ANEW;
        const latest = record ? { value: record, readingNumber } : latestRead.current;
        const end = await save(
          savedSettings.over(recordId, latest),
          savedSettings.isInDoubt(recordId, latest),
          notice,
        );
        if (end.savedEdit) savedSettings.remember(recordId, end.savedEdit);
        if (end.end === SaveEnd.NOT_REACHED) savedSettings.doubt(recordId);
        return end;
      }),
  };
}

const NOT_READ_ANEW = { record: null, readingNumber: 0, notice: null };
