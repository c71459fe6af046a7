import type { PlatformLoginOpening } from '#screens/catalogue/platformLogins/platformLoginNotices.ts';
import {
  PlatformLoginOpeningKind,
  type PlatformLoginPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import type { ExecutorRequestSending } from '../executorRequests/sendExecutorRequest.ts';
import { loginWindowOfPlatformCode, opensLoginInVisibleChrome } from './listingPlatformCodes.ts';
import { MercariLoginOpening, type MercariLoginSettings } from './mercariLoginOpening.ts';
import { openPlatformLoginWindow } from './platformLoginWindow.ts';

/** Opens each marketplace's login where the executor will find it. */
export function createPlatformLoginPort(
  readBridge: () => WindowBridge,
  executorRequestSending: ExecutorRequestSending | null,
  settings: MercariLoginSettings = {},
): PlatformLoginPort {
  const mercariLogin = new MercariLoginOpening(executorRequestSending, settings);
  return {
    openPlatformLogin: async (platformCode) =>
      opensLoginInVisibleChrome(platformCode)
        ? mercariLogin.open(readBridge())
        : openLoginWindow(readBridge(), platformCode),
  };
}

async function openLoginWindow(
  bridge: WindowBridge,
  platformCode: string,
): Promise<PlatformLoginOpening> {
  const notOpened = { kind: PlatformLoginOpeningKind.OPENING_FAILED, failureGuide: null } as const;
  const loginWindow = loginWindowOfPlatformCode(platformCode);
  if (!loginWindow) {
    console.error(
      `[platformLoginOpening] openPlatformLogin: 知らないフリマのコード ${platformCode}（ListingPlatformCode の 5 つのどれでもない）`,
    );
    return notOpened;
  }
  if (!bridge.platformSessionOpenLogin) return { kind: PlatformLoginOpeningKind.BRIDGE_ABSENT };
  const answer = await openPlatformLoginWindow(loginWindow.platformKey, loginWindow.loginUrl);
  return answer.ok ? { kind: PlatformLoginOpeningKind.OPENED } : notOpened;
}
