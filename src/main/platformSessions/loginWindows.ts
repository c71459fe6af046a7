import { BrowserWindow, type WebContents } from 'electron';
import {
  ExecutorRequestKind,
  executorRequestAnswerOf,
} from '#executor/requests/executorRequestPolicy.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { isSignedInAddress } from '#shared/signedInAddress.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import type { HostAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { hostLog } from '../hostLog.ts';
import type { ExecutorRequestRelay } from '../relays/executorRequestRelay.ts';
import { answerWindowRequest, sendHostNotice } from '../windowChannels.ts';
import { isWebAddress, platformKeysOfSameLogin } from './cookieSessionPolicy.ts';
import {
  decideLoginWindowStep,
  LoginWindowStep,
  platformCodeOfKey,
  platformCodesOfSameLogin,
} from './loginWindowPolicy.ts';
import { allowLeaving, marketplaceSessionOf } from './marketplaceSession.ts';
import { watchForOtherLogin } from './otherLoginWatch.ts';

const DONE: HostAnswer = { ok: true };
/** The texts of a failure are shown to the seller. */
const NOT_OPENED: HostAnswer = {
  ok: false,
  error: 'ウィンドウを開けませんでした。アプリを再起動してください。',
};
const NOT_LOADED: HostAnswer = { ok: false, error: 'インターネットに接続できませんでした。' };

type PlatformLoginWindowPorts = {
  readonly executorRequests: Pick<ExecutorRequestRelay, 'sendExecutorRequest'>;
  readonly marketplaceOrigins: MarketplaceOrigins;
};

/** The windows in which the seller logs in to the marketplaces, one a marketplace. */
export class PlatformLoginWindows {
  readonly #ports: PlatformLoginWindowPorts;
  readonly #windowByKey = new Map<string, BrowserWindow>();

  constructor(ports: PlatformLoginWindowPorts) {
    this.#ports = ports;
  }

  register(): void {
    answerWindowRequest(BRIDGE_MEMBERS.platformSessionOpenLogin, (value) => {
      const { platformKey, loginUrl }: Record<string, unknown> = Object(value);
      return typeof platformKey === 'string' && typeof loginUrl === 'string'
        ? this.openLogin(platformKey, loginUrl)
        : NOT_OPENED;
    });
    answerWindowRequest(BRIDGE_MEMBERS.platformSessionCloseLogin, (value) => {
      const { platformKey }: Record<string, unknown> = Object(value);
      if (typeof platformKey !== 'string') return DONE;
      for (const key of platformKeysOfSameLogin(platformKey)) this.#windowByKey.get(key)?.destroy();
      return DONE;
    });
  }

  /** Settles once the marketplace's page begins to show, or the window is closed. */
  async openLogin(platformKey: string, loginUrl: string): Promise<HostAnswer> {
    if (!isWebAddress(loginUrl)) return NOT_OPENED;
    let window: BrowserWindow;
    try {
      window = this.#windowByKey.get(platformKey) ?? this.#createWindow(platformKey);
      if (window.isMinimized()) window.restore();
      window.show();
      window.focus();
    } catch (failure) {
      hostLog.error(`[platform-session] ${platformKey} のログインの窓を開けなかった`, failure);
      return NOT_OPENED;
    }
    return this.#load(window, loginUrl);
  }

  #load(window: BrowserWindow, loginUrl: string): Promise<HostAnswer> {
    const { promise, resolve } = Promise.withResolvers<HostAnswer>();
    const succeed = () => resolve(DONE);
    window.webContents.once('did-navigate', succeed);
    window.once('closed', succeed);
    window.loadURL(loginUrl).then(succeed, (failure) => {
      // The marketplace or the seller went on to another page meanwhile.
      if (Object(failure).code === 'ERR_ABORTED' || window.isDestroyed()) return succeed();
      hostLog.warn('[platform-session] ログインの画面を読めなかった', failure);
      resolve(NOT_LOADED);
      window.destroy();
    });
    return promise;
  }

  #createWindow(platformKey: string): BrowserWindow {
    const window = new BrowserWindow({
      show: false,
      width: 1000,
      height: 800,
      webPreferences: { session: marketplaceSessionOf(platformKey) },
    });
    this.#windowByKey.set(platformKey, window);
    window.on('closed', () => {
      this.#windowByKey.delete(platformKey);
      sendHostNotice('main', BRIDGE_MEMBERS.onPlatformSessionLoginClosed, { platformKey });
    });
    // Some logins go through a window of another company's account, often opened empty at first.
    window.webContents.setWindowOpenHandler(({ url }) => ({
      action: url === 'about:blank' || isWebAddress(url) ? 'allow' : 'deny',
    }));
    this.#watchForOtherLogin(platformKey, window.webContents);
    window.webContents.on('did-create-window', (popup) =>
      this.#watchForOtherLogin(platformKey, popup.webContents),
    );
    allowLeaving(window.webContents);
    window.webContents.on('did-navigate', (_event, address) => {
      void this.#closeWhenLoggedIn(platformKey, window, address);
    });
    return window;
  }

  #watchForOtherLogin(platformKey: string, page: WebContents): void {
    const { executorRequests, marketplaceOrigins } = this.#ports;
    const tell = (
      requestKind:
        | ExecutorRequestKind.REPORT_LOGIN_WINDOW_OPENED
        | ExecutorRequestKind.REPORT_LOGIN_OPERATION_COMPLETED,
    ) => {
      for (const platformCode of platformCodesOfSameLogin(platformKey)) {
        void executorRequests.sendExecutorRequest({ requestKind, platformCode });
      }
    };
    watchForOtherLogin(page, {
      isSignedInAddress: (address) => isSignedInAddress(platformKey, address, marketplaceOrigins),
      onLoginBegun: () => tell(ExecutorRequestKind.REPORT_LOGIN_WINDOW_OPENED),
      onLoginEnded: () => tell(ExecutorRequestKind.REPORT_LOGIN_OPERATION_COMPLETED),
    });
  }

  async #closeWhenLoggedIn(
    platformKey: string,
    window: BrowserWindow,
    address: string,
  ): Promise<void> {
    const { executorRequests, marketplaceOrigins } = this.#ports;
    const page = { platformKey, address, loginCheckVerdict: null };
    const step = decideLoginWindowStep(page, marketplaceOrigins);
    if (step !== LoginWindowStep.ASK_EXECUTOR) return;

    const request = {
      requestKind: ExecutorRequestKind.CHECK_LOGIN_FOR_LOGIN_WINDOW,
      platformCode: platformCodeOfKey(platformKey),
    } as const;
    const result = await executorRequests.sendExecutorRequest(request);
    const answer = result.isRelayed
      ? executorRequestAnswerOf(request, result.executorAnswer)
      : null;
    if (!answer?.isAnswered || window.isDestroyed()) return;
    const { loginWindowCheckVerdict: loginCheckVerdict } = answer;
    const stepAfterCheck = decideLoginWindowStep(
      { ...page, loginCheckVerdict },
      marketplaceOrigins,
    );
    if (stepAfterCheck === LoginWindowStep.CLOSE) window.destroy();
  }
}
