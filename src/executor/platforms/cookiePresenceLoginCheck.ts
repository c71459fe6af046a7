import type { LoginCheckPort } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import { LoginCheckOutcomeKind } from '#executor/jobs/shared/loginStatePolicy.ts';
import type { PlatformCookiePresenceRequest } from '#shared/windowBridge/bridgeRecords.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/**
 * A refusal may pass, so a login is given up only after a second one. Where this PC holds no cookie of the
 * marketplace, nothing could pass: the seller hears at once that a login is needed.
 */
export function withCookiePresence(
  loginCheck: LoginCheckPort,
  host: Pick<WindowBridge, 'platformSessionHoldsCookies'>,
  cookies: PlatformCookiePresenceRequest,
): LoginCheckPort {
  return {
    tokenRefreshMeans: loginCheck.tokenRefreshMeans,
    refreshToken: (platformCode) => loginCheck.refreshToken(platformCode),
    checkLogin: async (platformCode, userLoginOperations) =>
      (await host.platformSessionHoldsCookies?.(cookies)) === false
        ? { kind: LoginCheckOutcomeKind.CREDENTIALS_MISSING }
        : loginCheck.checkLogin(platformCode, userLoginOperations),
  };
}
