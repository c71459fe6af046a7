import { useCallback, useEffect, useState } from 'react';

/** What a later reading shows when something was done although its answer got lost. */
type SoughtResult<Read> = {
  readonly isDoneOn: (read: Read) => boolean;
  readonly onFoundDone: () => void;
};

/**
 * After an answer was lost, call the returned function with the result to look for in later readings; null ends
 * the search. The present reading proves nothing: it may be from before the change that was to be undone.
 */
export function useLostAnswer<Read>(read: Read): (sought: SoughtResult<Read> | null) => void {
  const [sought, setSought] = useState<(SoughtResult<Read> & { readonly known: Read }) | null>(
    null,
  );
  useEffect(() => {
    if (!sought || read === sought.known || !sought.isDoneOn(read)) return;
    setSought(null);
    sought.onFoundDone();
  }, [sought, read]);
  return useCallback((next) => setSought(next && { ...next, known: read }), [read]);
}
