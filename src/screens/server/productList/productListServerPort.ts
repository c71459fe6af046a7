import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type { DeletionMethod } from '#screens/catalogue/product/productAnswerEnums.ts';
import type {
  ProductListCounts,
  ProductListPageContent,
} from '#screens/catalogue/productList/productListPage.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

type Answer<DoneBody> = Promise<ServerAnswer<DoneBody>>;

export type ProductListServerPort = {
  /** A reading that is cancelled answers all the same. */
  readonly readProductList: (
    query: ProductListQuery,
    paging: { readonly offset: number; readonly limit: number },
    screenOperation: ScreenOperationReference,
    cancellation?: AbortSignal,
  ) => Answer<ProductListPageContent>;
  readonly readProductListCounts: (
    query: ProductListQuery,
    cancellation?: AbortSignal,
  ) => Answer<ProductListCounts>;
  readonly organizeProduct: (
    productId: number,
    organizing: { readonly isPinned: boolean },
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
  readonly restoreProduct: (productId: number) => Answer<null>;
  readonly deleteProduct: (
    productId: number,
    confirmedWaitingCommentCount: number | null,
  ) => Answer<{ readonly deletionMethod: DeletionMethod }>;
  /** Over the whole list, whatever it shows. */
  readonly readNeedsAttentionCount: () => Answer<number>;
};
