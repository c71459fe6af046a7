import { useEffect, useState } from 'react';

/** What a later reading shows when something was done although its answer got lost. */
type SoughtResult<Read> = {
  readonly isDoneOn: (read: Read) => boolean;
  readonly onFoundDone: () => void;
};

/** Gives what looks for a result from now on, in place of the one before. Null ends the looking. */
export function useLostAnswer<Read>(read: Read): (sought: SoughtResult<Read> | null) => void {
  const [sought, setSought] = useState<SoughtResult<Read> | null>(null);
  useEffect(() => {
    if (!sought?.isDoneOn(read)) return;
    setSought(null);
    sought.onFoundDone();
  }, [sought, read]);
  return setSought;
}
