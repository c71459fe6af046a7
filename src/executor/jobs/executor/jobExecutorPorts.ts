import type { AppMetricsSending } from '#executor/jobs/appMetrics/appMetricsSending.ts';
import type { AppSessionTracking } from '#executor/jobs/appMetrics/appSessionTracking.ts';
import type { PersistentJobFailures } from '#executor/jobs/failureStreaks/persistentJobFailures.ts';
import type { LoginDeclaration } from '#executor/jobs/login/loginDeclarations.ts';
import type { LoginNotConfirmedReasonCountingPorts } from '#executor/jobs/login/loginNotConfirmedReasonCounting.ts';
import type { PlatformLoginStatesPorts } from '#executor/jobs/login/platformLoginStates.ts';
import type { SalesListSpec } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { OperatingDeviceTakeover } from '../claimedTasks/operatingDeviceTakeover.ts';
import type { ListingReportDelivery } from '../listingReports/listingReportDelivery.ts';
import type { SalesListReadingLoopPorts } from '../salesLists/salesListReadingLoop.ts';
import type { ConfirmationPollPorts } from './confirmationPoll.ts';
import type { IntervalJobSettings } from './intervalJobPlanning.ts';
import type { OperatingDeviceSwitchAnswerKind } from './jobExecutorOutcomes.ts';
import type { RunnerPorts } from './jobRunners.ts';
import type { LoginCheckReportingPorts } from './loginCheckReporting.ts';
import type { OperatingDeviceSignalPorts } from './operatingDeviceSignalSending.ts';

/** What the executor gives its runners itself. */
export type PortMadeByExecutor =
  | 'accounts'
  | 'breakdownsOverContent'
  | 'changesUnderWay'
  | 'commentTaskJobQueue'
  | 'confirmedAccounts'
  | 'categoryInferenceLoginRequirements'
  | 'declaredSalesLists'
  | 'directWrites'
  | 'holdMillisecondsAfterListingLimits'
  | 'inboxListDeclarations'
  | 'listingSuccessReports'
  | 'loginEvidence'
  | 'newPrices'
  | 'newWork'
  | 'platformAnswers'
  | 'platformSendingHolds'
  | 'queuedJobs'
  | 'reconcileJobsRequest'
  | 'sessionAccounts'
  | 'settlementImportQueue'
  | 'sourceAccounts';

export type JobExecutorPorts = Omit<RunnerPorts, PortMadeByExecutor> &
  Pick<ConfirmationPollPorts, 'clock' | 'confirmationServer' | 'serverReads'> &
  Pick<LoginCheckReportingPorts, 'loginReports' | 'loginReportsForScreen'> &
  Pick<LoginNotConfirmedReasonCountingPorts, 'loginNotConfirmedLogs'> &
  Pick<OperatingDeviceSignalPorts, 'operatingDeviceSignalServer' | 'signalTimer'> &
  Pick<SalesListReadingLoopPorts, 'salesListReadingServer'> & {
    readonly deviceStorage: DeviceStorage;
    readonly platformOperatingDeviceServer: {
      readonly switchPlatformOperatingDevice: (device: {
        readonly deviceId: string;
        readonly deviceName: string;
        readonly shouldTakeOver: boolean;
      }) => Promise<OperatingDeviceSwitchAnswerKind>;
    };
    readonly operatingDeviceTakeovers: OperatingDeviceSignalPorts['operatingDeviceTakeovers'];
    readonly operatingDeviceTakeover: OperatingDeviceTakeover;
    readonly platformSendingHolds: {
      readonly holdWhile: (isLoginAboutToChange: (platformCode: string) => boolean) => void;
      readonly isSendingHeld: (platformCode: string) => boolean;
      readonly onHoldEnd: (reportHoldEnd: () => void) => void;
    };
    readonly platformCookieWriting: PlatformLoginStatesPorts['cookieWriting'];
    readonly updateRequirement: {
      /** Calls the listener at once when an update is already required. Gives a function that removes it. */
      readonly onUpdateRequired: (listener: () => void) => () => void;
    };
    readonly appMetricsSending: Pick<
      AppMetricsSending,
      'beginAppSession' | 'countAppMetric' | 'keepCountedAppMetrics' | 'sendCountedAppMetrics'
    >;
    readonly appSessionActivity: Pick<AppSessionTracking, 'countJobRun' | 'observeAppActivity'>;
    readonly listingReportDelivery: Pick<
      ListingReportDelivery,
      'queueAndSendReport' | 'readQueuedReports' | 'resendQueuedReports'
    >;
    readonly persistentJobFailures: Pick<
      PersistentJobFailures,
      'countJobAttempt' | 'reportPersistentJobFailure'
    >;
  };

export type JobExecutorSettings = IntervalJobSettings & {
  readonly deviceId: string;
  readonly deviceName: string;
  readonly declaredSalesLists: readonly SalesListSpec[];
  readonly loginDeclarations: readonly LoginDeclaration[];
};
