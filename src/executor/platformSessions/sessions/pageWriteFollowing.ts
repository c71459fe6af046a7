import {
  type PlatformExchange,
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

export type SendingInPage = {
  readonly request: PlatformRequest;
  /** By Chromium itself, when the connection drops before the answer. */
  readonly mayBeRepeated: boolean;
};

/** Chromium's reasons when a host speaks only HTTP/1. It finds out before it sends the request. */
const REFUSED_FOR_HTTP_1 = /\bERR_(H2_OR_QUIC_REQUIRED|ALPN_NEGOTIATION_FAILED)\b/;

const originsWithHttp1 = new Set<string>();

/**
 * Has a page send the request. What changes something goes out with a body that can be read only once.
 * Such a request follows no redirect and takes no HTTP/1, and the page hears just that it failed. The
 * host process, which owns the page, has seen why.
 */
export async function sendInPage(
  request: PlatformRequest,
  { platformSessionPageRequestEnd: takeEnd }: Pick<WindowBridge, 'platformSessionPageRequestEnd'>,
  send: (sending: SendingInPage) => Promise<PlatformExchange>,
): Promise<PlatformExchange> {
  if (request.method === PlatformRequestMethod.GET) return send({ request, mayBeRepeated: false });

  const { origin } = new URL(request.url);
  // Drops the end of an earlier request to the same address, which would pass for this one's.
  await takeEnd?.(request.url);
  const exchange = await send({ request, mayBeRepeated: originsWithHttp1.has(origin) });
  const { CONNECTION_FAILED } = ResponseNotReceivedReason;
  if (exchange.isReceived || exchange.notReceivedReason !== CONNECTION_FAILED) return exchange;

  const end = await takeEnd?.(request.url);
  // Another site gets none of the headers, and would hardly let the page read its answer.
  if (end?.kind === 'REDIRECTED' && new URL(end.address).origin === origin) {
    const page = await send({ request: readingOf(request, end.address), mayBeRepeated: false });
    // "Too many requests" is then said of the page: the request itself was taken, and would be sent twice.
    return page.isReceived && page.response.httpStatus === 429 ? exchange : page;
  }
  if (end?.kind !== 'FAILED' || !REFUSED_FOR_HTTP_1.test(end.reason)) return exchange;
  originsWithHttp1.add(origin);
  return send({ request, mayBeRepeated: true });
}

/** Reads the page to which the marketplace leads once it has taken the request. */
function readingOf(request: PlatformRequest, address: string): PlatformRequest {
  return {
    ...request,
    method: PlatformRequestMethod.GET,
    url: address,
    headers: Object.fromEntries(
      Object.entries(request.headers).filter(([name]) => !/^content-/i.test(name)),
    ),
    body: { kind: PlatformRequestBodyKind.NONE },
  };
}
