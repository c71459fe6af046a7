import { relistExclusionTextOf } from '#screens/catalogue/bulkOperations/relisting.ts';
import { withBidLoss } from '#screens/catalogue/confirmations/bidLoss.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import { reasonTextOf } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { findListingSettingOf } from '#screens/catalogue/product/listingQueries.ts';
import { isLeftToBids } from '#screens/catalogue/product/listingsLeftToBids.ts';
import { awaitedInputsTextOf } from '#screens/catalogue/product/needsSettingLines.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { itemNamesNotReflectedOf } from '../facts/itemsNotReflected.ts';
import type { PricedProduct } from '../prices/platformLinePrice.ts';

/** Why the server doesn't relist one marketplace's listing of a product. */
export enum ProductRelistingRefusalReason {
  PRODUCT_ABSENT = 'PRODUCT_ABSENT',
  PRODUCT_WAITING_IN_OTHER_BULK_OPERATION = 'PRODUCT_WAITING_IN_OTHER_BULK_OPERATION',
  NOTHING_TO_RELIST_ON_PLATFORM = 'NOTHING_TO_RELIST_ON_PLATFORM',
  DRAWBACK_NOT_CONFIRMED = 'DRAWBACK_NOT_CONFIRMED',
}

export type RelistOffer = NonNullable<ProductDetail['relistOffers']>[number];

export const RELIST_BUTTON_LABEL = '再出品';
export const RELIST_TO_REFLECT_BUTTON_LABEL = '再出品して反映する';

export function relistOfferOf(
  relistOffers: readonly RelistOffer[] | null | undefined,
  platformCode: string,
): RelistOffer | null {
  return relistOffers?.find((offer) => offer.platformCode === platformCode) ?? null;
}

/** The marketplace refuses some changes on an open listing; a new one brings them. */
export function relistButtonLabelOf(hasItemsToReflect: boolean): string {
  return hasItemsToReflect ? RELIST_TO_REFLECT_BUTTON_LABEL : RELIST_BUTTON_LABEL;
}

export function relistUnavailableNoticeOf({
  isRelistable,
  refusalReason,
  declinedReason,
  errorNumber,
}: RelistOffer): CustomerNotice | null {
  if (isRelistable) return null;
  const text =
    declinedReason === null
      ? refusalReason && reasonTextOf(TEXT_BY_REFUSAL_REASON, refusalReason)
      : relistExclusionTextOf(declinedReason, []);
  return { text: text || '今は再出品できません。', errorNumber: errorNumber ?? '' };
}

export function relistConfirmationOf(
  platformName: string,
  listingSetting: Pick<ListingSetting, 'listingPages' | 'listingSwitches' | 'platformCode'>,
  product: PricedProduct,
): Confirmation {
  const reflectedItemNames = itemNamesNotReflectedOf(listingSetting);
  const reflected = { heading: '反映される項目', lines: [reflectedItemNames.join('・')] };
  const areBidsLost = isLeftToBids(listingSetting, product);
  const question = {
    title: `${platformName}の出品を再出品しますか？`,
    description: '今の出品をいったん終えてから、新しい出品として再出品します。',
    sections: [
      {
        heading: '再出品で変わること',
        lines: [
          'いいね・ウォッチ・閲覧の数は 0 に戻ります。',
          ...(areBidsLost ? ['入札で決まる価格から、Selvio の価格での即決に変わります。'] : []),
        ],
      },
      ...(reflectedItemNames.length > 0 ? [reflected] : []),
    ],
    confirmLabel: '再出品する',
  };
  return withBidLoss(question, areBidsLost);
}

/** The listing sells on until the new one has all that it needs. */
export function relistingOrderedTextOf(
  product: Pick<ProductDetail, 'basePrice' | 'listingSettings' | 'variations'>,
  platformCode: string,
): string {
  const listingSetting = findListingSettingOf(product.listingSettings, platformCode);
  const awaitedText = listingSetting && awaitedInputsTextOf(listingSetting, product);
  return awaitedText
    ? `${awaitedText}を入力すると、再出品が始まります。今の出品は、それまで続きます。`
    : '再出品を始めました。終わったら通知でお知らせします。';
}

export function noticeOfFailedRelisting(
  answer: FailedServerAnswer,
  platformName: string,
): CustomerNotice {
  const text =
    answer.kind === ServerAnswerKind.REFUSED
      ? reasonTextOf(TEXT_BY_REFUSAL_REASON, answer.refusalReason)
      : null;
  return answer.kind === ServerAnswerKind.REFUSED && text !== null
    ? { text, errorNumber: answer.errorNumber }
    : failureNoticeOf(answer, { platformName });
}

const TEXT_BY_REFUSAL_REASON: Readonly<Record<ProductRelistingRefusalReason, string>> = {
  PRODUCT_ABSENT: 'この商品は見つかりませんでした。商品を開き直してください。',
  PRODUCT_WAITING_IN_OTHER_BULK_OPERATION:
    'この商品はほかの一括操作の途中です。終わってから、再度お試しください。',
  NOTHING_TO_RELIST_ON_PLATFORM: 'このフリマの出品は、今は再出品できません。',
  DRAWBACK_NOT_CONFIRMED:
    '再出品すると、いいね・閲覧の数は 0 に戻ります。よろしければ、再度お試しください。',
};
