import { endSelvioLoginInWindow } from '#screens/session/selvioLoginEnding.ts';
import {
  isUpdateRequiredStatus,
  reportUpdateRequiredResponse,
} from '#screens/session/updateRequiredStore.ts';
import { decideWindowServerBaseUrl } from '#screens/session/windowServerBaseUrl.ts';
import { HTTP_TIME_LIMITS } from '#shared/serverClient/httpSending.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { expiresSoon } from './accessTokenExpiry.ts';
import { refreshAccessToken } from './accessTokenRefresh.ts';
import { readStoredTokens } from './storedTokens.ts';

/**
 * Asks the Selvio server in the seller's name. Never fails: without an answer it gives a reply with the
 * status 503. It may send twice, so a body must not be a stream.
 */
export async function authFetch(path: string, options: RequestInit = {}): Promise<Response> {
  let { accessToken } = readStoredTokens();
  if (expiresSoon(accessToken)) {
    const refresh = await refreshAccessToken(accessToken);
    if (refresh.status === 'expired') return endedLoginResponse(accessToken);
    if (refresh.status === 'success') accessToken = refresh.accessToken;
  }
  const response = await send(path, options, accessToken);
  if (response.status !== 401) return response;

  const refresh = await refreshAccessToken(accessToken);
  if (refresh.status === 'transient') return response;
  if (refresh.status === 'expired') return endedLoginResponse(accessToken);
  const secondResponse = await send(path, options, refresh.accessToken);
  return secondResponse.status === 401 ? endedLoginResponse(refresh.accessToken) : secondResponse;
}

export function authPost(path: string, body: unknown): Promise<Response> {
  return authFetch(path, { method: 'POST', body: JSON.stringify(body) });
}

async function send(path: string, options: RequestInit, accessToken: string): Promise<Response> {
  const baseUrl = decideWindowServerBaseUrl();
  const { clientVersion } = windowBridge();
  const timeLimit = AbortSignal.timeout(HTTP_TIME_LIMITS.milliseconds);
  const signal = options.signal ? AbortSignal.any([timeLimit, options.signal]) : timeLimit;
  try {
    // Throws too, for a text that no header can hold.
    const headers = new Headers(options.headers);
    if (clientVersion) headers.set(clientVersion.header, clientVersion.value);
    if (accessToken) headers.set('Authorization', `Bearer ${accessToken}`);
    if (typeof options.body === 'string') headers.set('Content-Type', 'application/json');
    if (!baseUrl.isDecided) throw new Error(baseUrl.errorNumber);
    const response = await fetch(`${baseUrl.apiBaseUrl}/${path}`, {
      ...options,
      headers,
      // What leads elsewhere is not the Selvio server, and what was sent would be lost there.
      redirect: 'error',
      signal,
    });
    if (isUpdateRequiredStatus(response.status)) reportUpdateRequiredResponse(response);
    return response;
  } catch {
    return new Response(null, { status: 503, statusText: 'Network Error' });
  }
}

function endedLoginResponse(refusedToken: string): Response {
  endSelvioLoginInWindow(refusedToken);
  return new Response(null, { status: 401 });
}
