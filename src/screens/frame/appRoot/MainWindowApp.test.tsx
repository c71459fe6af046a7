import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import { toast } from 'sonner';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { ScreenHostProvider } from '#screens/session/screenHost/useScreenHost.tsx';
import { WINDOW_SELVIO_LOGIN_ENDING } from '#screens/session/selvioLoginEnding.ts';
import { ErrorBoundary } from './ErrorBoundary.tsx';
import { MainWindowApp, WindowPages } from './MainWindowApp.tsx';
import { createSelvioAppScreenHost } from './selvioAppScreenHost.ts';

const openExecutorWindowAfterLogin = vi.fn(async () => 'DONE');
const loginForm = page.getByRole('form', { name: 'Selvio にログイン' });
const sideBar = page.getByRole('navigation', { name: '新しい画面' });

let place: HTMLElement;
let root: ReturnType<typeof createRoot>;

beforeEach(async () => {
  await page.viewport(1280, 800);
  vi.stubGlobal('selvioBridge', {
    serverBaseUrl: 'none',
    selvioLogin: async () => ({ ok: true, accessToken: 'access', refreshToken: 'refresh' }),
    storedLoginCredentials: async () => ({ username: 'seller@selvio.example', password: 'secret' }),
    executorWindowForSelvioLogin: {
      openExecutorWindowAfterLogin,
      closeExecutorWindowForLogout: async () => 'REFUSED_NOT_MAIN_WINDOW',
    },
  });
  place = document.body.appendChild(document.createElement('div'));
  root = createRoot(place);
});

afterEach(() => {
  root.unmount();
  place.remove();
  vi.unstubAllGlobals();
});

function drawApp(): void {
  root.render(
    <ScreenHostProvider screenHost={createSelvioAppScreenHost()}>
      <MainWindowApp />
    </ScreenHostProvider>,
  );
}

test('leads through the login, stays while the executor works, and back at the login end', async () => {
  drawApp();
  await page.getByRole('button', { name: 'ログイン' }).click();
  await expect.element(sideBar).toBeVisible();
  await expect.poll(() => openExecutorWindowAfterLogin).toHaveBeenCalledOnce();

  await page.getByRole('button', { name: 'ログアウト' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'ログアウト' }).click();
  await expect.element(page.getByText(/エラー番号 E-SCREEN-272/)).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'ログアウト' })).toBeEnabled();
  expect(localStorage.getItem('refresh_token')).toBe('refresh');

  localStorage.removeItem('refresh_token');
  dispatchEvent(new StorageEvent('storage', { key: 'refresh_token', newValue: null }));
  await expect.element(loginForm).toBeVisible();
});

test('the menu leads to help also before the login', async () => {
  const menu = new EventTarget();
  const openExternal = vi.fn(async () => ({ ok: true }));
  vi.stubGlobal('selvioBridge', {
    serverBaseUrl: 'https://selvio.example/base',
    openExternal,
    onAppNavigate: (listener: (screenPath: string) => void) => {
      const choose = () => listener('/screens/contact');
      menu.addEventListener('choose', choose);
      return () => menu.removeEventListener('choose', choose);
    },
  });
  drawApp();
  await expect.element(loginForm).toBeVisible();
  await expect
    .poll(() => {
      menu.dispatchEvent(new Event('choose'));
      return openExternal;
    })
    .toHaveBeenCalledWith('https://selvio.example/contact/');
});

test('a login that the server has ended is told on the desktop, a logout is not', async () => {
  const showDesktopNotice = vi.fn();
  vi.stubGlobal('selvioBridge', {
    serverBaseUrl: 'none',
    desktopNotices: { showDesktopNotice, onDesktopNoticeOpened: () => () => {} },
  });
  localStorage.setItem('refresh_token', 'refresh');
  localStorage.setItem('selvio.sellerId', '7');
  drawApp();
  await expect.element(sideBar).toBeVisible();
  localStorage.removeItem('refresh_token');
  for (const key of ['refresh_token', 'refresh_token']) {
    dispatchEvent(new StorageEvent('storage', { key, newValue: null }));
  }
  await expect.element(loginForm).toBeVisible();
  expect(showDesktopNotice.mock.calls).toMatchObject([
    [{ title: 'Selvio のログインが切れました' }],
  ]);

  localStorage.setItem('refresh_token', 'refresh');
  root.unmount();
  root = createRoot(place);
  drawApp();
  await expect.element(sideBar).toBeVisible();
  WINDOW_SELVIO_LOGIN_ENDING.endSelvioLogin();
  await expect.element(loginForm).toBeVisible();
  expect(showDesktopNotice).toHaveBeenCalledOnce();
});

