import { useEffect } from 'react';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** What could not be read is soon read again: nothing else may tell that the server is back. */
export const REREADING_AFTER_FAILURE_MILLISECONDS = 30_000;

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

/**
 * For what is read only once. After a failure it is read again, since no notice tells that it is missing.
 * `read` gives undefined where there is nothing to read.
 */
export function useReadingUntilRead(read: () => Promise<ServerAnswer | undefined>): void {
  useEffect(() => {
    let isShown = true;
    let timer: ReturnType<typeof setTimeout>;
    const readOnce = async () => {
      const answer = await read();
      if (!isShown || !answer || answer.kind === ServerAnswerKind.DONE) return;
      timer = setTimeout(readOnce, REREADING_AFTER_FAILURE_MILLISECONDS);
    };
    void readOnce();
    return () => {
      isShown = false;
      clearTimeout(timer);
    };
  }, [read]);
}
