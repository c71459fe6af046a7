import { receivedPlatformLoginReportForScreenOf } from '#executor/jobs/login/loginReportsForScreen.ts';
import { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import {
  NO_SCREEN_REREAD_TRIGGERS,
  type ScreenRereadTriggers,
} from '#screens/navigation/rereads/screenRereadTriggers.ts';
import type { ExecutorRequestSending } from '#screens/session/executorRequests/sendExecutorRequest.ts';
import { createFailureReportingPort } from '#screens/session/reportError.ts';
import { executorWindowForSelvioLoginOf } from '#screens/session/screenHost/executorWindowForSelvioLogin.ts';
import { createPublicPageOpener } from '#screens/session/screenHost/publicPageOpener.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { ScreenHostKind, type ThisDevice } from '#screens/session/screenHost/screenHostKind.ts';
import { nameThisDevice } from '#screens/session/screenHost/thisDeviceName.ts';
import {
  createWindowSelvioServerClient,
  windowServerContractGate,
  windowServerMaintenance,
} from '#screens/session/screenHost/windowSelvioServerClient.ts';
import { endSelvioLoginInWindow } from '#screens/session/selvioLoginEnding.ts';
import { decideWindowServerBaseUrl } from '#screens/session/windowServerBaseUrl.ts';
import { FetchHttpSending } from '#shared/serverClient/httpSending.ts';
import { ANNOUNCEMENT_FALLBACK_FILE_PATH } from '#shared/serverClient/serverBaseUrl.ts';
import {
  confirmationRereadTriggerKindOf,
  screenRereadTriggerKindOf,
} from '#shared/windowBridge/screenRereadTrigger.ts';
import { type WindowBridge, windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { createDeclinedAccountMemory } from '../platformAccounts/declinedAccountMemory.ts';
import { marketplaceLoginsLoadedLater } from './marketplaceLoginsLoadedLater.ts';

/** Once for a page: what lies outside the screens, as the host process offers it. */
export function createSelvioAppScreenHost(): ScreenHost {
  const bridge = windowBridge();
  const { deviceSettings, onAppNavigate, onMercariChromeEvent } = bridge;
  let thisDevice = thisDeviceOf(bridge.deviceId);
  if (!thisDevice) {
    bridge.readDeviceId?.().then((deviceId) => {
      thisDevice = thisDeviceOf(deviceId);
    });
  }
  const installedAppVersion = bridge.clientVersion?.value ?? null;
  const failureReportingPort = createFailureReportingPort();
  const executorRequestSending = bridge.executorRequests ?? null;
  const serverWriteReporting = serverWriteReportingOf(executorRequestSending);
  const contractGate = windowServerContractGate();
  return {
    hostKind: ScreenHostKind.SELVIO_APP,
    // The id may come after the start, so each screen asks anew when it opens.
    get thisDevice() {
      return thisDevice;
    },
    createServerClient: () =>
      createWindowSelvioServerClient(endSelvioLoginInWindow, serverWriteReporting),
    publicPageOpener: createPublicPageOpener(bridge, failureReportingPort.reportFailure),
    deviceSettingsPort: deviceSettings ?? null,
    executorRequestSending,
    screenRereadTriggers: screenRereadTriggersOf(bridge, executorRequestSending),
    loginReportedAccountQuestions: loginReportedAccountQuestionsOf(bridge),
    ...marketplaceLoginsLoadedLater(bridge, executorRequestSending),
    persistentJobFailures: bridge.persistentJobFailures,
    desktopNotices: bridge.desktopNotices,
    mercariProfileRecreations: onMercariChromeEvent && { onMercariChromeEvent },
    maintenanceAnnouncementSending: bridge.maintenanceAnnouncementSending,
    photoPostingProgressSending: bridge.photoPosting,
    menuNavigation: onAppNavigate && { onMenuNavigate: onAppNavigate },
    executorWindowForSelvioLogin: executorWindowForSelvioLoginOf(bridge) ?? undefined,
    failureReportingPort,
    installedAppVersion,
    serverMaintenance: windowServerMaintenance,
    readServerContractAgreement: contractGate ? () => contractGate.readAgreement() : undefined,
    announcementFallback: announcementFallbackOf(installedAppVersion),
  };
}

function thisDeviceOf(deviceId: string | null | undefined): ThisDevice | null {
  return deviceId ? { deviceId, deviceName: nameThisDevice(navigator.userAgent, deviceId) } : null;
}

/** Loaded with the first change: nothing is written before the login. */
function serverWriteReportingOf(
  executorRequestSending: ExecutorRequestSending | null,
): { readonly reportServerWriteSucceeded: () => void } | undefined {
  if (!executorRequestSending) return undefined;
  const load = async () => {
    const { serverWriteReportingToExecutorOf } = await import(
      '#screens/session/screenHost/serverWriteReportingToExecutor.ts'
    );
    return serverWriteReportingToExecutorOf(executorRequestSending);
  };
  let reporting: ReturnType<typeof load> | undefined;
  return {
    reportServerWriteSucceeded: async () => {
      reporting ??= load();
      (await reporting)?.reportServerWriteSucceeded();
    },
  };
}

function screenRereadTriggersOf(
  { screenRereadTriggers }: WindowBridge,
  executorRequestSending: ExecutorRequestSending | null,
): ScreenRereadTriggers {
  if (!screenRereadTriggers) return NO_SCREEN_REREAD_TRIGGERS;
  return {
    listenForRereadTrigger: (kind, reread) =>
      screenRereadTriggers.onScreenRereadTrigger((received) => {
        if (screenRereadTriggerKindOf(received) === kind) reread();
      }),
    reportRereadNotFinished: async (kind) => {
      const triggerKind = confirmationRereadTriggerKindOf(kind);
      if (!executorRequestSending || !triggerKind) return;
      const [{ ExecutorRequestKind }, { sendExecutorRequestAndReadResult }] = await Promise.all([
        import('#executor/requests/executorRequestPolicy.ts'),
        import('#screens/session/executorRequests/sendExecutorRequest.ts'),
      ]);
      const result = await sendExecutorRequestAndReadResult(executorRequestSending, {
        requestKind: ExecutorRequestKind.REPORT_SCREEN_REREAD_NOT_FINISHED,
        triggerKind,
      });
      if (result.isAnswered) return;
      console.error(
        `[screenHost] 画面の読み（${triggerKind}）が済まなかったと実行器に知らせられなかった（エラー番号 ${result.failureNotice.errorNumber}）`,
      );
    },
  };
}

function loginReportedAccountQuestionsOf({
  loginReportsForScreen,
}: WindowBridge): LoginReportedAccountQuestions {
  const questions = new LoginReportedAccountQuestions(createDeclinedAccountMemory());
  loginReportsForScreen?.onLoginReportForScreen((received) => {
    const report = receivedPlatformLoginReportForScreenOf(received);
    if (report) questions.rememberLoginReport(report);
  });
  return questions;
}

function announcementFallbackOf(appVersion: string | null): ScreenHost['announcementFallback'] {
  const baseUrl = decideWindowServerBaseUrl();
  if (!baseUrl.isDecided) return null;
  return {
    httpSending: new FetchHttpSending(),
    fallbackFileUrl: `${baseUrl.apiBaseUrl}/${ANNOUNCEMENT_FALLBACK_FILE_PATH}`,
    appVersion,
  };
}
