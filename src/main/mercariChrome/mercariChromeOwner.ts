import { setTimeout as wait } from 'node:timers/promises';
import type { Cookie } from 'puppeteer-core';
import { isWebAddress } from '#main/platformSessions/cookieSessionPolicy.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import type {
  HostAnswer,
  MercariChromeEvent,
  MercariChromeHeadlessAnswer,
  MercariChromeProfileAnswer,
  MercariPageUse,
} from '#shared/windowBridge/bridgeRecords.ts';
import { failureTextOf } from '../failureText.ts';
import { hostLog } from '../hostLog.ts';
import { chromeSwitchesOfDevelopment, findChromeProgram } from './chromeProgram.ts';
import {
  decideAfterLaunchFailure,
  decideMercariPageUse,
  MercariPageStep,
} from './mercariChromePolicy.ts';
import type { MercariProfiles } from './mercariProfiles.ts';
import { forgetLaunchedChrome, recordLaunchedChrome } from './profileProcesses.ts';
import { type ChromeSettings, RunningChrome } from './runningChrome.ts';

const ENDING_MILLISECONDS = 2000;

type MercariChromePorts = {
  readonly marketplaceOrigins: MarketplaceOrigins;
  readonly profiles: MercariProfiles;
  /** Gives whether the profile is free afterwards. */
  readonly endProfileProcesses: (profileFolder: string) => Promise<boolean>;
  readonly isProfileFreeSoon: (profileFolder: string) => Promise<boolean>;
  readonly reportEvent: (event: MercariChromeEvent) => void;
  /** How long Chrome may take to end before it is killed. */
  readonly closingLimitMilliseconds: number;
  /** How long a hidden Chrome stays open without being used. */
  readonly idleMilliseconds: number;
};

/** Drives the Chrome that holds Mercari's login, one operation at a time. */
export class MercariChromeOwner {
  readonly #ports: MercariChromePorts;
  readonly #topPage: string;
  /** When it is opened, Mercari's page renews its login by itself. */
  readonly #accountPage: string;
  #chrome: RunningChrome | null = null;
  /** Settles when the Chrome closed last has ended, and writes nothing more. Gives whether it was killed. */
  #lastEnd: Promise<boolean> = Promise.resolve(false);
  #lastOperation: Promise<void> = Promise.resolve();
  #lastAddress: string;
  /** Go from the Chrome closed last to the next one: a profile keeps no session cookies. */
  #keptCookies: readonly Cookie[] = [];
  #heldLaunchFailures = 0;
  #hasEnded = false;
  #idleTimer: NodeJS.Timeout | undefined;

  constructor(ports: MercariChromePorts) {
    this.#ports = ports;
    this.#topPage = new URL('/', ports.marketplaceOrigins.mercariWeb).href;
    this.#accountPage = new URL('/mypage', this.#topPage).href;
    this.#lastAddress = this.#topPage;
  }

