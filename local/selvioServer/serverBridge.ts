import type { SelvioLoginAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/** The bridge members that speak to the Selvio server, for a page that has no host process. */
export function serverBridgeOf(serverAddress: string): WindowBridge {
  const askForTokens = async (path: string, body: object): Promise<SelvioLoginAnswer> => {
    try {
      const response = await fetch(`${serverAddress}/${path}`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(body),
      });
      const answerBody = await response.json();
      return response.ok
        ? { ok: true, accessToken: answerBody.access, refreshToken: answerBody.refresh }
        : { ok: false, httpStatus: response.status, answerBody, isNetworkFailure: false };
    } catch {
      return { ok: false, httpStatus: null, answerBody: null, isNetworkFailure: true };
    }
  };
  return {
    serverBaseUrl: serverAddress,
    clientVersion: { header: 'X-Selvio-Version', value: '1.0.0' },
    selvioLogin: ({ password, username }) => askForTokens('api/token/', { username, password }),
    selvioTokenRefresh: ({ refreshToken }) =>
      askForTokens('api/token/refresh/', { refresh: refreshToken }),
  };
}
