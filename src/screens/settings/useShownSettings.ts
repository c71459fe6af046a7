import { useSyncExternalStore } from 'react';
import { type ReadValue, SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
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
  /** Some edit of the settings is on its way. All editors are disabled then. */
  readonly isSending: boolean;
  /**
   * Saves after all earlier edits, from the settings as they are by then. They are in doubt after a lost
   * answer: then also what seems to apply has to be sent.
   */
  readonly saveInTurn: <
    End extends { readonly end: SaveEnd; readonly savedEdit: Partial<Settings> | null },
  >(
    save: (current: Settings, isInDoubt: boolean) => Promise<End>,
    /** Reads the settings anew, before they are given to `save`. */
    readFirst?: () => Promise<void>,
  ) => Promise<End>;
  /** For a change that failed when its editor had gone. */
  readonly tellUnsavedChange: SavingAccount['tellUnsavedChange'];
};

/** A record id stands for one record: the common settings, or a marketplace's preference. */
export function useShownSettings<Settings extends object>(
  { account, savedSettings }: SettingsSavingPlace,
  recordId: string,
  read: ReadValue<Settings>,
): ShownSettings<Settings> {
  useSyncExternalStore(account.listenForChange, account.changeCount);
  const latestRead = useLatestValue(read);
  return {
    settings: savedSettings.over(recordId, read),
    isSending: account.isSaving(),
    tellUnsavedChange: account.tellUnsavedChange,
    saveInTurn: (save, readFirst) =>
      account.enqueue('settings', async () => {
        await readFirst?.();
        const end = await save(
          savedSettings.over(recordId, latestRead.current),
          savedSettings.isInDoubt(recordId, latestRead.current),
        );
        if (end.savedEdit) savedSettings.remember(recordId, end.savedEdit);
        if (end.end === SaveEnd.NOT_REACHED) savedSettings.doubt(recordId);
        return end;
      }),
  };
}
