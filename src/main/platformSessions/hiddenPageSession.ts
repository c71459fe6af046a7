import type { HeadersReceivedResponse, OnHeadersReceivedListenerDetails, Session } from 'electron';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { marketplaceSessionOf } from './marketplaceSession.ts';
import { receivePageRequestEnd } from './pageRequestEnds.ts';

/** The marketplace's session, with what requests from inside its pages need. */
export function hiddenPageSessionOf(
  platformKey: string,
  { yahooFurimaSecure, yahooFurimaWeb }: MarketplaceOrigins,
): Session {
  const session = marketplaceSessionOf(platformKey);
  const { webRequest } = session;
  webRequest.onBeforeRedirect((request) =>
    receivePageRequestEnd(request, { kind: 'REDIRECTED', address: request.redirectURL }),
  );
  webRequest.onErrorOccurred((request) =>
    receivePageRequestEnd(request, { kind: 'FAILED', reason: request.error }),
  );
  // Yahoo! Flea Market's page also has to write to the marketplace's second host.
  webRequest.onHeadersReceived({ urls: [`${yahooFurimaSecure}/*`] }, (response, answer) =>
    answer(response.initiatorOrigin === yahooFurimaWeb ? openedTo(yahooFurimaWeb, response) : {}),
  );
  return session;
}

/** The host's headers, changed so that they let pages of the origin in. */
function openedTo(
  origin: string,
  { method, responseHeaders = {} }: OnHeadersReceivedListenerDetails,
): HeadersReceivedResponse {
  const headers = Object.entries(responseHeaders);
  const withTheirs = (sought: string, ours: string) => {
    const theirs = headers.filter(([name]) => name.toLowerCase() === sought);
    return [...theirs.flatMap(([, texts]) => texts), ours].join(', ');
  };
  const opening = {
    'access-control-allow-origin': origin,
    'access-control-allow-credentials': 'true',
    'access-control-allow-methods': withTheirs('access-control-allow-methods', 'PUT, DELETE'),
    'access-control-allow-headers': withTheirs(
      'access-control-allow-headers',
      'content-type, x-csrf-token',
    ),
    'access-control-expose-headers': headers.map(([name]) => name).join(', '),
  };
  return {
    responseHeaders: {
      ...Object.fromEntries(headers.filter(([name]) => !(name.toLowerCase() in opening))),
      ...opening,
    },
    // The browser's question whether the page may write at all; the host may not know it.
    ...(method === 'OPTIONS' && { statusLine: 'HTTP/1.1 204 No Content' }),
  };
}
