import type {
  ImportDetailReadingPort,
  ListingToImport,
  ListingVariationsReadingPort,
  SellingListPageReadingPort,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  ReconcileListPageReadingPort,
  ReconcileReadingPort,
} from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import type { BrandListReadingPort } from '#executor/jobs/adapterPorts/researchPorts.ts';
import type { PageLookupTarget } from '#executor/jobs/shared/reconcileRecords.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callMercariShops } from '#executor/platforms/mercariShops/requests/mercariShopsCall.ts';
import {
  editProductPageRequest,
  productBrandsRequest,
  reconcileProductsRequest,
  sellingProductsRequest,
} from '#executor/platforms/mercariShops/requests/mercariShopsRequests.ts';
import {
  importDetailReadingOf,
  sellingListPageReadOf,
  variationsReadFromPlatformOf,
} from './shopsImportReadings.ts';
import { readListedProductsPage, type ShopsListedProductsPage } from './shopsProductPageReaders.ts';
import { readProductSnapshot, type ShopsProductSnapshot } from './shopsProductReaders.ts';
import { readShopId } from './shopsProductRequests.ts';
import { lookedUpPageOf, reconcileListPageReadOf } from './shopsReconcileReadings.ts';
import { readProductBrands } from './shopsShopReaders.ts';

type Product = { readonly externalItemId: string };

export class MercariShopsProductReadings
  implements
    BrandListReadingPort,
    ImportDetailReadingPort,
    ListingVariationsReadingPort,
    ReconcileListPageReadingPort,
    SellingListPageReadingPort
{
  readonly pageLimit = 200;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  readReconcileListPage(
    pagePosition: string | null,
  ): ReturnType<ReconcileListPageReadingPort['readReconcileListPage']> {
    return this.#readListPage(
      (shopId) => reconcileProductsRequest(shopId, pagePosition),
      reconcileListPageReadOf,
    );
  }

  lookUpPage(page: PageLookupTarget): ReturnType<ReconcileReadingPort['lookUpPage']> {
    return this.#readProduct(page, lookedUpPageOf);
  }

  readSellingListPage(
    pagePosition: string | null,
  ): ReturnType<SellingListPageReadingPort['readSellingListPage']> {
    return this.#readListPage(
      (shopId) => sellingProductsRequest(shopId, pagePosition),
      sellingListPageReadOf,
    );
  }

  readImportDetail(
    listing: ListingToImport,
  ): ReturnType<ImportDetailReadingPort['readImportDetail']> {
    return this.#readProduct(listing, (product) => importDetailReadingOf(product, listing));
  }

  readListingVariations(
    listing: Product,
  ): ReturnType<ListingVariationsReadingPort['readListingVariations']> {
    return this.#readProduct(listing, variationsReadFromPlatformOf);
  }

  readPlatformBrands(): ReturnType<BrandListReadingPort['readPlatformBrands']> {
    return callMercariShops(this.#session, productBrandsRequest(), readProductBrands);
  }

  async #readListPage<Page>(
    requestOf: (shopId: string) => PlatformRequest,
    pageReadOf: (page: ShopsListedProductsPage) => Page | null,
  ): Promise<PlatformCallOutcome<Page>> {
    const shopId = await readShopId(this.#session);
    if (!shopId.isSucceeded) return shopId;
    return callMercariShops(this.#session, requestOf(shopId.succeededValue), (bodyText) => {
      const page = readListedProductsPage(bodyText);
      return page && pageReadOf(page);
    });
  }

  #readProduct<Reading>(
    { externalItemId }: Product,
    readingOf: (product: ShopsProductSnapshot) => Reading | null,
  ): Promise<PlatformCallOutcome<Reading>> {
    return callMercariShops(this.#session, editProductPageRequest(externalItemId), (bodyText) => {
      const product = readProductSnapshot(bodyText);
      return product && readingOf(product);
    });
  }
}
