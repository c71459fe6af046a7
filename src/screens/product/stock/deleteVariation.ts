import type { VariationStock } from '#screens/catalogue/product/detailSectionValues.ts';
import { areBidsLostOn } from '#screens/catalogue/product/listingsLeftToBids.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { stockLaneOf } from '#screens/productFields/productSavingPlaces.ts';
import type { StockAnswerHolder } from '#screens/productFields/useStockAnswerHolder.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import { sendWithRequestedCountConfirmation } from '#screens/server/product/requestedConfirmationSending.ts';
import { variationDeletedNoticeOf, variationDeletionConfirmationOf } from './variationDeletion.ts';

type DeletingSection = Pick<
  VariationSection<'deleteVariation'>,
  'account' | 'product' | 'serverPort' | 'productDeletingPlatformName'
>;

/** Asks the seller about what goes with the variation, and tells how it ended. */
export function deleteVariation(
  variation: VariationStock,
  { account, product, serverPort, productDeletingPlatformName }: DeletingSection,
  { showAnswers }: Pick<StockAnswerHolder, 'showAnswers'>,
): void {
  const { listingSwitches, variationId } = variation;
  const listedCodes = listingSwitches.filter(({ isOn }) => isOn).map((one) => one.platformCode);
  void account.enqueue(stockLaneOf(variationId), async () => {
    const outcome = await sendWithRequestedCountConfirmation(
      (confirmedCount) => serverPort.deleteVariation(variationId, confirmedCount),
      (request) =>
        variationDeletionConfirmationOf(
          variation,
          request,
          productDeletingPlatformName,
          areBidsLostOn(listedCodes, product),
        ),
    );
    if (outcome.end !== SaveEnd.SAVED) {
      account.tellDeclined();
      const isDoneOn = ({ variations }: ProductDetail) =>
        variations.every((one) => one.variationId !== variationId);
      const isAnswerLost = outcome.end === SaveEnd.NOT_REACHED;
      showAnswers(outcome.notice, [], isAnswerLost ? isDoneOn : undefined);
      return;
    }
    showAnswers(null, [variationDeletedNoticeOf(outcome.doneBody.deletionMethod)]);
  });
}
