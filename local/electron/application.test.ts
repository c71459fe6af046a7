import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { isRunning } from '#local/isRunning.ts';
import { PROCESS_FILE } from './chromium.ts';
import { newTestFolder, startHost, type TestHost } from './testing/startHost.ts';

const folder = newTestFolder();
let host: TestHost;

beforeAll(async () => {
  host = await startHost(folder.path);
});

afterAll(async () => {
  await host.stop();
  folder.remove();
});

it('runs once for a user-data folder, and again after a kill that leaves no browser', async () => {
  const heard = host.run(
    ({ app }) =>
      new Promise((resolve) =>
        app.once('second-instance', (_event, _argv, _folder, data) => resolve(data)),
      ),
  );
  const second = await startHost(folder.path);
  await second.exit;
  expect(await heard).toEqual({ from: second.processId });

  const chromiumId = Number(readFileSync(join(folder.path, 'chromium', PROCESS_FILE), 'utf8'));
  expect(isRunning(chromiumId)).toBe(true);
  await host.kill();
  await expect.poll(() => isRunning(chromiumId)).toBe(false);
  host = await startHost(folder.path);
  expect(await host.run(({ app }) => app.requestSingleInstanceLock())).toBe(true);
});

it('refuses schemes that Electron would not take', async () => {
  const register = host.run(({ protocol }) =>
    protocol.registerSchemesAsPrivileged([{ scheme: 'late', privileges: {} }]),
  );
  await expect(register).rejects.toThrow('before the app is ready');
});

it('lets a window refuse to close, also when the application quits', async () => {
  const told = await host.run(async ({ app, BrowserWindow }) => {
    const window = new BrowserWindow();
    const events: string[] = [];
    window.on('close', (event) => {
      events.push('close');
      event.preventDefault();
      window.hide();
    });
    window.on('hide', () => events.push('hide'));
    app.once('before-quit', () => events.push('before-quit'));
    window.close();
    app.quit();
    const isLeft = !window.isDestroyed();
    window.destroy();
    return { events, isLeft };
  });
  expect(told).toEqual({ events: ['close', 'hide', 'before-quit', 'close'], isLeft: true });
});

it('shows a page whether its window is hidden, except one that works in the background', async () => {
  const states = await host.run(async ({ BrowserWindow }) => {
    const stateWhenHidden = async (backgroundThrottling: boolean) => {
      const window = new BrowserWindow({ webPreferences: { backgroundThrottling } });
      await window.loadURL('shop://main/page');
      const inPage = (code: string) => window.webContents.executeJavaScript(code);
      await inPage(
        'window.change = new Promise((r) => { document.onvisibilitychange = r; }); null',
      );
      window.hide();
      if (backgroundThrottling) await inPage('change.then(() => null)');
      return inPage('document.visibilityState');
    };
    return [await stateWhenHidden(true), await stateWhenHidden(false)];
  });
  expect(states).toEqual(['hidden', 'visible']);
});

it('tells of a page whose process dies, and can load it again', async () => {
  const told = await host.run(async ({ BrowserWindow }) => {
    const window = new BrowserWindow();
    await window.loadURL('shop://main/page');
    const gone = new Promise((resolve) =>
      window.webContents.once('render-process-gone', (_event, { reason }) => resolve(reason)),
    );
    void window.loadURL('chrome://crash').catch(() => {});
    const reason = await gone;
    await window.loadURL('shop://main/page');
    return { reason, title: await window.webContents.executeJavaScript('document.title') };
  });
  expect(told).toEqual({ reason: 'crashed', title: 'Shop' });
});

it('waits with the end of the session until the application has quit by itself', async () => {
  await host.run(({ app, powerMonitor }) => {
    // Electron's types leave the event out.
    powerMonitor.once('shutdown', (event?: { preventDefault(): void }) => {
      event?.preventDefault();
      setImmediate(() => app.quit());
    });
  });
  host.act({ kind: 'end-session', system: 'other' });
  expect(await host.exit).toEqual([0, null]);
  host = await startHost(folder.path);
});
