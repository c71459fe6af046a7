import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { ErrorBoundary } from '#screens/frame/appRoot/ErrorBoundary.tsx';
import { WindowPages } from '#screens/frame/appRoot/MainWindowApp.tsx';
import { createSelvioAppScreenHost } from '#screens/frame/appRoot/selvioAppScreenHost.ts';
import {
  takeMobileLoginMark,
  WEB_SCREEN_BASE_PATH,
  webScreenPathAfterMobileLogin,
} from '#screens/frame/webScreen/mobileLogin.ts';
import { BrowserHistoryIndexReading } from '#screens/navigation/screenBack.tsx';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { ScreenHostProvider } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  isLoggedInToSelvio,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';
import { storeTokens } from '#screens/session/selvioSession/storedTokens.ts';

export async function renderWebScreen(): Promise<void> {
  await logInByMobileMark();
  if (!isLoggedInToSelvio(localStorage.getItem(SelvioTokenStorageName.REFRESH))) {
    // At once, without loading the screens behind the login.
    history.replaceState(null, '', `${WEB_SCREEN_BASE_PATH}/login`);
  }
  const root = document.getElementById('root');
  if (!root) throw new Error('The page has no element "root".');
  createRoot(root).render(
    <ErrorBoundary>
      <ScreenHostProvider screenHost={createWebScreenHost()}>
        <BrowserRouter basename={WEB_SCREEN_BASE_PATH}>
          <BrowserHistoryIndexReading>
            <WindowPages />
          </BrowserHistoryIndexReading>
        </BrowserRouter>
      </ScreenHostProvider>
    </ErrorBoundary>,
  );
}

/** With the browser's bridge most members are missing already. These would stand in for the PC. */
function createWebScreenHost(): ScreenHost {
  return {
    ...createSelvioAppScreenHost(),
    hostKind: ScreenHostKind.WEB_SCREEN,
    loginReportedAccountQuestions: NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS,
    platformLoginPort: undefined,
    platformLogoutPort: undefined,
  };
}

/** A phone that has read a QR code is logged in by it. With an old code it comes to the login screen. */
async function logInByMobileMark(): Promise<void> {
  const { hash, pathname, search } = location;
  const replaceAddress = (path: string) => history.replaceState(null, '', path);
  const login = takeMobileLoginMark({ hash, pathname, search, replaceAddress });
  if (!login) return;
  const response = await fetch('/api/mobile-login/', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ mark: login.mark }),
  }).catch(() => null);
  const answer = response?.ok ? await response.json() : null;
  if (answer) storeTokens({ accessToken: answer.access, refreshToken: answer.refresh });
  replaceAddress(webScreenPathAfterMobileLogin(answer?.product_id ?? null, login.qrPurpose));
}
