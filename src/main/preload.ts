import { contextBridge, ipcRenderer } from 'electron';
import { readWindowProcessArguments } from '#shared/windowBridge/processArguments.ts';
import {
  type ExecutorWindowBridge,
  WINDOW_BRIDGE_GLOBAL_NAME,
  type WindowBridge,
} from '#shared/windowBridge/windowBridge.ts';
import type {
  HostNoticeChannels,
  WindowReportChannels,
  WindowRequestChannels,
} from '#shared/windowBridge/windowBridgeChannels.ts';

const given = readWindowProcessArguments(process.argv);

const membersOfBothWindows: WindowBridge = {
  deviceId: given.deviceId,
  clientVersion: given.appVersion ? { header: 'X-Selvio-Version', value: given.appVersion } : null,
  serverBaseUrl: given.apiBaseUrl,
  marketplaceOrigins: given.marketplaceOrigins,
  operatingSystem: {
    operatingSystemName: process.platform,
    operatingSystemVersion: operatingSystemVersion(),
  },
  fetchImageBuffer: asking('image:fetch'),
  selvioTokenRefresh: asking('selvio-login:refresh'),
  mercariChromeLaunch: asking('mercari-chrome:launch'),
  mercariChromeGoto: asking('mercari-chrome:goto'),
  mercariChromeEval: asking('mercari-chrome:eval'),
  mercariChromeIsHeadless: asking('mercari-chrome:is-headless'),
  mercariChromeEnsureHeadless: asking('mercari-chrome:ensure-headless'),
  mercariChromeDeleteProfile: asking('mercari-chrome:delete-profile'),
  mercariChromePreparePage: asking('mercari-chrome:prepare-page'),
  mercariChromeRestart: asking('mercari-chrome:restart'),
  onMercariChromeEvent: hearing('mercari-chrome:event'),
};

const executorWindow: ExecutorWindowBridge = {
  onStopRequest: hearing('executor-stop:request'),
  reportStopped: asking('executor-stop:stopped'),
  reportReceiversPlaced: asking('executor-window:receivers-placed'),
  onExecutorRequest: hearing('executor-request:relay'),
  answerExecutorRequest: asking('executor-request:answer'),
  sendScreenRereadTrigger: telling('screen-reread-trigger:send'),
  sendLoginReportForScreen: telling('login-report:send'),
  sendPersistentJobFailure: telling('persistent-job-failure:send'),
  sendBulkOperationProgress: telling('bulk-operation-progress:send'),
  onMaintenanceAnnounced: hearing('maintenance-announcement:relay'),
};

const membersOfExecutorWindow: WindowBridge = {
  executorWindow,
  platformSessionFlushCookies: asking('platform-session:flush-cookies'),
  platformSessionSendRequest: asking('platform-session:send-request'),
  platformSessionExecutePage: asking('platform-session:execute-page'),
};

// A function, since some of these begin to hear when they are made.
const membersOfMainWindow = (): WindowBridge => ({
  screenRereadTriggers: { onScreenRereadTrigger: hearing('screen-reread-trigger:relay') },
  loginReportsForScreen: { onLoginReportForScreen: hearing('login-report:relay') },
  persistentJobFailures: { onPersistentJobFailure: hearing('persistent-job-failure:relay') },
  bulkOperationProgressForScreen: {
    onBulkOperationProgress: hearing('bulk-operation-progress:relay'),
    readBulkOperationProgress: asking('bulk-operation-progress:read'),
  },
  maintenanceAnnouncementSending: {
    sendMaintenanceAnnounced: telling('maintenance-announcement:send'),
  },
  executorRequests: { sendExecutorRequest: asking('executor-request:send') },
  executorWindowForSelvioLogin: {
    closeExecutorWindowForLogout: asking('executor-window:close-for-logout'),
    openExecutorWindowAfterLogin: asking('executor-window:open-after-login'),
  },
  photoPosting: { sendPhotoPostingProgress: telling('photo-posting-progress:send') },
  desktopNotices: {
    showDesktopNotice: telling('desktop-notice:show'),
    onDesktopNoticeOpened: hearingAlsoEarlier('desktop-notice:opened'),
  },
  deviceSettings: {
    readKeepsPcAwake: asking('device-settings:read-keeps-pc-awake'),
    changeKeepsPcAwake: asking('device-settings:change-keeps-pc-awake'),
  },
  appUpdate: {
    getState: asking('app-update:get-state'),
    onState: hearing('app-update:state'),
    restart: asking('app-update:restart'),
    require: asking('app-update:require'),
  },
  onAppNavigate: hearingAlsoEarlier('app:navigate'),
  openExternal: asking('external:open'),
  selvioLogin: asking('selvio-login:log-in'),
  storedLoginCredentials: asking('login-credentials:read'),
  platformSessionOpenLogin: asking('platform-session:open-login'),
  platformSessionCloseLogin: asking('platform-session:close-login'),
  onPlatformSessionLoginClosed: hearing('platform-session:login-closed'),
  platformSessionClear: asking('platform-session:clear'),
});

contextBridge.exposeInMainWorld(WINDOW_BRIDGE_GLOBAL_NAME, {
  ...membersOfBothWindows,
  ...(given.isExecutorWindow ? membersOfExecutorWindow : membersOfMainWindow()),
});

function asking<Channel extends keyof WindowRequestChannels>(channel: Channel) {
  return (
    ...values: Parameters<WindowRequestChannels[Channel]>
  ): Promise<ReturnType<WindowRequestChannels[Channel]>> => ipcRenderer.invoke(channel, ...values);
}

function telling<Channel extends keyof WindowReportChannels>(channel: Channel) {
  return (...values: WindowReportChannels[Channel]): void => ipcRenderer.send(channel, ...values);
}

function hearing<Channel extends keyof HostNoticeChannels>(channel: Channel) {
  return (listener: (...values: HostNoticeChannels[Channel]) => void) => {
    const hear = (_event: unknown, ...values: unknown[]) =>
      listener(...(values as HostNoticeChannels[Channel])); // the host's sending is typed by the same table
    ipcRenderer.on(channel, hear);
    return () => {
      ipcRenderer.removeListener(channel, hear);
    };
  };
}

/**
 * For what the seller picked outside the window, which opens it: the first listener also gets the
 * last notice that came before it.
 */
function hearingAlsoEarlier<Channel extends keyof HostNoticeChannels>(channel: Channel) {
  const hear = hearing(channel);
  let earlier: HostNoticeChannels[Channel] | null = null;
  const stopKeeping = hear((...values) => {
    earlier = values;
  });
  return (listener: (...values: HostNoticeChannels[Channel]) => void) => {
    stopKeeping();
    const removal = hear(listener);
    if (earlier) listener(...earlier);
    earlier = null;
    return removal;
  };
}

function operatingSystemVersion(): string {
  try {
    return process.getSystemVersion();
  } catch {
    return '';
  }
}
