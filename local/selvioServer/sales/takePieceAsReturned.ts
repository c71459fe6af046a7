import type { ListingPage } from '../listings/listing.ts';
import { restoreProduct } from '../products/productTrash.ts';
import type { SellerState } from '../sellerState.ts';
import { cancellationQuestionOf } from './cancellationQuestion.ts';
import { questionAfter } from './saleCancellations.ts';
import { findVariation, isPerhapsCountedSince, piecesOf, putBack } from './soldPieces.ts';
import { tradesOfPage } from './tradeLookup.ts';

/**
 * Who sells the page of a cancelled sale on by hand has its piece: the next buyer would count as one too many.
 * Whether other marketplaces sell it as well is still to be asked.
 */
export function takePieceAsReturned(seller: SellerState, page: ListingPage): void {
  const sale = tradesOfPage(seller, page).at(-1);
  const cancellation = sale?.trade.cancellation;
  if (!cancellation || questionAfter(sale.product, sale.trade) !== 'ASK_WHETHER_TO_RETURN_STOCK') {
    return;
  }
  const returned = piecesOf(sale.product, sale.trade);
  if (returned.some((one) => isPerhapsCountedSince(seller, one, sale.trade.soldAt))) return;
  for (const pieces of returned) {
    cancellation.returnedQuantity += putBack(seller, pieces);
    const counting = findVariation(seller, pieces.variationId)?.product;
    if (counting?.isTrashed) restoreProduct(seller, counting);
  }
  cancellation.stockReturnState = 'RESTORED';
  cancellation.isRelistAsked = true;
  const choices = cancellationQuestionOf(seller, sale)?.listing_switch_choices ?? [];
  cancellation.isRelistAsked = choices.length > 0;
}