  /** Runs the operation once all earlier ones are over. */
  inTurn<Result>(operation: () => Promise<Result>): Promise<Result> {
    clearTimeout(this.#idleTimer);
    const turn = this.#lastOperation.then(operation);
    const end = turn.then(ignore, ignore);
    this.#lastOperation = end;
    end.then(() => {
      if (this.#lastOperation === end) this.#closeWhenIdle();
    });
    return turn;
  }

  isHeadless() {
    return {
      ok: true,
      headless: this.#chrome?.isHeadless ?? false,
      running: this.#chrome !== null,
    } as const;
  }

  launch(request: {
    readonly url: string | null;
    readonly headless: boolean;
  }): Promise<HostAnswer> {
    return this.#answerInTurn(async () => {
      const isOpenAlready = this.#chrome?.isHeadless === request.headless;
      if (!isOpenAlready) {
        await this.#close();
        await this.#open(request.headless);
      }
      if (request.url === null) return;
      try {
        await this.#goTo(request.url);
      } catch (failure) {
        if (isOpenAlready || request.headless) throw failure;
        // The seller who has closed the window needs no notice of it.
        if (await this.#isEndingWell()) return;
        // A visible Chrome that shows the seller no page would only keep Mercari's work waiting.
        await this.#close();
        throw failure;
      }
    });
  }

  goTo(address: string): Promise<HostAnswer> {
    return this.#answerInTurn(() => this.#goTo(address));
  }

  evaluate(expression: string, limitMilliseconds?: number): Promise<unknown> {
    return this.inTurn(() => this.#runningChrome().evaluate(expression, limitMilliseconds));
  }

  ensureHeadless(address: string | null): Promise<MercariChromeHeadlessAnswer> {
    return this.inTurn(async () => {
      let wasForceClosed = false;
      if (this.#chrome?.isHeadless !== false) return { ok: true, restarted: false, wasForceClosed };
      try {
        wasForceClosed = await this.#close();
        await this.#open(true);
        await this.#goTo(address ?? this.#lastAddress);
        return { ok: true, restarted: true, wasForceClosed };
      } catch (failure) {
        return { ok: false, error: failureTextOf(failure), wasForceClosed };
      }
    });
  }

  /**
   * Makes Chrome ready for Mercari's requests, unless the seller is using its window. The login is
   * renewed in a hidden page only: a visible one is never led away from what the seller does there.
   */
  preparePage({ shouldRenewLogin = false } = {}): Promise<MercariPageUse> {
    return this.inTurn(async () => {
      try {
        if (shouldRenewLogin && this.#chrome?.isHeadless === false) {
          return { isUsable: false, message: '見える Chrome ではログインを新しくしない' };
        }
        const step = this.#pageStep();
        const isLaunched = step === MercariPageStep.LAUNCH_HIDDEN;
        if (isLaunched) await this.#open(true);
        if (shouldRenewLogin || isLaunched || step === MercariPageStep.GO_TO_TOP_PAGE) {
          const httpStatus = await this.#goTo(shouldRenewLogin ? this.#accountPage : this.#topPage);
          if (httpStatus === 429) {
            return { isUsable: false, message: 'メルカリが呼び出しの上限（HTTP 429）を返した' };
          }
        }
        if (this.#pageStep() === MercariPageStep.USE) return { isUsable: true };
        const mode = this.#chrome?.isHeadless ? '見えない' : '見える';
        return { isUsable: false, message: `${mode} Chrome がメルカリのページを開いていない` };
      } catch (failure) {
        return { isUsable: false, message: failureTextOf(failure) };
      }
    });
  }

  /** Opens Chrome anew, hidden, with all its cookies. */
  restart(): Promise<HostAnswer> {
    return this.#answerInTurn(async () => {
      if (this.#chrome?.isHeadless === false) throw new Error('The seller is using the browser');
      await this.#close();
      await this.#open(true);
      await this.#goTo(this.#topPage);
    });
  }

  /** Ends Mercari's login on this PC. */
  deleteProfile(): Promise<MercariChromeProfileAnswer> {
    return this.inTurn(async () => {
      try {
        const { profiles, endProfileProcesses } = this.#ports;
        await this.#close();
        this.#keptCookies = [];
        const isFree = await endProfileProcesses(profiles.folder);
        if (!(isFree && (await profiles.deleteProfile())) && !profiles.moveToNewSlot()) {
          throw new Error('The profile can be neither deleted nor replaced');
        }
        await profiles.deleteProfilesLeftBehind();
        return { ok: true };
      } catch (failure) {
        return {
          ok: false,
          error: failureTextOf(failure),
          userMessage:
            'メルカリのログイン情報を消せませんでした。アプリを再起動してから、再度お試しください。',
        };
      }
    });
  }

  /** To be awaited before Selvio ends, or Chrome loses the cookies of the last seconds. */
  async end(): Promise<void> {
    this.#hasEnded = true;
    await this.#close();
  }

  /** Selvio goes on after all. */
  resume(): void {
    this.#hasEnded = false;
  }

  /** The next use opens Chrome again. A visible one is left to the seller. */
  #closeWhenIdle(): void {
    if (!this.#chrome?.isHeadless) return;
    const { idleMilliseconds } = this.#ports;
    this.#idleTimer = setTimeout(() => this.inTurn(() => this.#close()), idleMilliseconds).unref();
  }

  #answerInTurn(operation: () => Promise<unknown>): Promise<HostAnswer> {
    return this.inTurn(async () => {
      try {
        await operation();
        return { ok: true };
      } catch (failure) {
        return { ok: false, error: failureTextOf(failure) };
      }
    });
  }

  #runningChrome(): RunningChrome {
    if (!this.#chrome) throw new Error('browser is not running');
    return this.#chrome;
  }

  #pageStep(): MercariPageStep {
    return decideMercariPageUse(
      {
        isRunning: this.#chrome !== null,
        isHeadless: this.#chrome?.isHeadless ?? false,
        pageAddress: this.#chrome?.pageAddress ?? null,
      },
      this.#ports.marketplaceOrigins,
    );
  }

  async #goTo(address: string): Promise<number | null> {
    if (!isWebAddress(address)) throw new Error('The address is no web address');
    this.#lastAddress = address;
    return this.#runningChrome().goTo(address);
  }

