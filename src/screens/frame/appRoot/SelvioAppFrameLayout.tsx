import { useEffect, useMemo, useState } from 'react';
import { Navigate, Outlet, useNavigate } from 'react-router';
import { toast } from 'sonner';
import { LISTING_SCREEN_PLATFORM_CODES } from '#screens/catalogue/product/productScreenWords.ts';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { declineAllConfirmations } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import {
  DeclaredPlatformNamesProvider,
  useDeclaredPlatformNames,
} from '#screens/navigation/declaredPlatformNames.tsx';
import {
  UnsavedWorkProvider,
  useUnsavedWorkKinds,
} from '#screens/navigation/leaving/unsavedWork.tsx';
import { InterruptedPhotoPostingReminder } from '#screens/product/photoUpload/InterruptedPhotoPostingReminder.tsx';
import type { LoginScreenState } from '#screens/session/login/ToolLogin.tsx';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  isLoggedInToSelvio,
  isSelvioLoginEndedBy,
  SELLER_ID_STORAGE_NAME,
  SELVIO_LOGIN_ENDED_EVENT_NAME,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';
import { WINDOW_SELVIO_LOGIN_ENDING } from '#screens/session/selvioLoginEnding.ts';
import { MainWindowAppMetricsSender } from '../appMetrics/MainWindowAppMetricsSender.tsx';
import { createPlatformDeclarationsPort } from '../framePorts/framePorts.ts';
import { LOGIN_ENDED_DESKTOP_NOTICE } from '../notices/desktopNoticePolicy.ts';
import { MenuNavigationListener } from '../phoneAndBack/MenuNavigationListener.tsx';
import { ScreenBackShortcuts } from '../phoneAndBack/ScreenBackShortcuts.tsx';
import { ScreenTopBarWithScreens } from '../topBar/ScreenTopBar.tsx';
import { askBeforeLeaving, BrowserLeaving } from '../webScreen/BrowserLeaving.tsx';
import { listenForMarketplaceLoginEnds } from './marketplaceLoginsOfHost.ts';
import { photoPostingAtLogoutOf } from './photoPostingAtLogout.ts';
import { useSavingAtClosing } from './useSavingAtClosing.ts';
import { useSelvioLogout } from './useSelvioLogout.ts';

/** Everything that only a logged-in seller sees. Left for the login screen as soon as the login ends. */
export function SelvioAppFrameLayout() {
  const [savingAccounts] = useState(() => new SavingAccounts());
  return isLoggedInToSelvio(localStorage.getItem(SelvioTokenStorageName.REFRESH)) ? (
    <SavingAccountsProvider value={savingAccounts}>
      <UnsavedWorkProvider ask={askBeforeLeaving}>
        <LoggedInFrame savingAccounts={savingAccounts} />
      </UnsavedWorkProvider>
    </SavingAccountsProvider>
  ) : (
    <Navigate to="/login" replace />
  );
}

