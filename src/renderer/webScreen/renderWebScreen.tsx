import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { ErrorBoundary } from '#screens/frame/appRoot/ErrorBoundary.tsx';
import { WindowPages } from '#screens/frame/appRoot/MainWindowApp.tsx';
import { createSelvioAppScreenHost } from '#screens/frame/appRoot/selvioAppScreenHost.ts';
import { BrowserSteps } from '#screens/frame/webScreen/BrowserSteps.tsx';
import { WEB_SCREEN_BASE_PATH } from '#screens/frame/webScreen/webScreenBuild.ts';
import { BrowserHistoryIndexReading } from '#screens/navigation/screenBack.tsx';
import { queryOfQrCodeFailure } from '#screens/session/login/qrCodeFailure.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { ScreenHostProvider } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  isLoggedInToSelvio,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';

const LOGIN_ADDRESS = `${WEB_SCREEN_BASE_PATH}/login`;

export async function renderWebScreen(): Promise<void> {
  // Only a phone that has read a QR code brings a hash.
  const qrCodeFailure = location.hash
    ? await (await import('./logInByMobileMark.tsx')).logInByMobileMark()
    : null;
  const isLoggedIn = isLoggedInToSelvio(localStorage.getItem(SelvioTokenStorageName.REFRESH));
  // Leads to the login at once, without loading the screens behind it.
  if (!isLoggedIn) {
    history.replaceState(null, '', LOGIN_ADDRESS + queryOfQrCodeFailure(qrCodeFailure));
  } else if (location.pathname === LOGIN_ADDRESS) {
    history.replaceState(null, '', `${WEB_SCREEN_BASE_PATH}/`);
  }
  const root = document.getElementById('root');
  if (!root) throw new Error('The page has no element "root".');
  createRoot(root).render(
    <ErrorBoundary>
      <ScreenHostProvider screenHost={createWebScreenHost()}>
        <BrowserRouter basename={WEB_SCREEN_BASE_PATH}>
          <BrowserSteps>
            <BrowserHistoryIndexReading>
              <WindowPages />
            </BrowserHistoryIndexReading>
          </BrowserSteps>
        </BrowserRouter>
      </ScreenHostProvider>
    </ErrorBoundary>,
  );
}

/**
 * The application's host, less what needs the PC. Most of that is missing already, as the browser's bridge
 * lacks it. Only the members emptied here would still be there.
 */
function createWebScreenHost(): ScreenHost {
  return {
    ...createSelvioAppScreenHost(),
    hostKind: ScreenHostKind.WEB_SCREEN,
    loginReportedAccountQuestions: NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS,
    platformLoginPort: undefined,
    platformLogoutPort: undefined,
  };
}
