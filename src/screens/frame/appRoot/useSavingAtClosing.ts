import { useEffect } from 'react';
import type { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';

/**
 * Whoever closes the window has finished typing. Who only looks at another application has not, and a
 * covered window counts as hidden too: so it is the host process that tells the one from the other.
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