function LoggedInFrame({ savingAccounts }: { readonly savingAccounts: SavingAccounts }) {
  const unsavedWork = useUnsavedWork(savingAccounts);
  useSavingAtClosing(unsavedWork);
  useLeavingAtLoginEnd(savingAccounts);
  const host = useScreenHost();
  const { executorWindowForSelvioLogin, loginReportedAccountQuestions, platformLogoutPort } = host;
  useEffect(
    () => listenForMarketplaceLoginEnds(host.executorRequestSending),
    [host.executorRequestSending],
  );
  useEffect(
    () => executorWindowForSelvioLogin?.openExecutorWindowAfterLogin(),
    [executorWindowForSelvioLogin],
  );
  const [platformDeclarationsPort] = useState(() => createPlatformDeclarationsPort(host));
  const declaredPlatforms = useDeclaredPlatformNames(platformDeclarationsPort);
  const [photoPosting] = useState(() => photoPostingAtLogoutOf(host));
  const { isLoggingOut, logOut } = useSelvioLogout({
    logoutPorts: {
      executorWindowForLogin: executorWindowForSelvioLogin ?? null,
      platformLogoutPort: platformLogoutPort ?? null,
      selvioLoginEnding: WINDOW_SELVIO_LOGIN_ENDING,
      declinedAccountForgetting: {
        forgetDeclinedAccounts: () => loginReportedAccountQuestions.forgetDeclinedAccounts?.(),
      },
      startedPhotoPostingForgetting: photoPosting,
    },
    savingAccounts: unsavedWork,
    // A window that can't log out of marketplaces has logged in to none.
    platformCodes: platformLogoutPort ? LISTING_SCREEN_PLATFORM_CODES : [],
    declaredPlatforms,
    photoPostingProgress: photoPosting,
  });
  return (
    <>
      {host.hostKind === ScreenHostKind.WEB_SCREEN && (
        <BrowserLeaving savingAccounts={savingAccounts} />
      )}
      <DeclaredPlatformNamesProvider declaredPlatforms={declaredPlatforms}>
        <MainWindowAppMetricsSender />
        <MenuNavigationListener />
        <InterruptedPhotoPostingReminder />
        <ScreenBackShortcuts>
          <div className="flex h-dvh flex-col">
            <ScreenTopBarWithScreens onLogOut={logOut} isLoggingOut={isLoggingOut}>
              <Outlet />
            </ScreenTopBarWithScreens>
          </div>
        </ScreenBackShortcuts>
      </DeclaredPlatformNamesProvider>
    </>
  );
}

/**
 * For every end of the window. `flush` saves what saves itself, and gives false where other work would be
 * lost: the seller is then asked.
 */
function useUnsavedWork(savingAccounts: SavingAccounts): Pick<SavingAccounts, 'flush'> {
  const readUnsavedWorkKinds = useUnsavedWorkKinds();
  return useMemo(
    () => ({
      flush: async () => (await savingAccounts.flush()) && readUnsavedWorkKinds().length === 0,
    }),
    [savingAccounts, readUnsavedWorkKinds],
  );
}

/** Nothing of this seller may be sent, asked or told once the next one sits here. */
function useLeavingAtLoginEnd(savingAccounts: SavingAccounts): void {
  const navigate = useNavigate();
  const { desktopNotices } = useScreenHost();
  const readUnsavedWorkKinds = useUnsavedWorkKinds();
  useEffect(() => {
    const listening = new AbortController();
    const leave = () => {
      // Each refused request tells of the login's end, and the first is enough.
      listening.abort();
      const hasExpired = hasLoginExpired();
      // Saving ends before the fields leave the screen: each of them would still save its text.
      const isFieldTextLost = savingAccounts.endLogin();
      const isTypingLost = hasExpired && (isFieldTextLost || readUnsavedWorkKinds().length > 0);
      declineAllConfirmations();
      toast.dismiss();
      if (hasExpired) desktopNotices?.showDesktopNotice(LOGIN_ENDED_DESKTOP_NOTICE);
      const state: LoginScreenState = { isTypingLost };
      navigate('/login', { replace: true, state });
    };
    const leaveWithOtherWindow = ({ key, newValue }: StorageEvent) => {
      const isSellerChanged = key === SELLER_ID_STORAGE_NAME;
      if (isSellerChanged || isSelvioLoginEndedBy({ storageName: key, storedValue: newValue }))
        leave();
    };
    const { signal } = listening;
    addEventListener(SELVIO_LOGIN_ENDED_EVENT_NAME, leave, { signal });
    addEventListener('storage', leaveWithOtherWindow, { signal });
    return () => listening.abort();
  }, [navigate, savingAccounts, desktopNotices, readUnsavedWorkKinds]);
}

/** Whether the login ended without a logout, which also forgets whose login it was. */
function hasLoginExpired(): boolean {
  return (
    !isLoggedInToSelvio(localStorage.getItem(SelvioTokenStorageName.REFRESH)) &&
    localStorage.getItem(SELLER_ID_STORAGE_NAME) !== null
  );
}
