import type { BulkOperationPorts } from '#screens/bulkOperations/bulkOperationPorts.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type { DeletionMethod } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { SellerSettings } from '#screens/settings/sellerSettings.ts';
import type { DuplicateProductPairsPorts } from '../duplicatePairs/duplicateProductPairsPorts.ts';
import type { PlatformPriceDisplayMemory } from '../state/platformPriceDisplayMemory.ts';
import type { ProductListCounts, ProductListPageContent } from '../state/productListPage.ts';
import type { ProductListQuery } from '../state/productListQuery.ts';
import type { ProductListStateMemory } from '../state/productListStateMemory.ts';

type Answer<DoneBody> = Promise<ServerAnswer<DoneBody>>;

/** Every road out of the product list. Without a member, the screen does without what needs it. */
export type ProductListScreenPorts = {
  readonly productListPort: ProductListServerPort;
  readonly sellerSettingsPort: {
    readonly readSellerSettings: (
      screenOperation: ScreenOperationReference,
    ) => Answer<SellerSettings>;
  };
  readonly stateMemory: ProductListStateMemory;
  readonly duplicateProductPairsPorts?: DuplicateProductPairsPorts;
  readonly bulkOperationPorts?: BulkOperationPorts;
  readonly rereadTriggers?: ScreenHost['screenRereadTriggers'];
  readonly loggedInAccountPort?: ScreenHost['loginReportedAccountQuestions'];
  /** Without one, this PC's. */
  readonly platformPriceDisplayMemory?: PlatformPriceDisplayMemory;
  /** Without one, the system's. */
  readonly clock?: { readonly now: () => Date };
};

export type ProductListScreenDisconnection = ListingScreenDisconnection;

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
