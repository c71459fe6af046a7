import { useEffect } from 'react';
import type { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';

/**
 * Saves what is typed when the seller closes the window. Only the host process can tell that: to the page, a
 * window that is covered looks just as hidden, and there the seller may still be typing.
 */
export function useSavingAtClosing(savingAccounts: Pick<SavingAccounts, 'flush'>): void {
  useEffect(() => {
    const { typedValues } = windowBridge();
    if (!typedValues) return;
    const removals = [
      typedValues.onWindowClosedBySeller(() => void savingAccounts.flush()),
      // Selvio ends only after the answer.
      typedValues.onSavingRequest(async (requestId) =>
        typedValues.reportSaved(requestId, await savingAccounts.flush()),
      ),
    ];
    void typedValues.reportReceiverPlaced();
    return () => {
      for (const remove of removals) remove();
    };
  }, [savingAccounts]);
}
