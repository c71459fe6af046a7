import {
  app,
  BrowserWindow,
  dialog,
  type MessageBoxOptions,
  powerMonitor,
  session,
} from 'electron';
import { QuitCause, type QuitConfirmation } from '#main/residency/quitPolicy.ts';
import { contentPolicyOf } from '#main/windows/applicationPagePolicy.ts';
import {
  decideExecutorWindowOpeningAtStart,
  decideMainWindowOpeningAtStart,
} from '#main/windows/mainWindowPolicy.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import { ExecutorWindowLoginBindingAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { hostLog } from './hostLog.ts';
import { readHostSettings } from './hostSettings.ts';
import { runAfter } from './hostTimer.ts';
import { registerMercariChromeChannels } from './mercariChrome/mercariChromeChannels.ts';
import type { MercariChromeOwner } from './mercariChrome/mercariChromeOwner.ts';
import { registerCookieRequests } from './platformSessions/cookieRequests.ts';
import { registerCookieStores } from './platformSessions/cookieStores.ts';
import { HiddenPlatformPages } from './platformSessions/hiddenPages.ts';
import { PlatformLoginWindows } from './platformSessions/loginWindows.ts';
import { WindowRelays } from './relays/windowRelays.ts';
import { registerDesktopNotices } from './residency/desktopNotices.ts';
import { readOrCreateDeviceId } from './residency/deviceId.ts';
import { DeviceSettings, startAtLogin } from './residency/deviceSettings.ts';
import { openLinkToNewWindow, registerOutsideAddresses } from './residency/outsideAddresses.ts';
import { Quitting } from './residency/quitting.ts';
import { TrayResidency } from './residency/trayResidency.ts';
import { LoginCredentials } from './selvioLogin/loginCredentials.ts';
import { registerSelvioLoginProxy } from './selvioLogin/selvioLoginProxy.ts';
import { registerSelvioServerPosts } from './selvioServerPosts.ts';
import { ApplicationUpdates } from './updates/applicationUpdates.ts';
import { createReleaseUpdater } from './updates/releaseUpdater.ts';
import { deleteUserDataFile, readUserDataText, writeUserDataText } from './userDataFiles.ts';
import { answerWindowRequest, sendHostNotice } from './windowChannels.ts';
import { setApplicationMenu } from './windows/applicationMenu.ts';
import { registerApplicationPageScheme, serveApplicationPage } from './windows/applicationPage.ts';
import { ExecutorWindow } from './windows/executorWindow.ts';
import { MainWindow } from './windows/mainWindow.ts';

type QuitEvent = { preventDefault(): void };

const UNPREVENTABLE: QuitEvent = { preventDefault() {} };

const START_WITHOUT_MAIN_WINDOW_FILE_NAME = 'start-without-main-window.flag';

/** The host process: its parts, and how they hang together. */
export class SelvioHost {
  readonly #settings = readHostSettings(process.env);
  readonly #deviceIdReading = readOrCreateDeviceId();
  /** Undefined while it is being read. The executor waits for it, the seller doesn't. */
  #deviceId: string | null | undefined;
  readonly #pageSettings = () => ({ ...this.#settings.page, deviceId: this.#deviceId ?? null });
  readonly #windowsMayOpen = Promise.withResolvers<void>();
  #nextQuitCause = QuitCause.SELLER;
  readonly #relays = new WindowRelays();
  readonly #deviceSettings = new DeviceSettings();
  readonly #loginCredentials = new LoginCredentials();
  #mercariChrome: MercariChromeOwner | null = null;

