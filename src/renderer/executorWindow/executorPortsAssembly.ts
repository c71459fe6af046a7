import { AppMetricsSending } from '#executor/jobs/appMetrics/appMetricsSending.ts';
import { appSessionStartOf } from '#executor/jobs/appMetrics/appSessionShape.ts';
import { AppSessionTracking } from '#executor/jobs/appMetrics/appSessionTracking.ts';
import { OperatingDeviceTakeover } from '#executor/jobs/claimedTasks/operatingDeviceTakeover.ts';
import { PerhapsDoneTasks } from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import type {
  JobExecutorPorts,
  JobExecutorSettings,
} from '#executor/jobs/executor/jobExecutorPorts.ts';
import {
  listingReportServerWatchingJobAttempts,
  PersistentJobFailures,
} from '#executor/jobs/failureStreaks/persistentJobFailures.ts';
import type { IntervalShortening } from '#executor/jobs/intervalJobs/intervalShortening.ts';
import { ListingReportDelivery } from '#executor/jobs/listingReports/listingReportDelivery.ts';
import { FirstCreationRequestTimes } from '#executor/jobs/listingTasks/firstCreationRequestTimes.ts';
import { randomHexOf } from '#executor/jobs/listingTasks/imageMark.ts';
import {
  loginDeclarationsOf,
  selectedPlatformCodesToCheckLogin,
} from '#executor/jobs/login/loginDeclarations.ts';
import { ProductImageFetching } from '#executor/jobs/productImages/productImageFetching.ts';
import { AcceptedTradeMessageSendings } from '#executor/jobs/tradeMessageSendings/acceptedTradeMessageSendings.ts';
import type { Wait } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import type { RakumaListingMaster } from '#executor/platforms/rakuma/listing/rakumaListingCreation.ts';
import { SelvioAppMetricsServer } from '#executor/server/device/appMetricsServer.ts';
import { SelvioConfirmationServer } from '#executor/server/device/confirmationServer.ts';
import { SelvioExecutorSettingsServer } from '#executor/server/device/executorSettingsServer.ts';
import { SelvioLoginReportServer } from '#executor/server/device/loginReportServer.ts';
import { SelvioOperatingDeviceSignalServer } from '#executor/server/device/operatingDeviceSignalServer.ts';
import { SelvioPlatformFailureTextServer } from '#executor/server/device/platformFailureTextServer.ts';
import { SelvioPlatformOperatingDeviceServer } from '#executor/server/device/platformOperatingDeviceServer.ts';
import { SelvioBulkOperationItemSendingServer } from '#executor/server/readings/bulkOperationItemSendingServer.ts';
import { SelvioBulkOperationProgressServer } from '#executor/server/readings/bulkOperationProgressServer.ts';
import { SelvioCategoryInferenceServer } from '#executor/server/readings/categoryInferenceServer.ts';
import { SelvioInboxReadServer } from '#executor/server/readings/inboxReadServer.ts';
import { SelvioListingAwaitingItemIdServer } from '#executor/server/readings/listingAwaitingItemIdServer.ts';
import { SelvioListingSnapshotServer } from '#executor/server/readings/listingSnapshotServer.ts';
import { SelvioProductImageUrlsServer } from '#executor/server/readings/productImageUrlsServer.ts';
import { SelvioProductPriceReadingServer } from '#executor/server/readings/productPriceReadingServer.ts';
import { SelvioReconcileServer } from '#executor/server/readings/reconcileServer.ts';
import { SelvioSalesListReadingServer } from '#executor/server/readings/salesListReadingServer.ts';
import { SelvioSettlementImportServer } from '#executor/server/readings/settlementImportServer.ts';
import { SelvioBundleAcceptTaskServer } from '#executor/server/tasks/bundleAcceptTaskServer.ts';
import { SelvioCommentTaskServer } from '#executor/server/tasks/commentTaskServer.ts';
import { SelvioImportRequestServer } from '#executor/server/tasks/importRequestServer.ts';
import { SelvioListingReportServer } from '#executor/server/tasks/listingReportServer.ts';
import { SelvioListingTaskServer } from '#executor/server/tasks/listingTaskServer.ts';
import { SelvioPageSyncTaskServer } from '#executor/server/tasks/pageSyncTaskServer.ts';
import { SelvioPurchaseGreetingTaskServer } from '#executor/server/tasks/purchaseGreetingTaskServer.ts';
import { SelvioSaleIntakeServer } from '#executor/server/tasks/saleIntakeServer.ts';
import { nameThisDevice } from '#screens/session/screenHost/thisDeviceName.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import type { ExecutorWindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { imageBytesReaderOf } from './executorImageTools.ts';
import {
  type ExecutorWindowPorts,
  screenRereadTriggerPortsOf,
  windowJobFailures,
} from './executorWindowPorts.ts';
import {
  listingReportServerTriggeringListingStatesReread,
  listingTaskServerTriggeringListingStatesReread,
  pageSyncTaskServerTriggeringListingStatesReread,
  saleConfirmationReportsTriggeringListingStatesReread,
} from './listingStatesRereadWrappers.ts';
import { assemblePlatformAdapters, type PlatformAdapterParts } from './platformAdaptersAssembly.ts';
import { listingStatesRereadTriggerOf } from './screenRereadTriggers.ts';

