import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import {
  BulkOperationItemSendingAnswerKind,
  type BulkOperationItemToSend,
  type PendingBulkOperationItem,
  type RunningBulkOperation,
} from '#executor/jobs/bulkOperationSending/bulkOperationSendingPolicy.ts';
import type { Invariants } from './invariants.ts';
import type { Leases } from './leases.ts';
import type { Product } from './serverRecords.ts';
import type { SimulatedTime } from './simulatedTime.ts';

type SimulatedBulkPriceChangesParts = {
  readonly time: SimulatedTime;
  readonly invariants: Invariants;
  readonly leases: Leases;
};

type PriceChangeItem = {
  readonly bulkOperationItemId: string;
  readonly product: Product;
  isSent: boolean;
};

type PriceChange = {
  readonly bulkOperationId: string;
  readonly items: readonly PriceChangeItem[];
  lastSentAt: number | null;
  continuedAt: number;
  isSellerAsked: boolean;
};

type ItemAnswerKind = Exclude<
  BulkOperationItemSendingAnswerKind,
  BulkOperationItemSendingAnswerKind.REFUSED
>;

const RAISED_BY_YEN = 50;
const HELD_AFTER_MILLISECONDS = 90_000;
const SELLER_ANSWER_MILLISECONDS = 5 * 60_000;

/** Raises the prices of many products, each once. */
export class SimulatedBulkPriceChanges {
  static readonly parameters = {
    base_price_change: {
      kind: 'ADJUST',
      adjustment: { kind: 'YEN', adjustment_value: String(RAISED_BY_YEN) },
    },
    platform_price_changes: {},
    price_rounding_unit_yen: 1,
  };

  readonly #parts: SimulatedBulkPriceChangesParts;
  readonly #priceChanges: PriceChange[] = [];

  constructor(parts: SimulatedBulkPriceChangesParts) {
    this.#parts = parts;
  }

  start(products: readonly Product[]): void {
    const bulkOperationId = String(this.#priceChanges.length + 1);
    this.#priceChanges.push({
      bulkOperationId,
      items: products.map((product) => ({
        bulkOperationItemId: `${bulkOperationId} of ${product.productId}`,
        product,
        isSent: false,
      })),
      lastSentAt: null,
      continuedAt: 0,
      isSellerAsked: false,
    });
  }

  readRunning(): readonly RunningBulkOperation[] {
    return this.#priceChanges.map((priceChange) => {
      const { bulkOperationId, items } = priceChange;
      const pendingItemCount = items.filter(({ isSent }) => !isSent).length;
      return {
        bulkOperationId,
        operationKind: BulkOperationKind.SET_PRICE,
        pendingItemCount,
        areItemsSentOneByOne: true,
        isHeldForResumeAnswer: this.#isHeld(priceChange),
      };
    });
  }

  readPendingItems(bulkOperationId: string): readonly PendingBulkOperationItem[] {
    const priceChange = this.#priceChanges.find((one) => one.bulkOperationId === bulkOperationId);
    return (priceChange?.items ?? [])
      .filter(({ isSent }) => !isSent)
      .map(({ bulkOperationItemId, product }) => ({
        bulkOperationItemId,
        productId: product.productId,
      }));
  }

  readPrice(productId: string): number | null {
    const items = this.#priceChanges.flatMap((priceChange) => priceChange.items);
    return items.find(({ product }) => product.productId === productId)?.product.price ?? null;
  }

  takeItem({ bulkOperationItemId, deviceId, priceChange }: BulkOperationItemToSend): {
    readonly kind: ItemAnswerKind;
  } {
    const { invariants, leases, time } = this.#parts;
    const isIt = (one: PriceChangeItem) => one.bulkOperationItemId === bulkOperationItemId;
    const operation = this.#priceChanges.find(({ items }) => items.some(isIt));
    const item = operation?.items.find(isIt);
    if (!operation || !item) return { kind: BulkOperationItemSendingAnswerKind.SKIPPED };
    if (item.isSent) return { kind: BulkOperationItemSendingAnswerKind.SENT };
    if (deviceId !== leases.operatingDeviceId) {
      return { kind: BulkOperationItemSendingAnswerKind.NOT_OPERATING_DEVICE };
    }
    if (this.#isHeld(operation)) {
      return { kind: BulkOperationItemSendingAnswerKind.HELD_FOR_RESUME_ANSWER };
    }
    const { product } = item;
    if (priceChange?.readPrices.basePrice !== product.price) {
      return { kind: BulkOperationItemSendingAnswerKind.PRICES_CHANGED_SINCE_READ };
    }
    const { basePrice } = priceChange.newPrices;
    invariants.hold(
      basePrice === product.price + RAISED_BY_YEN,
      () => `${product.productId} goes from ${product.price} to ${basePrice} yen`,
    );
    product.price = basePrice ?? product.price;
    item.isSent = true;
    operation.lastSentAt = time.now();
    return { kind: BulkOperationItemSendingAnswerKind.SENT };
  }

  checkEnd(): void {
    for (const { bulkOperationItemId, isSent } of this.#priceChanges.flatMap((one) => one.items)) {
      this.#parts.invariants.hold(isSent, () => `price change ${bulkOperationItemId} is left out`);
    }
  }

  /** It stopped halfway, and the seller is asked. */
  #isHeld(priceChange: PriceChange): boolean {
    const { continuedAt, items, lastSentAt } = priceChange;
    const { time } = this.#parts;
    const isHeld =
      lastSentAt !== null &&
      items.some(({ isSent }) => !isSent) &&
      time.now() - lastSentAt >= HELD_AFTER_MILLISECONDS &&
      continuedAt < lastSentAt;
    if (isHeld && !priceChange.isSellerAsked) {
      priceChange.isSellerAsked = true;
      time.runAfter(SELLER_ANSWER_MILLISECONDS, () => {
        priceChange.continuedAt = time.now();
        priceChange.isSellerAsked = false;
      });
    }
    return isHeld;
  }
}
