import { createContext, runInContext } from 'node:vm';
import { MERCARI_PAGE_SCRIPT } from './mercariPageScript.ts';

type Fetching = (url: string, init: RequestInit) => Promise<Response>;

export type PageWithoutBrowser = { readonly evaluate: (code: string) => Promise<unknown> };

/** A marketplace's page with its own scripts run, as far as they need no layout. */
export type LoadedPage = PageWithoutBrowser & {
  readonly url: string;
  readonly httpStatus: number;
};

export async function loadPage(
  fetch: Fetching,
  { readableOrigins, url }: { readonly url: string; readonly readableOrigins: readonly string[] },
): Promise<LoadedPage> {
  const document = await fetch(url, { headers: { 'sec-fetch-dest': 'document' } });
  const html = await document.text();
  const address = new URL(document.url || url);
  const scripts = await Promise.all(
    [...html.matchAll(/<script\b([^>]*)>([\s\S]*?)<\/script>/gi)].map(
      async ([, attributes, text]) => {
        const src = /\bsrc="([^"]*)"/.exec(attributes ?? '')?.[1];
        const source = src ? new URL(src, address).href : '';
        const content = src ? await (await fetch(source, {})).text() : (text ?? '');
        return { src: source, textContent: src ? '' : content, text: content };
      },
    ),
  );
  const scriptElements = scripts.map(({ src, textContent }) => ({ src, textContent }));
  const { href, origin, pathname, search } = address;
  const page = openPage(
    fetch,
    origin,
    {
      location: { href, origin, pathname, search },
      document: {
        scripts: scriptElements,
        getElementsByTagName: (name: string) => (name === 'script' ? scriptElements : []),
        querySelectorAll: (selector: string) =>
          selector.startsWith('script') ? scriptElements : [],
      },
    },
    readableOrigins,
  );
  for (const { text } of scripts) await page.evaluate(`${text}\n;undefined`);
  return { ...page, url, httpStatus: document.status };
}

/** Runs what a session evaluates in a marketplace's page, with as much of a page as that needs. */
export function openPage(
  fetch: Fetching,
  origin: string,
  more: object = {},
  readableOrigins: readonly string[] = [],
): PageWithoutBrowser {
  const page = createContext({
    ...NAMES_OF_BROWSER,
    ...timeThatFlies(),
    fetch: async (url: string, init: RequestInit) => {
      const headers = new Headers(init.headers);
      headers.set('origin', origin);
      const answer = await fetch(new URL(url, origin).href, { ...init, headers });
      // As in a browser, a page sees neither where a redirect leads nor what other sites answer.
      if (answer.headers.has('location')) return Response.error();
      const isReadable =
        [origin, ...readableOrigins].includes(new URL(answer.url).origin) ||
        answer.headers.get('access-control-allow-origin') === origin;
      if (!isReadable) throw new TypeError('Failed to fetch');
      return answer;
    },
    ...more,
  });
  runInContext('globalThis.window = globalThis.self = globalThis;', page);
  return { evaluate: async (code) => structuredClone(await runInContext(code, page)) };
}

/** With the login that Mercari's own script keeps there: an access token and the key it is good for. */
export async function openMercariPage(
  fetch: Fetching,
  origin: string,
): Promise<PageWithoutBrowser & { readonly renewLogin: () => Promise<void> }> {
  const textByName = new Map<string, string>();
  const page = openPage(fetch, origin, {
    location: { origin, pathname: '/mypage' },
    localStorage: {
      getItem: (name: string) => textByName.get(name) ?? null,
      setItem: (name: string, text: string) => void textByName.set(name, text),
      removeItem: (name: string) => void textByName.delete(name),
    },
    indexedDB: databaseOfOneValue(),
  });
  const renewLogin = async () => {
    await page.evaluate(`(async () => { const isLoggedIn = true; ${MERCARI_PAGE_SCRIPT} })()`);
  };
  await renewLogin();
  return { ...page, renewLogin };
}

const NAMES_OF_BROWSER = {
  AbortSignal,
  ArrayBuffer,
  atob,
  btoa,
  crypto,
  CryptoKey,
  performance: { getEntriesByType: () => [{ nextHopProtocol: 'http/1.1' }] },
  TextDecoder,
  TextEncoder,
  Uint8Array,
};

/** A page that waits for something to appear has waited as soon as it asks to. */
function timeThatFlies(): object {
  let waitedMilliseconds = 0;
  return {
    Date: class extends Date {
      static override now = () => Date.now() + waitedMilliseconds;
    },
    setTimeout: (go: () => void, milliseconds: number) => {
      waitedMilliseconds += milliseconds;
      return setImmediate(go);
    },
    clearTimeout: clearImmediate,
  };
}

function databaseOfOneValue(): object {
  let kept: unknown;
  const answered = (result: unknown) => {
    const request: { result: unknown; onsuccess?: () => void } = { result };
    setImmediate(() => request.onsuccess?.());
    return request;
  };
  const store = {
    get: () => answered(kept),
    openCursor: () =>
      answered(kept === undefined ? null : { primaryKey: 'only', value: kept, continue: () => {} }),
    put: (value: unknown) => {
      kept = value;
      return answered(null);
    },
  };
  const database = {
    objectStoreNames: ['only'],
    transaction: () => ({ objectStore: () => store }),
    close: () => {},
  };
  return { databases: async () => [{ name: 'only' }], open: () => answered(database) };
}
