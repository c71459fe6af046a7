import { useCallback, useSyncExternalStore } from 'react';
import type { ReadingAnswer, RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';

const REREADING_AFTER_FAILURE_MILLISECONDS = 30_000;

/**
 * What the frame shows around the screens: null before the first answer, and without a reading. Nobody
 * is told of one that fails, and the next occasion may be hours away: so it is soon read again.
 */
export function useFrameReading<RecordValue>(reading: RecordReading<RecordValue> | null): {
  readonly record: RecordValue | null;
  readonly reread: () => Promise<void>;
} {
  const reread = useCallback(async () => reading?.reread(), [reading]);
  const rereadAfterFailure = useCallback(async () => {
    if (reading?.latest().notice) await reading.reread();
  }, [reading]);
  useRepeatedReread(rereadAfterFailure, REREADING_AFTER_FAILURE_MILLISECONDS);
  return { record: useLatestRecord(reading), reread };
}

export function useLatestRecord<RecordValue>(
  reading: RecordReading<RecordValue> | null,
): RecordValue | null {
  return useSyncExternalStore(
    reading?.listenForChange ?? listenToNothing,
    () => reading?.latest().record ?? null,
  );
}

export async function readForFrame<DoneBody>(
  portName: string,
  read: () => Promise<ServerAnswer<DoneBody>>,
): Promise<ReadingAnswer<DoneBody>> {
  const answer = await answerForFrame(portName, read);
  return answer.kind === ServerAnswerKind.DONE
    ? { isRead: true, record: answer.doneBody }
    : { isRead: false, notice: noticeOfFailedAnswer(answer) };
}

/** `portName` says in the log which port has thrown, though ports answer whatever happens. */
export async function answerForFrame<DoneBody>(
  portName: string,
  read: () => Promise<ServerAnswer<DoneBody>>,
): Promise<ServerAnswer<DoneBody>> {
  try {
    return await read();
  } catch (failure) {
    console.error(`[screenFrame] ${portName}が投げた（約束は投げない）`, failure);
    return { kind: ServerAnswerKind.NOT_REACHED };
  }
}

const listenToNothing = () => () => {};
