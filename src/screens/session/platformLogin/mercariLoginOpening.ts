import { LoginWindowCheckVerdict } from '#executor/jobs/shared/loginStatePolicy.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  loginNotConfirmedInVisibleChromeNoticeOf,
  noticeOfPlatformLoginOpening,
  type PlatformLoginOpening,
  staleLoginNotClearedNoticeOf,
} from '#screens/catalogue/platformLogins/platformLoginNotices.ts';
import {
  PlatformLoginOpeningKind,
  PlatformLogoutKind,
  type PlatformLogoutPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { getPlatform } from '#screens/kit/platforms/registry.ts';
import { errorMessage } from '#shared/errors/failureTexts.ts';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '../executorRequests/sendExecutorRequest.ts';
import { reportError } from '../reportError.ts';
import { ListingPlatformCode } from './listingPlatformCodes.ts';
import { reportLoginOperationCompleted } from './loginOperationCompletion.ts';
import {
  MercariLoginOperationProgress,
  StaleLoginClearingAllowance,
} from './mercariLoginOperationProgress.ts';
import {
  isVisibleChromeRunningIn,
  type MercariLoginOperationObservation,
  MercariLoginWatchEnding,
  type MercariLoginWatchRound,
  WATCH_ROUND_KEEPING_LOGIN,
} from './mercariLoginWatchPolicy.ts';
import {
  type MercariLoginWatchPorts,
  MercariLoginWindowWatch,
  type MercariWatchBridge,
} from './mercariLoginWindowWatch.ts';

export type MercariLoginSettings = Partial<Pick<MercariLoginWatchPorts, 'wait' | 'clock'>> & {
  /** Whether the seller sells with an account of the marketplace. */
  readonly loggedInPlatformAccounts?: {
    readonly hasLoggedInPlatformAccount: (platformCode: string) => Promise<boolean>;
  };
  /** Without it a stale login stays, and the seller is told that the login can't be confirmed. */
  readonly staleLoginClearing?: {
    readonly clearStaleLogin: PlatformLogoutPort['logOutOfPlatform'];
  };
  readonly loginFailureNotices?: {
    readonly showLoginFailureNotice: (notice: CustomerNotice) => void;
  };
  readonly operationProgress?: MercariLoginOperationProgress;
};

const { MERCARI } = ListingPlatformCode;
const OPENED: PlatformLoginOpening = { kind: PlatformLoginOpeningKind.OPENED };

const TIMER_WAIT: MercariLoginWatchPorts['wait'] = {
  waitMilliseconds: (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds)),
};

/** Mercari's login in the visible Chrome, from the press until the executor can work in it. */
export class MercariLoginOpening {
  readonly #executorRequestSending: ExecutorRequestSending | null;
  readonly #settings: MercariLoginSettings;
  readonly #progress: MercariLoginOperationProgress;
  readonly #clearingAllowance = new StaleLoginClearingAllowance();

  constructor(
    executorRequestSending: ExecutorRequestSending | null,
    settings: MercariLoginSettings,
  ) {
    this.#executorRequestSending = executorRequestSending;
    this.#settings = settings;
    this.#progress = settings.operationProgress ?? new MercariLoginOperationProgress();
  }

