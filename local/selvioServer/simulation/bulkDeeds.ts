import { bulkOperationsOf } from '../bulkOperations/startBulkOperation.ts';
import { variationsInUse } from '../products/product.ts';
import type { Deed } from './deed.ts';
import type { Shop } from './shop.ts';

const MINUTE = 60_000;

export const listInBulk: Deed = (shop) => {
  const platform_codes = shop.somePlatformCodes();
  const isPlanned = shop.random.happens(0.3);
  const outcome = startInBulk(shop, 'START_LISTING', {
    platform_codes,
    first_scheduled_at: isPlanned ? later(shop) : null,
    products_per_scheduled_time: null,
    scheduling_interval_minutes: null,
  });
  return `${platform_codes}${isPlanned ? ' later' : ''}: ${outcome}`;
};

export const withdrawInBulk: Deed = (shop) => {
  const platform_codes = shop.somePlatformCodes();
  return `${platform_codes}: ${startInBulk(shop, 'WITHDRAW', { platform_codes, listing_switch_ids: [] })}`;
};

export const rescheduleInBulk: Deed = (shop) => {
  const platform_codes = shop.somePlatformCodes();
  const parameters = { platform_codes, scheduled_at: later(shop) };
  return `${platform_codes}: ${startInBulk(shop, 'RESCHEDULE', parameters)}`;
};

export const relistInBulk: Deed = (shop) => {
  const platform_codes = shop.somePlatformCodes();
  const { outcome } = shop.press('api/bulk-operations/start-relisting/', {
    platform_codes,
    selected_product_ids: shop.products.map(({ productId }) => productId),
    product_list_query: { tab: 'ALL' },
    creating_request_id: shop.newId(),
  });
  return `${platform_codes}: ${outcome}`;
};

export const changePricesInBulk: Deed = (shop) => {
  const adjustment_value = shop.random.pick(['100', '-50']);
  const outcome = startInBulk(shop, 'SET_PRICE', {
    base_price_change: {
      kind: 'ADJUST',
      amount: null,
      adjustment: { kind: 'YEN', adjustment_value },
    },
    platform_price_changes: {},
  });
  return `${adjustment_value} yen: ${outcome}`;
};

/** What is sold out stays off sale, as the window says. */
export const addStockInBulk: Deed = (shop) => {
  const products = shop.products.filter((product) =>
    variationsInUse(product).every(({ stock }) => stock > 0),
  );
  if (products.length === 0) return null;
  const stocks = () =>
    new Map(
      shop.server.seller.products
        .flatMap(({ variations }) => variations)
        .map(({ stock, variationId }) => [variationId, stock]),
    );
  const before = stocks();
  const parameters = {
    stock_change_method: 'INCREASE_BY',
    stock_quantity: 1,
    page_ending_confirmed: true,
  };
  const outcome = startInBulk(
    shop,
    'SET_STOCK',
    parameters,
    products.map(({ productId }) => productId),
  );
  for (const [variationId, stock] of stocks()) {
    const added = stock - (before.get(variationId) ?? 0);
    if (added > 0) shop.addPieces(variationId, added);
  }
  return outcome;
};

export const stopBulkOperation: Deed = (shop) => {
  const operation = bulkOperationsOf(shop.server.seller).operations.at(-1);
  if (!operation) return null;
  const { bulkOperationId, kind } = operation;
  return `${kind}: ${shop.press(`api/bulk-operations/${bulkOperationId}/abort/`).outcome}`;
};

function startInBulk(
  shop: Shop,
  operation_kind: string,
  operation_parameters: object,
  selected_product_ids = shop.products.map(({ productId }) => productId),
): string {
  return shop.press('api/bulk-operations/', {
    operation_kind,
    operation_parameters,
    selected_product_ids,
    product_list_query: { tab: 'ALL' },
    creating_request_id: shop.newId(),
  }).outcome;
}

const later = ({ random, time }: Shop): string =>
  new Date(time.now() + random.between(2, 25) * MINUTE).toISOString();
