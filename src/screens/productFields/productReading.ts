import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ListingFieldValues } from '#screens/catalogue/product/listingFieldValues.ts';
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
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';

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

/** For a change that builds on what is there: another window may have changed it since it was shown. */
export function readProductNow(
  serverPort: Pick<ListingScreenServerPort, 'readProduct'>,
  productId: number,
): Promise<ServerAnswer<ProductDetail>> {
  return serverPort.readProduct(productId, ScreenOperation.RELOAD_PRODUCT_SCREEN);
}

export async function readListingFieldsNow(
  serverPort: Pick<ListingScreenServerPort, 'readProduct'>,
  productId: number,
  listingSettingId: number,
): Promise<ServerAnswer<ListingFieldValues>> {
  const answer = await readProductNow(serverPort, productId);
  if (answer.kind !== ServerAnswerKind.DONE) return answer;
  const settingNow = answer.doneBody.listingSettings.find(
    (one) => one.listingSettingId === listingSettingId,
  );
  return { ...answer, doneBody: settingNow?.listingFields ?? {} };
}

/** Whether the product is being read for the first time, so that nothing of it can be shown. */
export function isOpenedProductBeingRead({ record, notice }: ReadRecord<ReadProduct>): boolean {
  return record === null && notice === null;
}
