import * as z from 'zod/mini';
import { md5HexOf } from '#executor/platforms/answerValues/md5.ts';
import { newCreatingRequestId } from '#screens/catalogue/product/creatingRequestId.ts';
import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { count, nonEmptyText, readAs } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';

const SAME_ORDER_FOR_MS = 10 * 60_000;
const KEPT_FOR_MS = 24 * 60 * 60_000;
const ORDER_IDS_STORAGE_NAME = 'selvio.bulkOrderIds';

/** `changeText` is the same for the same change to other products. */
export type ProductsChange = {
  readonly changeText: string;
  readonly productIds: readonly number[];
};

const keptOrder = z.object({
  /** Short, while an order may name thousands of products. */
  orderHash: nonEmptyText,
  id: nonEmptyText,
  lastAskedAt: count,
  /** Where another order may make the same change to some of the products. */
  change: z.optional(z.object({ changeHash: nonEmptyText, productIds: listOf(count) })),
});

type KeptOrder = z.infer<typeof keptOrder>;

const keptOrdersOf = readAs(listOf(keptOrder));

/**
 * Gives each order to the server its creating request id. An order whose answer got lost may run
 * already: sent again, also from a window opened anew or after a restart, it keeps its id, so that the
 * server knows it.
 */
export class BulkOrderIds {
  readonly #storage: TextStorage;
  readonly #now: () => number;
  /** Null as long as the storage takes the orders. */
  #unstoredText: string | null = null;

  constructor(storage: TextStorage = sellerStorage, now = () => Date.now()) {
    this.#storage = storage;
    this.#now = now;
  }

  /**
   * Gives the id for the next sending of an order. `orderText` holds all that is ordered. The order that the
   * window sent last, under `lastId`, keeps its id however long the line was down: the window still waits for
   * the answer. Any other one that was sent before `meantAnewSince` was meant for something else.
   */
  idOf(orderText: string, change?: ProductsChange, lastId?: string, meantAnewSince = 0): string {
    const orderHash = md5HexOf(orderText);
    const orders = this.#keptOrders();
    const id =
      orders.find((order) => this.#isSame(order, orderHash, lastId, meantAnewSince))?.id ??
      newCreatingRequestId();
    this.#keep([
      ...orders.filter((order) => order.orderHash !== orderHash),
      {
        orderHash,
        id,
        lastAskedAt: this.#now(),
        change: change && {
          changeHash: md5HexOf(change.changeText),
          productIds: [...change.productIds],
        },
      },
    ]);
    return id;
  }

  /** Sent again from now on, the same order gets a new id. */
  markStarted(orderText: string): void {
    const orderHash = md5HexOf(orderText);
    this.#keep(this.#keptOrders().filter((order) => order.orderHash !== orderHash));
  }

  /**
   * Whether another order, whose start was never confirmed, may have made the same change to some of the
   * products. After a while even the same order counts as another one. True only once, since the seller then
   * looks at the products.
   */
  mayHaveStartedInPart(
    orderText: string,
    { changeText, productIds }: ProductsChange,
    lastId?: string,
  ): boolean {
    const [orderHash, changeHash] = [md5HexOf(orderText), md5HexOf(changeText)];
    const chosenIds = new Set(productIds);
    let isShared = false;
    const orders = this.#keptOrders().map((order) => {
      const { change } = order;
      if (this.#isSame(order, orderHash, lastId) || change?.changeHash !== changeHash) return order;
      const otherIds = change.productIds.filter((productId) => !chosenIds.has(productId));
      isShared ||= otherIds.length < change.productIds.length;
      return { ...order, change: { changeHash, productIds: otherIds } };
    });
    if (isShared) this.#keep(orders);
    return isShared;
  }

  #isSame(order: KeptOrder, orderHash: string, lastId?: string, meantAnewSince = 0): boolean {
    return (
      order.orderHash === orderHash &&
      (order.id === lastId ||
        (this.#ageOf(order) < SAME_ORDER_FOR_MS && order.lastAskedAt >= meantAnewSince))
    );
  }

  #ageOf({ lastAskedAt }: KeptOrder): number {
    return Math.abs(this.#now() - lastAskedAt);
  }

  #keptOrders(): readonly KeptOrder[] {
    return this.#storedOrders().filter((order) => this.#ageOf(order) < KEPT_FOR_MS);
  }

  #storedOrders(): readonly KeptOrder[] {
    try {
      const text = this.#unstoredText ?? this.#storage.getItem(ORDER_IDS_STORAGE_NAME);
      return keptOrdersOf(JSON.parse(text ?? 'null')) ?? [];
    } catch {
      return [];
    }
  }

  #keep(orders: readonly KeptOrder[]): void {
    const text = JSON.stringify(orders);
    try {
      this.#storage.setItem(ORDER_IDS_STORAGE_NAME, text);
      this.#unstoredText = null;
    } catch {
      this.#unstoredText = text;
    }
  }
}

/** All windows that order something from the server share these. */
export const bulkOrderIds = new BulkOrderIds();
