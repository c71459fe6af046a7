import { expect, test, vi } from 'vitest';
import { draw } from '#renderer/testing/draw.tsx';
import { reportError } from '#screens/session/reportError.ts';
import { UNCONNECTED_SELVIO_APP_SCREEN_HOST } from '#screens/session/screenHost/screenHost.ts';
import { ScreenHostProvider } from '#screens/session/screenHost/useScreenHost.tsx';
import { createWindowSelvioServerClient } from '#screens/session/screenHost/windowSelvioServerClient.ts';
import { SELLER_ID_STORAGE_NAME } from '#screens/session/selvioLogin/selvioLogin.ts';
import { MainWindowAppMetricsSender } from './MainWindowAppMetricsSender.tsx';

test('failures are kept when the page goes, those from before the login too', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.stubGlobal('selvioBridge', { serverBaseUrl: 'https://selvio.example' });
  localStorage.setItem(SELLER_ID_STORAGE_NAME, '1');
  reportError({ op: 'open_login_window', error: new Error('E-DEVICE-101') });
  draw(
    <ScreenHostProvider
      screenHost={{
        ...UNCONNECTED_SELVIO_APP_SCREEN_HOST,
        createServerClient: () => createWindowSelvioServerClient(),
      }}
    >
      <MainWindowAppMetricsSender />
    </ScreenHostProvider>,
  );
  reportError({ op: 'window.error', error: 'a secret of nobody' });
  dispatchEvent(new Event('pagehide'));
  const stored = () => Object.values(localStorage).join();
  await expect.poll(stored).toMatch(/open_login_window.*E-DEVICE-101.*window_error/);
  expect(stored()).not.toContain('secret');
});
