import type { PlatformPageExecution } from '#executor/platformSessions/pages/platformPageExecution.ts';
import {
  notReceivedExchange,
  PAGE_GRACE_MILLISECONDS,
  type PlatformExchange,
  type PlatformRequest,
  platformKeyOf,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { platformResponseOf } from '#executor/platformSessions/requests/receivedResponse.ts';
import { encodedRequestBodyOf } from '#executor/platformSessions/requests/requestBodyEncoding.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { exchangeOfPageFetch, pageFetchScriptOf } from './pageFetchScript.ts';

type PageToSendFrom = { readonly url: string; readonly webSecurity: boolean };

/** Null for a marketplace whose requests go out from no hidden page. */
export function pageToSendFromOf(platformCode: string): PageToSendFrom | null {
  const { rakumaWeb, yahooAuction, yahooFurimaWeb } = marketplaceOrigins();
  switch (platformCode) {
    case 'RAKUMA':
      return { url: `${rakumaWeb}/item/new`, webSecurity: true };
    case 'YAHOO_FURIMA':
      // The page must also reach the marketplace's second host.
      return { url: `${yahooFurimaWeb}/`, webSecurity: false };
    case 'YAHOO_AUCTION':
      return { url: `${yahooAuction}/`, webSecurity: true };
    default:
      return null;
  }
}

const PAGE_OPENING_MILLISECONDS = 30_000;

/** Sends the request as a fetch inside a hidden page of the marketplace. */
export async function sendHiddenPageRequest(
  request: PlatformRequest,
  endsAt: Date,
  ports: {
    readonly pageExecution: PlatformPageExecution;
    readonly newBoundary: () => string;
  },
): Promise<PlatformExchange> {
  const page = pageToSendFromOf(request.platformCode);
  if (!page) return notReceivedExchange(ResponseNotReceivedReason.CONNECTION_FAILED);

  const encoded = encodedRequestBodyOf(request, ports.newBoundary);
  const { execution, httpStatus } = await ports.pageExecution.executePage({
    ...page,
    platformKey: platformKeyOf(request.platformCode),
    code: pageFetchScriptOf({ request, encoded, credentials: 'include', endsAt }),
    timeoutMs: request.timeoutMilliseconds + PAGE_OPENING_MILLISECONDS,
    scriptTimeoutMs: request.timeoutMilliseconds + PAGE_GRACE_MILLISECONDS,
    forceReload: false,
  });
  if (execution.kind !== 'EVALUATED' && httpStatus === 429) {
    // The page itself was refused. Told as the request's answer, it holds the requests after it.
    const answer = { httpStatus, headers: {}, body: '', finalUrl: page.url };
    return { isReceived: true, response: platformResponseOf(request, answer) };
  }
  switch (execution.kind) {
    case 'EVALUATED':
      return exchangeOfPageFetch(request, execution.value);
    case 'FAILED_IN_PAGE':
      return notReceivedExchange(ResponseNotReceivedReason.CONNECTION_FAILED);
    case 'NOT_RECEIVED':
      return notReceivedExchange(execution.notReceivedReason);
  }
}
