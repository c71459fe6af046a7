import { z } from 'zod';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { dropPurchaseGreeting } from '../messages/purchaseGreetingTasks.ts';
import { notify } from '../notifications/notify.ts';
import type { Product } from '../products/product.ts';
import { newId } from '../sellerState.ts';
import { isSoldToOthers } from './competingSales.ts';
import { type Pieces, piecesOf, putBack, shortageOf } from './soldPieces.ts';
import type { SaleCancellation, Trade } from './trade.ts';
import { findPageOfTrade, type TradePlace } from './tradeLookup.ts';

const questionAfterCancellation = z.enum([
  'ASK_WHETHER_TO_RETURN_STOCK',
  'ASK_WHETHER_TO_RELIST',
  'ASK_WHERE_TO_RETURN_STOCK',
  'NONE',
]);

export type QuestionAfterCancellation = z.infer<typeof questionAfterCancellation>;

/**
 * A sale has come to nothing. Its pieces go to sales that lack them, and what is left then is in stock again.
 * Where nothing was sold twice, only the seller knows whether the pieces are there.
 */
export function cancelSale(
  surroundings: ListingSurroundings,
  { product, trade }: TradePlace,
  cause: SaleCancellation['cause'],
  { isToldBySeller = false }: { readonly isToldBySeller?: boolean } = {},
): SaleCancellation {
  const { seller, state } = surroundings;
  dropPurchaseGreeting(seller, trade.saleId);
  const held = piecesOf(product, trade).map(({ quantity, variationId }) => {
    const lacked = trade.shortages.find((one) => one.variationId === variationId)?.quantity ?? 0;
    return { variationId, quantity: quantity - lacked };
  });
  // Who takes a piece out of the stock when the marketplace tells of its sale leaves none to count.
  const isTakenByHand = held.every(
    ({ quantity, variationId }) =>
      quantity === 0 && !isSoldToOthers(seller, { product, trade }, variationId),
  );
  const isDoubleSale =
    !isTakenByHand &&
    (trade.shortages.length > 0 ||
      held.some(({ variationId }) => shortageOf(seller, variationId) > 0));
  trade.shortages = [];
  const returnedQuantity = isDoubleSale
    ? held.reduce((total, pieces) => total + putBack(seller, pieces), 0)
    : 0;
  const settledState = returnedQuantity > 0 ? 'RESTORED' : 'KEPT';
  const cancellation: SaleCancellation = {
    saleCancellationId: newId(state),
    cause,
    stockReturnState: isDoubleSale ? settledState : 'PENDING',
    returnedQuantity,
    missingQuantity: isDoubleSale ? 0 : quantityOf(held) - quantityOf(trade.uncountedPieces),
    isRelistAsked: returnedQuantity > 0,
  };
  trade.cancellation = cancellation;
  const isAsked = questionAfter(product, trade) !== 'NONE';
  // What the seller has told is no news, unless a question is left.
  if (isToldBySeller && !isAsked) return cancellation;
  const setting = findPageOfTrade(seller, { product, trade })?.setting;
  notify(surroundings, {
    kind: 'SALE_CANCELLED',
    title: TITLE_BY_CAUSE[cause],
    productId: product.productId,
    platformCode: setting?.platformCode ?? null,
    platformAccountId: setting?.platformAccountId ?? null,
    saleId: trade.saleId,
    variationId: trade.variationId,
    answerSubject: isAsked
      ? { subjectKind: 'SALE_CANCELLATION', subjectId: cancellation.saleCancellationId }
      : null,
  });
  return cancellation;
}

const quantityOf = (pieces: readonly Pieces[]): number =>
  pieces.reduce((total, { quantity }) => total + quantity, 0);

const TITLE_BY_CAUSE: Readonly<Record<SaleCancellation['cause'], string>> = {
  CANCELLED: '取引がキャンセルされました',
  EXPIRED: '取引の期限が切れました',
  RETURNED: '商品が返品されました',
};

/** What the seller still has to say about a cancelled sale. Nothing, once the product was deleted for good. */
export function questionAfter(
  { bundleComponents, isDeleted, variations }: Product,
  { cancellation, variationId }: Trade,
): QuestionAfterCancellation {
  if (!cancellation || isDeleted) return 'NONE';
  if (cancellation.isRelistAsked) return 'ASK_WHETHER_TO_RELIST';
  if (cancellation.stockReturnState !== 'PENDING') return 'NONE';
  // A variation that isn't here is counted with the product that has absorbed this one.
  const isGone = variations.some((one) => one.variationId === variationId && one.isDeleted);
  return isGone && !bundleComponents ? 'ASK_WHERE_TO_RETURN_STOCK' : 'ASK_WHETHER_TO_RETURN_STOCK';
}

export const registeredCancellationFields = {
  sale_cancellation_id: z.int(),
  stock_return_state: z.enum(['PENDING', 'RESTORED', 'KEPT']),
  returned_quantity: z.int(),
  question_to_user: questionAfterCancellation,
};

export function registeredCancellationOf(
  { product, trade }: TradePlace,
  { returnedQuantity, saleCancellationId, stockReturnState }: SaleCancellation,
) {
  return {
    sale_cancellation_id: saleCancellationId,
    stock_return_state: stockReturnState,
    returned_quantity: returnedQuantity,
    question_to_user: questionAfter(product, trade),
  };
}