  /** Settles once the Chrome is open; the watch of it goes on. */
  async open(bridge: WindowBridge): Promise<PlatformLoginOpening> {
    const watchBridge = watchBridgeOf(bridge);
    if (!watchBridge) return (await openVisibleChrome(bridge)).opening;
    if (!this.#progress.tryBegin()) return OPENED;
    await this.#reportWindowOpened();
    const { opening, isOpenedByThisPress } = await openVisibleChrome(bridge);
    if (opening.kind === PlatformLoginOpeningKind.OPENED) {
      const canClear = this.#settings.staleLoginClearing !== undefined;
      void this.#watch(bridge, watchBridge, { endsOnStaleLogin: isOpenedByThisPress && canClear });
    } else {
      await this.#reportCompleted(MERCARI);
      this.#progress.end();
    }
    return opening;
  }

  async #watch(
    bridge: WindowBridge,
    watchBridge: MercariWatchBridge,
    round: MercariLoginWatchRound,
  ): Promise<void> {
    const watch = new MercariLoginWindowWatch({
      bridge: watchBridge,
      loginCheckAsking: { askLoginCheckForLoginWindow: this.#askLoginCheck },
      loginOperationObservations: { countLoginOperationObservation: this.#countObservation },
      reportLoginOperationCompleted: this.#reportCompleted,
      wait: this.#settings.wait ?? TIMER_WAIT,
      clock: this.#settings.clock ?? SYSTEM_CLOCK,
    });
    try {
      const ending = await this.#watchOnce(watch, round);
      if (ending !== MercariLoginWatchEnding.STALE_LOGIN_LEFT) return;
      const failureNotice = await this.#clearStaleLoginAndReopen(bridge);
      if (failureNotice) await this.#giveUp(failureNotice);
      else await this.#watchOnce(watch, WATCH_ROUND_KEEPING_LOGIN);
    } catch (failure) {
      console.error(
        '[platformLoginOpening] メルカリのログインを見ている途中で思いがけず失敗した',
        failure,
      );
    } finally {
      this.#progress.end();
    }
  }

  async #watchOnce(
    watch: MercariLoginWindowWatch,
    round: MercariLoginWatchRound,
  ): Promise<MercariLoginWatchEnding> {
    const ending = await watch.watchUntilSignedIn(round);
    this.#clearingAllowance.recordWatchEnding(ending);
    if (ending === MercariLoginWatchEnding.CHECK_ASKING_TIMED_OUT) {
      this.#showNotice(loginNotConfirmedInVisibleChromeNoticeOf(mercari().displayName));
    }
    return ending;
  }

  /** Gives what the seller has to know when that didn't work, else null. */
  async #clearStaleLoginAndReopen(bridge: WindowBridge): Promise<CustomerNotice | null> {
    const { displayName } = mercari();
    if (!this.#clearingAllowance.isClearingAllowed()) {
      return loginNotConfirmedInVisibleChromeNoticeOf(displayName);
    }
    this.#clearingAllowance.recordClearing();
    const logoutKind = await this.#clearStaleLogin();
    if (logoutKind !== PlatformLogoutKind.LOGGED_OUT) {
      console.error(
        `[platformLoginOpening] メルカリの古いログインの情報を消せなかった（${logoutKind ?? '自動で消す口が無いか投げた'}）。見える Chrome を開き直さずに終える`,
      );
      return staleLoginNotClearedNoticeOf(displayName);
    }
    return noticeOfPlatformLoginOpening((await openVisibleChrome(bridge)).opening);
  }

  async #clearStaleLogin(): Promise<PlatformLogoutKind | undefined> {
    try {
      return (await this.#settings.staleLoginClearing?.clearStaleLogin(MERCARI))?.kind;
    } catch (failure) {
      console.error(
        '[platformLoginOpening] メルカリの古いログインの情報を消す口が思いがけず投げた（消せなかったとして知らせる）',
        failure,
      );
      return undefined;
    }
  }

