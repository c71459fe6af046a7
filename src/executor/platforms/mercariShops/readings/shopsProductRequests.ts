import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  hasAttributesToSend,
  type VariantAttributeToSend,
  variantAttributesToSend,
} from '#executor/platforms/mercariShops/listing/shopsProductToCreate.ts';
import { callMercariShops } from '#executor/platforms/mercariShops/requests/mercariShopsCall.ts';
import {
  categoryAttributesRequest,
  editProductPageRequest,
  ownShopsRequest,
} from '#executor/platforms/mercariShops/requests/mercariShopsRequests.ts';
import {
  readCategoryAttributes,
  readProductSnapshot,
  type ShopsProductSnapshot,
} from './shopsProductReaders.ts';
import { readOwnShop } from './shopsShopReaders.ts';

/** Asked anew by each operation: the seller may have logged in to another shop. */
export function readShopId(session: PlatformSession): Promise<PlatformCallOutcome<string>> {
  return callMercariShops(
    session,
    ownShopsRequest(),
    (bodyText) => readOwnShop(bodyText)?.shopId ?? null,
  );
}

export function readShopsProduct(
  session: PlatformSession,
  externalItemId: string,
): Promise<PlatformCallOutcome<ShopsProductSnapshot>> {
  return callMercariShops(session, editProductPageRequest(externalItemId), readProductSnapshot);
}

/** Asks nothing for a listing without chosen attributes. */
export async function readAttributesToSend(
  session: PlatformSession,
  listingFields: ListingFields,
): Promise<PlatformCallOutcome<readonly VariantAttributeToSend[]>> {
  if (!hasAttributesToSend(listingFields)) return { isSucceeded: true, succeededValue: [] };
  return callMercariShops(session, categoryAttributesRequest(listingFields), (bodyText) => {
    const categoryAttributes = readCategoryAttributes(bodyText);
    return categoryAttributes && variantAttributesToSend(categoryAttributes, listingFields);
  });
}
