import { useMemo } from 'react';
import { type ReadRecord, RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { callImportServer } from './callImportServer.ts';

/** Another `read` makes another record, which is null until it is answered. */
export function useScreenReading<RecordValue>(
  operationName: string,
  read: () => Promise<ServerAnswer<RecordValue>>,
): ReadRecord<RecordValue> & { readonly reread: () => Promise<void> } {
  const reading = useMemo(() => newImportServerReading(operationName, read), [operationName, read]);
  return { ...useRecordReading(reading), reread: reading.reread };
}

export function newImportServerReading<RecordValue>(
  operationName: string,
  read: () => Promise<ServerAnswer<RecordValue>>,
): RecordReading<RecordValue> {
  return new RecordReading(async () => {
    const answer = await callImportServer(operationName, read);
    return answer.kind === ServerAnswerKind.DONE
      ? { isRead: true, record: answer.doneBody }
      : { isRead: false, notice: noticeOfFailedAnswer(answer) };
  });
}
