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
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { exchangeOfPageFetch, pageFetchScriptOf } from './pageFetchScript.ts';
import { type SendingInPage, sendInPage } from './pageWriteFollowing.ts';

/** Null for a marketplace whose requests go out from no hidden page. */
function pageToSendFromOf(platformCode: string): string | null {
  const { rakumaWeb, yahooAuction, yahooFurimaWeb } = marketplaceOrigins();
  switch (platformCode) {
    case 'RAKUMA':
      return `${rakumaWeb}/item/new`;
    case 'YAHOO_FURIMA':
      return `${yahooFurimaWeb}/`;
    case 'YAHOO_AUCTION':
      return `${yahooAuction}/`;
    default:
      return null;
  }
}

const PAGE_OPENING_MILLISECONDS = 30_000;

type HiddenPagePorts = {
  readonly pageExecution: PlatformPageExecution;
  readonly platformSessionBridge: Pick<WindowBridge, 'platformSessionPageRequestEnd'>;
  readonly newBoundary: () => string;
};

/** Sends the request as a fetch inside a hidden page of the marketplace. */
export function sendHiddenPageRequest(
  request: PlatformRequest,
  endsAt: Date,
  ports: HiddenPagePorts,
): Promise<PlatformExchange> {
  return sendInPage(request, ports.platformSessionBridge, (sending) =>
    fetchInHiddenPage(sending, endsAt, ports),
  );
}

async function fetchInHiddenPage(
  sending: SendingInPage,
  endsAt: Date,
  ports: HiddenPagePorts,
): Promise<PlatformExchange> {
  const { request } = sending;
  const url = pageToSendFromOf(request.platformCode);
  if (!url) return notReceivedExchange(ResponseNotReceivedReason.CONNECTION_FAILED);

  const encoded = encodedRequestBodyOf(request, ports.newBoundary);
  const { execution, httpStatus } = await ports.pageExecution.executePage({
    url,
    platformKey: platformKeyOf(request.platformCode),
    code: pageFetchScriptOf({ ...sending, encoded, credentials: 'include', endsAt }),
    timeoutMs: request.timeoutMilliseconds + PAGE_OPENING_MILLISECONDS,
    scriptTimeoutMs: request.timeoutMilliseconds + PAGE_GRACE_MILLISECONDS,
    forceReload: false,
  });
  if (execution.kind !== 'EVALUATED' && httpStatus === 429) {
    // The marketplace refused the page itself. Told as the request's answer, that holds the next requests.
    const answer = { httpStatus, headers: {}, body: '', finalUrl: url };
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
