import { useCallback, useEffect, useState } from 'react';

/** What a later reading shows when something was done although its answer got lost. */
type SoughtResult<Read> = {
  readonly isDoneOn: (read: Read) => boolean;
  readonly onFoundDone: () => void;
};

/**
 * Gives what looks for a result from now on, in place of the one before. Null ends the looking. The
 * present reading tells nothing: it may be from before a change that the lost one takes back.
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