export type ExecutorAssemblyParts = Omit<
  PlatformAdapterParts,
  'firstCreationRequestTimes' | 'rakumaListingMaster'
> & {
  readonly readRakumaListingMaster: () => Promise<RakumaListingMaster | null>;
  readonly serverClient: Pick<SelvioServerClient, 'send' | 'sendForm'>;
  readonly wait: Wait;
  readonly deviceStorage: DeviceStorage;
  readonly intervalShortening: IntervalShortening;
  readonly executorWindow: ExecutorWindowBridge;
};

export type AssembledExecutorParts = {
  readonly ports: Omit<JobExecutorPorts, keyof ExecutorWindowPorts>;
  readonly settings: JobExecutorSettings;
};

/** Null when the server did not give all that the executor needs: another attempt may succeed. */
export async function assembleExecutor(
  deviceId: string,
  parts: ExecutorAssemblyParts,
): Promise<AssembledExecutorParts | null> {
  const serverSettings = await readServerSettings(new SelvioExecutorSettingsServer(parts));
  if (!serverSettings) return null;
  const rakumaListingMaster = await parts.readRakumaListingMaster();
  if (!rakumaListingMaster) return null;
  await parts.shippingClassMaster.readShippingClassMaster();
  const ports = executorPortsOf(deviceId, parts, rakumaListingMaster);
  return { ports, settings: settingsOf(deviceId, parts, serverSettings, ports.platformAdapters) };
}

async function readServerSettings(server: SelvioExecutorSettingsServer) {
  const salesLists = await server.readSalesListSpecs();
  if (!salesLists.isDelivered) return null;
  const loginProviders = await server.readLoginProviders();
  if (!loginProviders.isDelivered) return null;
  const selectedPlatforms = await server.readSelectedPlatforms();
  if (!selectedPlatforms.isDelivered) return null;
  const declarations = await server.readPlatformDeclarations();
  if (!declarations.isDelivered) return null;
  return {
    salesLists: salesLists.answer,
    loginProviders: loginProviders.answer,
    selectedPlatforms: selectedPlatforms.answer,
    declarations: declarations.answer,
  };
}

type ServerSettings = NonNullable<Awaited<ReturnType<typeof readServerSettings>>>;

function settingsOf(
  deviceId: string,
  { intervalShortening }: ExecutorAssemblyParts,
  { declarations, loginProviders, salesLists, selectedPlatforms }: ServerSettings,
  adapters: JobExecutorPorts['platformAdapters'],
): JobExecutorSettings {
  // The server may know marketplaces that this version can't work on.
  const loginDeclarations = loginDeclarationsOf(
    loginProviders
      .flatMap(({ platformCodes }) => platformCodes)
      .filter((platformCode) => adapters.has(platformCode)),
    new Map(
      [...adapters].map(([platformCode, { loginCheck }]) => [
        platformCode,
        loginCheck.tokenRefreshMeans,
      ]),
    ),
  );
  return {
    deviceId,
    deviceName: nameThisDevice(navigator.userAgent, deviceId),
    intervalShortening,
    declaredSalesLists: salesLists.filter(({ platformCode }) => adapters.has(platformCode)),
    loginDeclarations,
    selectedPlatformCodes: selectedPlatformCodesToCheckLogin(selectedPlatforms, loginDeclarations),
    categoryInferenceLoginDeclarations: declarations,
    inboxListDeclarations: declarations,
  };
}

