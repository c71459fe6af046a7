import type { Clock, Wait } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { evaluateInMercariPage, type MercariPageBrowser } from './mercariPageEvaluation.ts';
import type { MercariPageReadiness } from './mercariPageReadiness.ts';

/** Whether the Mercari page holds an access token. */
export enum MercariAccessTokenPresence {
  PRESENT = 'PRESENT',
  ABSENT = 'ABSENT',
  UNREADABLE = 'UNREADABLE',
}

export type UserLoginOperations = {
  readonly isLoggedOutByUser: () => boolean;
  readonly isLoginWindowOpen: () => boolean;
  readonly isCheckYieldingToLoginWindow: () => boolean;
};

type MercariAccessTokenPresenceReadingPorts = {
  readonly browser: MercariPageBrowser & Pick<WindowBridge, 'mercariChromeIsHeadless'>;
  readonly wait: Wait;
  readonly pageReadiness: MercariPageReadiness;
  readonly chromeRestarting: Pick<WindowBridge, 'mercariChromeRestart'>;
  readonly clock: Clock;
};

const REREADING_WAIT_MILLISECONDS = 700;
const MAX_RESTARTS = 2;
const RESTART_INTERVAL_MILLISECONDS = 60_000;
const RESTARTS_REFILLED_AFTER_MILLISECONDS = 1_800_000;

/**
 * Tells whether the Mercari page holds a login. A page that lost its token often finds it again when
 * Chrome starts anew, so a missing one is not believed at once. Never throws.
 */
export class MercariAccessTokenPresenceReading {
  readonly #ports: MercariAccessTokenPresenceReadingPorts;
  #restartCount = 0;
  #lastRestartAt = Number.NEGATIVE_INFINITY;

  constructor(ports: MercariAccessTokenPresenceReadingPorts) {
    this.#ports = ports;
  }

  async readAccessTokenPresence(
    userLoginOperations: UserLoginOperations,
  ): Promise<MercariAccessTokenPresence> {
    try {
      const presence = await this.#readTwice(userLoginOperations);
      if (presence === MercariAccessTokenPresence.PRESENT) this.#restartCount = 0;
      if (presence !== MercariAccessTokenPresence.ABSENT) return presence;
      if (!(await this.#mayRestartChrome(userLoginOperations))) return presence;

      this.#restartCount += 1;
      this.#lastRestartAt = this.#now();
      await this.#ports.chromeRestarting.mercariChromeRestart?.();
      return MercariAccessTokenPresence.UNREADABLE;
    } catch {
      return MercariAccessTokenPresence.UNREADABLE;
    }
  }

  async #readTwice(userLoginOperations: UserLoginOperations): Promise<MercariAccessTokenPresence> {
    const { browser, pageReadiness, wait } = this.#ports;
    const { isUsable } = await pageReadiness.preparePage();
    if (!isUsable) return MercariAccessTokenPresence.UNREADABLE;

    const { presence } = await readMercariAccessToken(browser);
    if (presence !== MercariAccessTokenPresence.ABSENT) return presence;

    await wait.waitMilliseconds(REREADING_WAIT_MILLISECONDS);
    return userLoginOperations.isCheckYieldingToLoginWindow()
      ? MercariAccessTokenPresence.UNREADABLE
      : (await readMercariAccessToken(browser)).presence;
  }

  async #mayRestartChrome(userLoginOperations: UserLoginOperations): Promise<boolean> {
    const millisecondsSinceRestart = Math.abs(this.#now() - this.#lastRestartAt);
    if (millisecondsSinceRestart >= RESTARTS_REFILLED_AFTER_MILLISECONDS) this.#restartCount = 0;
    return (
      this.#restartCount < MAX_RESTARTS &&
      millisecondsSinceRestart >= RESTART_INTERVAL_MILLISECONDS &&
      !userLoginOperations.isLoggedOutByUser() &&
      !userLoginOperations.isLoginWindowOpen() &&
      !(await this.#isChromeVisible())
    );
  }

  /** A visible Chrome is in the seller's hands. One that does not tell counts as visible. */
  async #isChromeVisible(): Promise<boolean> {
    const state = await this.#ports.browser.mercariChromeIsHeadless?.();
    return !state || (state.running && !state.headless);
  }

  #now(): number {
    return this.#ports.clock.now().getTime();
  }
}

type MercariAccessTokenReading = {
  readonly presence: MercariAccessTokenPresence;
  /** Null unless present. */
  readonly accessToken: string | null;
};

/** Fails when the page cannot be asked. */
export async function readMercariAccessToken(
  browser: MercariPageBrowser,
): Promise<MercariAccessTokenReading> {
  const itemText = await evaluateInMercariPage(
    browser,
    `() => localStorage.getItem('authTokenData')`,
  );
  if (typeof itemText !== 'string') return ABSENT;
  try {
    const { accessToken }: Readonly<Record<string, unknown>> = Object(JSON.parse(itemText));
    return typeof accessToken === 'string' && accessToken !== ''
      ? { presence: MercariAccessTokenPresence.PRESENT, accessToken }
      : ABSENT;
  } catch {
    return { presence: MercariAccessTokenPresence.UNREADABLE, accessToken: null };
  }
}

const ABSENT: MercariAccessTokenReading = {
  presence: MercariAccessTokenPresence.ABSENT,
  accessToken: null,
};
