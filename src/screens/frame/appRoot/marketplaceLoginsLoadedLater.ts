import type { ExecutorRequestSending } from '#screens/session/executorRequests/sendExecutorRequest.ts';
import { loginWindowOfPlatformCode } from '#screens/session/platformLogin/listingPlatformCodes.ts';
import { platformCodesLoggedOutTogether } from '#screens/session/platformLogout/platformsLoggedOutTogether.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/** The marketplace logins of the host. Their scripts come with the screens behind the login. */
export function marketplaceLoginsLoadedLater(
  bridge: WindowBridge,
  executorRequestSending: ExecutorRequestSending | null,
): Pick<ScreenHost, 'platformLoginPort' | 'platformLogoutPort' | 'platformLoginWindowOpener'> {
  const load = async () => {
    const { marketplaceLoginsOfHost } = await import('./marketplaceLoginsOfHost.ts');
    return marketplaceLoginsOfHost(bridge, executorRequestSending);
  };
  let logins: ReturnType<typeof load> | undefined;
  const loadOnce = () => {
    logins ??= load();
    return logins;
  };
  return {
    platformLoginPort: {
      openPlatformLogin: async (platformCode) =>
        (await loadOnce()).platformLoginPort.openPlatformLogin(platformCode),
    },
    platformLogoutPort: {
      logOutOfPlatform: async (...logout) =>
        (await loadOnce()).platformLogoutPort.logOutOfPlatform(...logout),
      platformCodesLoggedOutTogether,
    },
    platformLoginWindowOpener: bridge.platformSessionOpenLogin && {
      canOpenLoginWindow: (platformCode) => loginWindowOfPlatformCode(platformCode) !== null,
      openLoginWindow: async (platformCode) => {
        const loginWindow = loginWindowOfPlatformCode(platformCode);
        if (!loginWindow) return;
        const { openPlatformLoginWindow } = await import(
          '#screens/session/platformLogin/platformLoginWindow.ts'
        );
        await openPlatformLoginWindow(loginWindow.platformKey, loginWindow.loginUrl);
      },
    },
  };
}
