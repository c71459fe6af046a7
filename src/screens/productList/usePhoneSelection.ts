import { useCallback, useEffect, useMemo, useState } from 'react';
import type { PhoneSelection } from './reading/productListExtension.ts';

export function usePhoneSelection(isSelectingAtFirst: boolean): Required<PhoneSelection> {
  const [{ isSelecting, finishedRound }, setSelection] = useState({
    isSelecting: isSelectingAtFirst,
    finishedRound: 0,
  });
  const startSelecting = useCallback(
    () => setSelection((before) => ({ ...before, isSelecting: true })),
    [],
  );
  const finishSelecting = useCallback(
    () =>
      setSelection((before) => ({ isSelecting: false, finishedRound: before.finishedRound + 1 })),
    [],
  );
  return useMemo(
    () => ({ isSelecting, finishedRound, startSelecting, finishSelecting }),
    [isSelecting, finishedRound, startSelecting, finishSelecting],
  );
}

/** Ends a selection that the list no longer offers. `isOffered` is null while that isn't known. */
export function useSelectionEndedWhenNotOffered(
  { isSelecting, finishSelecting }: PhoneSelection,
  isOffered: boolean | null,
): void {
  useEffect(() => {
    if (isSelecting && isOffered === false) finishSelecting();
  }, [isSelecting, isOffered, finishSelecting]);
}