  async #giveUp(notice: CustomerNotice): Promise<void> {
    try {
      this.#showNotice(notice);
    } finally {
      await this.#reportCompleted(MERCARI);
    }
  }

  #showNotice(notice: CustomerNotice): void {
    this.#settings.loginFailureNotices?.showLoginFailureNotice(notice);
  }

  /** The executor then leaves the login alone until the operation is over. */
  async #reportWindowOpened(): Promise<void> {
    if (!this.#executorRequestSending) return;
    const result = await sendExecutorRequestAndReadResult(this.#executorRequestSending, {
      requestKind: ExecutorRequestKind.REPORT_LOGIN_WINDOW_OPENED,
      platformCode: MERCARI,
    });
    if (result.isAnswered) return;
    console.error(
      `[platformLoginOpening] ${MERCARI} のログインの窓を開くと実行器に知らせられなかった（エラー番号 ${result.failureNotice.errorNumber}。自動のログインの確かめを止めずに開く）`,
    );
  }

  readonly #reportCompleted = (platformCode: string): Promise<void> =>
    reportLoginOperationCompleted(this.#executorRequestSending, platformCode);

  readonly #askLoginCheck = async (platformCode: string): Promise<LoginWindowCheckVerdict> => {
    const result = await sendExecutorRequestAndReadResult(this.#executorRequestSending, {
      requestKind: ExecutorRequestKind.CHECK_LOGIN_FOR_LOGIN_WINDOW,
      platformCode,
    });
    return result.isAnswered
      ? result.executorAnswer.loginWindowCheckVerdict
      : LoginWindowCheckVerdict.UNDETERMINED;
  };

  /** Only for sellers who sell on Mercari: others may well turn back from a login. */
  readonly #countObservation = async (
    observation: MercariLoginOperationObservation,
  ): Promise<void> => {
    const accounts = this.#settings.loggedInPlatformAccounts;
    const isSelling = await accounts?.hasLoggedInPlatformAccount(MERCARI).catch(() => false);
    if (!isSelling) return;
    reportError({
      platformKey: mercari().key,
      op: observation,
      error: `メルカリのログインの操作の様子 ${observation}`,
    });
  };
}

const mercari = () => getPlatform('MERCARI');

/** Null when the Chrome can't be watched. */
function watchBridgeOf({
  mercariChromeEnsureHeadless,
  mercariChromeEval,
  mercariChromeGoto,
  mercariChromeIsHeadless,
  onMercariChromeEvent,
}: WindowBridge): MercariWatchBridge | null {
  return mercariChromeEnsureHeadless &&
    mercariChromeEval &&
    mercariChromeGoto &&
    onMercariChromeEvent
    ? {
        mercariChromeEnsureHeadless,
        mercariChromeEval,
        mercariChromeGoto,
        mercariChromeIsHeadless,
        onMercariChromeEvent,
      }
    : null;
}

async function openVisibleChrome({
  mercariChromeIsHeadless,
  mercariChromeLaunch,
}: WindowBridge): Promise<{
  readonly opening: PlatformLoginOpening;
  readonly isOpenedByThisPress: boolean;
}> {
  if (!mercariChromeLaunch) {
    return {
      opening: { kind: PlatformLoginOpeningKind.BRIDGE_ABSENT },
      isOpenedByThisPress: false,
    };
  }
  const running = await mercariChromeIsHeadless?.().catch(() => null);
  if (isVisibleChromeRunningIn(running)) return { opening: OPENED, isOpenedByThisPress: false };
  const { key, loginUrl } = mercari();
  const answer = await mercariChromeLaunch({ url: loginUrl, headless: false }).catch(
    (failure: unknown) => ({ ok: false as const, error: errorMessage(failure) }),
  );
  if (answer.ok) return { opening: OPENED, isOpenedByThisPress: true };
  const failureText = answer.error || '不明なエラー';
  reportError({ platformKey: key, op: 'open_login_chrome', error: failureText });
  return {
    opening: {
      kind: PlatformLoginOpeningKind.OPENING_FAILED,
      failureGuide: describeBrowserLaunchFailure(failureText),
    },
    isOpenedByThisPress: false,
  };
}

function describeBrowserLaunchFailure(failureText: string): string {
  return /executablePath|CHROME_EXECUTABLE|PUPPETEER_EXECUTABLE_PATH/i.test(failureText)
    ? 'Google Chrome が見つかりません。Google Chrome をインストール(または再インストール) してから、再度お試しください。'
    : `ブラウザ (Chrome) の起動に失敗しました: ${failureText}`;
}
