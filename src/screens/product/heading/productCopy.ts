import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

export enum ProductCopyEnd {
  COPIED = 'COPIED',
  FAILED = 'FAILED',
}

export type ProductCopyOutcome =
  | {
      readonly end: ProductCopyEnd.COPIED;
      readonly copiedProductId: number;
      readonly text: string;
    }
  | { readonly end: ProductCopyEnd.FAILED; readonly notice: CustomerNotice };

export const PRODUCT_COPY_OPERATION_LABEL = '複製して新しい商品を作る';

/** A copy of a bundle could be sold nowhere. */
export function isProductCopyOffered(
  { bundlePage, state }: Pick<ProductDetail, 'bundlePage' | 'state'>,
  hasProductCopyServerPort: boolean,
): boolean {
  return hasProductCopyServerPort && state === ProductState.ACTIVE && !bundlePage;
}

export function productCopyOutcomeOf(
  answer: ServerAnswer<{ readonly copiedProductId: number }>,
): ProductCopyOutcome {
  return answer.kind === ServerAnswerKind.DONE
    ? {
        end: ProductCopyEnd.COPIED,
        copiedProductId: answer.doneBody.copiedProductId,
        text: '複製しました。',
      }
    : { end: ProductCopyEnd.FAILED, notice: failureNoticeOf(answer) };
}
