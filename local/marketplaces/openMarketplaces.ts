import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  PacedPlatformPageExecution,
  type PlatformPageExecution,
  UnpacedPlatformPageExecution,
} from '#executor/platformSessions/pages/platformPageExecution.ts';
import {
  createPlatformSession,
  type PlatformSession,
  type PlatformSessionPorts,
} from '#executor/platformSessions/sessions/platformSession.ts';
import type { PlatformPageScript } from '#shared/windowBridge/bridgeRecords.ts';
import { DEMO_ACCOUNT } from './demoAccount.ts';
import { type Marketplaces, startMarketplaces } from './marketplaces.ts';
import { type LoadedPage, loadPage, openMercariPage } from './pagesWithoutBrowser.ts';

type OpenMarketplaces = Marketplaces &
  AsyncDisposable & {
    /** The application's own session, with the demo seller's login. */
    readonly sessionOf: (platformCode: string) => PlatformSession;
    /** For what an adapter runs in the marketplace's page. */
    readonly pageExecutionOf: (platformCode: string) => PlatformPageExecution;
  };

/** The marketplaces for a test of an adapter. They need no browser. */
export async function openMarketplaces(): Promise<OpenMarketplaces> {
  const marketplaces = await startMarketplaces();
  const { origins } = marketplaces;
  Object.assign(globalThis, { selvioBridge: { marketplaceOrigins: JSON.stringify(origins) } });
  const ports = await portsWithLogins(marketplaces);
  return {
    ...marketplaces,
    sessionOf: (platformCode) => createPlatformSession(platformCode, ports),
    pageExecutionOf: (platformCode) =>
      new PacedPlatformPageExecution(
        new UnpacedPlatformPageExecution(ports.platformSessionBridge),
        ports.requestPacing,
        platformCode,
      ),
    [Symbol.asyncDispose]: marketplaces.close,
  };
}

/** Pauses pass at once, but a longer wait is the time limit of an answer. */
const LONGEST_PAUSE_MILLISECONDS = 2000;

async function portsWithLogins({ origins, state }: Marketplaces): Promise<PlatformSessionPorts> {
  const cookieByHostName = new Map<string, string>();
  for (const loginAddress of [
    `${origins.mercariWeb}/login`,
    `${origins.mercariShops}/signin/seller`,
    `${origins.rakumaWeb}/users/sign_in`,
    `${origins.yahooLogin}/config/login`,
  ]) {
    cookieByHostName.set(new URL(loginAddress).hostname, await logIn(loginAddress));
  }
  const fetchWithCookies = (url: string, init: RequestInit): Promise<Response> => {
    const headers = new Headers(init.headers);
    headers.set('cookie', cookieByHostName.get(new URL(url).hostname) ?? '');
    return fetch(url, { ...init, headers });
  };
  const mercariPage = await openMercariPage(fetchWithCookies, origins.mercariWeb);

  const now = () => state.now();
  const clock = { now, nowAfter: now };
  const pageByKey = new Map<string, LoadedPage>();
  // The host process lets Yahoo! Flea Market's page read answers of this origin.
  const readableOrigins = [origins.yahooFurimaSecure];
  const pageOf = async ({
    forceReload,
    platformKey,
    url,
  }: PlatformPageScript): Promise<LoadedPage> => {
    const kept = pageByKey.get(platformKey);
    if (kept?.url === url && !forceReload) return kept;
    const page = await loadPage(fetchWithCookies, { url, readableOrigins });
    pageByKey.set(platformKey, page);
    return page;
  };
  const waiting = {
    waitMilliseconds: (milliseconds: number) =>
      wait(milliseconds <= LONGEST_PAUSE_MILLISECONDS ? 0 : milliseconds, undefined, {
        ref: false,
      }),
  };
  return {
    platformSessionBridge: {
      platformSessionSendRequest: async (request) => {
        const response = await fetchWithCookies(request.url, {
          method: request.method,
          headers: request.headers,
          body: request.body === null ? null : Buffer.from(request.body, 'base64'),
          redirect: request.shouldFollowRedirects ? 'follow' : 'manual',
        });
        return {
          ok: true,
          httpStatus: response.status,
          headers: Object.fromEntries(response.headers),
          body: Buffer.from(await response.arrayBuffer()).toString('base64'),
          finalUrl: response.url,
        };
      },
      platformSessionExecutePage: async (script) => {
        const { evaluate, httpStatus } = await pageOf(script);
        try {
          return { ok: true, httpStatus, value: await evaluate(script.code) };
        } catch (failure) {
          return { ok: false, httpStatus, error: String(failure) };
        }
      },
    },
    mercariBrowser: { mercariChromeEval: mercariPage.evaluate },
    mercariPageReadiness: {
      preparePage: async ({ shouldRenewLogin = false } = {}) => {
        // Without a session the page keeps its old token.
        if (shouldRenewLogin) await mercariPage.renewLogin().catch(() => {});
        return { isUsable: true };
      },
    },
    clock,
    wait: waiting,
    proofClock: clock,
    proofIds: { newProofId: randomUUID },
    newBoundary: randomUUID,
    requestPacing: new PlatformRequestPacing(
      { clock, wait: waiting, holdLog: { logSendingHeld: () => {} } },
      {
        defaultUnitRestMilliseconds: 0,
        unitRestMillisecondsByPlatformCode: {},
        sendingHoldMillisecondsAfterRateLimits: [],
      },
    ),
  };
}

async function logIn(loginAddress: string): Promise<string> {
  const { mailAddress, password } = DEMO_ACCOUNT;
  const answer = await fetch(loginAddress, {
    method: 'POST',
    headers: { origin: new URL(loginAddress).origin },
    body: new URLSearchParams({ mailAddress, password }),
    redirect: 'manual',
  });
  return answer.headers.getSetCookie()[0]?.split(';', 1)[0] ?? '';
}
