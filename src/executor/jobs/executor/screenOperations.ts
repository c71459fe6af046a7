import type { ListingVariationsReadingPort } from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { ReconcileReadingPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import {
  LoginEvidenceProcessing,
  LoginWindowCheckVerdict,
} from '#executor/jobs/login/loginStatePolicy.ts';
import type { PlatformLoginStates } from '#executor/jobs/login/platformLoginStates.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  type PlatformFailureTextsPort,
  reportScreenPlatformCallFailure,
} from '#executor/jobs/ports/platformCallReporting.ts';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { isJobWaitingOrInProgress, type JobQueue } from '#executor/jobs/queue/jobQueue.ts';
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
import type { PublicCommentsForScreen } from '#executor/jobs/screenServices/publicCommentsForScreen.ts';
import {
  ListingVariationsReadingRefusal,
  PageLookupForScreenRefusal,
  type ScreenCallOutcome,
} from '#executor/jobs/screenServices/screenCallRefusals.ts';
import { ScreenPlatformCallScene } from '#executor/jobs/screenServices/screenPlatformCallFailure.ts';
import type { SettlementImportRun } from '#executor/jobs/settlementImport/settlementImportRun.ts';
import {
  type SnapshotRefreshStatus,
  snapshotRefreshJobOf,
  snapshotRefreshStatusToShow,
} from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import type { ConfirmationPoll } from './confirmationPoll.ts';
import type { IntervalJobPlanning } from './intervalJobPlanning.ts';
import type { JobRunners } from './jobRunners.ts';
import type { LoginCheckReporting } from './loginCheckReporting.ts';

export type ScreenOperationsPorts = Pick<
  JobPorts,
  'accounts' | 'loginEvidence' | 'platformAdapters'
> & {
  readonly platformFailureTexts: PlatformFailureTextsPort;
  readonly runners: Pick<
    JobRunners,
    'platformMessages' | 'publicComments' | 'settlementImportRun' | 'snapshotRefreshRun'
  >;
  readonly loginStates: Pick<
    PlatformLoginStates,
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
  readonly confirmationPoll: Pick<
    ConfirmationPoll,
    'repeatServerReadAtNextConfirmation' | 'requestConfirmationNow'
  >;
  readonly jobQueue: {
    readonly current: () => JobQueue;
    readonly addJobs: (jobs: readonly QueuedJob[]) => void;
  };
  /** Those whose login the executor keeps. */
  readonly declaredPlatformCodes: ReadonlySet<string>;
  readonly isRunning: () => boolean;
};

type ListingToLookUp = Parameters<ListingVariationsReadingPort['readListingVariations']>[0];

type SucceededValueOf<Operation extends (...args: never[]) => Promise<unknown>> = Extract<
  Awaited<ReturnType<Operation>>,
  { readonly isSucceeded: true }
>['succeededValue'];

type ListingVariations = SucceededValueOf<ListingVariationsReadingPort['readListingVariations']>;
type LookedUpPage = SucceededValueOf<ReconcileReadingPort['lookUpPage']>;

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

  get platformMessages(): Omit<PlatformMessagesForScreen, 'sendWaitingTradeMessage'> {
    return this.#ports.runners.platformMessages;
  }

  get publicComments(): Pick<
    PublicCommentsForScreen,
    'readDeletionState' | 'readPublicComments' | 'requestDeletion'
  > {
    return this.#ports.runners.publicComments;
  }

  get settlementImports(): Pick<
    SettlementImportRun,
    'readSettlementImportStatuses' | 'requestSettlementImportNow'
  > {
    return this.#ports.runners.settlementImportRun;
  }
}
