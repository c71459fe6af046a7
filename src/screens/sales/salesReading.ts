import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { noticeOfSaleAnswer } from './saleNotices.ts';

/** Keeps the moment of the reading: how long ago something happened is told from there. */
export type SalesReading<Content> = RecordReading<{
  readonly content: Content;
  readonly readAt: Date;
}>;

export function newSalesReading<Content>(
  read: () => Promise<ServerAnswer<Content>>,
): SalesReading<Content> {
  return new RecordReading(async () => {
    const answer = await read();
    return answer.kind === ServerAnswerKind.DONE
      ? { isRead: true, record: { content: answer.doneBody, readAt: new Date() } }
      : { isRead: false, notice: noticeOfSaleAnswer(answer) };
  });
}
