import { LoginWindowCheckVerdict } from '#executor/jobs/shared/loginStatePolicy.ts';
import { MercariDpopSigning } from '#executor/platformSessions/mercariPage/mercariDpopSigning.ts';
import { getPlatform } from '#screens/kit/platforms/registry.ts';
import { errorMessage } from '#shared/errors/failureTexts.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { ListingPlatformCode } from './listingPlatformCodes.ts';
import {
  decideAfterVerdict,
  isReadingGivenUp,
  isVisibleChromeRunningIn,
  MercariLoginOperationObservation,
  MercariLoginWatchEnding,
  type MercariLoginWatchRound,
  type MercariLoginWatchState,
  NOTHING_WATCHED,
  stateAfterReading,
  WATCH_ROUND_KEEPING_LOGIN,
} from './mercariLoginWatchPolicy.ts';

const READING_PAUSE_MILLISECONDS = 2000;
const KEY_LIMIT_MILLISECONDS = 20_000;
const KEY_READING_PAUSE_MILLISECONDS = 600;
const RELOAD_FOR_KEY_AFTER_MILLISECONDS = 10_000;

type WatchingMember =
  | 'mercariChromeEval'
  | 'mercariChromeGoto'
  | 'mercariChromeEnsureHeadless'
  | 'onMercariChromeEvent';

export type MercariWatchBridge = Required<Pick<WindowBridge, WatchingMember>> &
  Pick<WindowBridge, 'mercariChromeIsHeadless'>;

export type MercariLoginWatchPorts = {
  readonly bridge: MercariWatchBridge;
  readonly loginCheckAsking: {
    readonly askLoginCheckForLoginWindow: (
      platformCode: string,
    ) => Promise<LoginWindowCheckVerdict>;
  };
  readonly loginOperationObservations: {
    readonly countLoginOperationObservation: (
      observation: MercariLoginOperationObservation,
    ) => void;
  };
  readonly reportLoginOperationCompleted: (platformCode: string) => Promise<void>;
  readonly wait: { readonly waitMilliseconds: (milliseconds: number) => Promise<void> };
  readonly clock: { readonly now: () => Date };
};

/**
 * Watches the visible Chrome while the seller logs in to Mercari there. The page's word isn't enough:
 * only a login that the executor can use counts.
 */
export class MercariLoginWindowWatch {
  readonly #ports: MercariLoginWatchPorts;
  #isWatching = false;

  constructor(ports: MercariLoginWatchPorts) {
    this.#ports = ports;
  }

