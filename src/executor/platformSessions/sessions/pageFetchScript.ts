import {
  BODY_READ_ONCE_OF,
  DOES_PAGE_TAKE_BODY_READ_ONCE,
} from '#executor/platformSessions/pages/bodySentOnce.ts';
import { pageScriptOf } from '#executor/platformSessions/pages/pageScript.ts';
import { base64OfBytes } from '#executor/platformSessions/requests/base64Bytes.ts';
import {
  notReceivedExchange,
  type PlatformExchange,
  type PlatformRequest,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { platformResponseOf } from '#executor/platformSessions/requests/receivedResponse.ts';
import type { EncodedRequestBody } from '#executor/platformSessions/requests/requestBodyEncoding.ts';
import type { SendingInPage } from './pageWriteFollowing.ts';

type PageFetch = SendingInPage & {
  readonly encoded: EncodedRequestBody;
  readonly credentials: 'include' | 'same-origin';
  /** The page neither sends the request nor waits for its answer after this time. */
  readonly endsAt: Date;
};

export function pageFetchScriptOf({
  credentials,
  encoded,
  endsAt,
  mayBeRepeated,
  request,
}: PageFetch): string {
  const headers = Object.entries(encoded.headers);
  // Pages may not set this header; they name the referrer apart.
  const isReferrer = ([name]: [string, string]): boolean => name.toLowerCase() === 'referer';
  return pageScriptOf(FETCH_IN_PAGE, {
    url: request.url,
    method: request.method,
    headers: headers.filter((header) => !isReferrer(header)),
    referrer: headers.find(isReferrer)?.[1] ?? null,
    body: encoded.bodyBytes && base64OfBytes(encoded.bodyBytes),
    redirect: request.shouldFollowRedirects ? 'follow' : 'manual',
    credentials,
    mayBeRepeated,
    endsAt: endsAt.getTime(),
  });
}

export function exchangeOfPageFetch(request: PlatformRequest, value: unknown): PlatformExchange {
  const { httpStatus, headers, body, finalUrl, isTimedOut }: Readonly<Record<string, unknown>> =
    Object(value);
  if (
    typeof httpStatus === 'number' &&
    typeof body === 'string' &&
    typeof finalUrl === 'string' &&
    isRecordOfTexts(headers)
  ) {
    const response = platformResponseOf(request, { httpStatus, headers, body, finalUrl });
    return { isReceived: true, response };
  }
  return notReceivedExchange(
    isTimedOut === true
      ? ResponseNotReceivedReason.TIMED_OUT
      : ResponseNotReceivedReason.CONNECTION_FAILED,
  );
}

const FETCH_IN_PAGE = `
async ({ url, method, headers, referrer, body, redirect, credentials, mayBeRepeated, endsAt }) => {
  const millisecondsLeft = endsAt - Date.now();
  if (millisecondsLeft <= 0) return { isTimedOut: false };
  // What replaces or deletes something does no harm twice.
  const isSentOnce =
    !mayBeRepeated &&
    !['GET', 'PUT', 'DELETE'].includes(method) &&
    ${DOES_PAGE_TAKE_BODY_READ_ONCE};
  const bytes = Uint8Array.from(atob(body ?? ''), (character) => character.charCodeAt(0));
  const bodyReadOnceOf = ${BODY_READ_ONCE_OF};
  try {
    const response = await fetch(url, {
      method,
      headers,
      redirect: isSentOnce ? 'manual' : redirect,
      credentials,
      cache: 'no-store',
      signal: AbortSignal.timeout(millisecondsLeft),
      ...(referrer !== null && { referrer }),
      ...(isSentOnce
        ? { body: bodyReadOnceOf(bytes), duplex: 'half' }
        : body !== null && { body: bytes }),
    });
    // The marketplace has taken the request, and leads on to where a body read only once can't follow.
    if (response.type === 'opaqueredirect' && redirect === 'follow') return { isTimedOut: false };
    // The marketplace has taken this request, too: it only refuses to show the page to which it leads on.
    if (method !== 'GET' && response.redirected && response.status === 429) {
      return { isTimedOut: false };
    }
    let answer = '';
    for (const byte of new Uint8Array(await response.arrayBuffer())) {
      answer += String.fromCharCode(byte);
    }
    return {
      httpStatus: response.status,
      headers: Object.fromEntries(response.headers),
      body: btoa(answer),
      finalUrl: response.url,
    };
  } catch (failure) {
    return { isTimedOut: failure.name === 'TimeoutError' };
  }
}`;

function isRecordOfTexts(value: unknown): value is Readonly<Record<string, string>> {
  return (
    typeof value === 'object' &&
    value !== null &&
    Object.values(value).every((one) => typeof one === 'string')
  );
}
