import { lazy, Suspense, useEffect, useState } from 'react';
import { MemoryRouter, Navigate, Route, Routes, useLocation } from 'react-router';
import { ToolLogin } from '#screens/session/login/ToolLogin.tsx';
import { hasNoticeKeptOverRestart } from '#screens/session/selvioLogin/noticeKeptOverRestart.ts';
import {
  isLoggedInToSelvio,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';
import { startDjangoTokenKeepAlive } from '#screens/session/selvioSession/tokenKeepAlive.ts';
import { useSavingAtClosing } from './useSavingAtClosing.ts';

/** The root of the seller's screens. Paths are kept in memory: a reload starts again at "/". */
export function MainWindowApp() {
  useTokenKeepAlive();
  usePerformanceBufferClearing();
  const isLoggedIn = isLoggedInToSelvio(localStorage.getItem(SelvioTokenStorageName.REFRESH));
  return (
    <MemoryRouter initialEntries={[isLoggedIn ? '/' : LOGIN_PATH]}>
      <Suspense fallback={null}>
        <Overlays />
        {appRoutes()}
      </Suspense>
    </MemoryRouter>
  );
}

const LOGIN_PATH = '/login';

// What lies behind the login is loaded behind the login, so that the login screen opens at once.
const SelvioAppFrameLayout = lazy(async () => ({
  default: (await import('./SelvioAppFrameLayout.tsx')).SelvioAppFrameLayout,
}));
const LoggedInPage = lazy(async () => ({
  default: (await import('./LoggedInPage.tsx')).LoggedInPage,
}));
const WindowOverlays = lazy(async () => ({
  default: (await import('./WindowOverlays.tsx')).WindowOverlays,
}));

export function appRoutes() {
  return (
    <Routes>
      <Route path={LOGIN_PATH} element={<LoginScreen />} />
      <Route path="/" element={<SelvioAppFrameLayout />}>
        <Route index element={<LoggedInPage />} />
      </Route>
      <Route path="*" element={<Navigate to="/" replace />} />
    </Routes>
  );
}

const NOTHING_TYPED = { flush: async () => true };

function LoginScreen() {
  // Without an answer Selvio would wait with its end.
  useSavingAtClosing(NOTHING_TYPED);
  return <ToolLogin />;
}

function Overlays() {
  const { pathname } = useLocation();
  const [areLoaded, setAreLoaded] = useState(hasNoticeKeptOverRestart);
  // They stay when the login ends, for what is told about its end.
  if (!areLoaded && pathname !== LOGIN_PATH) setAreLoaded(true);
  return areLoaded ? <WindowOverlays /> : null;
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
