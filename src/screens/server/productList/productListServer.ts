import * as z from 'zod/mini';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  productListCounts,
  productListPageContent,
} from '#screens/catalogue/productList/productListPage.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import {
  abortBulkOperation,
  previewBulkOperation,
  startBulkOperation,
} from '../bulkOperations/bulkOperationStarting.ts';
import {
  previewCommentSending,
  startCommentSending,
} from '../bulkOperations/commentSendingStarting.ts';
import { previewRelisting, startRelisting } from '../bulkOperations/relistingStarting.ts';
import { SelvioProductDetailScreenServer } from '../product/productDetailScreenServer.ts';
import { logUnknownWords } from '../product/unknownWords.ts';
import { bodyAs, fieldAs, ScreenServerPort } from '../screenServerPort.ts';
import { productListQueryParametersOf } from './productListQueryForm.ts';

/** The seller's products as a list, and what is done with many of them at once. */
export class SelvioProductListServer extends ScreenServerPort {
  readonly #detailServer = new SelvioProductDetailScreenServer(this.parts);

  readonly trashProduct = this.#detailServer.trashProduct;
  readonly restoreProduct = this.#detailServer.restoreProduct;
  readonly deleteProduct = this.#detailServer.deleteProduct;
  readonly organizeProduct = this.#detailServer.organizeProduct;

  readonly previewBulkOperation = previewBulkOperation.bind(null, this.parts);
  readonly startBulkOperation = startBulkOperation.bind(null, this.parts);
  readonly abortBulkOperation = abortBulkOperation.bind(null, this.parts);
  readonly previewRelisting = previewRelisting.bind(null, this.parts);
  readonly startRelisting = startRelisting.bind(null, this.parts);
  readonly previewCommentSending = previewCommentSending.bind(null, this.parts);
  readonly startCommentSending = startCommentSending.bind(null, this.parts);

  readonly readProductList = async (
    query: ProductListQuery,
    { limit, offset }: { readonly offset: number; readonly limit: number },
    screenOperation: ScreenOperationReference,
    cancellation?: AbortSignal,
  ) => {
    const operationId = 'read_product_list';
    const answer = await this.ask({
      operationId,
      screenOperation,
      get: 'api/product-list/',
      query: { ...productListQueryParametersOf(query), offset, limit },
      cancellation,
      readDoneBody: bodyAs(productListPageContent),
    });
    if (answer.kind === ServerAnswerKind.DONE) {
      const { products, sellerAttentions = [] } = answer.doneBody;
      const attentions = products.flatMap((product) => product.attentions ?? []);
      const needsSettings = products.flatMap((product) => product.needsSettings ?? []);
      const words = { attentions: [...attentions, ...sellerAttentions], needsSettings };
      logUnknownWords(operationId, words, this.parts.contractMismatches);
    }
    return answer;
  };

  readonly readProductListCounts = (query: ProductListQuery, cancellation?: AbortSignal) =>
    this.ask({
      operationId: 'read_product_list_counts',
      get: 'api/product-list/counts/',
      query: productListQueryParametersOf(query),
      cancellation,
      readDoneBody: bodyAs(productListCounts),
    });

  readonly readMatchingProductIds = (query: ProductListQuery) =>
    this.ask({
      operationId: 'read_matching_product_ids',
      get: 'api/product-list/matching-product-ids/',
      query: productListQueryParametersOf(query),
      readDoneBody: fieldAs('product_ids', listOf(z.int())),
    });

  readonly readNeedsAttentionCount = () =>
    this.ask({
      operationId: 'read_needs_attention_count',
      get: 'api/product-list/needs-attention-count/',
      readDoneBody: fieldAs('needs_attention_count', z.int()),
    });
}

export type ProductListServerPort = Pick<
  SelvioProductListServer,
  | 'readProductList'
  | 'readProductListCounts'
  | 'organizeProduct'
  | 'restoreProduct'
  | 'deleteProduct'
  | 'readNeedsAttentionCount'
>;

/** For the product screen and for the lists from which it was opened. */
export type ProductListReadingPort = Pick<SelvioProductListServer, 'readProductList'>;

export type MatchingProductIdsPort = Pick<SelvioProductListServer, 'readMatchingProductIds'>;
