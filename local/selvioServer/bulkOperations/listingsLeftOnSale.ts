import { z } from 'zod';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import { isLeftOnSale } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import { settingsInUseOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import type { BulkOperation } from './startBulkOperation.ts';

const withdrawalChoice = z.object({
  platform_codes: z.array(z.string()),
  listing_switch_ids: z.array(z.int()),
});

/** What a withdrawal has left on sale may have ended since. Then all is as it was ordered. */
export function withLeftoversThatEnded(
  seller: SellerState,
  operation: BulkOperation,
): BulkOperation {
  if (operation.kind !== 'WITHDRAW') return operation;
  const chosen = withdrawalChoice.parse(operation.parameters);
  const isAnythingLeft = (id: number | null) => {
    const product = seller.products.find(({ productId }) => productId === id);
    return settingsInUseOf(seller, product ?? { listingSettings: [] }).some(
      ({ pages, platformCode, switches, tasks }) =>
        (chosen.platform_codes.includes(platformCode) ||
          switches.some((one) => chosen.listing_switch_ids.includes(one.listingSwitchId))) &&
        (pages.some(({ state }) => state === 'OPEN') ||
          tasks.some(({ state }) => state !== 'FAILED')),
    );
  };
  return {
    ...operation,
    items: operation.items.map((item) =>
      item.outcome === 'DECLINED' &&
      isLeftOnSale(BulkOperationKind.WITHDRAW, item.reason) &&
      !isAnythingLeft(item.productId)
        ? { ...item, outcome: 'DONE', reason: null, errorNumber: null }
        : item,
    ),
  };
}
