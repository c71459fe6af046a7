import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import type { PlatformPageAnswer, PlatformPageScript } from '#shared/windowBridge/bridgeRecords.ts';
import { failureTextOf } from '../failureText.ts';
import { answerWindowRequest } from '../windowChannels.ts';
import { isWebAddress } from './cookieSessionPolicy.ts';
import { HiddenPage } from './hiddenPage.ts';
import { hiddenPageSessionOf } from './hiddenPageSession.ts';
import { takePageRequestEnd } from './pageRequestEnds.ts';

const MALFORMED: PlatformPageAnswer = {
  ok: false,
  error: 'The page script is malformed',
  httpStatus: null,
};

const OUT_OF_TIME: PlatformPageAnswer = {
  ok: false,
  error: 'timeout before the script had its turn',
  httpStatus: null,
};

/** One unseen page a marketplace, in which the executor's scripts run one after the other. */
export class HiddenPlatformPages {
  readonly #marketplaceOrigins: MarketplaceOrigins;
  readonly #pageByKey = new Map<string, HiddenPage>();
  readonly #lastTurnByKey = new Map<string, Promise<unknown>>();

  constructor(marketplaceOrigins: MarketplaceOrigins) {
    this.#marketplaceOrigins = marketplaceOrigins;
  }

  register(): void {
    answerWindowRequest(BRIDGE_MEMBERS.platformSessionExecutePage, (value) => {
      const script = pageScriptOf(value);
      return script ? this.executePage(script) : MALFORMED;
    });
    answerWindowRequest(BRIDGE_MEMBERS.platformSessionPageRequestEnd, (address) =>
      typeof address === 'string' ? takePageRequestEnd(address) : null,
    );
  }

  /**
   * Never fails. The time limit includes the wait for the script's turn: one that comes too late must
   * not run any more, since whoever asked for it has given up.
   */
  executePage(script: PlatformPageScript): Promise<PlatformPageAnswer> {
    const endsAt = performance.now() + script.timeoutMs;
    const lastTurn = this.#lastTurnByKey.get(script.platformKey);
    const turn = Promise.resolve(lastTurn).then(() => this.#execute(script, endsAt));
    this.#lastTurnByKey.set(script.platformKey, turn);
    return turn;
  }

  dropPage(platformKey: string): void {
    this.#pageByKey.get(platformKey)?.close();
    this.#pageByKey.delete(platformKey);
  }

  async #execute(script: PlatformPageScript, endsAt: number): Promise<PlatformPageAnswer> {
    const millisecondsLeft = endsAt - performance.now();
    if (millisecondsLeft <= 0) return OUT_OF_TIME;
    let page: HiddenPage | undefined;
    let timer: NodeJS.Timeout | undefined;
    try {
      page = this.#pageFor(script);
      const { promise: timeLimit, reject } = Promise.withResolvers<never>();
      const giveUpAfter = (milliseconds: number) => {
        clearTimeout(timer);
        timer = setTimeout(() => {
          reject(new Error(`timeout after ${Math.round(milliseconds)} ms`));
          // What still runs in there must not act after it was given up.
          page?.close();
        }, milliseconds);
      };
      giveUpAfter(millisecondsLeft);
      await Promise.race([page.open(script), page.gone, timeLimit]);
      // A script that hangs must not take the time that was meant for the opening.
      giveUpAfter(Math.min(endsAt - performance.now(), script.scriptTimeoutMs ?? Infinity));
      const value = await Promise.race([page.run(script), page.gone, timeLimit]);
      return { ok: true, value, httpStatus: page.httpStatus };
    } catch (failure) {
      return { ok: false, error: failureTextOf(failure), httpStatus: page?.httpStatus ?? null };
    } finally {
      clearTimeout(timer);
      page?.closeWhenIdle();
    }
  }

  #pageFor({ platformKey }: PlatformPageScript): HiddenPage {
    const kept = this.#pageByKey.get(platformKey);
    if (kept?.isUsable) {
      kept.keepOpen();
      return kept;
    }
    this.dropPage(platformKey);
    const page = new HiddenPage(
      platformKey,
      hiddenPageSessionOf(platformKey, this.#marketplaceOrigins),
    );
    this.#pageByKey.set(platformKey, page);
    return page;
  }
}

function pageScriptOf(value: unknown): PlatformPageScript | null {
  const script: Partial<Record<keyof PlatformPageScript, unknown>> = Object(value);
  const { platformKey, url, code, timeoutMs, scriptTimeoutMs } = script;
  if (typeof platformKey !== 'string' || typeof code !== 'string') return null;
  if (typeof url !== 'string' || !isWebAddress(url)) return null;
  if (typeof timeoutMs !== 'number' || !(timeoutMs > 0)) return null;
  return {
    platformKey,
    url,
    code,
    timeoutMs,
    ...(typeof scriptTimeoutMs === 'number' ? { scriptTimeoutMs } : {}),
    forceReload: script.forceReload === true,
  };
}
