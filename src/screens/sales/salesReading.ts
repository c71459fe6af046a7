import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { MessageThreadTargetKindsOfAccount } from '#screens/session/executorRequests/executorMessageThreadTargetKindsPort.ts';
import { noticeOfSaleAnswer } from './saleNotices.ts';

/** Keeps the moment of the reading: how long ago something happened is told from there. */
export type SalesReading<Content> = RecordReading<SalesRecord<Content>>;

export type SalesRecord<Content> = { readonly content: Content; readonly readAt: Date };

/** Which messages the executor can show: more of them once it knows another login. */
export type TargetKindsReading = RecordReading<readonly MessageThreadTargetKindsOfAccount[]>;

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
