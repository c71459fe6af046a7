import { useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { type ReadRecord, RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { callNotificationServer } from './callNotificationServer.ts';
import type { ProductReadingPort } from './notificationScreenPorts.ts';

export type ProductReading = ReadRecord<ProductDetail> & {
  readonly reread: () => Promise<void>;
};

/** The product that an answer window is about, the same one for as long as the window is open. */
export function useProductReading(
  { readProduct }: ProductReadingPort,
  productId: number,
): ProductReading {
  const [reading] = useState(
    () =>
      new RecordReading<ProductDetail>(async () => {
        const answer = await callNotificationServer('readProduct', () =>
          readProduct(productId, ScreenOperation.OPEN_PRODUCT_SCREEN),
        );
        return answer.kind === ServerAnswerKind.DONE
          ? { isRead: true, record: answer.doneBody }
          : { isRead: false, notice: noticeOfFailedAnswer(answer) };
      }),
  );
  return { ...useRecordReading(reading), reread: reading.reread };
}
