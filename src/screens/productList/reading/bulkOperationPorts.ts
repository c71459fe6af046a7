import type {
  BulkOperationTargets,
  CommentSendingPlan,
  CommentSendingTargets,
  RelistingTargets,
  StartedBulkOperation,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type { BulkItemsPlan } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import type { RelistingPlan } from '#screens/catalogue/bulkOperations/relisting.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type { SoldSales } from '#screens/catalogue/sales/saleRecords.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ListingFieldOptionsPort } from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import type { ApparentStockSection } from '#screens/productFields/VariationApparentStockList.tsx';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { MatchingProductIdsPort } from '#screens/server/productList/productListServer.ts';

type Answer<DoneBody, RefusalDetails = object> = Promise<ServerAnswer<DoneBody, RefusalDetails>>;

/** Started or refused, the server tells its present plan. */
type StartAnswer<Told> = Answer<StartedBulkOperation & Told, Told>;

/** What the windows over the selected products reach. */
export type BulkOperationPorts = {
  readonly serverPort: BulkOperationServerPort;
  readonly listingFieldOptionsPort: ListingFieldOptionsPort;
  readonly apparentStockPorts: ApparentStockPorts;
  readonly salesPort: SalesReadingPort;
};

export type SalesReadingPort = {
  readonly readSales: () => Answer<{
    readonly sales: readonly Pick<
      SoldSales['sales'][number],
      'saleId' | 'productId' | 'productName'
    >[];
  }>;
};

/** Every start takes a creating request id: with the same one the server starts nothing twice. */
export type BulkOperationServerPort = MatchingProductIdsPort & {
  readonly previewBulkOperation: (
    targets: BulkOperationTargets,
    screenOperation: ScreenOperationReference,
  ) => Answer<BulkItemsPlan | null>;
  readonly startBulkOperation: (
    targets: BulkOperationTargets,
    creatingRequestId: string,
    screenOperation: ScreenOperationReference,
  ) => StartAnswer<{ readonly itemsPlan: BulkItemsPlan | null }>;
  readonly previewRelisting: (targets: RelistingTargets) => Answer<RelistingPlan | null>;
  readonly startRelisting: (
    targets: RelistingTargets,
    creatingRequestId: string,
  ) => StartAnswer<{ readonly relistingPlan: RelistingPlan | null }>;
  readonly previewCommentSending: (
    targets: CommentSendingTargets,
    creatingRequestId: string,
    screenOperation: ScreenOperationReference,
  ) => Answer<{
    readonly commentSendingPlan: CommentSendingPlan;
    /** Why the comment can't be sent as it is. */
    readonly blockingRefusal: {
      readonly refusalReason: string;
      readonly errorNumber: string;
    } | null;
  }>;
  readonly startCommentSending: (
    targets: CommentSendingTargets,
    creatingRequestId: string,
    screenOperation: ScreenOperationReference,
  ) => StartAnswer<{ readonly commentSendingPlan: CommentSendingPlan | null }>;
};

export type ApparentStockPorts = {
  readonly productPort: Pick<ListingScreenServerPort, 'readProduct'>;
  readonly productDetailPort: ApparentStockSection['serverPort'];
};