test.each([
  ['lost', { username: 'seller@selvio.example', password: 'secret' }, 1],
  ['ended by the seller', null, 0],
])('a start without the login, which was %s', async (_, credentials, noticeCount) => {
  const showDesktopNotice = vi.fn();
  const storedLoginCredentials = vi.fn(async () => credentials);
  vi.stubGlobal('selvioBridge', {
    serverBaseUrl: 'none',
    storedLoginCredentials,
    desktopNotices: { showDesktopNotice, onDesktopNoticeOpened: () => () => {} },
  });
  drawApp();
  // Read twice: for the notice, and by the login form, which fills itself with the credentials.
  await expect.poll(() => storedLoginCredentials).toHaveBeenCalledTimes(2);
  await expect.element(loginForm).toBeVisible();
  expect(showDesktopNotice).toHaveBeenCalledTimes(noticeCount);
});

test('the executor hears of a marketplace login that the seller has ended', async () => {
  const sendExecutorRequest = vi.fn(async () => null);
  const loginWindows = new EventTarget();
  vi.stubGlobal('selvioBridge', {
    serverBaseUrl: 'none',
    executorRequests: { sendExecutorRequest },
    onPlatformSessionLoginClosed: (listener: (closing: { platformKey: string }) => void) =>
      loginWindows.addEventListener('close', () => listener({ platformKey: 'RAKUMA' })),
  });
  vi.spyOn(console, 'error').mockReturnValue();
  localStorage.setItem('refresh_token', 'refresh');
  drawApp();
  await expect.element(sideBar).toBeVisible();
  loginWindows.dispatchEvent(new Event('close'));
  await expect
    .poll(() => sendExecutorRequest)
    .toHaveBeenCalledWith({
      requestKind: 'REPORT_LOGIN_OPERATION_COMPLETED',
      platformCode: 'RAKUMA',
    });
});

test.each([null, 'refresh'])('Selvio may end when nothing is typed (login: %s)', async (login) => {
  const reportSaved = vi.fn();
  const requests = new EventTarget();
  vi.stubGlobal('selvioBridge', {
    serverBaseUrl: 'none',
    typedValues: {
      onWindowClosedBySeller: () => () => {},
      onSavingRequest: (listener: (requestId: number) => void) => {
        const ask = () => listener(7);
        requests.addEventListener('save', ask);
        return () => requests.removeEventListener('save', ask);
      },
      reportReceiverPlaced: () => {},
      reportSaved,
    },
  });
  if (login) localStorage.setItem('refresh_token', login);
  drawApp();
  await expect.element(login ? sideBar : loginForm).toBeVisible();
  await expect
    .poll(() => {
      requests.dispatchEvent(new Event('save'));
      return reportSaved.mock.lastCall;
    })
    .toEqual([7, true]);
});

test.each(['/screens', '/no-such-page'])('%s leads to the product list', async (path) => {
  localStorage.setItem('refresh_token', 'refresh');
  root.render(
    <ScreenHostProvider screenHost={createSelvioAppScreenHost()}>
      <MemoryRouter initialEntries={[path]}>
        <WindowPages />
      </MemoryRouter>
    </ScreenHostProvider>,
  );
  await expect
    .element(sideBar.getByRole('link', { name: '商品一覧' }))
    .toHaveAttribute('aria-current', 'page');
});

test('a question does not outlive its login, but what is told about the end is seen', async () => {
  localStorage.setItem('refresh_token', 'refresh');
  drawApp();
  await expect.element(sideBar).toBeVisible();
  const isConfirmed = askConfirmation({
    title: '写真を削除しますか？',
    description: '',
    sections: [],
    confirmLabel: '削除する',
  });
  await expect.element(page.getByRole('dialog')).toBeVisible();
  dispatchEvent(new Event('tool-auth-expired'));
  expect(await isConfirmed).toBe(false);
  await expect.element(loginForm).toBeVisible();

  toast('セッションが切れました。');
  await expect.element(page.getByText('セッションが切れました。')).toBeVisible();
});

function FailingScreen(): never {
  throw new Error('A fault of ours.');
}

test('a screen that fails gives way to a page that can reload', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  root.render(
    <ErrorBoundary>
      <FailingScreen />
    </ErrorBoundary>,
  );
  await expect.element(page.getByText('予期しないエラーが発生しました')).toBeVisible();
  await expect.element(page.getByRole('button', { name: '再読み込み' })).toBeEnabled();
});
