import { useEffect, useState } from 'react';
import { Navigate, Outlet, useNavigate } from 'react-router';
import { toast } from 'sonner';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { declineAllConfirmations } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import {
  isLoggedInToSelvio,
  isSelvioLoginEndedBy,
  SELVIO_LOGIN_ENDED_EVENT_NAME,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';
import { useSavingAtClosing } from './useSavingAtClosing.ts';

/** Everything that only a logged-in seller sees. Left for the login screen as soon as the login ends. */
export function SelvioAppFrameLayout() {
  const [savingAccounts] = useState(() => new SavingAccounts());
  useLeavingAtLoginEnd(savingAccounts);
  useSavingAtClosing(savingAccounts);
  return isLoggedInToSelvio(localStorage.getItem(SelvioTokenStorageName.REFRESH)) ? (
    <SavingAccountsProvider value={savingAccounts}>
      <Outlet />
    </SavingAccountsProvider>
  ) : (
    <Navigate to="/login" replace />
  );
}

/** Nothing of this seller may be sent, asked or told once the next one sits here. */
function useLeavingAtLoginEnd(savingAccounts: SavingAccounts): void {
  const navigate = useNavigate();
  useEffect(() => {
    const leave = () => {
      // Before the fields go: each would still save what was typed into it.
      savingAccounts.endLogin();
      declineAllConfirmations();
      toast.dismiss();
      navigate('/login', { replace: true });
    };
    const leaveWithOtherWindow = ({ key, newValue }: StorageEvent) => {
      if (isSelvioLoginEndedBy({ storageName: key, storedValue: newValue })) leave();
    };
    addEventListener(SELVIO_LOGIN_ENDED_EVENT_NAME, leave);
    addEventListener('storage', leaveWithOtherWindow);
    return () => {
      removeEventListener(SELVIO_LOGIN_ENDED_EVENT_NAME, leave);
      removeEventListener('storage', leaveWithOtherWindow);
    };
  }, [navigate, savingAccounts]);
}