function executorPortsOf(
  deviceId: string,
  parts: ExecutorAssemblyParts,
  rakumaListingMaster: RakumaListingMaster,
): AssembledExecutorParts['ports'] {
  const { bridge, clock, deviceStorage, executorWindow, requestPacing, wait } = parts;
  const jobFailures = windowJobFailures;
  const taskServerParts = { ...parts, deviceId };
  const rereadTrigger = listingStatesRereadTriggerOf(screenRereadTriggerPortsOf(executorWindow));
  const firstCreationRequestTimes = new FirstCreationRequestTimes({ deviceStorage, jobFailures });
  const imageBytes = imageBytesReaderOf(bridge);
  const productImageUrls = new SelvioProductImageUrlsServer(parts);
  const saleIntakeServer = new SelvioSaleIntakeServer(taskServerParts);
  const persistentJobFailures = new PersistentJobFailures({
    clock,
    screenSending: {
      sendPersistentJobFailureToScreen: (failure) =>
        executorWindow.sendPersistentJobFailure(failure),
    },
  });
  executorWindow.onMaintenanceAnnounced((isAnnounced) =>
    persistentJobFailures.receiveMaintenanceAnnouncement(isAnnounced),
  );
  const appSessionTracking = new AppSessionTracking(
    appSessionStartOf({
      sessionId: crypto.randomUUID(),
      deviceId,
      operatingSystem: bridge.operatingSystem?.operatingSystemName ?? 'unknown',
      operatingSystemVersion: bridge.operatingSystem?.operatingSystemVersion ?? '',
      startedAt: clock.now(),
    }),
    {
      clock,
      deviceStorage,
      jobFailures,
      selvioForeground: { isSelvioInForeground: () => false },
      appEventIds: { issueAppEventId: () => crypto.randomUUID() },
    },
  );
  return {
    clock,
    deviceStorage,
    platformAdapters: assemblePlatformAdapters({
      ...parts,
      firstCreationRequestTimes,
      rakumaListingMaster,
    }),
    platformOperationUnits: requestPacing,
    platformSendingHolds: requestPacing,
    persistentJobFailures,
    appSessionActivity: appSessionTracking,
    appMetricsSending: new AppMetricsSending({
      clock,
      deviceStorage,
      jobFailures,
      appMetricsServer: new SelvioAppMetricsServer(parts),
      appSessionTracking,
    }),

    listingTaskServer: listingTaskServerTriggeringListingStatesReread(
      new SelvioListingTaskServer(taskServerParts),
      rereadTrigger,
    ),
    taskServer: pageSyncTaskServerTriggeringListingStatesReread(
      new SelvioPageSyncTaskServer(taskServerParts),
      rereadTrigger,
    ),
    saleIntakeClaim: saleIntakeServer,
    confirmationReports: saleConfirmationReportsTriggeringListingStatesReread(
      saleIntakeServer,
      rereadTrigger,
    ),
    listingReportDelivery: new ListingReportDelivery({
      deviceStorage,
      jobFailures,
      sendingNotes: firstCreationRequestTimes,
      listingReportServer: listingReportServerWatchingJobAttempts(
        listingReportServerTriggeringListingStatesReread(
          new SelvioListingReportServer(parts),
          rereadTrigger,
        ),
        persistentJobFailures,
      ),
      reportLosses: {
        logUndeliveredReport: (report) =>
          console.error('[executor] 届けなかった出品できた報告', report),
        logUnreadableStoredPart: (part) =>
          console.error('[executor] 送信キューの形に合わない部分', part),
      },
    }),
    bundleAcceptTaskServer: new SelvioBundleAcceptTaskServer(taskServerParts),
    commentTaskServer: new SelvioCommentTaskServer(taskServerParts),
    importRequestServer: new SelvioImportRequestServer(taskServerParts),
    purchaseGreetingTaskServer: new SelvioPurchaseGreetingTaskServer(taskServerParts),

    confirmationServer: new SelvioConfirmationServer(parts),
    platformOperatingDeviceServer: new SelvioPlatformOperatingDeviceServer(parts),
    operatingDeviceSignalServer: new SelvioOperatingDeviceSignalServer(parts),
    platformFailureTexts: new SelvioPlatformFailureTextServer(parts),
    loginReports: new SelvioLoginReportServer(parts),
    salesListReadingServer: new SelvioSalesListReadingServer(parts),
    reconcileServer: new SelvioReconcileServer(parts),
    uncertainListingSettlement: { isSettledByResending: () => false },
    inboxReadServer: new SelvioInboxReadServer(parts),
    listingSnapshotServer: new SelvioListingSnapshotServer(parts),
    snapshotRefreshIds: { issueSnapshotRefreshId: () => crypto.randomUUID() },
    listingAwaitingItemIdServer: new SelvioListingAwaitingItemIdServer(parts),
    settlementImportServer: new SelvioSettlementImportServer(parts),
    settlementImportWait: wait,
    categoryInferenceServer: new SelvioCategoryInferenceServer(parts),
    bulkOperationProgressServer: new SelvioBulkOperationProgressServer(parts),
    bulkOperationItemSendingServer: new SelvioBulkOperationItemSendingServer(parts),
    productPriceReading: new SelvioProductPriceReadingServer(parts),

    imageBytes,
    importedImageBytes: imageBytes,
    productImageUrls,
    productImages: new ProductImageFetching({ productImageUrls, imageBytes }),
    imageMarkRandom: { newRandomHex },

    operatingDeviceTakeover: new OperatingDeviceTakeover(deviceStorage),
    firstCreationRequestTimes,
    perhapsDoneTasks: new PerhapsDoneTasks(deviceStorage),
    acceptedTradeMessageSendings: new AcceptedTradeMessageSendings({ deviceStorage, jobFailures }),
  };
}

/** 16 random bytes. */
function newRandomHex(): string {
  return randomHexOf(crypto.getRandomValues(new Uint8Array(16)));
}