  readonly #quitting = new Quitting({
    isBulkOperationInProgress: () => this.#relays.bulkOperation.isInProgress,
    isPhotoPostingInProgress: () => this.#relays.photoPosting.isInProgress,
    askSeller: (confirmation) => this.#askSeller(confirmation),
    // Nothing is saved any more once an update is required, so there is nothing to ask about.
    saveTypedValues: async () =>
      (await this.#relays.typedValues.save()) || this.#updates.state.mandatory,
    showQuestion: () => this.#windowsMayOpen.promise.then(() => this.#mainWindow.open()),
    stopExecutor: () => this.#stopExecutor(),
    onQuitAllowed: () => {
      this.#deviceSettings.receiveQuitAllowed();
      this.#mainWindow.closeForQuit();
      // A marketplace's page may refuse to be closed, and would keep Selvio running.
      for (const window of BrowserWindow.getAllWindows()) window.destroy();
    },
    quit: () => app.quit(),
    startNext: () => app.relaunch(),
  });

  readonly #mainWindow = new MainWindow({
    pageSettings: this.#pageSettings,
    isQuitAllowed: () => this.#quitting.isAllowed,
    onHiddenBySeller: () => {
      sendHostNotice('main', BRIDGE_MEMBERS.typedValues.onWindowClosedBySeller);
      if (!this.#quitting.hasBegun) this.#tray.tellOfResidency();
    },
    onPageGone: () => this.#relays.receiveMainPageGone(),
    onLinkToNewWindow: openLinkToNewWindow,
    onSessionEnd: (event) => this.#quitting.receiveQuitRequest(QuitCause.SESSION_END, event),
  });

  readonly #executorWindow = new ExecutorWindow({
    pageSettings: this.#pageSettings,
    stopRelay: this.#relays.executorStop,
    mayOpen: () =>
      this.#deviceId !== undefined &&
      decideExecutorWindowOpeningAtStart({
        isPackaged: app.isPackaged,
        executorWindowSwitch: process.env.SELVIO_EXECUTOR_WINDOW,
      }),
    onPageGone: () => this.#relays.receiveExecutorPageGone(),
    onLinkToNewWindow: openLinkToNewWindow,
    onSessionEnd: (event) => this.#quitting.receiveQuitRequest(QuitCause.SESSION_END, event),
  });

  readonly #tray = new TrayResidency({
    openMainWindow: () => this.#openMainWindow(),
    quit: () => app.quit(),
  });

  readonly #updates = new ApplicationUpdates({
    canUpdate: app.isPackaged,
    platform: process.platform,
    now: Date.now,
    runAfter,
    readWork: () => ({
      isBulkOperationInProgress: this.#relays.bulkOperation.isInProgress,
      isPhotoPostingInProgress: this.#relays.photoPosting.isInProgress,
      // A required update doesn't wait until the seller has answered whether to quit.
      isQuitting: this.#updates.state.mandatory
        ? this.#quitting.isExecutorStopping
        : this.#quitting.hasBegun,
      hiddenSince: this.#mainWindow.hiddenSince,
    }),
    onState: (state) => sendHostNotice('main', BRIDGE_MEMBERS.appUpdate.onState, state),
    saveTypedValues: () => this.#relays.typedValues.save(),
    askSeller: (confirmation) => this.#askSeller(confirmation),
    stopExecutor: () => this.#stopExecutor(),
    resumeExecutor: () => {
      if (this.#quitting.isExecutorStopping) return;
      this.#mercariChrome?.resume();
      this.#executorWindow.resume();
    },
  });

  /** To be called before the system is ready. */
  register(): void {
    registerApplicationPageScheme();
    // Only Windows has this id. The installer gives the shortcut the same one.
    if (process.platform === 'win32') app.setAppUserModelId('app.selvio.desktop');
    app.on('second-instance', () => this.#openMainWindow());
    app.on('activate', () => this.#openMainWindow());
    // By itself Electron gives any site that asks for one the PC's first certificate.
    app.on('select-client-certificate', (event, _page, _address, _certificates, answer) => {
      event.preventDefault();
      answer();
    });
    app.on('before-quit', (event) => {
      const cause = this.#nextQuitCause;
      this.#nextQuitCause = QuitCause.SELLER;
      this.#quitting.receiveQuitRequest(cause, event);
    });
    // Selvio lives on in the tray; without a listener Electron quits.
    app.on('window-all-closed', () => {});

    this.#deviceIdReading.then((deviceId) => {
      this.#deviceId = deviceId;
      this.#executorWindow.openWhereWanted();
    });
    this.#relays.register();
    this.#registerDeviceChannels();
    this.#registerLoginChannels(registerDesktopNotices(this.#mainWindow));
    this.#registerMarketplaceAccess();
    registerOutsideAddresses(this.#settings.configuredOrigins);
  }

  async start(): Promise<void> {
    const { apiBaseUrl, configuredOrigins } = this.#settings;
    serveApplicationPage(contentPolicyOf({ apiBaseUrl, configuredOrigins }));
    // The event is not in Electron's types.
    powerMonitor.on('shutdown', (event: QuitEvent = UNPREVENTABLE) =>
      this.#quitting.receiveQuitRequest(QuitCause.SESSION_END, event),
    );
    this.#deviceSettings.apply();
    startAtLogin();
    if (app.isPackaged) this.#startUpdates();

    this.#tray.showIcon();
    this.#windowsMayOpen.resolve();
    setApplicationMenu(this.#mainWindow);
    const { text: flagText } = readUserDataText(START_WITHOUT_MAIN_WINDOW_FILE_NAME);
    // A flag that stays would also hide the window at the seller's own next start.
    const isFlagGone = deleteUserDataFile(START_WITHOUT_MAIN_WINDOW_FILE_NAME);
    if (!isFlagGone || decideMainWindowOpeningAtStart(flagText, Date.now())) {
      this.#mainWindow.open();
    } else this.#mainWindow.load();
    this.#executorWindow.open();
    this.#updates.watchHiddenWindow();
  }

  /** Called when somebody starts Selvio, which runs already. */
  async #openMainWindow(): Promise<void> {
    await this.#windowsMayOpen.promise;
    if (this.#quitting.receiveStart()) this.#mainWindow.open();
  }

  async #stopExecutor(): Promise<void> {
    await this.#executorWindow.pause();
    await this.#mercariChrome?.end();
  }

  async #askSeller(confirmation: QuitConfirmation): Promise<boolean> {
    await this.#windowsMayOpen.promise;
    const window = await this.#mainWindow.openWithPage().catch((failure) => {
      hostLog.error('[device] メインの窓を作れなかった', failure);
      return null;
    });
    return askSellerInWindow(confirmation, window);
  }

  #registerDeviceChannels(): void {
    answerWindowRequest(BRIDGE_MEMBERS.readDeviceId, () => this.#deviceIdReading);
    answerWindowRequest(BRIDGE_MEMBERS.deviceSettings.readKeepsPcAwake, () =>
      this.#deviceSettings.readKeepsPcAwake(),
    );
    answerWindowRequest(BRIDGE_MEMBERS.deviceSettings.changeKeepsPcAwake, (keepsPcAwake) =>
      this.#deviceSettings.changeKeepsPcAwake(keepsPcAwake),
    );
    answerWindowRequest(BRIDGE_MEMBERS.appUpdate.getState, () => this.#updates.state);
    answerWindowRequest(BRIDGE_MEMBERS.appUpdate.restart, () => this.#updates.restart());
    answerWindowRequest(BRIDGE_MEMBERS.appUpdate.require, () => this.#updates.require());
  }

  #registerLoginChannels(closeDesktopNotices: () => void): void {
    const { DONE, REFUSED_NOT_MAIN_WINDOW, CREDENTIALS_NOT_DELETED } =
      ExecutorWindowLoginBindingAnswer;
    registerSelvioLoginProxy(this.#settings, this.#loginCredentials);
    registerSelvioServerPosts(this.#settings);
    answerWindowRequest(BRIDGE_MEMBERS.storedLoginCredentials, () => this.#loginCredentials.read());
    answerWindowRequest(
      BRIDGE_MEMBERS.executorWindowForSelvioLogin.closeExecutorWindowForLogout,
      async (request) => {
        const { shouldKeepCredentials }: Readonly<Record<string, unknown>> = Object(request);
        // While the password can't be deleted, the seller stays logged in and the executor works on.
        const isForgotten = shouldKeepCredentials === true || this.#loginCredentials.forget();
        if (!isForgotten) return CREDENTIALS_NOT_DELETED;
        await this.#executorWindow.stopAndClose();
        closeDesktopNotices();
        // The cache holds the seller's photos.
        await session.defaultSession
          .clearCache()
          .catch((failure) => hostLog.warn('[device] 写真の控えを消せなかった', failure));
        return DONE;
      },
      () => REFUSED_NOT_MAIN_WINDOW,
    );
    answerWindowRequest(
      BRIDGE_MEMBERS.executorWindowForSelvioLogin.openExecutorWindowAfterLogin,
      () => {
        this.#executorWindow.open();
        return DONE;
      },
      () => REFUSED_NOT_MAIN_WINDOW,
    );
  }

  #registerMarketplaceAccess(): void {
    const { marketplaceOrigins } = this.#settings;
    const hiddenPages = new HiddenPlatformPages(marketplaceOrigins);
    hiddenPages.register();
    registerCookieRequests();
    registerCookieStores(hiddenPages, marketplaceOrigins);
    new PlatformLoginWindows({
      executorRequests: this.#relays.executorRequests,
      marketplaceOrigins,
    }).register();
    this.#mercariChrome = registerMercariChromeChannels(marketplaceOrigins);
  }

  async #startUpdates(): Promise<void> {
    const updater = await createReleaseUpdater({
      onEvent: (event) => this.#updates.receive(event),
      onInstallQuits: ({ isSilent }) => {
        if (isSilent) writeUserDataText(START_WITHOUT_MAIN_WINDOW_FILE_NAME, String(Date.now()));
        this.#quitting.receiveQuitRequest(QuitCause.UPDATE_INSTALL, UNPREVENTABLE);
      },
      onFailedInstallQuits: () => {
        this.#nextQuitCause = QuitCause.FAILED_INSTALL;
      },
    });
    this.#updates.start(updater);
  }
}

async function askSellerInWindow(
  { message, detail, quitButton, cancelButton }: QuitConfirmation,
  window: BrowserWindow | null,
): Promise<boolean> {
  const box: MessageBoxOptions = {
    type: 'warning',
    title: 'Selvio',
    message,
    detail,
    buttons: [quitButton, cancelButton],
    defaultId: 1,
    cancelId: 1,
    noLink: true,
  };
  if (!window) return (await dialog.showMessageBox(box)).response === 0;
  // On macOS a box without a window holds up the whole host process until it is answered. One with a
  // window goes with it, and then nobody answers.
  const { promise: isWindowGone, resolve } = Promise.withResolvers<false>();
  const receiveGone = () => resolve(false);
  window.once('closed', receiveGone);
  const isConfirmed = dialog.showMessageBox(window, box).then(({ response }) => response === 0);
  return Promise.race([isConfirmed, isWindowGone]).finally(() => window.off('closed', receiveGone));
}
