import type { SettlementPeriod } from '#executor/jobs/adapterPorts/settlementPorts.ts';
import type {
  BulkOperationItemSendingAnswer,
  BulkOperationItemToSend,
  PendingBulkOperationItem,
  RunningBulkOperation,
} from '#executor/jobs/bulkOperationSending/bulkOperationSendingPolicy.ts';
import type { OperatingDeviceSwitchAnswerKind } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import type { SalesListPageAcceptance } from '#executor/jobs/marketplaceLists/salesListPageDecision.ts';
import type { SoldListing } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { SaleIntakeConfirmationReport } from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import type { SettlementImportHistory } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import type { CategoryInferenceTarget } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import type { ClaimedTask, TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import type { PageSyncReport } from '#executor/jobs/shared/pageSyncReport.ts';
import type { ReconcilePageObservation } from '#executor/jobs/shared/reconcileRecords.ts';
import type { ClaimableTaskCount, TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import type { Wait } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import type { ExecutorRequest } from '#executor/requests/executorRequestPolicy.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { PlatformAccount } from './platformAccounts.ts';

/** All that an executor in the simulation sees of the world. Every await in it ends here. */
export type ExecutorPorts = {
  readonly deviceId: string;
  /** The server has products that need a category. */
  readonly isAskedForCategories: () => boolean;
  readonly clock: JobExecutorPorts['clock'];
  readonly wait: Wait;
  readonly delayTimer: {
    readonly runAfter: (milliseconds: number, run: () => void) => () => void;
  };
  readonly deviceStorage: DeviceStorage;
  /** From the server. */
  readonly fetchPhotos: () => Promise<void>;
  readonly server: ServerPorts;
  readonly marketplace: {
    /** One request. Null when no answer came, which does not mean that nothing happened. */
    readonly send: (
      platformCode: string,
      request: MarketplaceRequest,
    ) => Promise<MarketplaceAnswer | null>;
  };
  /** What the executor did not expect. */
  readonly reportFailure: (failure: unknown) => void;
};

export type SimulatedExecutor = {
  readonly start: () => void;
  readonly takeExecutorRequest: (request: ExecutorRequest) => void;
};

export type ExecutorStart = (ports: ExecutorPorts) => SimulatedExecutor;

/** Every call gives null when no answer came, and fails on one that can't be read. */
export type ServerPorts = {
  readonly switchOperatingDevice: () => Promise<OperatingDeviceSwitchAnswerKind | null>;
  readonly registerDeviceContact: () => Promise<{ readonly isOperatingDevice: boolean } | null>;
  readonly confirm: () => Promise<Confirmation | null>;
  readonly renewLease: (task: ClaimedTask) => Promise<{ readonly isRenewed: boolean } | null>;
  readonly claimListingTask: (accountId: string) => Promise<Claim<ListingTaskClaim> | null>;
  readonly reportListingTask: (
    task: ClaimedTask,
    report: ListingTaskReportKind,
  ) => Promise<TakenReport | null>;
  readonly sendListingSuccessReport: (report: ListingSuccess) => Promise<TakenReport | null>;
  readonly claimPageSyncs: (
    accountId: string,
    side: PageSyncSide,
  ) => Promise<Claim<PageSyncClaim> | null>;
  readonly reportPageSync: (
    task: ClaimedTask,
    report: PageSyncReport,
  ) => Promise<TakenReport | null>;
  /** Not begun; the server gives it out again. */
  readonly giveBackPageSync: (task: ClaimedTask) => Promise<TakenReport | null>;
  readonly acceptSalesListPage: (
    accountId: string,
    soldListings: readonly SoldListing[],
    readStartedAt: string | null,
  ) => Promise<{ readonly acceptance: SalesListPageAcceptance | null } | null>;
  readonly finishSalesListRead: (
    accountId: string,
    readStartedAt: string,
  ) => Promise<TakenReport | null>;
  readonly claimSaleIntakes: (accountId: string) => Promise<Claim<SaleIntakeClaim> | null>;
  readonly confirmSale: (
    saleIntakeId: string,
    report: SaleIntakeConfirmationReport,
  ) => Promise<TakenReport | null>;
  readonly readPagesToReconcile: (accountId: string) => Promise<PagesToReconcile | null>;
  readonly reportObservations: (
    observations: readonly ReconcilePageObservation[],
  ) => Promise<TakenReport | null>;
  readonly reportFoundListing: (
    listingTaskId: string,
    externalItemId: string,
  ) => Promise<TakenReport | null>;
  /** Leaves them to the seller, who alone can tell what they are. */
  readonly leaveFoundListings: (externalItemIds: readonly string[]) => Promise<TakenReport | null>;
  readonly claimMessageTask: (
    taskKind: MessageTaskKind,
    accountId: string,
  ) => Promise<Claim<MessageTaskClaim> | null>;
  readonly reportMessageTask: (
    task: ClaimedTask,
    result: MessageTaskResult,
  ) => Promise<TakenReport | null>;
  readonly readRunningBulkOperations: () => Promise<readonly RunningBulkOperation[] | null>;
  readonly readPendingBulkItems: (
    bulkOperationId: string,
  ) => Promise<readonly PendingBulkOperationItem[] | null>;
  readonly readProductPrice: (
    productId: string,
  ) => Promise<{ readonly price: number | null } | null>;
  readonly sendBulkItem: (
    item: BulkOperationItemToSend,
  ) => Promise<BulkOperationItemSendingAnswer | null>;
  readonly claimImports: (accountId: string) => Promise<Claim<ImportRequestClaim> | null>;
  readonly reportImport: (task: ClaimedTask) => Promise<TakenReport | null>;
  readonly readCategoryTargets: (
    accountId: string,
    limit: number,
  ) => Promise<readonly CategoryInferenceTarget[] | null>;
  readonly takeCategory: (listingSettingId: string) => Promise<TakenReport | null>;
  readonly readSettlementHistories: () => Promise<readonly SettlementImportHistory[] | null>;
  readonly reportSettlements: (
    accountId: string,
    settlements: readonly SettlementShown[],
    periodTo: string,
  ) => Promise<{ readonly savedCount: number } | null>;
};

export type MessageTaskKind =
  TaskKind.COMMENT_TASK | TaskKind.PURCHASE_GREETING_TASK | TaskKind.BUNDLE_ACCEPT_TASK;

export type MessageTaskClaim = ClaimOfServer & {
  readonly text: string;
  /** An earlier claim has perhaps sent it, so the executor first looks whether the message is there. */
  readonly isToConfirm: boolean;
  /** Of the first claim under which it was perhaps sent. */
  readonly claimedAt: number;
};

export enum MessageTaskResult {
  SENT = 'SENT',
  /** The server gives the task out again. */
  NOT_SENT = 'NOT_SENT',
  PERHAPS_SENT = 'PERHAPS_SENT',
  GIVEN_UP = 'GIVEN_UP',
}

export type TakenReport = { readonly isSkipped: boolean };

export type Confirmation = {
  readonly platformAccounts: readonly PlatformAccount[];
  readonly claimableTaskCounts: readonly ClaimableTaskCount[];
  /** Null from a server that doesn't tell its time. */
  readonly receivedAt: number | null;
  readonly waitMilliseconds: number;
};

export type Claim<Claimed> =
  | { readonly kind: TaskClaimAnswerKind.CLAIMED; readonly claimed: readonly Claimed[] }
  | { readonly kind: TaskClaimAnswerKind.REFUSED };

/** What of the claimed task the server knows. */
export type ClaimOfServer = Pick<ClaimedTask, 'taskId' | 'claimId' | 'leaseDurationSeconds'>;

export type ListingTaskClaim = ClaimOfServer & {
  readonly claimedAt: number;
  readonly isClaimedFirstTime: boolean;
  readonly title: string;
  readonly price: number;
  readonly variations: readonly {
    readonly variationId: string;
    readonly listingSwitchId: number;
    readonly quantity: number;
  }[];
};

export type PageSyncClaim = ClaimOfServer & {
  readonly externalItemId: string;
  readonly isToEnd: boolean;
  readonly price: number;
  /** As the server last heard. */
  readonly knownPrice: number;
  readonly variations: readonly {
    readonly variationId: string;
    readonly externalVariantId: string;
    /** Null on a page that sells one piece. */
    readonly quantity: number | null;
    readonly knownQuantity: number;
  }[];
  /** Sales on this page that are off the stock already. */
  readonly takenSales: readonly SaleShown[];
};

/** The task's id is that of the listing, too. */
export type ImportRequestClaim = ClaimOfServer;

export type SaleIntakeClaim = { readonly saleIntakeId: string; readonly externalItemId: string };

export type ListingSuccess = {
  readonly claimId: string;
  readonly listingTaskId: string;
  readonly externalItemId: string;
  readonly listedVariations: readonly {
    readonly listingSwitchId: number;
    readonly externalVariantId: string | null;
  }[];
};

export type PagesToReconcile = {
  readonly pages: readonly { readonly externalItemId: string; readonly isOpen: boolean }[];
  readonly uncertainListingTasks: readonly {
    readonly listingTaskId: string;
    readonly sentTitles: readonly string[];
    readonly claimedAt: number;
  }[];
};

/** What is reported when no listing is known to be created. One that was goes through the success report. */
export enum ListingTaskReportKind {
  RELEASED = 'RELEASED',
  FAILED = 'FAILED',
  UNCERTAIN = 'UNCERTAIN',
}

export enum PageSyncSide {
  PROTECT = 'PROTECT',
  SELL = 'SELL',
}

export enum MarketplaceRequestKind {
  CHECK_LOGIN = 'CHECK_LOGIN',
  UPLOAD_IMAGE = 'UPLOAD_IMAGE',
  CREATE_LISTING = 'CREATE_LISTING',
  READ_OWN_LISTINGS = 'READ_OWN_LISTINGS',
  READ_SALES_LIST = 'READ_SALES_LIST',
  READ_PAGE = 'READ_PAGE',
  END_PAGE = 'END_PAGE',
  CHANGE_PAGE = 'CHANGE_PAGE',
  SEND_MESSAGE = 'SEND_MESSAGE',
  READ_MESSAGES = 'READ_MESSAGES',
  READ_SETTLEMENTS = 'READ_SETTLEMENTS',
  INFER_CATEGORY = 'INFER_CATEGORY',
}

export type MarketplaceRequest =
  | {
      readonly kind:
        | MarketplaceRequestKind.CHECK_LOGIN
        | MarketplaceRequestKind.INFER_CATEGORY
        | MarketplaceRequestKind.UPLOAD_IMAGE
        | MarketplaceRequestKind.READ_OWN_LISTINGS;
    }
  | {
      readonly kind: MarketplaceRequestKind.READ_SALES_LIST;
      /** The newest stand first. */
      readonly afterCount: number;
    }
  | {
      readonly kind: MarketplaceRequestKind.CREATE_LISTING;
      readonly listingTaskId: string;
      readonly title: string;
      readonly price: number;
      readonly variants: readonly Omit<VariantShown, 'externalVariantId'>[];
      readonly photoIds: readonly string[];
    }
  | {
      readonly kind: MarketplaceRequestKind.READ_PAGE | MarketplaceRequestKind.END_PAGE;
      readonly externalItemId: string;
    }
  | {
      readonly kind: MarketplaceRequestKind.CHANGE_PAGE;
      readonly externalItemId: string;
      /**
       * How often the page had changed when it was read. The marketplace refuses the change if that number is
       * another one by now. Null where it takes any change.
       */
      readonly changeCount: number | null;
      readonly price: number | null;
      readonly quantities: readonly Omit<VariantShown, 'name'>[];
    }
  | { readonly kind: MarketplaceRequestKind.READ_MESSAGES }
  | {
      readonly kind: MarketplaceRequestKind.SEND_MESSAGE;
      readonly taskKind: MessageTaskKind;
      readonly text: string;
    }
  | {
      readonly kind: MarketplaceRequestKind.READ_SETTLEMENTS;
      readonly period: SettlementPeriod;
      readonly pageNumber: number;
    };

/** What comes from the account that is logged in. */
export type SellingRequest = Extract<
  MarketplaceRequest,
  { readonly kind: MarketplaceRequestKind.CREATE_LISTING | MarketplaceRequestKind.SEND_MESSAGE }
>;

export type MarketplaceAnswer = {
  readonly httpStatus: number;
  /** Whose login it is. */
  readonly externalAccountId?: string;
  /** What the request was about, as it is after it. */
  readonly listings: readonly ListingShown[];
  readonly uploadedPhotoId?: string;
  readonly salesList?: {
    readonly sales: readonly SaleInList[];
    readonly nextAfterCount: number | null;
  };
  readonly messages?: readonly MessageShown[];
  readonly settlements?: readonly SettlementShown[];
  readonly hasMoreSettlements?: boolean;
};

export type MessageShown = { readonly text: string; readonly sentAt: number };

export type SettlementShown = {
  readonly settlementId: string;
  /** The day in Japan. */
  readonly soldOn: string;
  readonly isPaid: boolean;
};

export type ListingShown = {
  readonly externalItemId: string;
  readonly title: string;
  readonly price: number;
  readonly state: ListingState;
  /** As the marketplace tells it: in whole seconds. */
  readonly listedAt: number;
  readonly variants: readonly VariantShown[];
  readonly sales: readonly SaleShown[];
  readonly changeCount: number;
  readonly photoIds: readonly string[];
};

export type VariantShown = {
  readonly externalVariantId: string;
  readonly name: string;
  readonly quantity: number;
};

export type SaleShown = {
  readonly saleId: string;
  readonly externalVariantId: string;
  readonly quantity: number;
  readonly soldAt: number;
  readonly cancelledAt: number | null;
};

export type SaleInList = SaleShown &
  Pick<ListingShown, 'externalItemId' | 'title' | 'price' | 'listedAt'>;

export enum ListingState {
  OPEN = 'OPEN',
  ENDED = 'ENDED',
  SOLD = 'SOLD',
}
