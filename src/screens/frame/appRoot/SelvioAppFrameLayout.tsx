import { useEffect, useState } from 'react';
import { Navigate, useNavigate } from 'react-router';
import { executorWindowForSelvioLoginOf } from '#screens/session/screenHost/executorWindowForSelvioLogin.ts';
import {
  isLoggedInToSelvio,
  isSelvioLoginEndedBy,
  SELVIO_LOGIN_ENDED_EVENT_NAME,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';
import { WINDOW_SELVIO_LOGIN_ENDING } from '#screens/session/selvioLoginEnding.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { LoggedInPage } from './LoggedInPage.tsx';
import { useSelvioLogout } from './useSelvioLogout.ts';

/** Everything that only a logged-in seller sees. Left for the login screen as soon as the login ends. */
export function SelvioAppFrameLayout() {
  useLeavingAtLoginEnd();
  return isLoggedInToSelvio(localStorage.getItem(SelvioTokenStorageName.REFRESH)) ? (
    <LoggedInFrame />
  ) : (
    <Navigate to="/login" replace />
  );
}

function LoggedInFrame() {
  const [executorWindowForLogin] = useState(() => executorWindowForSelvioLoginOf(windowBridge()));
  useEffect(() => executorWindowForLogin?.openExecutorWindowAfterLogin(), [executorWindowForLogin]);
  const { isLoggingOut, logOut } = useSelvioLogout({
    logoutPorts: {
      executorWindowForLogin,
      platformLogoutPort: null,
      selvioLoginEnding: WINDOW_SELVIO_LOGIN_ENDING,
    },
    // No screen opens a marketplace login yet, so there is none to end.
    platformCodes: [],
    declaredPlatforms: [],
  });
  return <LoggedInPage isLoggingOut={isLoggingOut} onLogOut={logOut} />;
}

function useLeavingAtLoginEnd(): void {
  const navigate = useNavigate();
  useEffect(() => {
    const leave = () => navigate('/login', { replace: true });
    const leaveWithOtherWindow = ({ key, newValue }: StorageEvent) => {
      if (isSelvioLoginEndedBy({ storageName: key, storedValue: newValue })) leave();
    };
    addEventListener(SELVIO_LOGIN_ENDED_EVENT_NAME, leave);
    addEventListener('storage', leaveWithOtherWindow);
    return () => {
      removeEventListener(SELVIO_LOGIN_ENDED_EVENT_NAME, leave);
      removeEventListener('storage', leaveWithOtherWindow);
    };
  }, [navigate]);
}
