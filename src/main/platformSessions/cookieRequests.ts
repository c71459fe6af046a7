import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import type { PlatformCookieAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { hostLog } from '../hostLog.ts';
import { sendHostHttpRequest } from '../httpRequest.ts';
import { answerWindowRequest } from '../windowChannels.ts';
import {
  decideCookieRequestTimeLimit,
  decideRedirectStep,
  isSendableHeader,
  isWebAddress,
  type SentRequest,
} from './cookieSessionPolicy.ts';
import { marketplaceCookiesOf } from './marketplaceCookies.ts';
import { marketplaceSessionOf } from './marketplaceSession.ts';

export function registerCookieRequests(): void {
  answerWindowRequest(BRIDGE_MEMBERS.platformSessionSendRequest, sendCookieRequest);
}

const platformKeyByAnswerUnderWay = new Map<Promise<PlatformCookieAnswer>, string>();

/** Sends what the executor window asks for. Never fails. */
export async function sendCookieRequest(value: unknown): Promise<PlatformCookieAnswer> {
  const cookieRequest = cookieRequestOf(value);
  if (!cookieRequest) {
    hostLog.warn('[platform-session] 送れない形の頼みを受け取った');
    return { ok: false, reason: 'CONNECTION_FAILED' };
  }
  const answer = answerOf(cookieRequest);
  platformKeyByAnswerUnderWay.set(answer, cookieRequest.platformKey);
  return answer.finally(() => platformKeyByAnswerUnderWay.delete(answer));
}

/** The answers that the marketplace still owes; they may set cookies. */
export function answersUnderWayOf(platformKey: string): readonly Promise<PlatformCookieAnswer>[] {
  return [...platformKeyByAnswerUnderWay]
    .filter(([, itsKey]) => itsKey === platformKey)
    .map(([answer]) => answer);
}

type CookieRequest = NonNullable<ReturnType<typeof cookieRequestOf>>;

async function answerOf(cookieRequest: CookieRequest): Promise<PlatformCookieAnswer> {
  const { session, shouldFollowRedirects } = cookieRequest;
  const cookies = session && marketplaceCookiesOf(cookieRequest.platformKey);
  const endsAt = performance.now() + cookieRequest.timeLimitMilliseconds;
  let request: SentRequest = cookieRequest;
  for (let followedRedirects = 0; ; followedRedirects++) {
    await cookies?.secure();
    const answer = await sendHostHttpRequest({
      ...request,
      ...(session ? { session } : {}),
      isSentOnce: request.method !== 'GET',
      timeoutMilliseconds: Math.max(0, endsAt - performance.now()),
    });
    void cookies?.secure();
    if (!answer.isAnswered) {
      hostLog.warn(`[platform-session] ${request.url} から答えが無い`, answer.failureText);
      return { ok: false, reason: answer.reason };
    }
    const next = decideRedirectStep({
      request,
      httpStatus: answer.httpStatus,
      location: answer.headers.location,
      shouldFollowRedirects,
      followedRedirects,
    });
    if (!next) {
      return {
        ok: true,
        httpStatus: answer.httpStatus,
        headers: answer.headers,
        body: answer.body.toString('base64'),
        finalUrl: request.url,
      };
    }
    request = next;
  }
}

function cookieRequestOf(value: unknown) {
  if (typeof value !== 'object' || value === null) return null;
  const read: Record<string, unknown> = { ...value };
  const { platformKey, method, url, headers, body, timeoutMs } = read;
  if (typeof platformKey !== 'string' || typeof url !== 'string' || !isWebAddress(url)) return null;
  if (typeof method !== 'string' || !/^(GET|POST|PUT|DELETE)$/.test(method)) return null;
  if (typeof headers !== 'object' || headers === null) return null;
  const headerEntries = Object.entries(headers);
  if (!headerEntries.every(([name, text]) => isSendableHeader(name, text))) return null;
  if (body !== null && typeof body !== 'string') return null;
  if (typeof timeoutMs !== 'number' || !(timeoutMs > 0)) return null;
  return {
    platformKey,
    method,
    url,
    headers: Object.fromEntries(headerEntries) as Record<string, string>, // checked just above
    body: body === null ? null : Buffer.from(body, 'base64'),
    session: read.withCookies === true ? marketplaceSessionOf(platformKey) : null,
    shouldFollowRedirects: read.shouldFollowRedirects === true,
    timeLimitMilliseconds: decideCookieRequestTimeLimit({
      hasFiles: read.hasFiles === true,
      timeoutMs,
    }),
  };
}