  async #open(isHeadless: boolean): Promise<void> {
    const { profiles } = this.#ports;
    if (profiles.hasFormerKey) {
      // Reads the login with the former key. The cookies go on to the Chrome that is opened next.
      this.#chrome = await this.#launch({ isHeadless: true, hasFormerKey: true });
      await this.#close();
    }
    const chrome = await this.#launch({ isHeadless });
    this.#chrome = chrome;
    this.#heldLaunchFailures = 0;
    if (chrome.processId) recordLaunchedChrome(chrome.processId, profiles.folder);
    chrome.onEnded(() => {
      if (this.#chrome === chrome) this.#letEnd(chrome);
      this.#ports.reportEvent({ type: 'browser-closed' });
    });
    const { mercariInterface, mercariWeb } = this.#ports.marketplaceOrigins;
    chrome.onTooManyRequests((address) => {
      if ([mercariInterface, mercariWeb].includes(new URL(address).origin)) {
        this.#ports.reportEvent({ type: 'rate-limited' });
      }
    });
    const cookies = this.#keptCookies;
    this.#keptCookies = [];
    await chrome.writeCookies(cookies).catch((failure) => {
      hostLog.warn('[mercari-chrome] Cookie を戻せなかった', failure);
    });
    profiles.noteSystemKey();
  }

  async #launch(mode: Pick<ChromeSettings, 'hasFormerKey' | 'isHeadless'>): Promise<RunningChrome> {
    await this.#lastEnd;
    if (this.#hasEnded) throw new Error('Selvio is ending');
    const { profiles, endProfileProcesses, isProfileFreeSoon, reportEvent } = this.#ports;
    const program = findChromeProgram();
    let failure: unknown;
    const tryToLaunch = async () => {
      try {
        return await RunningChrome.launch({
          program,
          profileFolder: profiles.folder,
          ...mode,
          moreSwitches: chromeSwitchesOfDevelopment(),
        });
      } catch (reason) {
        hostLog.warn('[mercari-chrome] Chrome を起動できなかった', reason);
        failure = reason;
        return null;
      }
    };
    let chrome = await tryToLaunch();
    if (chrome) return chrome;

    const isProfileFreed = await endProfileProcesses(profiles.folder);
    if (isProfileFreed) chrome = await tryToLaunch();
    if (chrome) return chrome;

    const step = decideAfterLaunchFailure({
      // Some programs are started again as soon as they are ended.
      isProfileHeld: !isProfileFreed || !(await isProfileFreeSoon(profiles.folder)),
      earlierHeldFailures: this.#heldLaunchFailures,
    });
    this.#heldLaunchFailures = step.heldFailures;
    if (step.shouldRotateProfile && profiles.moveToNewSlot()) {
      this.#keptCookies = [];
      reportEvent({ type: 'profile-rotated' });
      chrome = await tryToLaunch();
    }
    if (!chrome) throw failure;
    return chrome;
  }

  /** Whether Chrome ends without a crash, as it does a moment after its last page was closed. */
  async #isEndingWell(): Promise<boolean> {
    const chrome = this.#chrome;
    if (chrome) {
      const { promise: isGone, resolve } = Promise.withResolvers<void>();
      chrome.onEnded(resolve);
      await Promise.race([isGone, wait(ENDING_MILLISECONDS, null, { ref: false })]);
    }
    return this.#chrome === null && !(await this.#lastEnd);
  }

  /** Gives whether Chrome had to be killed. */
  async #close(): Promise<boolean> {
    const chrome = this.#chrome;
    if (chrome) {
      const keptCookies = await Promise.race([
        chrome.readCookies().catch(() => []),
        wait(this.#ports.closingLimitMilliseconds, [], { ref: false }),
      ]);
      // Chrome may have ended by itself meanwhile.
      if (this.#chrome === chrome) {
        this.#keptCookies = keptCookies;
        this.#letEnd(chrome);
      }
    }
    return this.#lastEnd;
  }

  #letEnd(chrome: RunningChrome): void {
    this.#chrome = null;
    this.#lastEnd = chrome
      .close(this.#ports.closingLimitMilliseconds)
      .catch((failure) => {
        hostLog.warn('[mercari-chrome] Chrome を終えられなかった', failure);
        return true;
      })
      .finally(forgetLaunchedChrome);
  }
}

function ignore(): void {}
