import type { OwnListingReadingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type ListingSeen,
  type OwnListingsRead,
  pointListedTimeOrNullOf,
  widenedBoundarySecondOf,
} from '#executor/jobs/shared/listingSearchWindow.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callMercariShops } from '#executor/platforms/mercariShops/requests/mercariShopsCall.ts';
import { sellerShopProductsRequest } from '#executor/platforms/mercariShops/requests/mercariShopsRequests.ts';
import {
  createdAtOf,
  readOwnProductsPage,
  type ShopsOwnProduct,
} from './shopsProductPageReaders.ts';
import { readShopId } from './shopsProductRequests.ts';

const PAGE_LIMIT = 10;

export class MercariShopsOwnListingReading implements OwnListingReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  /** The newest products come first. */
  async readOwnListingsSince(boundary: Date): Promise<PlatformCallOutcome<OwnListingsRead>> {
    const shopId = await readShopId(this.#session);
    if (!shopId.isSucceeded) return shopId;
    const boundarySecond = widenedBoundarySecondOf(boundary);
    const listingsSeen: ListingSeen[] = [];
    let cursor: string | null = null;
    for (let pageCount = 0; pageCount < PAGE_LIMIT; pageCount += 1) {
      const request = sellerShopProductsRequest(shopId.succeededValue, cursor);
      const page = await callMercariShops(this.#session, request, readOwnProductsPage);
      if (!page.isSucceeded) return page;
      const { nextCursor, ownProducts } = page.succeededValue;
      listingsSeen.push(...ownProducts.map(listingSeenOf));
      const isBoundaryPassed = ownProducts.some(
        ({ createdAtSeconds }) => createdAtSeconds !== null && createdAtSeconds < boundarySecond,
      );
      if (nextCursor === null || isBoundaryPassed) {
        return { isSucceeded: true, succeededValue: { listingsSeen, isReadPastBoundary: true } };
      }
      cursor = nextCursor;
    }
    return { isSucceeded: true, succeededValue: { listingsSeen, isReadPastBoundary: false } };
  }
}

function listingSeenOf(product: ShopsOwnProduct): ListingSeen {
  return {
    externalItemId: product.productId,
    urlId: null,
    title: product.productName,
    listedTimeRange: pointListedTimeOrNullOf(createdAtOf(product)),
    imageReferencesOnPlatform: null,
  };
}
