import { MercariDpopSigning } from '#executor/platformSessions/mercariPage/mercariDpopSigning.ts';
import {
  type MercariPageSendingPorts,
  sendMercariPageRequest,
} from '#executor/platformSessions/mercariPage/mercariPageRequestSending.ts';
import type { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { UnpacedPlatformPageExecution } from '#executor/platformSessions/pages/platformPageExecution.ts';
import {
  ANSWER_GRACE_MILLISECONDS,
  notReceivedExchange,
  type PlatformExchange,
  type PlatformRequest,
  ResponseNotReceivedReason,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { sendCookieRequest } from './cookieRequestSending.ts';
import { sendHiddenPageRequest } from './hiddenPageRequestSending.ts';

/** The one road to a marketplace. `sendRequest` neither throws nor hangs. */
export type PlatformSession = {
  readonly sendRequest: (request: PlatformRequest) => Promise<PlatformExchange>;
};

export type PlatformSessionPorts = MercariPageSendingPorts & {
  readonly mercariBrowser: Pick<WindowBridge, 'onMercariChromeEvent'>;
  readonly platformSessionBridge: Pick<
    WindowBridge,
    'platformSessionSendRequest' | 'platformSessionExecutePage' | 'platformSessionPageRequestEnd'
  >;
  readonly requestPacing: PlatformRequestPacing;
};

export function createPlatformSession(
  platformCode: string,
  ports: PlatformSessionPorts,
): PlatformSession {
  const pageExecution = new UnpacedPlatformPageExecution(ports.platformSessionBridge);
  const signing = new MercariDpopSigning(ports.mercariBrowser);
  if (platformCode === 'MERCARI') {
    ports.mercariBrowser.onMercariChromeEvent?.(({ type }) => {
      if (type === 'rate-limited') ports.requestPacing.receiveRateLimit(platformCode);
    });
  }

  function send(request: PlatformRequest, endsAt: Date): Promise<PlatformExchange> {
    if (request.sendingContext !== SendingContext.PLATFORM_PAGE) {
      return sendCookieRequest(request, ports);
    }
    return platformCode === 'MERCARI'
      ? sendMercariPageRequest(request, endsAt, { ...ports, signing })
      : sendHiddenPageRequest(request, endsAt, { ...ports, pageExecution });
  }

  async function sendWithinTime(request: PlatformRequest): Promise<PlatformExchange> {
    const { clock, wait } = ports;
    const { timeoutMilliseconds } = request;
    // The time starts here, not while the request waits for its turn: a caller that was told of a
    // time-out must never have the request go out afterwards.
    const endsAt = new Date(clock.now().getTime() + timeoutMilliseconds);
    return Promise.race([
      send(request, endsAt).catch((failure: unknown) => {
        console.warn(`[executor] ${platformCode} の ${request.endpoint} を送れなかった`, failure);
        return notReceivedExchange(ResponseNotReceivedReason.CONNECTION_FAILED);
      }),
      wait
        .waitMilliseconds(timeoutMilliseconds + ANSWER_GRACE_MILLISECONDS)
        .then(() => notReceivedExchange(ResponseNotReceivedReason.TIMED_OUT)),
    ]);
  }

  async function sendAfterAsking(
    request: PlatformRequest,
    isStillToSend: () => Promise<boolean>,
  ): Promise<PlatformExchange> {
    const { endpoint, timeoutMilliseconds } = request;
    // Limited in time: all other requests to the marketplace wait for this answer, too.
    const isConfirmed = await Promise.race([
      Promise.resolve()
        .then(isStillToSend)
        .catch((failure: unknown) => {
          console.warn(`[executor] ${platformCode} の ${endpoint} を送るか確かめられない`, failure);
          return false;
        }),
      ports.wait.waitMilliseconds(timeoutMilliseconds).then(() => false),
    ]);
    return isConfirmed
      ? sendWithinTime(request)
      : notReceivedExchange(ResponseNotReceivedReason.NO_LONGER_TO_SEND);
  }

  return {
    sendRequest: (request) =>
      ports.requestPacing.sendPaced<PlatformExchange>({
        platformCode: request.platformCode,
        send: () =>
          request.isStillToSend
            ? sendAfterAsking(request, request.isStillToSend)
            : sendWithinTime(request),
        httpStatusOfAnswer: (exchange) =>
          exchange.isReceived ? exchange.response.httpStatus : null,
        answerWhileHeld: notReceivedExchange(ResponseNotReceivedReason.HELD_FOR_RATE_LIMIT),
      }),
  };
}
