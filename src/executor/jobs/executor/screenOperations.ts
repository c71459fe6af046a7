import type { ListingVariationsReadingPort } from '#executor/jobs/adapterPorts/importPorts.ts';
import type { CommentedPage } from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformLoginStates } from '#executor/jobs/login/platformLoginStates.ts';
import type { SalesListSpec } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  type PlatformFailureTextsPort,
  reportScreenPlatformCallFailure,
} from '#executor/jobs/ports/platformCallReporting.ts';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { isJobWaitingOrInProgress, type JobQueue } from '#executor/jobs/queue/jobQueue.ts';
import {
  type ListingForScreen,
  lookUpListingForScreen,
} from '#executor/jobs/screenServices/listingLookupForScreen.ts';
import {
  type ListingUrlIdForScreen,
  ListingUrlIdsForScreen,
} from '#executor/jobs/screenServices/listingUrlIdsForScreen.ts';
import {
  type MarketResearchRequest,
  marketResearchPlatformsOfAdapters,
  researchMarketForScreen,
} from '#executor/jobs/screenServices/marketResearchForScreen.ts';
import { PlatformBrandsForScreen } from '#executor/jobs/screenServices/platformBrandsForScreen.ts';
import type { PlatformMessagesForScreen } from '#executor/jobs/screenServices/platformMessagesForScreen.ts';
import type { PublicCommentDeletionState } from '#executor/jobs/screenServices/publicCommentDeletionPolicy.ts';
import type {
  PublicCommentDeletionAcceptance,
  PublicCommentDeletionRequest,
  PublicCommentsForScreen,
} from '#executor/jobs/screenServices/publicCommentsForScreen.ts';
import {
  ListingVariationsReadingRefusal,
  PageLookupForScreenRefusal,
  type ScreenCallOutcome,
} from '#executor/jobs/screenServices/screenCallRefusals.ts';
import type {
  TradeMessageSendingAcceptance,
  TradeMessageSendingRequest,
} from '#executor/jobs/screenServices/tradeMessageSendingsForScreen.ts';
import type { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import type { SettlementImportStatuses } from '#executor/jobs/settlementImport/settlementImportRun.ts';
import {
  type SnapshotRefreshStatus,
  snapshotRefreshJobOf,
  snapshotRefreshStatusToShow,
} from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import {
  LoginEvidenceProcessing,
  LoginStatus,
  LoginWindowCheckVerdict,
} from '../shared/loginStatePolicy.ts';
import type {
  MessageThreadTarget,
  TradeMessageSendingState,
} from '../shared/platformMessagePolicy.ts';
import { ScreenPlatformCallScene } from '../shared/screenPlatformCallFailure.ts';
import type { ConfirmationPoll } from './confirmationPoll.ts';
import type { ConfirmedAccounts } from './confirmedAccounts.ts';
import type { IntervalJobPlanning } from './intervalJobPlanning.ts';
import type { JobRunners } from './jobRunners.ts';
import type { LoginCheckReporting } from './loginCheckReporting.ts';

export type ScreenOperationsPorts = Pick<
  JobPorts,
  'accounts' | 'loginEvidence' | 'platformAdapters'
> & {
  readonly confirmationBringingForward: Pick<
    ConfirmationPoll,
    'confirmAnew' | 'requestConfirmationNow'
  >;
  readonly accounts: Pick<ConfirmedAccounts, 'awaitAccount' | 'isConfirmed'>;
  readonly platformFailureTexts: PlatformFailureTextsPort;
  readonly runners: Pick<
    JobRunners,
    'platformMessages' | 'publicComments' | 'settlementImportRun' | 'snapshotRefreshRun'
  >;
  readonly loginStates: Pick<
    PlatformLoginStates,
    | 'loginStateOf'
    | 'registerLoginOperationCompleted'
    | 'registerLoginWindowOpened'
    | 'registerLogoutFromPlatform'
    | 'registerLogoutStarted'
  >;
  readonly loginChecks: Pick<
    LoginCheckReporting,
    'bringLoginCheckForwardRequestedByUser' | 'receiveLoginStatus' | 'requestCheckForLoginWindow'
  >;
  readonly intervalJobs: Pick<
    IntervalJobPlanning,
    'bringCategoryInferenceForward' | 'hasLoginCheckOf' | 'planReportingFailure'
  >;
  readonly jobQueue: {
    readonly current: () => JobQueue;
    readonly addJobs: (jobs: readonly QueuedJob[]) => void;
  };
  /** Marketplaces whose login the executor keeps. */
  readonly declaredPlatformCodes: ReadonlySet<string>;
  readonly declaredSalesLists: readonly SalesListSpec[];
  readonly isRunning: () => boolean;
};

type ListingToLookUp = Parameters<ListingVariationsReadingPort['readListingVariations']>[0];

type SucceededValueOf<Operation extends (...args: never[]) => Promise<unknown>> = Extract<
  Awaited<ReturnType<Operation>>,
  { readonly isSucceeded: true }
>['succeededValue'];

type ListingVariations = SucceededValueOf<ListingVariationsReadingPort['readListingVariations']>;

/** What the screens and the login windows ask of the executor. */
export class ScreenOperationsOfExecutor {
  readonly #ports: ScreenOperationsPorts;
  readonly #platformBrands: PlatformBrandsForScreen;
  readonly #listingUrlIds: ListingUrlIdsForScreen;

  constructor(ports: ScreenOperationsPorts) {
    this.#ports = ports;
    this.#platformBrands = new PlatformBrandsForScreen(ports);
    this.#listingUrlIds = new ListingUrlIdsForScreen({
      platformAdapters: ports.platformAdapters,
      accounts: ports.accounts,
      reportPageNotRead: (platformCode, triage) => {
        const scene = ScreenPlatformCallScene.SNAPSHOT_REFRESH_READING;
        const call = { scene, platformCode, triage };
        reportScreenPlatformCallFailure(ports, call, LoginEvidenceProcessing.READING);
      },
    });
  }

  readListingVariations(
    platformAccountId: string,
    listing: ListingToLookUp,
  ): Promise<ScreenCallOutcome<ListingVariationsReadingRefusal, ListingVariations>> {
    return this.#readOfAccount(platformAccountId, {
      operationName: 'readListingVariations',
      scene: ScreenPlatformCallScene.LISTING_VARIATIONS_READING,
      refusalWithoutAccount: ListingVariationsReadingRefusal.ACCOUNT_NOT_CONFIRMED,
      refusalWithoutPort: ListingVariationsReadingRefusal.VARIATIONS_READING_ABSENT,
      read: ({ listingVariationsReading }) =>
        listingVariationsReading?.readListingVariations(listing),
    });
  }

  lookUpListingForScreen(
    platformAccountId: string,
    externalItemId: string,
  ): Promise<ScreenCallOutcome<PageLookupForScreenRefusal, ListingForScreen>> {
    return this.#readOfAccount(platformAccountId, {
      operationName: 'lookUpListingForScreen',
      scene: ScreenPlatformCallScene.BUNDLE_CANDIDATE_LOOKUP,
      refusalWithoutAccount: PageLookupForScreenRefusal.ACCOUNT_NOT_CONFIRMED,
      refusalWithoutPort: PageLookupForScreenRefusal.PAGE_LOOKUP_ABSENT,
      read: (adapter) => {
        const { platformCode, reconcileReading } = adapter;
        const salesLists = this.#ports.declaredSalesLists.filter(
          (spec) => spec.platformCode === platformCode,
        );
        return reconcileReading
          ? lookUpListingForScreen({ adapter, reconcileReading, salesLists }, externalItemId)
          : undefined;
      },
    });
  }

  async researchMarketForScreen(
    request: MarketResearchRequest,
  ): ReturnType<typeof researchMarketForScreen> {
    await this.#untilAddedAccountsAreKnown();
    return researchMarketForScreen(this.#ports, request);
  }

  listMarketResearchPlatforms(): ReturnType<typeof marketResearchPlatformsOfAdapters> {
    return marketResearchPlatformsOfAdapters(this.#ports.platformAdapters.values());
  }

  readListingUrlIdForScreen(
    listing: Parameters<ListingUrlIdsForScreen['readListingUrlId']>[0],
  ): Promise<ListingUrlIdForScreen> {
    return this.#listingUrlIds.readListingUrlId(listing);
  }

  async readPlatformBrandsForScreen(
    platformCode: string,
  ): ReturnType<PlatformBrandsForScreen['readPlatformBrands']> {
    await this.#untilAddedAccountsAreKnown();
    return this.#platformBrands.readPlatformBrands(platformCode);
  }

  async readPlatformInboxViews(): ReturnType<PlatformMessagesForScreen['readInboxViews']> {
    await this.#untilAddedAccountsAreKnown();
    return this.#ports.runners.platformMessages.readInboxViews();
  }

  readMessageThreadTargetKinds(): ReturnType<
    PlatformMessagesForScreen['readMessageThreadTargetKinds']
  > {
    return this.#ports.runners.platformMessages.readMessageThreadTargetKinds();
  }

  readPlatformInboxViewPage(
    platformAccountId: string,
    nextPagePosition: string,
  ): ReturnType<PlatformMessagesForScreen['readInboxViewPage']> {
    const { platformMessages } = this.#ports.runners;
    return platformMessages.readInboxViewPage(platformAccountId, nextPagePosition);
  }

  readTradeMessageThread(
    platformAccountId: string,
    threadTarget: MessageThreadTarget,
  ): ReturnType<PlatformMessagesForScreen['readTradeMessageThread']> {
    const { platformMessages } = this.#ports.runners;
    return platformMessages.readTradeMessageThread(platformAccountId, threadTarget);
  }

  requestTradeMessageSending(
    request: TradeMessageSendingRequest,
  ): Promise<TradeMessageSendingAcceptance> {
    return this.#ports.runners.platformMessages.requestTradeMessageSending(request);
  }

  readTradeMessageSending(sendingId: string): Promise<TradeMessageSendingState> {
    return this.#ports.runners.platformMessages.readTradeMessageSending(sendingId);
  }

  readPublicCommentsForScreen(
    platformAccountId: string,
    page: CommentedPage,
  ): ReturnType<PublicCommentsForScreen['readPublicComments']> {
    return this.#ports.runners.publicComments.readPublicComments(platformAccountId, page);
  }

  requestPublicCommentDeletion(
    request: PublicCommentDeletionRequest,
  ): PublicCommentDeletionAcceptance {
    return this.#ports.runners.publicComments.requestDeletion(request);
  }

  readPublicCommentDeletion(deletionId: string): PublicCommentDeletionState {
    return this.#ports.runners.publicComments.readDeletionState(deletionId);
  }

  async requestSettlementImportNow(trigger: SettlementImportTrigger): Promise<void> {
    await this.#untilAddedAccountsAreKnown();
    return this.#ports.runners.settlementImportRun.requestSettlementImportNow(trigger);
  }

  readSettlementImportStatuses(): SettlementImportStatuses {
    return this.#ports.runners.settlementImportRun.readSettlementImportStatuses();
  }

  /** A refresh that is under way keeps its place, and is followed by another one. */
  requestSnapshotRefresh(platformAccountId: string): void {
    const { accounts, confirmationBringingForward, jobQueue, runners } = this.#ports;
    const job = snapshotRefreshJobOf(platformAccountId);
    if (isJobWaitingOrInProgress(jobQueue.current(), job)) {
      runners.snapshotRefreshRun.readOnceMore(platformAccountId);
      return;
    }
    if (!accounts.isConfirmed(platformAccountId)) {
      accounts.awaitAccount(platformAccountId);
      confirmationBringingForward.requestConfirmationNow();
    }
    runners.snapshotRefreshRun.startNewRound(platformAccountId);
    jobQueue.addJobs([job]);
  }

  /** Undefined for an account whose refresh nobody asked for. */
  readSnapshotRefreshStatus(platformAccountId: string): SnapshotRefreshStatus | undefined {
    const { jobQueue, runners } = this.#ports;
    const status = runners.snapshotRefreshRun.readKeptStatus(platformAccountId);
    const job = snapshotRefreshJobOf(platformAccountId);
    return (
      status &&
      snapshotRefreshStatusToShow(status, isJobWaitingOrInProgress(jobQueue.current(), job))
    );
  }

  requestCategoryInferenceNow(platformCode: string): void {
    const { intervalJobs, isRunning } = this.#ports;
    if (!isRunning()) return;
    intervalJobs.bringCategoryInferenceForward(platformCode);
    intervalJobs.planReportingFailure();
  }

  /** For a login window that would close itself once the seller is logged in. */
  async requestLoginCheckForLoginWindow(platformCode: string): Promise<LoginWindowCheckVerdict> {
    const { isRunning, loginChecks } = this.#ports;
    if (!isRunning() || !this.#isDeclared(platformCode)) {
      return LoginWindowCheckVerdict.UNDETERMINED;
    }
    // A marketplace that the seller has just chosen is checked once its account is there.
    this.#askForMissingAccountOf(platformCode);
    return loginChecks.requestCheckForLoginWindow(platformCode);
  }

  registerLoginOperationCompleted(platformCode: string): void {
    if (!this.#isDeclared(platformCode)) return;
    const { isRunning, loginChecks, loginStates } = this.#ports;
    loginStates.registerLoginOperationCompleted(platformCode);
    // The executor's start checks the login.
    if (!isRunning()) return;
    loginChecks.bringLoginCheckForwardRequestedByUser(platformCode);
    this.#askForMissingAccountOf(platformCode);
  }

  registerLogoutStarted(platformCode: string): void {
    if (this.#isDeclared(platformCode)) this.#ports.loginStates.registerLogoutStarted(platformCode);
  }

  registerLogoutFromPlatform(platformCode: string): void {
    if (!this.#isDeclared(platformCode)) return;
    const { loginChecks, loginStates } = this.#ports;
    loginStates.registerLogoutFromPlatform(platformCode);
    loginChecks.receiveLoginStatus(platformCode);
  }

  registerLoginWindowOpened(platformCode: string): void {
    if (!this.#isDeclared(platformCode)) return;
    this.#ports.loginStates.registerLoginWindowOpened(platformCode);
  }

  /** Until a confirmation tells of an account that was added a moment ago, it counts as logged out. */
  async #untilAddedAccountsAreKnown(): Promise<void> {
    const { accounts, confirmationBringingForward, declaredPlatformCodes, loginStates } =
      this.#ports;
    const knownPlatformCodes = accounts.listLoggedInAccountIds().map(accounts.platformCodeOf);
    const isLoginUnknown = [...declaredPlatformCodes].some(
      (platformCode) =>
        loginStates.loginStateOf(platformCode).loginStatus === LoginStatus.LOGGED_IN &&
        !knownPlatformCodes.includes(platformCode),
    );
    if (isLoginUnknown) await confirmationBringingForward.confirmAnew();
  }

  /** A marketplace chosen a moment ago has its account, and so its login check, from a confirmation on. */
  #askForMissingAccountOf(platformCode: string): void {
    const { confirmationBringingForward, intervalJobs } = this.#ports;
    if (intervalJobs.hasLoginCheckOf(platformCode)) return;
    confirmationBringingForward.requestConfirmationNow();
  }

  #isDeclared(platformCode: string): boolean {
    return this.#ports.declaredPlatformCodes.has(platformCode);
  }

  async #readOfAccount<Refusal, Value>(
    platformAccountId: string,
    reading: {
      readonly operationName: string;
      readonly scene: ScreenPlatformCallScene;
      readonly refusalWithoutAccount: Refusal;
      readonly refusalWithoutPort: Refusal;
      /** Undefined where the marketplace has no such reading. */
      readonly read: (adapter: PlatformAdapter) => Promise<PlatformCallOutcome<Value>> | undefined;
    },
  ): Promise<ScreenCallOutcome<Refusal, Value>> {
    const { operationName, read, refusalWithoutAccount, refusalWithoutPort, scene } = reading;
    if (this.#ports.accounts.platformCodeOf(platformAccountId) === undefined) {
      return { isCalled: false, refusal: refusalWithoutAccount };
    }
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      operationName,
    );
    const platformCallOutcome = await read(adapter);
    if (!platformCallOutcome) return { isCalled: false, refusal: refusalWithoutPort };
    if (!platformCallOutcome.isSucceeded) {
      const call = { scene, platformCode, triage: platformCallOutcome.triage };
      reportScreenPlatformCallFailure(this.#ports, call, LoginEvidenceProcessing.READING);
    }
    return { isCalled: true, platformCallOutcome };
  }
}
