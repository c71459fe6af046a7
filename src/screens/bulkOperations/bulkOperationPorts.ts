import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ListingFieldOptionsPort } from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import type {
  MatchingProductIdsPort,
  ProductDetailServerPort,
} from '#screens/product/ports/productServerPorts.ts';
import type {
  BulkOperationTargets,
  CommentSendingPlan,
  CommentSendingTargets,
  ProductApparentStocks,
  RelistingTargets,
} from './bulkOperationRecords.ts';
import type { BulkItemsPlan } from './preview/itemsPlanConfirmation.ts';
import type { RelistingPlan } from './relisting.ts';

type Answer<DoneBody, RefusalDetails = object> = Promise<ServerAnswer<DoneBody, RefusalDetails>>;

/** What the windows over the selected products reach. */
export type BulkOperationPorts = {
  readonly serverPort: BulkOperationServerPort;
  readonly listingFieldOptionsPort: ListingFieldOptionsPort;
  readonly apparentStockPorts: ApparentStockByVariationPorts;
};

/** Every start takes a creating request id: with the same one the server starts nothing twice. */
export type BulkOperationServerPort = {
  readonly previewBulkOperation: (
    targets: BulkOperationTargets,
    screenOperation: ScreenOperationReference,
  ) => Answer<BulkItemsPlan | null>;
  readonly startBulkOperation: (
    targets: BulkOperationTargets,
    creatingRequestId: string,
    screenOperation: ScreenOperationReference,
  ) => Answer<unknown, { readonly itemsPlan: BulkItemsPlan | null }>;
  readonly previewRelisting: (targets: RelistingTargets) => Answer<RelistingPlan | null>;
  readonly startRelisting: (
    targets: RelistingTargets,
    creatingRequestId: string,
  ) => Answer<unknown, { readonly relistingPlan: RelistingPlan | null }>;
  readonly previewCommentSending: (
    targets: CommentSendingTargets,
    creatingRequestId: string,
    screenOperation: ScreenOperationReference,
  ) => Answer<{
    readonly commentSendingPlan: CommentSendingPlan;
    /** Why it can't be sent as it is. */
    readonly blockingRefusal: {
      readonly refusalReason: string;
      readonly errorNumber: string;
    } | null;
  }>;
  readonly startCommentSending: (
    targets: CommentSendingTargets,
    creatingRequestId: string,
    screenOperation: ScreenOperationReference,
  ) => Answer<unknown, { readonly commentSendingPlan: CommentSendingPlan | null }>;
};

export type ApparentStockByVariationPorts = {
  readonly readingPort: {
    readonly readProductApparentStocks: (
      productId: number,
      screenOperation: ScreenOperationReference,
    ) => Answer<ProductApparentStocks>;
  };
  readonly productDetailPort: Pick<
    ProductDetailServerPort,
    | 'changeApparentStock'
    | 'saveDetailedAllocation'
    | 'disableDetailedAllocation'
    | 'appendListingSwitchToPriorityOrder'
  >;
  readonly matchingProductIdsPort?: MatchingProductIdsPort;
};