  /** With a stale login left, the login operation goes on, and its end isn't reported. */
  async watchUntilSignedIn(
    round: MercariLoginWatchRound = WATCH_ROUND_KEEPING_LOGIN,
  ): Promise<MercariLoginWatchEnding> {
    if (this.#isWatching) return MercariLoginWatchEnding.ALREADY_WATCHING;
    this.#isWatching = true;
    let ending: MercariLoginWatchEnding | null = null;
    try {
      ending = await this.#waitForConfirmedSignIn(round);
      const observation = OBSERVATION_OF_ENDING.get(ending);
      if (observation) this.#count(observation);
      if (ending === MercariLoginWatchEnding.SIGNED_IN) await this.#hideChromeAndWaitForKey();
      return ending;
    } finally {
      this.#isWatching = false;
      if (ending !== MercariLoginWatchEnding.STALE_LOGIN_LEFT) {
        await this.#ports.reportLoginOperationCompleted(ListingPlatformCode.MERCARI);
      }
    }
  }

  async #waitForConfirmedSignIn(round: MercariLoginWatchRound): Promise<MercariLoginWatchEnding> {
    const { bridge, clock, wait } = this.#ports;
    // The seller may have closed the Chrome before this listens.
    let hasClosed = true;
    const stopListening = bridge.onMercariChromeEvent(({ type }) => {
      if (type === 'browser-closed') hasClosed = true;
    });
    try {
      let state = NOTHING_WATCHED;
      for (;;) {
        await wait.waitMilliseconds(READING_PAUSE_MILLISECONDS);
        if (hasClosed && !(await this.#isVisibleChromeRunning())) {
          return MercariLoginWatchEnding.WINDOW_CLOSED;
        }
        hasClosed = false;
        const isSignedIn = await this.#readSignIn();
        state = stateAfterReading(state, isSignedIn, clock.now());
        if (isReadingGivenUp(state)) return MercariLoginWatchEnding.EVALUATION_FAILED;
        if (!isSignedIn) continue;
        const asked = await this.#askExecutor(state, round);
        if (asked.ending) return asked.ending;
        state = asked.state;
      }
    } finally {
      stopListening();
    }
  }

  async #askExecutor(state: MercariLoginWatchState, round: MercariLoginWatchRound) {
    const verdict = await this.#askVerdict();
    const step = decideAfterVerdict(state, round, verdict, this.#ports.clock.now());
    if (step.isStaleLoginFound) this.#count(MercariLoginOperationObservation.SIGN_IN_MARK_LEFT);
    if (step.ending === MercariLoginWatchEnding.CHECK_ASKING_TIMED_OUT) {
      console.error(
        '[mercariLoginWindowWatch] 初めて確かめを頼んでから 180 秒を過ぎても確かめられなかった（頼み続けの上限。窓は閉じずに見張りをやめる）',
      );
    }
    if (step.reloadsPage) await this.#reloadPage();
    return step;
  }

  async #askVerdict(): Promise<LoginWindowCheckVerdict> {
    try {
      return await this.#ports.loginCheckAsking.askLoginCheckForLoginWindow(
        ListingPlatformCode.MERCARI,
      );
    } catch (failure) {
      console.error(
        '[mercariLoginWindowWatch] 実行器にログインの窓の確かめを頼めなかった（決まらないとして見張りを続ける）',
        failure,
      );
      return LoginWindowCheckVerdict.UNDETERMINED;
    }
  }

  /** Null when the page can't tell now: it may be loading. */
  async #readSignIn(): Promise<boolean | null> {
    try {
      return (await this.#ports.bridge.mercariChromeEval(READ_SIGN_IN)) === 'true';
    } catch {
      return null;
    }
  }

  async #isVisibleChromeRunning(): Promise<boolean> {
    try {
      return isVisibleChromeRunningIn(await this.#ports.bridge.mercariChromeIsHeadless?.());
    } catch {
      return false;
    }
  }

  async #reloadPage(): Promise<void> {
    try {
      await this.#ports.bridge.mercariChromeGoto(topPage());
    } catch {
      // The next readings tell how the page stands.
    }
  }

  async #hideChromeAndWaitForKey(): Promise<void> {
    const answer = await this.#ports.bridge
      .mercariChromeEnsureHeadless({ url: topPage() })
      .catch((failure: unknown) => ({
        ok: false as const,
        error: errorMessage(failure),
        wasForceClosed: false,
      }));
    if (!answer.ok) {
      console.error(
        `[mercariLoginWindowWatch] ログインの後に見えない Chrome に戻せなかった（${answer.error || '訳なし'}。申告が届いたときにまた戻しに行く）`,
      );
    }
    if (answer.wasForceClosed) this.#count(MercariLoginOperationObservation.CHROME_FORCE_CLOSED);
    await this.#waitForKey();
  }

  /** The page makes the key after its sign-in, and the executor signs its requests with it. */
  async #waitForKey(): Promise<void> {
    const { bridge, clock, wait } = this.#ports;
    const signing = new MercariDpopSigning(bridge);
    const startedAt = clock.now().getTime();
    let isReloaded = false;
    for (;;) {
      const waited = clock.now().getTime() - startedAt;
      if (waited >= KEY_LIMIT_MILLISECONDS || (await signing.readPublicJwk())) return;
      if (!isReloaded && waited > RELOAD_FOR_KEY_AFTER_MILLISECONDS) {
        isReloaded = true;
        await this.#reloadPage();
      }
      await wait.waitMilliseconds(KEY_READING_PAUSE_MILLISECONDS);
    }
  }

  #count(observation: MercariLoginOperationObservation): void {
    try {
      this.#ports.loginOperationObservations.countLoginOperationObservation(observation);
    } catch (failure) {
      console.error(
        `[mercariLoginWindowWatch] ログインの操作の様子（${observation}）を数えられなかった`,
        failure,
      );
    }
  }
}

const READ_SIGN_IN = "localStorage.getItem('signIn')";

const OBSERVATION_OF_ENDING: ReadonlyMap<
  MercariLoginWatchEnding,
  MercariLoginOperationObservation
> = new Map([
  [
    MercariLoginWatchEnding.WINDOW_CLOSED,
    MercariLoginOperationObservation.WINDOW_CLOSED_BEFORE_SIGN_IN,
  ],
  [MercariLoginWatchEnding.EVALUATION_FAILED, MercariLoginOperationObservation.EVALUATION_FAILED],
]);

const topPage = () => getPlatform('MERCARI').loginUrl;
