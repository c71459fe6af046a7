import { originOf } from '#shared/marketplaceOrigins.ts';
import { selvioLoginAnswerOf } from '#shared/serverClient/loginAnswer.ts';
import type { SelvioLoginAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/** All other requests wait for new tokens, whose answer may never come when a train enters a tunnel. */
export const TOKEN_TIME_LIMIT_MILLISECONDS = 30_000;

/** What a page reaches without a host process: the server alone. All that needs the PC is missing. */
export function browserBridgeOf(serverAddress: string, version: string): WindowBridge {
  const clientVersion = { header: 'X-Selvio-Version', value: version };
  const tokensFor = (apiPath: string, body: object, refreshTokenSoFar: string | null) =>
    askForTokens(
      `${serverAddress}/${apiPath}`,
      { [clientVersion.header]: version },
      body,
      refreshTokenSoFar,
    );
  return {
    serverBaseUrl: serverAddress,
    clientVersion,
    selvioLogin: ({ password, username }) => tokensFor('api/token/', { username, password }, null),
    selvioTokenRefresh: ({ refreshToken }) =>
      tokensFor('api/token/refresh/', { refresh: refreshToken }, refreshToken),
    openExternal: async (address) => {
      // Many addresses come from the marketplaces, and no host process checks them here.
      if (originOf(address) === null) return { ok: false, error: 'URL_NOT_OPENABLE' };
      open(address, '_blank', 'noopener,noreferrer');
      return { ok: true };
    },
  };
}

async function askForTokens(
  address: string,
  versionHeader: Readonly<Record<string, string>>,
  body: object,
  refreshTokenSoFar: string | null,
): Promise<SelvioLoginAnswer> {
  try {
    const response = await fetch(address, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...versionHeader },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(TOKEN_TIME_LIMIT_MILLISECONDS),
    });
    const bodyText = await response.text();
    return selvioLoginAnswerOf({ httpStatus: response.status, bodyText }, refreshTokenSoFar);
  } catch {
    return { ok: false, httpStatus: null, answerBody: null, isNetworkFailure: true };
  }
}
