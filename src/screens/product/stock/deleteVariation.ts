import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { VariationStock } from '../facts/detailSectionValues.ts';
import { productSavingPlacesOf, stockLaneOf } from '../fields/productSavingPlaces.ts';
import { callServer } from '../ports/callServer.ts';
import { sendWithRequestedCountConfirmation } from '../ports/requestedConfirmationSending.ts';
import type { StockAnswerHolder } from '../variations/useStockAnswerHolder.ts';
import type { VariationSection } from '../variations/useVariationSection.ts';
import { variationDeletedNoticeOf, variationDeletionConfirmationOf } from './variationDeletion.ts';

type DeletingSection = Pick<
  VariationSection<'deleteVariation'>,
  'account' | 'serverPort' | 'productDeletingPlatformName'
>;

/** Asks the seller about what goes with the variation, and tells how it ended. */
export function deleteVariation(
  { variationId, name }: Pick<VariationStock, 'variationId' | 'name'>,
  { account, serverPort, productDeletingPlatformName }: DeletingSection,
  { showAnswers }: Pick<StockAnswerHolder, 'showAnswers'>,
): void {
  void account.enqueue(stockLaneOf(variationId), async () => {
    const outcome = await sendWithRequestedCountConfirmation(
      (confirmedCount) =>
        callServer('deleteVariation', () =>
          serverPort.deleteVariation(variationId, confirmedCount),
        ),
      (request) => variationDeletionConfirmationOf(name, request, productDeletingPlatformName),
    );
    if (outcome.end !== SaveEnd.SAVED) {
      showAnswers(outcome.notice ? [outcome.notice] : []);
      return;
    }
    dropTextsOfVariation(account, variationId);
    showAnswers([], [variationDeletedNoticeOf(outcome.doneBody.deletionMethod)]);
  });
}

/** What was typed and not saved would hold the product's listing, and nobody could see why. */
function dropTextsOfVariation(account: DeletingSection['account'], variationId: number): void {
  const places = productSavingPlacesOf(account);
  const fields = [
    places.variationName(variationId),
    places.skuCode(variationId),
    places.janCode(variationId),
    places.variationPrice(variationId),
    places.variationTitle(variationId),
    places.variationDescription(variationId),
    places.stockOf(variationId).apparentStock,
    places.stockOf(variationId).allocation,
  ];
  for (const { fieldId } of fields) account.fieldOf(fieldId).dropText();
}
