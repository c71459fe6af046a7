import type { PlatformLogoutPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { LISTING_SCREEN_PLATFORM_CODES } from '#screens/catalogue/product/productScreenWords.ts';
import { executorWindowForSelvioLoginOf } from '#screens/session/screenHost/executorWindowForSelvioLogin.ts';
import { WINDOW_SELVIO_LOGIN_ENDING } from '#screens/session/selvioLoginEnding.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { keepNoticeOverRestart } from './noticeKeptOverRestart.ts';
import { logOutOfSelvio, selvioLogoutNoticeOf } from './selvioLogout.ts';

/**
 * Logs the seller out whose login has expired on this PC, before another one's is stored. False when the
 * executor still works for the former seller: then nobody else may log in.
 */
export async function logOutFormerSeller(
  platformLogoutPort: Pick<PlatformLogoutPort, 'logOutOfPlatform'> | undefined,
): Promise<boolean> {
  const executorWindow = executorWindowForSelvioLoginOf(windowBridge());
  const { isExecutorWindowStopped, unclearedPlatformCodes } = await logOutOfSelvio(
    {
      executorWindowForLogin: executorWindow && {
        stopExecutorWindowForLogout: executorWindow.stopExecutorWindowForNextSeller,
      },
      platformLogoutPort: platformLogoutPort ?? null,
      selvioLoginEnding: WINDOW_SELVIO_LOGIN_ENDING,
    },
    // A window that can't log out of marketplaces has logged in to none.
    platformLogoutPort ? LISTING_SCREEN_PLATFORM_CODES : [],
  );
  // Before the login nobody knows the marketplaces' names, and one "フリマ" is enough.
  const names = new Set(unclearedPlatformCodes.map((code) => platformNameOf(code, [])));
  const notice = selvioLogoutNoticeOf([...names]);
  if (notice) keepNoticeOverRestart(notice);
  return isExecutorWindowStopped;
}
