import { BulkOperationItemSending } from '#executor/jobs/bulkOperationSending/bulkOperationItemSending.ts';
import { BundleAcceptSending } from '#executor/jobs/bundleAccept/bundleAcceptSending.ts';
import { CategoryInferenceRun } from '#executor/jobs/categoryInference/categoryInferenceRun.ts';
import { CommentTaskSending } from '#executor/jobs/commentTask/commentTaskSending.ts';
import { ImportDetailsFetchRun } from '#executor/jobs/importDetails/importDetailsFetchRun.ts';
import { InboxBundleRequestReading } from '#executor/jobs/inboxReading/inboxBundleRequestReading.ts';
import { ListingTaskSending } from '#executor/jobs/listingTasks/listingTaskSending.ts';
import { PageSyncTaskSending } from '#executor/jobs/pageSync/pageSyncTaskSending.ts';
import { PurchaseGreetingSending } from '#executor/jobs/purchaseGreeting/purchaseGreetingSending.ts';
import { ReconcileRoundJob } from '#executor/jobs/reconcile/reconcileRoundJob.ts';
import { SaleIntakeConfirmationRun } from '#executor/jobs/saleIntake/saleIntakeConfirmationRun.ts';
import { PlatformMessagesForScreen } from '#executor/jobs/screenServices/platformMessagesForScreen.ts';
import { PublicCommentsForScreen } from '#executor/jobs/screenServices/publicCommentsForScreen.ts';
import { SettlementImportRun } from '#executor/jobs/settlementImport/settlementImportRun.ts';
import { SnapshotRefreshRun } from '#executor/jobs/snapshotRefresh/snapshotRefreshRun.ts';

const RUNNERS = [
  BundleAcceptSending,
  CategoryInferenceRun,
  CommentTaskSending,
  ImportDetailsFetchRun,
  InboxBundleRequestReading,
  ListingTaskSending,
  PageSyncTaskSending,
  PlatformMessagesForScreen,
  PublicCommentsForScreen,
  PurchaseGreetingSending,
  ReconcileRoundJob,
  SaleIntakeConfirmationRun,
  SettlementImportRun,
  SnapshotRefreshRun,
  BulkOperationItemSending,
] as const;

type IntersectionOf<Union> = (Union extends unknown ? (member: Union) => void : never) extends (
  member: infer Intersection,
) => void
  ? Intersection
  : never;

/** What the runners ask for, all together. */
export type RunnerPorts = IntersectionOf<ConstructorParameters<(typeof RUNNERS)[number]>[0]>;

/** One runner for each kind of work. */
export class JobRunners {
  readonly bulkOperationItemSending: BulkOperationItemSending;
  readonly bundleAcceptSending: BundleAcceptSending;
  readonly categoryInferenceRun: CategoryInferenceRun;
  readonly commentTaskSending: CommentTaskSending;
  readonly importDetailsFetchRun: ImportDetailsFetchRun;
  readonly inboxBundleRequestReading: InboxBundleRequestReading;
  readonly listingTaskSending: ListingTaskSending;
  readonly pageSyncTaskSending: PageSyncTaskSending;
  readonly platformMessages: PlatformMessagesForScreen;
  readonly publicComments: PublicCommentsForScreen;
  readonly purchaseGreetingSending: PurchaseGreetingSending;
  readonly reconcileRoundJob: ReconcileRoundJob;
  readonly saleIntakeConfirmationRun: SaleIntakeConfirmationRun;
  readonly settlementImportRun: SettlementImportRun;
  readonly snapshotRefreshRun: SnapshotRefreshRun;

  constructor(ports: RunnerPorts, deviceId: string) {
    this.bulkOperationItemSending = new BulkOperationItemSending(ports, deviceId);
    this.bundleAcceptSending = new BundleAcceptSending(ports);
    this.categoryInferenceRun = new CategoryInferenceRun(ports);
    this.commentTaskSending = new CommentTaskSending(ports);
    this.importDetailsFetchRun = new ImportDetailsFetchRun(ports);
    this.inboxBundleRequestReading = new InboxBundleRequestReading(ports);
    this.listingTaskSending = new ListingTaskSending(ports);
    this.pageSyncTaskSending = new PageSyncTaskSending(ports);
    this.platformMessages = new PlatformMessagesForScreen(ports);
    this.publicComments = new PublicCommentsForScreen(ports);
    this.purchaseGreetingSending = new PurchaseGreetingSending(ports);
    this.reconcileRoundJob = new ReconcileRoundJob(ports);
    this.saleIntakeConfirmationRun = new SaleIntakeConfirmationRun(ports);
    this.settlementImportRun = new SettlementImportRun(ports);
    this.snapshotRefreshRun = new SnapshotRefreshRun(ports);
  }
}
