import { useSyncExternalStore } from 'react';
import type { ReadValue } from '#screens/catalogue/saving/savedField.ts';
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
  /** Saves after all earlier edits, from the settings as they are by then. */
  readonly saveInTurn: <End extends { readonly savedEdit: Partial<Settings> | null }>(
    save: (current: Settings) => Promise<End>,
  ) => Promise<End>;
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
    saveInTurn: (save) =>
      account.enqueue('settings', async () => {
        const end = await save(savedSettings.over(recordId, latestRead.current));
        if (end.savedEdit) savedSettings.remember(recordId, end.savedEdit);
        return end;
      }),
  };
}
