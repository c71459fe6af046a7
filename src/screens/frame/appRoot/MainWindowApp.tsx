import { lazy, Suspense, useCallback, useEffect } from 'react';
import { MemoryRouter, Route, Routes } from 'react-router';
import { toast } from 'sonner';
import { CONTACT_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { ToolLogin } from '#screens/session/login/ToolLogin.tsx';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  isLoggedInToSelvio,
  SELLER_ID_STORAGE_NAME,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';
import { startDjangoTokenKeepAlive } from '#screens/session/selvioSession/tokenKeepAlive.ts';
import { decideWindowServerBaseUrl } from '#screens/session/windowServerBaseUrl.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';
import { LOGIN_ENDED_DESKTOP_NOTICE } from '../notices/desktopNoticePolicy.ts';
import { SERVER_CONTACT_PAGE_PATH } from '../webScreen/frameLinks.ts';
import { useSavingAtClosing } from './useSavingAtClosing.ts';

/** The root of the seller's screens. Paths are kept in memory: a reload starts again at "/". */
export function MainWindowApp() {
  const isLoggedIn = isLoggedInToSelvio(localStorage.getItem(SelvioTokenStorageName.REFRESH));
  return (
    <MemoryRouter initialEntries={[isLoggedIn ? '/' : LOGIN_PATH]}>
      <WindowPages />
    </MemoryRouter>
  );
}

/** Stands in the router that keeps the paths. */
export function WindowPages() {
  useTokenKeepAlive();
  usePerformanceBufferClearing();
  useRestartAtSellerChange();
  useNoticeOfLostLogin();
  return (
    <>
      <Suspense fallback={null}>
        <WindowOverlays />
      </Suspense>
      <Suspense fallback={null}>{appRoutes()}</Suspense>
    </>
  );
}

const LOGIN_PATH = '/login';

// What the login screen doesn't need is loaded beside it or behind it, so that it opens at once.
const WindowOverlays = lazy(async () => ({
  default: (await import('./WindowOverlays.tsx')).WindowOverlays,
}));
const LoginAnnouncementBanner = lazy(async () => ({
  default: (await import('../announcements/LoginAnnouncementBanner.tsx')).LoginAnnouncementBanner,
}));
const LoggedInRoutes = lazy(async () => ({
  default: (await import('./LoggedInRoutes.tsx')).LoggedInRoutes,
}));

export function appRoutes() {
  return (
    <Routes>
      <Route path={LOGIN_PATH} element={<LoginScreen />} />
      <Route path="*" element={<LoggedInRoutes />} />
    </Routes>
  );
}

const NOTHING_TYPED = { flush: async () => true };

function LoginScreen() {
  // Nothing has to be saved here, but Selvio asks every page before it ends, and waits for the answer.
  useSavingAtClosing(NOTHING_TYPED);
  const openContactPage = useServerContactPageOpening();
  useContactFromMenu(openContactPage);
  return (
    <>
      <ToolLogin onContact={openContactPage} />
      <div className="fixed inset-x-0 top-0">
        <Suspense fallback={null}>
          <LoginAnnouncementBanner />
        </Suspense>
      </div>
    </>
  );
}

/** For whoever can't log in: the contact screen is behind the login. */
function useServerContactPageOpening(): () => void {
  const { publicPageOpener } = useScreenHost();
  return useCallback(() => {
    const baseUrl = decideWindowServerBaseUrl();
    if (!baseUrl.isDecided) return;
    const { href } = new URL(SERVER_CONTACT_PAGE_PATH, baseUrl.apiBaseUrl);
    publicPageOpener.openPublicPage(href, ({ errorNumber, text }) =>
      toast.error(`${text} エラー番号 ${errorNumber}`),
    );
  }, [publicPageOpener]);
}

function useContactFromMenu(openContactPage: () => void): void {
  const { menuNavigation } = useScreenHost();
  useEffect(
    () =>
      menuNavigation?.onMenuNavigate((screenPath) => {
        if (screenPath === CONTACT_SCREEN_PATH_IN_FRAME) openContactPage();
      }),
    [menuNavigation, openContactPage],
  );
}

function useTokenKeepAlive(): void {
  useEffect(() => {
    let stop = startDjangoTokenKeepAlive();
    const planAnew = () => {
      if (document.visibilityState !== 'visible') return;
      stop();
      stop = startDjangoTokenKeepAlive();
    };
    document.addEventListener('visibilitychange', planAnew);
    return () => {
      document.removeEventListener('visibilitychange', planAnew);
      stop();
    };
  }, []);
}

/**
 * Starts the page anew when another page of the same browser has logged the seller out, or another one in:
 * nothing of the former seller may stay.
 */
function useRestartAtSellerChange(): void {
  useEffect(() => {
    const restart = ({ key }: StorageEvent) => {
      // Reloads only after the screens have left: until then they would send what is typed, and ask about it.
      if (key === SELLER_ID_STORAGE_NAME) setTimeout(() => location.reload());
    };
    addEventListener('storage', restart);
    return () => removeEventListener('storage', restart);
  }, []);
}

/**
 * Tells of a lost login on the desktop: after an update at night nobody sees the login screen. After a logout
 * there is no notice, since no credentials are left.
 */
function useNoticeOfLostLogin(): void {
  const { desktopNotices } = useScreenHost();
  useEffect(() => {
    if (isLoggedInToSelvio(localStorage.getItem(SelvioTokenStorageName.REFRESH))) return;
    void windowBridge()
      .storedLoginCredentials?.()
      .then((credentials) => {
        if (credentials) desktopNotices?.showDesktopNotice(LOGIN_ENDED_DESKTOP_NOTICE);
      });
  }, [desktopNotices]);
}

const PERFORMANCE_BUFFER_CLEARING_MILLISECONDS = 60_000;

/** The window stays open for weeks, and the browser keeps every measure until it is told not to. */
function usePerformanceBufferClearing(): void {
  useEffect(() => {
    const timer = setInterval(() => {
      performance.clearMeasures();
      performance.clearMarks();
      performance.clearResourceTimings();
    }, PERFORMANCE_BUFFER_CLEARING_MILLISECONDS);
    return () => clearInterval(timer);
  }, []);
}
