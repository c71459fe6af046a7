import { withBidLoss } from '#screens/catalogue/confirmations/bidLoss.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import {
  CountConfirmationStage,
  type RequestedCountConfirmation,
} from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import type { VariationStock } from '#screens/catalogue/product/detailSectionValues.ts';
import { DeletionMethod } from '#screens/catalogue/product/productAnswerEnums.ts';
import {
  descriptionOfStage,
  productDeletingPageCountChangedTitleOf,
  productDeletingPageSectionsOf,
} from '../facts/withdrawalConfirmations.ts';

/** The marketplaces are those where the end of a listing deletes its page. */
export function variationDeletionConfirmationOf(
  { name }: Pick<VariationStock, 'name'>,
  { stage, count }: RequestedCountConfirmation,
  productDeletingPlatformName: string,
  areBidsLost: boolean,
): Confirmation {
  const subject = name?.trim() ? `種類「${name}」` : 'この種類';
  const question = {
    title:
      stage === CountConfirmationStage.COUNT_CHANGED
        ? productDeletingPageCountChangedTitleOf(productDeletingPlatformName)
        : `${subject}を削除します`,
    description: descriptionOfStage(stage, 'この種類の出品は終わります。削除は元に戻せません。'),
    sections: productDeletingPageSectionsOf(count, productDeletingPlatformName),
    confirmLabel: '削除する',
  };
  return withBidLoss(question, areBidsLost);
}

export function variationDeletedNoticeOf(deletionMethod: DeletionMethod): string {
  return deletionMethod === DeletionMethod.MARK_DELETED
    ? '種類を削除しました。売れた記録は残ります。'
    : '種類を削除しました。';
}
