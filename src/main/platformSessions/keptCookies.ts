import { setTimeout as wait } from 'node:timers/promises';
import { failureTextOf } from '../failureText.ts';
import { hostLog } from '../hostLog.ts';

type StoredCookie = {
  readonly name: string;
  readonly domain?: string | undefined;
  readonly path?: string | undefined;
};

type CookieStore<Cookie> = {
  readonly read: () => Promise<readonly Cookie[]>;
  readonly write: (cookie: Cookie | typeof MARK) => Promise<unknown>;
  /** Below zero without an end date. */
  readonly endOf: (cookie: Cookie) => number;
};

/** A cookie beside the others. Where it is missing, the browser has lost them. */
const MARK = {
  name: 'selvio-knows-these-cookies',
  value: '1',
  domain: 'selvio.invalid',
  path: '/',
  secure: true,
  hostOnly: true,
};

/** What a browser is asked while its network process crashes it never answers. */
const ANSWER_LIMIT_MILLISECONDS = 5_000;

/**
 * When its network process crashes, a browser loses all cookies without an end date and the youngest
 * of the others. The seller would be logged out, so they are known here as well, and put back.
 */
export class KeptCookies<Cookie extends StoredCookie> {
  readonly #store: CookieStore<Cookie>;
  #known: readonly Cookie[] = [];
  #lastTurn: Promise<unknown> = Promise.resolve();

  constructor(store: CookieStore<Cookie>) {
    this.#store = store;
  }

  /**
   * To be awaited before whatever sends a request, and called after it, since the answer may have set
   * some. Never fails: null is that the browser doesn't answer.
   */
  async secure(): Promise<readonly Cookie[] | null> {
    try {
      return await this.#inTurn(async () => {
        let present = await answered(this.#store.read());
        if (!present.some(isMark)) {
          await this.#putBack(present);
          present = await answered(this.#store.read());
        }
        if (!present.some(isMark)) throw new Error('The cookies are lost again');
        this.#known = present.filter((cookie) => !isMark(cookie));
        return this.#known;
      });
    } catch (failure) {
      hostLog.warn('[platform-session] Cookie を確かめられなかった', failureTextOf(failure));
      return null;
    }
  }

  /** What is removed is never put back. */
  remove<Result>(
    choose: (cookies: readonly Cookie[]) => readonly Cookie[],
    removeFromStore: (cookies: readonly Cookie[]) => Promise<Result>,
  ): Promise<Result> {
    return this.#inTurn(async () => {
      const forgotten = new Set(choose(this.#known));
      this.#known = this.#known.filter((cookie) => !forgotten.has(cookie));
      return answered(removeFromStore(choose(await answered(this.#store.read()))));
    });
  }

  /** Writes the mark first, and only once: if it is there afterwards, no crash has lost the others again. */
  async #putBack(present: readonly Cookie[]): Promise<void> {
    await answered(this.#store.write(MARK));
    const { endOf, write } = this.#store;
    const lost = this.#known.filter((known) => {
      const other = present.find((cookie) => isSame(cookie, known));
      // A present cookie that ends later was set later, and came back from the disk.
      return !other || endOf(other) <= endOf(known);
    });
    // One by one: a cookie that the browser refuses must not take the others along.
    await Promise.allSettled(lost.map((cookie) => answered(write(cookie))));
  }

  /** Tries twice: after a crash meanwhile, another network process runs at once. */
  #inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const turn = this.#lastTurn.then(() => work().catch(work));
    this.#lastTurn = turn.catch(() => {});
    return turn;
  }
}

function isMark({ name }: StoredCookie): boolean {
  return name === MARK.name;
}

function isSame(one: StoredCookie, other: StoredCookie): boolean {
  return one.name === other.name && one.domain === other.domain && one.path === other.path;
}

function answered<Answer>(asked: Promise<Answer>): Promise<Answer> {
  const limit = wait(ANSWER_LIMIT_MILLISECONDS, null, { ref: false }).then(() => {
    throw new Error('The browser does not answer');
  });
  return Promise.race([asked, limit]);
}
