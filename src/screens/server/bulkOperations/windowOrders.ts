import type { TargetProducts } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { bulkOrderIds, type ProductsChange } from './bulkOrderIds.ts';

/** An order that is never meant a second time has one id for good, the same on every PC. */
type OrderForGood = { readonly idForGood: string };

/** An order that changes no products of the list. The text holds all that is ordered. */
type OrderInWords = { readonly orderText: string };

export type Ordered<Answer> = {
  readonly answer: Answer;
  /** The order had started before this window sent it: the seller may well mean a second one. */
  readonly isFromEarlierWindow: boolean;
};

/** What one window orders from the server. */
export class WindowOrders {
  /** An order that is pressed again after a failure is the same one, however long the line was down. */
  #lastRequestId = '';

  /** Starts an order once, however often it is sent before the seller hears that it has started. */
  readonly orderOnce = async <DoneBody extends object, RefusalDetails>(
    order: TargetProducts | OrderForGood | OrderInWords,
    send: (creatingRequestId: string) => Promise<ServerAnswer<DoneBody, RefusalDetails>>,
  ): Promise<Ordered<ServerAnswer<DoneBody, RefusalDetails>>> => {
    const lastRequestId = this.#lastRequestId;
    const requestId =
      'idForGood' in order
        ? order.idForGood
        : bulkOrderIds.idOf(
            orderTextOf(order),
            'orderText' in order ? undefined : productsChangeOf(order),
            lastRequestId,
          );
    this.#lastRequestId = requestId;
    const answer = await send(requestId);
    const isStarted = answer.kind === ServerAnswerKind.DONE;
    // A refused order has never started: the server would have known it.
    const isSettled = isStarted || answer.kind === ServerAnswerKind.REFUSED;
    if (isSettled && !('idForGood' in order)) this.markStarted(order);
    return {
      answer,
      isFromEarlierWindow:
        isStarted &&
        'isAlreadyStarted' in answer.doneBody &&
        answer.doneBody.isAlreadyStarted === true &&
        requestId !== lastRequestId,
    };
  };

  /** From now on the same order gets a new id. Also for a start that a reading shows, not the answer. */
  readonly markStarted = (order: TargetProducts | OrderInWords): void =>
    bulkOrderIds.markStarted(orderTextOf(order));

  /**
   * Whether another order may have made the same change to some of the products. The server would make it
   * twice, since the two orders have different ids.
   */
  readonly mayHaveStartedInPart = (order: TargetProducts): boolean =>
    bulkOrderIds.mayHaveStartedInPart(
      orderTextOf(order),
      productsChangeOf(order),
      this.#lastRequestId,
    );
}

function productsChangeOf({
  productListQuery: _list,
  targetProducts,
  ...change
}: TargetProducts): ProductsChange {
  return {
    changeText: JSON.stringify(change, withSortedFields),
    productIds:
      targetProducts.kind === BulkTargetSelectionKind.SELECTED ? targetProducts.productIds : [],
  };
}

/** One text for the same change to the same products, in whichever order they were ticked. */
function orderTextOf(order: TargetProducts | OrderInWords): string {
  if ('orderText' in order) return order.orderText;
  const { productListQuery, targetProducts, ...change } = order;
  const products =
    targetProducts.kind === BulkTargetSelectionKind.SELECTED
      ? targetProducts.productIds.toSorted((one, other) => one - other)
      : productListQuery.conditions;
  return JSON.stringify([change, products], withSortedFields);
}

function withSortedFields(_name: string, value: unknown): unknown {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)))
    : value;
}
