import * as z from 'zod/mini';
import {
  ScreenOperation,
  type ScreenOperationReference,
} from '#screens/catalogue/operations/screenOperation.ts';
import { productNameOnScreenOf } from '#screens/catalogue/product/productName.ts';
import {
  ProductListSortField,
  ProductListTab,
  ProductSearchScope,
} from '#screens/catalogue/productList/productListConditions.ts';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import {
  EVERY_PRODUCT_QUERY,
  type ProductListQuery,
} from '#screens/catalogue/productList/productListQuery.ts';
import {
  SaleIntakeAwaitingAnswerState,
  type SaleIntakeIgnoreCause,
  SaleIntakeStateAfterTreatingAsSold,
  saleCancellationRegistered,
  saleIntakeAwaitingAnswer,
  soldSales,
} from '#screens/catalogue/sales/saleRecords.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { BundleListing } from '#screens/session/executorRequests/bundleListingReading.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { listOfPresent, record, unless } from '#shared/serverClient/serverRecords.ts';
import { bundleListingDetailsBodyOf } from '../attentions/bundleRequestAnswerServer.ts';
import { SelvioImportScreenServer } from '../imports/importScreenServer.ts';
import { SelvioProductListServer } from '../productList/productListServer.ts';
import { bodyAs, fieldAs, ScreenServerPort } from '../screenServerPort.ts';

/** The seller's sales, and those that Selvio can't settle by itself. */
export class SelvioSalesScreenServer extends ScreenServerPort {
  readonly #productListServer = new SelvioProductListServer(this.parts);
  readonly #importServer = new SelvioImportScreenServer(this.parts);

  readonly readSaleIntakesAwaitingAnswer = () =>
    this.ask({
      operationId: 'read_sale_intakes_awaiting_answer',
      get: 'api/sale-intakes/awaiting-answer/',
      // Without the sales that wait for something that only the server knows yet.
      readDoneBody: fieldAs(
        'sale_intakes_awaiting_answer',
        listOfPresent(
          unless(
            ({ state }) => !(String(state) in SaleIntakeAwaitingAnswerState),
            saleIntakeAwaitingAnswer,
          ),
        ),
      ),
    });

  /** Products that a sale could belong to. */
  readonly searchLinkTargetCandidates = async (searchText: string) => {
    const words = searchText.trim();
    const readProducts = (tab: ProductListTab) =>
      this.#productListServer.readProductList(
        latestProductsNamed(words, tab),
        { offset: 0, limit: 20 },
        ScreenOperation.FIND_SALE_LINK_TARGET_PRODUCT,
      );
    const [answer, trashAnswer] = await Promise.all([
      readProducts(ProductListTab.ALL),
      // A seller who looks for a trashed product by its name would wonder where it is.
      words === '' ? null : readProducts(ProductListTab.TRASH),
    ]);
    if (answer.kind !== ServerAnswerKind.DONE) return answer;
    const trashed =
      trashAnswer?.kind === ServerAnswerKind.DONE ? trashAnswer.doneBody.products : [];
    const candidateOf =
      (isTrashed: boolean) =>
      ({ name, productId, coverImage, totalStock }: ProductRow) => ({
        productId,
        productName: productNameOnScreenOf(name),
        imageUrl: coverImage.signedUrl,
        stock: totalStock,
        /** A trashed product can't be chosen. */
        isTrashed,
      });
    const doneBody = [
      ...answer.doneBody.products.map(candidateOf(false)),
      ...trashed.map(candidateOf(true)),
    ];
    return { kind: answer.kind, doneBody };
  };

  readonly readLinkTargetProduct = (productId: number) =>
    this.#importServer.readLinkTargetProduct(
      productId,
      ScreenOperation.FIND_SALE_LINK_TARGET_PRODUCT,
    );

  readonly linkSaleIntakeToProduct = (
    saleIntakeId: number,
    { productId, variationId }: { readonly productId: number; readonly variationId: number },
  ) =>
    this.ask({
      operationId: 'link_sale_intake_to_product',
      post: `api/sale-intakes/${saleIntakeId}/link-to-product/`,
      body: { product_id: productId, variation_id: variationId },
      readDoneBody: readNothing,
    });

  readonly linkSaleIntakeAsBundle = (
    saleIntakeId: number,
    {
      bundleListing,
      componentVariationIds,
    }: {
      readonly componentVariationIds: readonly number[];
      readonly bundleListing: BundleListing;
    },
  ) =>
    this.ask({
      operationId: 'link_sale_intake_as_bundle',
      post: `api/sale-intakes/${saleIntakeId}/link-as-bundle/`,
      body: {
        component_variation_ids: componentVariationIds,
        bundle_listing: bundleListingDetailsBodyOf(bundleListing),
        bundle_request_id: null,
      },
      readDoneBody: readNothing,
    });

  readonly ignoreSaleIntake = (
    saleIntakeId: number,
    ignoreCause: SaleIntakeIgnoreCause,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'ignore_sale_intake',
      screenOperation,
      post: `api/sale-intakes/${saleIntakeId}/ignore/`,
      body: { ignore_cause: ignoreCause },
      readDoneBody: readNothing,
    });

  /** Takes null when the seller chose no variation. */
  readonly treatSaleIntakeAsSold = (saleIntakeId: number, variationId: number | null) =>
    this.ask({
      operationId: 'treat_sale_intake_as_sold',
      post: `api/sale-intakes/${saleIntakeId}/treat-as-sold/`,
      body: { variation_id: variationId },
      readDoneBody: bodyAs(record({ saleIntakeState })),
    });

  readonly readSales = () =>
    this.ask({
      operationId: 'read_sales',
      get: 'api/sales/',
      readDoneBody: bodyAs(soldSales),
    });

  readonly registerSaleReturn = (saleId: number) =>
    this.ask({
      operationId: 'register_sale_return',
      post: `api/sales/${saleId}/register-return/`,
      readDoneBody: bodyAs(saleCancellationRegistered),
    });
}

const { BEFORE_LISTING, RECORDED, UNLINKED } = SaleIntakeStateAfterTreatingAsSold;
const saleIntakeState = z.pipe(
  z.enum({ DONE: 'DONE', UNLINKED, BEFORE_LISTING } as const),
  z.transform((state) => (state === 'DONE' ? RECORDED : state)),
);

function latestProductsNamed(words: string, tab: ProductListTab): ProductListQuery {
  return {
    conditions: {
      ...EVERY_PRODUCT_QUERY.conditions,
      tab,
      search: words === '' ? null : { words, scope: ProductSearchScope.NAME },
    },
    sort: { sortField: ProductListSortField.UPDATED_AT, isDescending: true },
  };
}
