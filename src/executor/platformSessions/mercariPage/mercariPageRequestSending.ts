import type { Clock, Wait } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  notReceivedExchange,
  PAGE_GRACE_MILLISECONDS,
  type PlatformExchange,
  type PlatformRequest,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { encodedRequestBodyOf } from '#executor/platformSessions/requests/requestBodyEncoding.ts';
import {
  exchangeOfPageFetch,
  pageFetchScriptOf,
} from '#executor/platformSessions/sessions/pageFetchScript.ts';
import {
  type SendingInPage,
  sendInPage,
} from '#executor/platformSessions/sessions/pageWriteFollowing.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { readMercariAccessToken } from './mercariAccessTokenPresenceReading.ts';
import type { MercariDpopSigning } from './mercariDpopSigning.ts';
import type { MercariPageBrowser } from './mercariPageEvaluation.ts';
import type { MercariPageReadiness } from './mercariPageReadiness.ts';

export type MercariPageSendingPorts = {
  readonly mercariBrowser: MercariPageBrowser & Pick<WindowBridge, 'platformSessionPageRequestEnd'>;
  readonly mercariPageReadiness: MercariPageReadiness;
  readonly wait: Wait;
  readonly clock: Clock;
  /** A proof from a PC whose clock is wrong would be refused. */
  readonly proofClock: Clock;
  readonly proofIds: { readonly newProofId: () => string };
  readonly newBoundary: () => string;
};

const TOKEN_READINGS_AFTER_401 = 8;
const TOKEN_READING_INTERVAL_MILLISECONDS = 1000;

/**
 * Sends the request from inside the seller's Mercari page, with the page's own login. Fails when the
 * page cannot run it.
 */
export async function sendMercariPageRequest(
  request: PlatformRequest,
  endsAt: Date,
  ports: MercariPageSendingPorts & { readonly signing: MercariDpopSigning },
): Promise<PlatformExchange> {
  const { isUsable } = await ports.mercariPageReadiness.preparePage();
  if (!isUsable) return notReceivedExchange(ResponseNotReceivedReason.CONNECTION_FAILED);

  const { accessToken } = await readMercariAccessToken(ports.mercariBrowser);
  if (accessToken === null) {
    return notReceivedExchange(ResponseNotReceivedReason.CREDENTIALS_NOT_READ);
  }
  const exchange = await sendWithLogin(request, accessToken, endsAt, ports);
  if (!exchange.isReceived || exchange.response.httpStatus !== 401) return exchange;

  const renewedToken = await renewAccessToken(accessToken, ports);
  return renewedToken === null ? exchange : sendWithLogin(request, renewedToken, endsAt, ports);
}

function sendWithLogin(
  request: PlatformRequest,
  accessToken: string,
  endsAt: Date,
  ports: MercariPageSendingPorts & { readonly signing: MercariDpopSigning },
): Promise<PlatformExchange> {
  return sendInPage(request, ports.mercariBrowser, (sending) =>
    fetchWithLogin(sending, accessToken, endsAt, ports),
  );
}

async function fetchWithLogin(
  sending: SendingInPage,
  accessToken: string,
  endsAt: Date,
  ports: MercariPageSendingPorts & { readonly signing: MercariDpopSigning },
): Promise<PlatformExchange> {
  const { request } = sending;
  const { mercariBrowser, clock, proofClock, proofIds, newBoundary, signing } = ports;
  const proof = await signing.signProof({
    proofId: proofIds.newProofId(),
    issuedAt: proofClock.now(),
    method: request.method,
    url: request.url,
  });
  if (proof === null) return notReceivedExchange(ResponseNotReceivedReason.CREDENTIALS_NOT_READ);

  const { headers, bodyBytes } = encodedRequestBodyOf(request, newBoundary);
  const script = pageFetchScriptOf({
    ...sending,
    encoded: { headers: { ...headers, authorization: accessToken, dpop: proof }, bodyBytes },
    credentials: 'same-origin',
    endsAt,
  });
  const limitMilliseconds = endsAt.getTime() - clock.now().getTime() + PAGE_GRACE_MILLISECONDS;
  try {
    const value = await mercariBrowser.mercariChromeEval?.(script, limitMilliseconds);
    return exchangeOfPageFetch(request, value);
  } catch (failure) {
    if (!/timed out/.test(String(failure))) throw failure;
    return notReceivedExchange(ResponseNotReceivedReason.TIMED_OUT);
  }
}

/** Null when the page gets no new token, and while the seller sees the page, which is then left as it is. */
async function renewAccessToken(
  refusedToken: string,
  { mercariBrowser, mercariPageReadiness, wait }: MercariPageSendingPorts,
): Promise<string | null> {
  const { isUsable } = await mercariPageReadiness.preparePage({ shouldRenewLogin: true });
  if (!isUsable) return null;
  for (let reading = 0; reading < TOKEN_READINGS_AFTER_401; reading += 1) {
    await wait.waitMilliseconds(TOKEN_READING_INTERVAL_MILLISECONDS);
    // The page may be loading at this moment.
    const token = await readMercariAccessToken(mercariBrowser).catch(() => null);
    if (token?.accessToken && token.accessToken !== refusedToken) return token.accessToken;
  }
  return null;
}
