import { useRef, useState } from 'react';
import { toast } from 'sonner';
import {
  type DeclaredPlatform,
  platformNameOf,
} from '#screens/catalogue/platforms/platformNames.ts';
import type { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { UNSAVED_AT_LOGOUT_CONFIRMATION } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { keepNoticeOverRestart } from '#screens/session/selvioLogin/noticeKeptOverRestart.ts';
import {
  logOutOfSelvio,
  type SelvioLogoutNotice,
  type SelvioLogoutPorts,
  selvioLogoutConfirmation,
  selvioLogoutNoticeOf,
  selvioLogoutNotStoppedNotice,
} from '#screens/session/selvioLogin/selvioLogout.ts';

type SelvioLogoutInput = {
  readonly logoutPorts: Omit<SelvioLogoutPorts, 'saveTypedValues'>;
  readonly savingAccounts: Pick<SavingAccounts, 'flush'>;
  readonly platformCodes: readonly string[];
  readonly declaredPlatforms: readonly DeclaredPlatform[];
  readonly restartMainWindow?: () => void;
  readonly photoPostingProgress?: { readonly hasPhotoPostingInProgress: () => Promise<boolean> };
};

type SelvioLogout = {
  readonly isLoggingOut: boolean;
  readonly logOut: () => Promise<void>;
};

/** The seller's logout, with its question and its notices. */
export function useSelvioLogout({
  logoutPorts,
  savingAccounts,
  platformCodes,
  declaredPlatforms,
  restartMainWindow = () => location.reload(),
  photoPostingProgress,
}: SelvioLogoutInput): SelvioLogout {
  const [isLoggingOut, setIsLoggingOut] = useState(false);

  const isRunning = useRef(false);

  const isWanted = async () => {
    const confirmation = selvioLogoutConfirmation({
      hasPlatformLogins: logoutPorts.platformLogoutPort !== null,
      hasPhotoPostingInProgress: (await photoPostingProgress?.hasPhotoPostingInProgress()) ?? false,
    });
    return askConfirmation(confirmation);
  };

  const askAndLogOut = async () => {
    if (!(await isWanted())) return;
    setIsLoggingOut(true);
    const isSaved = await savingAccounts.flush();
    if (!isSaved) {
      setIsLoggingOut(false);
      if (!(await askConfirmation(UNSAVED_AT_LOGOUT_CONFIRMATION))) return;
      setIsLoggingOut(true);
    }
    // Values that the seller has given up are not sent again: a dead line would only take time.
    const result = await logOutOfSelvio(
      isSaved ? { ...logoutPorts, saveTypedValues: savingAccounts.flush } : logoutPorts,
      platformCodes,
    );
    if (!result.isExecutorWindowStopped) {
      setIsLoggingOut(false);
      showSelvioLogoutNotice(selvioLogoutNotStoppedNotice());
      return;
    }
    const names = result.unclearedPlatformCodes.map((code) =>
      platformNameOf(code, [], declaredPlatforms),
    );
    const notice = selvioLogoutNoticeOf(names);
    if (notice) keepNoticeOverRestart(notice);
    // Also with a marketplace's login left: the window may remember nothing of this seller.
    restartMainWindow();
  };

  const logOut = async () => {
    // A second press before the question would ask it twice.
    if (isRunning.current) return;
    isRunning.current = true;
    await askAndLogOut();
    isRunning.current = false;
  };

  return { isLoggingOut, logOut };
}

export function showSelvioLogoutNotice({ errorNumber, text }: SelvioLogoutNotice): void {
  toast.error(`${text} エラー番号 ${errorNumber}`, { duration: 12_000 });
}
