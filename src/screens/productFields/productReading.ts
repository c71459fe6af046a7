import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { ReadingAnswer, ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** That a product is gone is read like the product itself; a failed reading keeps what was read. */
export type ReadProduct =
  | { readonly product: ProductDetail; readonly absenceNotice: null }
  | { readonly product: null; readonly absenceNotice: CustomerNotice };

export function productReadingAnswerOf(
  answer: ServerAnswer<ProductDetail>,
): ReadingAnswer<ReadProduct> {
  if (answer.kind === ServerAnswerKind.DONE) {
    return { isRead: true, record: { product: answer.doneBody, absenceNotice: null } };
  }
  const notice = noticeOfFailedAnswer(answer);
  return answer.kind === ServerAnswerKind.ABSENT
    ? { isRead: true, record: { product: null, absenceNotice: notice } }
    : { isRead: false, notice };
}

/** For the first time: nothing stands there yet. */
export function isOpenedProductBeingRead({ record, notice }: ReadRecord<ReadProduct>): boolean {
  return record === null && notice === null;
}
