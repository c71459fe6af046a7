import { endSelvioLoginInWindow } from '#screens/session/selvioLoginEnding.ts';
import {
  isUpdateRequiredStatus,
  reportUpdateRequiredResponse,
} from '#screens/session/updateRequiredStore.ts';
import { decideWindowServerBaseUrl } from '#screens/session/windowServerBaseUrl.ts';
import { HTTP_TIME_LIMITS } from '#shared/serverClient/httpSending.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { refreshAccessToken } from './accessTokenRefresh.ts';
import { decodeJwtExpSeconds } from './jwtReading.ts';
import { readStoredTokens } from './storedTokens.ts';

const RENEWED_BEFORE_EXPIRY_MILLISECONDS = 30_000;

/**
 * Asks the Selvio server in the seller's name. Never fails: without an answer it gives a reply with the
 * status 503. It may send twice, so a body must not be a stream.
 */
export async function authFetch(path: string, options: RequestInit = {}): Promise<Response> {
  let { accessToken } = readStoredTokens();
  if (expiresSoon(accessToken)) {
    const refresh = await refreshAccessToken();
    if (refresh.status === 'expired') return endedLoginResponse();
    if (refresh.status === 'success') accessToken = refresh.accessToken;
  }
  const response = await send(path, options, accessToken);
  if (response.status !== 401) return response;

  const refresh = await refreshAccessToken();
  if (refresh.status === 'transient') return response;
  if (refresh.status === 'expired') return endedLoginResponse();
  const secondResponse = await send(path, options, refresh.accessToken);
  return secondResponse.status === 401 ? endedLoginResponse() : secondResponse;
}

export function authPost(path: string, body: unknown): Promise<Response> {
  return authFetch(path, { method: 'POST', body: JSON.stringify(body) });
}

function expiresSoon(accessToken: string): boolean {
  const expSeconds = decodeJwtExpSeconds(accessToken);
  return expSeconds !== null && expSeconds * 1000 - Date.now() < RENEWED_BEFORE_EXPIRY_MILLISECONDS;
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
    const response = await fetch(`${baseUrl.apiBaseUrl}/${path}`, { ...options, headers, signal });
    if (isUpdateRequiredStatus(response.status)) reportUpdateRequiredResponse(response);
    return response;
  } catch {
    return new Response(null, { status: 503, statusText: 'Network Error' });
  }
}

function endedLoginResponse(): Response {
  endSelvioLoginInWindow();
  return new Response(null, { status: 401 });
}
