import { base64OfBytes } from '#executor/platformSessions/requests/base64Bytes.ts';
import {
  notReceivedExchange,
  type PlatformExchange,
  type PlatformRequest,
  PlatformRequestBodyKind,
  platformKeyOf,
  ResponseNotReceivedReason,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { platformResponseOf } from '#executor/platformSessions/requests/receivedResponse.ts';
import { encodedRequestBodyOf } from '#executor/platformSessions/requests/requestBodyEncoding.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/** The host process sends the request, with the cookies of the seller's login or without any. */
export async function sendCookieRequest(
  request: PlatformRequest,
  ports: {
    readonly platformSessionBridge: Pick<WindowBridge, 'platformSessionSendRequest'>;
    readonly newBoundary: () => string;
  },
): Promise<PlatformExchange> {
  const { headers, bodyBytes } = encodedRequestBodyOf(request, ports.newBoundary);
  const answer = await ports.platformSessionBridge.platformSessionSendRequest?.({
    platformKey: platformKeyOf(request.platformCode),
    method: request.method,
    url: request.url,
    headers,
    body: bodyBytes && base64OfBytes(bodyBytes),
    hasFiles:
      request.body.kind === PlatformRequestBodyKind.MULTIPART && request.body.files.length > 0,
    withCookies: request.sendingContext === SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: request.shouldFollowRedirects,
    timeoutMs: request.timeoutMilliseconds,
  });
  if (!answer) return notReceivedExchange(ResponseNotReceivedReason.CONNECTION_FAILED);
  return answer.ok
    ? { isReceived: true, response: platformResponseOf(request, answer) }
    : notReceivedExchange(ResponseNotReceivedReason[answer.reason]);
}
