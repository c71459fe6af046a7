import {
  bodyFieldOf,
  fieldOf,
  idOf,
  listOf,
  listOrEmptyOf,
  pageOf,
  wholeNumberOf,
} from '#executor/platforms/mercariShops/requests/mercariShopsResponseBody.ts';

export type ShopsOrderLine = {
  readonly productId: string | null;
  readonly variantId: string | null;
  readonly quantity: number;
};

export type ShopsOrder = {
  readonly orderId: string;
  readonly displayId: string;
  readonly openedAtSeconds: number | null;
  readonly orderStatus: string;
  /** One for each variant. */
  readonly orderLines: readonly ShopsOrderLine[];
  readonly orderLineIds: readonly number[];
};

export type ShopsOrdersPage = {
  readonly orders: readonly ShopsOrder[];
  readonly nextCursor: string | null;
};

export type ShopsOrderDetailLine = ShopsOrderLine & {
  readonly lineId: number;
  /** Null when it can't be read: the sale counts all the same. */
  readonly price: number | null;
};

export type ShopsOrderState = {
  readonly orderId: string;
  readonly displayId: string;
  readonly orderStatus: string;
};

export function readOrdersPage(bodyText: string): ShopsOrdersPage | null {
  const page = pageOf(bodyFieldOf(bodyText, 'data', 'orders'), orderOf);
  return page && { orders: page.nodes, nextCursor: page.nextCursor };
}

export function readOrderDetailLines(bodyText: string): readonly ShopsOrderDetailLine[] | null {
  return listOf(bodyFieldOf(bodyText, 'data', 'order', 'orderProducts'), (value) => {
    const line = orderLineOf(value);
    const lineId = wholeNumberOf(fieldOf(value, 'lineId'));
    const price = wholeNumberOf(fieldOf(value, 'price'));
    return line && lineId !== null ? { ...line, lineId, price } : null;
  });
}

export function readOrderState(bodyText: string): ShopsOrderState | null {
  return orderStateOf(bodyFieldOf(bodyText, 'data', 'order'));
}

/** Whether somebody bought the product between the two readings. */
export function hasNewOrderOfProduct(
  ordersBeforeSending: ShopsOrdersPage,
  ordersAfterSending: ShopsOrdersPage,
  productId: string,
): boolean {
  const knownOrderIds = new Set(ordersBeforeSending.orders.map(({ orderId }) => orderId));
  return ordersAfterSending.orders.some(
    ({ orderId, orderLines }) =>
      !knownOrderIds.has(orderId) &&
      orderLines.some((line) => line.productId === null || line.productId === productId),
  );
}

/** A line that doesn't tell its product or variant may be of this one, and counts. */
export function quantityInOrdersNotYetAppliedOf(
  { orders }: ShopsOrdersPage,
  productId: string,
  variantId: string,
  tradesAppliedToStock: readonly {
    readonly externalSaleId: string;
    readonly externalVariantId: string;
  }[],
): number {
  return orders
    .flatMap(({ displayId, orderLines }) =>
      orderLines.filter(
        (line) =>
          isLineOfVariant(line, productId, variantId) &&
          !tradesAppliedToStock.some(
            ({ externalSaleId, externalVariantId }) =>
              externalSaleId === displayId && externalVariantId === variantIdToldOf(line),
          ),
      ),
    )
    .reduce((sum, { quantity }) => sum + quantity, 0);
}

/** The server takes no sale without a variant; the product's own id stands for one not told. */
export function variantIdToldOf({ productId, variantId }: ShopsOrderLine): string | null {
  return variantId ?? productId;
}

function isLineOfVariant(line: ShopsOrderLine, productId: string, variantId: string): boolean {
  if (line.productId === null) return true;
  return line.productId === productId && (line.variantId ?? variantId) === variantId;
}

/** An order without its time or its line ids is a sale all the same, and must hide no other. */
function orderOf(node: unknown): ShopsOrder | null {
  const state = orderStateOf(node);
  const linesBySegment = listOrEmptyOf(fieldOf(node, 'shippingSegments'), (segment) =>
    listOrEmptyOf(fieldOf(segment, 'orderProducts'), orderLineOf),
  );
  const orderLineIds = listOf(fieldOf(node, 'orderProducts'), (line) =>
    wholeNumberOf(fieldOf(line, 'lineId')),
  );
  if (!state || !linesBySegment) return null;
  return {
    ...state,
    openedAtSeconds: wholeNumberOf(fieldOf(node, 'openedAt')),
    orderLines: mergedLinesOf(linesBySegment.flat()),
    orderLineIds: orderLineIds ?? [],
  };
}

function orderStateOf(order: unknown): ShopsOrderState | null {
  const orderId = idOf(fieldOf(order, 'id'));
  const displayId = idOf(fieldOf(order, 'displayId'));
  const orderStatus = idOf(fieldOf(order, 'status'));
  if (orderId === null || displayId === null || orderStatus === null) return null;
  return { orderId, displayId, orderStatus };
}

function orderLineOf(line: unknown): ShopsOrderLine | null {
  const quantity = wholeNumberOf(fieldOf(line, 'quantity'));
  if (quantity === null) return null;
  return {
    productId: idOf(fieldOf(line, 'productId')),
    variantId: idOf(fieldOf(line, 'variant', 'id')),
    quantity,
  };
}

/** Lines of the same variant become one, at the place of the first. */
export function mergedLinesOf<Line extends ShopsOrderLine>(
  lines: readonly Line[],
): readonly Line[] {
  const lineByVariant = new Map<string, Line>();
  for (const line of lines) {
    const variantKey = JSON.stringify([line.productId, line.variantId]);
    const merged = lineByVariant.get(variantKey);
    lineByVariant.set(variantKey, {
      ...(merged ?? line),
      quantity: (merged?.quantity ?? 0) + line.quantity,
    });
  }
  return [...lineByVariant.values()];
}
