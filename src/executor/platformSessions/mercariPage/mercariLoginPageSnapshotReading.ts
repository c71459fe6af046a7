import type { Wait } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { KEY_PAIRS_IN_PAGE } from './mercariDpopSigning.ts';
import { evaluateInMercariPage, type MercariPageBrowser } from './mercariPageEvaluation.ts';

const REREADING_WAIT_MILLISECONDS = 700;

/** Tells what the Mercari page keeps of a login, without any of its values. */
export class MercariLoginPageSnapshotReading {
  readonly #browser: MercariPageBrowser;
  readonly #wait: Wait;

  constructor({ browser, wait }: { readonly browser: MercariPageBrowser; readonly wait: Wait }) {
    this.#browser = browser;
    this.#wait = wait;
  }

  /** Such as "F_Y_T_Y_K_1_AT_Y". Fails when the page cannot be read twice. */
  async readLoginPageSnapshotKind(): Promise<string> {
    try {
      return await this.#readOnce();
    } catch {
      await this.#wait.waitMilliseconds(REREADING_WAIT_MILLISECONDS);
      return this.#readOnce();
    }
  }

  async #readOnce(): Promise<string> {
    return String(await evaluateInMercariPage(this.#browser, SNAPSHOT_KIND));
  }
}

// Sign-in mark, token item, number of key pairs, access token.
const SNAPSHOT_KIND = `
async () => {
  const markOf = (isThere) => (isThere ? 'Y' : 'N');
  const tokenItem = localStorage.getItem('authTokenData');
  let accessToken = null;
  try {
    accessToken = JSON.parse(tokenItem)?.accessToken;
  } catch {}
  const keyPairs = await (${KEY_PAIRS_IN_PAGE})(9);
  return [
    'F', markOf(localStorage.getItem('signIn') === 'true'),
    'T', markOf(tokenItem !== null),
    'K', keyPairs.length,
    'AT', markOf(accessToken),
  ].join('_');
}`;
