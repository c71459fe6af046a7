import { useEffect, useState } from 'react';
import {
  PlatformLogoutKind,
  type PlatformLogoutPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import {
  type LoggedOutPlatform,
  logoutConfirmationOf,
  noticeOfPlatformLogout,
  type PlatformLogoutNotice,
} from '../platforms/platformLogout.ts';

/** Logs out of one marketplace on this PC, after a question. */
export function usePlatformLogout(
  logoutPort: PlatformLogoutPort | null | undefined,
  platformCode: string,
  platform: LoggedOutPlatform,
) {
  const [isLoggingOut, setIsLoggingOut] = useState(false);
  const [logoutNotice, setLogoutNotice] = useState<PlatformLogoutNotice | null>(null);

  const { isLoggedIn } = platform;
  useEffect(() => {
    // Whoever has logged in again reads of no logout.
    if (isLoggedIn) setLogoutNotice(null);
  }, [isLoggedIn]);

  const logOut = async (): Promise<void> => {
    setIsLoggingOut(true);
    setLogoutNotice(null);
    if ((await askConfirmation(logoutConfirmationOf(platform))) && logoutPort) {
      setLogoutNotice(noticeOfPlatformLogout(await logoutOf(logoutPort, platformCode)));
    }
    setIsLoggingOut(false);
  };

  return { isLoggingOut, logoutNotice, logOut };
}

async function logoutOf(
  logoutPort: PlatformLogoutPort,
  platformCode: string,
): ReturnType<PlatformLogoutPort['logOutOfPlatform']> {
  try {
    return await logoutPort.logOutOfPlatform(platformCode);
  } catch (failure) {
    console.error('[platformLogout] ログアウトする口が投げた（約束は投げない）', failure);
    return { kind: PlatformLogoutKind.CLEARING_FAILED, failureGuide: null };
  }
}
