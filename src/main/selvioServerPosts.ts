import { HTTP_TIME_LIMITS, type HttpReply } from '#shared/serverClient/httpSending.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import type { SelvioServerPost } from '#shared/windowBridge/bridgeRecords.ts';
import { sendHostHttpRequest } from './httpRequest.ts';
import { answerWindowRequest } from './windowChannels.ts';

const NOT_REACHED: HttpReply = { isReached: false };

/**
 * Sends what the seller changes. When a connection drops before the answer, Chromium repeats a page's
 * request by itself, several times at worst: one more in stock would become five more.
 */
export function registerSelvioServerPosts({
  apiBaseUrl,
}: {
  /** Null when the address that Selvio was started with is none. */
  readonly apiBaseUrl: string | null;
}): void {
  answerWindowRequest(BRIDGE_MEMBERS.selvioServerPost, async (value) => {
    const post = selvioServerPostOf(value);
    if (!post || apiBaseUrl === null || !post.url.startsWith(`${apiBaseUrl}/`)) return NOT_REACHED;
    const answer = await sendHostHttpRequest({
      ...post,
      method: 'POST',
      isSentOnce: true,
      timeoutMilliseconds:
        post.body instanceof Uint8Array
          ? HTTP_TIME_LIMITS.withFormMilliseconds
          : HTTP_TIME_LIMITS.milliseconds,
    });
    // The Selvio server never redirects: something on the way has answered.
    const isFromServer = answer.isAnswered && (answer.httpStatus < 300 || answer.httpStatus >= 400);
    return isFromServer
      ? { isReached: true, httpStatus: answer.httpStatus, bodyText: answer.body.toString('utf8') }
      : NOT_REACHED;
  });
}

function selvioServerPostOf(value: unknown): SelvioServerPost | null {
  const { body, headers, url }: Readonly<Record<string, unknown>> = Object(value);
  const texts = Object.entries(Object(headers)).filter(
    (header): header is [string, string] => typeof header[1] === 'string',
  );
  return typeof url === 'string' &&
    (typeof body === 'string' || body instanceof Uint8Array || body === null)
    ? { url, headers: Object.fromEntries(texts), body }
    : null;
}
