import { useEffect } from 'react';

/** Rereads this long after each answer, for as long as the part of the screen is shown. */
export function useRepeatedReread(reread: () => Promise<void>, pauseMilliseconds: number): void {
  useEffect(() => {
    let isShown = true;
    const repeat = async () => {
      try {
        await reread();
      } catch (failure) {
        console.error('[screenRereads] 読む口が投げた', failure);
      }
      if (isShown) timer = setTimeout(repeat, pauseMilliseconds);
    };
    let timer = setTimeout(repeat, pauseMilliseconds);
    return () => {
      isShown = false;
      clearTimeout(timer);
    };
  }, [reread, pauseMilliseconds]);
}
