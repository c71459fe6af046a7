import { app, BrowserWindow, dialog, type MessageBoxOptions, powerMonitor } from 'electron';
import { QuitCause, type QuitConfirmation } from '#main/residency/quitPolicy.ts';
import { contentPolicyOf } from '#main/windows/applicationPagePolicy.ts';
import {
  decideExecutorWindowOpeningAtStart,
  decideMainWindowOpeningAtStart,
} from '#main/windows/mainWindowPolicy.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import { ExecutorWindowLoginBindingAnswer } from '#shared/windowBridge/bridgeRecords.ts';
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
import { DeviceSettings, startAtLogin } from './residency/deviceSettings.ts';
import { openLinkToNewWindow, registerOutsideAddresses } from './residency/outsideAddresses.ts';
import { Quitting } from './residency/quitting.ts';
import { TrayResidency } from './residency/trayResidency.ts';
import { LoginCredentials } from './selvioLogin/loginCredentials.ts';
import { registerSelvioLoginProxy } from './selvioLogin/selvioLoginProxy.ts';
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
  readonly #relays = new WindowRelays();
  readonly #deviceSettings = new DeviceSettings();
  readonly #loginCredentials = new LoginCredentials();
  #mercariChrome: MercariChromeOwner | null = null;

  readonly #quitting = new Quitting({
    isBulkOperationInProgress: () => this.#relays.bulkOperation.isInProgress,
    isPhotoPostingInProgress: () => this.#relays.photoPosting.isInProgress,
    askSeller: async (confirmation) =>
      askSellerToQuit(confirmation, await this.#mainWindow.openWithPage()),
    showQuestion: () => this.#mainWindow.open(),
    stopExecutor: async () => {
      await this.#executorWindow.stopAndClose();
      await this.#mercariChrome?.end();
    },
    onQuitAllowed: () => {
      this.#deviceSettings.receiveQuitAllowed();
      this.#mainWindow.closeForQuit();
      // A marketplace's page may refuse to be closed, and would keep Selvio running.
      for (const window of BrowserWindow.getAllWindows()) window.destroy();
    },
    quit: () => app.quit(),
  });

  readonly #mainWindow = new MainWindow({
    settings: this.#settings.page,
    isQuitAllowed: () => this.#quitting.isAllowed,
    onHiddenBySeller: () => {
      sendHostNotice('main', BRIDGE_MEMBERS.typedValues.onWindowClosedBySeller);
      this.#tray.tellOfResidency();
    },
    onPageGone: () => this.#relays.receiveMainPageGone(),
    onLinkToNewWindow: openLinkToNewWindow,
    onSessionEnd: (event) => this.#quitting.receiveQuitRequest(QuitCause.SESSION_END, event),
  });

  readonly #executorWindow = new ExecutorWindow({
    settings: this.#settings.page,
    stopRelay: this.#relays.executorStop,
    mayOpen: () =>
      !this.#quitting.isExecutorStopping &&
      decideExecutorWindowOpeningAtStart({
        isPackaged: app.isPackaged,
        executorWindowSwitch: process.env.SELVIO_EXECUTOR_WINDOW,
      }),
    onPageGone: () => this.#relays.receiveExecutorPageGone(),
    onLinkToNewWindow: openLinkToNewWindow,
    onSessionEnd: (event) => this.#quitting.receiveQuitRequest(QuitCause.SESSION_END, event),
  });

  readonly #tray = new TrayResidency({
    openMainWindow: () => this.#mainWindow.open(),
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
      hasQuitBegun: this.#quitting.hasBegun,
      hiddenSince: this.#mainWindow.hiddenSince,
    }),
    onState: (state) => sendHostNotice('main', BRIDGE_MEMBERS.appUpdate.onState, state),
    markStartWithoutMainWindow: () =>
      writeUserDataText(START_WITHOUT_MAIN_WINDOW_FILE_NAME, String(Date.now())),
  });

  /** Before the system is ready. */
  register(): void {
    registerApplicationPageScheme();
    // The other systems don't have it. The installer gives the shortcut the same one.
    if (process.platform === 'win32') app.setAppUserModelId('app.selvio.desktop');
    const openMainWindow = () => app.whenReady().then(() => this.#mainWindow.open());
    app.on('second-instance', openMainWindow);
    app.on('activate', openMainWindow);
    app.on('before-quit', (event) => this.#quitting.receiveQuitRequest(QuitCause.SELLER, event));
    // Selvio lives on in the tray; without a listener Electron quits.
    app.on('window-all-closed', () => {});

    this.#relays.register();
    this.#registerDeviceChannels();
    this.#registerLoginChannels();
    this.#registerMarketplaceAccess();
    registerDesktopNotices(this.#mainWindow);
    registerOutsideAddresses(this.#settings.configuredOrigins);
  }

  start(): void {
    const { apiBaseUrl, configuredOrigins } = this.#settings;
    serveApplicationPage(contentPolicyOf({ apiBaseUrl, configuredOrigins }));
    setApplicationMenu(this.#mainWindow);
    // The event is not in Electron's types.
    powerMonitor.on('shutdown', (event: QuitEvent = UNPREVENTABLE) =>
      this.#quitting.receiveQuitRequest(QuitCause.SESSION_END, event),
    );
    this.#deviceSettings.apply();
    startAtLogin();
    if (app.isPackaged) this.#startUpdates();

    this.#tray.showIcon();
    const flagText = readUserDataText(START_WITHOUT_MAIN_WINDOW_FILE_NAME);
    deleteUserDataFile(START_WITHOUT_MAIN_WINDOW_FILE_NAME);
    if (decideMainWindowOpeningAtStart(flagText, Date.now())) this.#mainWindow.open();
    this.#executorWindow.open();
    this.#updates.watchHiddenWindow();
  }

  #registerDeviceChannels(): void {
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

  #registerLoginChannels(): void {
    const { DONE, REFUSED_NOT_MAIN_WINDOW } = ExecutorWindowLoginBindingAnswer;
    registerSelvioLoginProxy(this.#settings, this.#loginCredentials);
    answerWindowRequest(BRIDGE_MEMBERS.storedLoginCredentials, () => this.#loginCredentials.read());
    answerWindowRequest(
      BRIDGE_MEMBERS.executorWindowForSelvioLogin.closeExecutorWindowForLogout,
      async (request) => {
        const { shouldKeepCredentials }: Readonly<Record<string, unknown>> = Object(request);
        await this.#executorWindow.stopAndClose();
        if (shouldKeepCredentials !== true) this.#loginCredentials.forget();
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
    const hiddenPages = new HiddenPlatformPages();
    hiddenPages.register();
    registerCookieRequests();
    registerCookieStores(hiddenPages);
    new PlatformLoginWindows({
      executorRequests: this.#relays.executorRequests,
      marketplaceOrigins: this.#settings.marketplaceOrigins,
    }).register();
    this.#mercariChrome = registerMercariChromeChannels(this.#settings.marketplaceOrigins);
  }

  async #startUpdates(): Promise<void> {
    const updater = await createReleaseUpdater({
      onEvent: (event) => this.#updates.receive(event),
      onInstallQuits: () =>
        this.#quitting.receiveQuitRequest(QuitCause.UPDATE_INSTALL, UNPREVENTABLE),
    });
    this.#updates.start(updater);
  }
}

async function askSellerToQuit(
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
