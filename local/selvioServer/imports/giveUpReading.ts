import { giveUpTasks } from '../listings/listingTasks.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import type { SellerState } from '../sellerState.ts';
import { finishImport, tellsPieces } from './finishImport.ts';
import { type ImportRequest, importRequestsOf, isOpenImportRequest } from './importRequests.ts';
import { linkedVariationsOf } from './linkListing.ts';

/**
 * Leaves a listing that can't be read to the seller. The others of its import go on without it, unless only
 * it tells their pieces.
 */
export function giveUpReading(surroundings: ListingSurroundings, request: ImportRequest): void {
  const { seller } = surroundings;
  if (request.bundle && tellsPieces(seller, request)) return;
  request.failedReadingCount = 0;
  request.state = 'FAILED';
  callOffListing(seller, request);
  finishImport(surroundings, request);
}

/** The account is no longer the seller's: nobody reads its listings, and the others of their imports go on. */
export function giveUpImportsFrom(
  surroundings: ListingSurroundings,
  platformAccountId: number,
): void {
  const given = importRequestsOf(surroundings.seller).requests.filter(
    (one) => one.platformAccountId === platformAccountId && isOpenImportRequest(one),
  );
  for (const request of given) request.state = 'DECLINED';
  for (const request of given) finishImport(surroundings, request);
}

/** The seller has said that the product is on sale there: what was to list it would do so twice. */
function callOffListing({ products }: SellerState, request: ImportRequest): void {
  const product = products.find(({ productId }) => productId === request.linkTargetProductId);
  const setting = product?.listingSettings.find(
    ({ platformAccountId }) => platformAccountId === request.platformAccountId,
  );
  if (!product || !setting) return;
  const linkedIds = linkedVariationsOf(product, setting, request).map((one) => one.variationId);
  const switchIds = setting.switches
    .filter(({ variationId }) => linkedIds.includes(variationId))
    .map(({ listingSwitchId }) => listingSwitchId);
  giveUpTasks(setting, (task) => task.listingSwitchIds.some((id) => switchIds.includes(id)));
}
