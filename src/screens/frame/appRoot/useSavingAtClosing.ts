import { useEffect } from 'react';
import type { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

/** How the host process lets the page save before its window or Selvio goes. */
export type MainWindowClosing = {
  /** The seller has closed the window. It is only hidden, and Selvio goes on. */
  readonly onClosedBySeller: (listener: () => void) => Removal;
  /** Selvio is about to end, and asks whether everything typed is saved. */
  readonly onSavingBeforeEnd: (save: () => Promise<boolean>) => Removal;
};

/** Whoever closes the window has finished typing. Who only looks at another application has not. */
export function useSavingAtClosing(
  savingAccounts: SavingAccounts,
  closing: MainWindowClosing | undefined,
): void {
  useEffect(() => {
    const removals = [
      closing?.onClosedBySeller(() => void savingAccounts.flush()),
      closing?.onSavingBeforeEnd(() => savingAccounts.flush()),
    ];
    return () => {
      for (const remove of removals) remove?.();
    };
  }, [savingAccounts, closing]);
}
