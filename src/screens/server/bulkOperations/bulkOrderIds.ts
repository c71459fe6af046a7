import * as z from 'zod/mini';
import { md5HexOf } from '#executor/platforms/answerValues/md5.ts';
import { newCreatingRequestId } from '#screens/catalogue/product/creatingRequestId.ts';
import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { count, nonEmptyText, readAs } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';

export const KEPT_FOR_MS = 10 * 60_000;
const ORDER_IDS_STORAGE_NAME = 'selvio.bulkOrderIds';

type KeptId = { readonly id: string; readonly lastAskedAt: number };
/** An order may name thousands of products. */
type StoredOrder = KeptId & { readonly orderHash: string };

const storedOrdersOf = readAs(
  listOf(z.object({ orderHash: nonEmptyText, id: nonEmptyText, lastAskedAt: count })),
);

/**
 * Gives each order to the server its creating request id. An order whose answer got lost may run
 * already: sent again, also from a window opened anew or after a restart, it keeps its id, so that the
 * server knows it.
 */
export class BulkOrderIds {
  readonly #storage: TextStorage;
  readonly #now: () => number;
  /** Null as long as the storage takes it. */
  #unstoredText: string | null = null;

  constructor(storage: TextStorage = sellerStorage, now: () => number = Date.now) {
    this.#storage = storage;
    this.#now = now;
  }

  /** Asked at each sending. `orderText` holds all that is ordered. */
  idOf(orderText: string): string {
    const keptIds = this.#keptIds();
    const orderHash = md5HexOf(orderText);
    const id = keptIds.get(orderHash)?.id ?? newCreatingRequestId();
    this.#keep(keptIds.set(orderHash, { id, lastAskedAt: this.#now() }));
    return id;
  }

  /** From now on the same order is meant once more. */
  markStarted(orderText: string): void {
    const keptIds = this.#keptIds();
    if (keptIds.delete(md5HexOf(orderText))) this.#keep(keptIds);
  }

  #keptIds(): Map<string, KeptId> {
    const now = this.#now();
    const orders = this.#storedOrders().filter(
      ({ lastAskedAt }) => Math.abs(now - lastAskedAt) < KEPT_FOR_MS,
    );
    return new Map(orders.map(({ orderHash, ...kept }) => [orderHash, kept]));
  }

  #storedOrders(): readonly StoredOrder[] {
    try {
      const text = this.#unstoredText ?? this.#storage.getItem(ORDER_IDS_STORAGE_NAME);
      return storedOrdersOf(JSON.parse(text ?? 'null')) ?? [];
    } catch {
      return [];
    }
  }

  #keep(keptIds: ReadonlyMap<string, KeptId>): void {
    const text = JSON.stringify(
      [...keptIds].map(([orderHash, kept]): StoredOrder => ({ orderHash, ...kept })),
    );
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
