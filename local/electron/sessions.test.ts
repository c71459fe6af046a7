import { existsSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { closeServer, listen } from '#local/listeningServer.ts';
import { newTestFolder, startHost, type TestHost } from './testing/startHost.ts';

const folder = newTestFolder();
const server = createServer(async (request, response) => {
  const { url, headers, method } = request;
  if (url === '/log-in') {
    response.setHeader('set-cookie', [
      'token=t1; Max-Age=600; HttpOnly; Path=/',
      'visit=v1; Path=/',
      'other=o1; Domain=example.com',
    ]);
  }
  if (url === '/moved') response.writeHead(302, { location: '/asked', 'set-cookie': 'step=s1' });
  if (url === '/never') return;
  if (url === '/film') {
    response.writeHead(200, { 'content-type': 'video/mp4' }).write('...');
    response.once('close', () => {
      isFilmGivenUp = true;
    });
    return;
  }
  const content = url === '/body' ? await buffer(request) : `${method} ${headers.cookie ?? ''}`;
  response.end(content);
});
let isFilmGivenUp = false;
let market = '';
let host: TestHost;

beforeAll(async () => {
  market = `http://127.0.0.1:${await listen(server, '0.0.0.0')}`;
  host = await startHost(folder.path);
});

afterAll(async () => {
  await host.stop();
  await closeServer(server);
  folder.remove();
});

describe('a partition', () => {
  it('shares its cookies between requests and pages, and with no other', async () => {
    const cookies = await host.run(
      async ({ BrowserWindow, net, session }, { market }) => {
        const ofMarket = session.fromPartition('persist:market');
        const send = (path: string, partition: string) =>
          new Promise<string>((resolve, reject) => {
            const request = net.request({
              url: market + path,
              session: session.fromPartition(partition),
              credentials: 'include',
            });
            request.on('response', (response) =>
              response.on('data', (bytes) => resolve(`${bytes}`)),
            );
            request.on('error', reject);
            request.end();
          });
        await send('/log-in', 'persist:market');
        const window = new BrowserWindow({ webPreferences: { partition: 'persist:market' } });
        await window.loadURL(`${market}/asked`);
        const inPage = (code: string) => window.webContents.executeJavaScript(code);
        const page = await inPage('document.body.innerText');
        await inPage("document.cookie = 'page=p1; max-age=600'");
        const kept = await ofMarket.cookies.get({ name: 'token' });
        await ofMarket.cookies.remove(`${market}/any`, 'visit');
        return {
          page,
          kept: kept.map(({ httpOnly, session, value }) => ({ httpOnly, session, value })),
          market: await send('/asked', 'persist:market'),
          elsewhere: await send('/asked', 'persist:elsewhere'),
        };
      },
      { market },
    );
    expect(cookies).toEqual({
      page: 'GET token=t1; visit=v1',
      kept: [{ httpOnly: true, session: false, value: 't1' }],
      market: 'GET token=t1; page=p1',
      elsewhere: 'GET ',
    });
  });

  it('has its lasting cookies again after a kill, as the windows have their storage after a quit', async () => {
    const look = (given: { market: string }) =>
      host.run(async ({ BrowserWindow, session }, { market }) => {
        const windows = [new BrowserWindow(), new BrowserWindow()];
        await Promise.all(windows.map((window) => window.loadURL('shop://main/page')));
        const [first, second] = windows.map(({ webContents }) => webContents);
        const stored = await first?.executeJavaScript("localStorage.getItem('draft')");
        await first?.executeJavaScript("localStorage.setItem('draft', 'd1')");
        const shared = await second?.executeJavaScript("localStorage.getItem('draft')");
        const { cookies } = session.fromPartition('persist:market');
        const names = (await cookies.get({ url: market })).map(({ name }) => name);
        await cookies.set({ url: market, name: 'short', value: '1' });
        await cookies.flushStore();
        return { stored, shared, names: names.sort() };
      }, given);
    expect(await look({ market })).toMatchObject({ stored: null, shared: 'd1' });
    await host.kill();
    host = await startHost(folder.path);
    expect(await look({ market })).toMatchObject({ names: ['page', 'token'] });
    host.act({ kind: 'quit' });
    await host.exit;
    host = await startHost(folder.path);
    expect(await look({ market })).toEqual({
      stored: 'd1',
      shared: 'd1',
      names: ['page', 'token'],
    });
  });
});

describe('a request of the host', () => {
  it('passes bytes, stops at redirects and can be given up', async () => {
    const outcomes = await host.run(
      async ({ net }, { market }) => {
        const outcomeOf = (
          options: { method?: string; path: string; redirect?: 'manual' },
          change: (request: ReturnType<typeof net.request>) => void = () => {},
        ) =>
          new Promise((resolve) => {
            const request = net.request({ ...options, url: market + options.path });
            request.on('redirect', (status, _method, url) => resolve([status, url]));
            request.on('response', (response) => {
              const chunks: Buffer[] = [];
              response.on('data', (chunk) => chunks.push(chunk));
              response.on('end', () => resolve([response.statusCode, [...Buffer.concat(chunks)]]));
            });
            request.on('abort', () => resolve('abort'));
            request.on('error', (failure) => resolve(failure.message));
            change(request);
            request.end();
          });
        return [
          await outcomeOf({ method: 'POST', path: '/body' }, (request) => {
            request.write(Buffer.from([0, 200]));
            request.write(Buffer.from([13]));
          }),
          await outcomeOf({ path: '/moved', redirect: 'manual' }),
          await outcomeOf({ path: '/never' }, (request) => setImmediate(() => request.abort())),
          await outcomeOf({ path: '/body' }, (request) => request.setHeader('Host', 'else')),
        ];
      },
      { market },
    );
    expect(outcomes).toEqual([
      [200, [0, 200, 13]],
      [302, `${market}/asked`],
      'abort',
      'net::ERR_INVALID_ARGUMENT',
    ]);
  });
});

it('lets the host change an answer that another site gives a page, and hears how requests end', async () => {
  const seen = await host.run(
    async ({ BrowserWindow, session }, { market, other }) => {
      const ofShop = session.fromPartition('shop');
      const heard: unknown[] = [];
      ofShop.webRequest.onBeforeRedirect(({ method, redirectURL }) =>
        heard.push([method, redirectURL]),
      );
      ofShop.webRequest.onErrorOccurred(({ error, method }) => heard.push([method, error]));
      ofShop.webRequest.onHeadersReceived(
        { urls: [`${other}/body`] },
        ({ initiatorOrigin = '', responseHeaders }, answer) =>
          answer({
            responseHeaders: {
              ...responseHeaders,
              'access-control-allow-origin': initiatorOrigin,
              'access-control-allow-methods': 'PUT',
            },
          }),
      );
      const window = new BrowserWindow({ webPreferences: { session: ofShop } });
      await window.loadURL(`${market}/asked`);
      const ask = (url: string, method: string) =>
        window.webContents.executeJavaScript(
          `fetch('${url}', { method: '${method}', body: 'hello', redirect: 'manual' })
             .then((answer) => answer.text(), () => 'refused')`,
        );
      const answers = [
        await ask(`${other}/body`, 'PUT'),
        await ask(`${other}/asked`, 'POST'),
        await ask(`${market}/moved`, 'POST'),
      ];
      return { answers, heard };
    },
    { market, other: market.replace('127.0.0.1', '127.0.0.2') },
  );
  expect(seen.answers).toEqual(['hello', 'refused', '']);
  expect(seen.heard.slice(0, 2)).toEqual([
    ['POST', 'net::ERR_FAILED'],
    ['POST', `${market}/asked`],
  ]);
});

it('forgets what the pages of one site have stored, or of all', async () => {
  const left = await host.run(
    async ({ BrowserWindow, session }, sites) => {
      const ofShop = session.fromPartition('persist:forgetful');
      const pages = await Promise.all(
        sites.map(async (site) => {
          const { webContents } = new BrowserWindow({ webPreferences: { session: ofShop } });
          await webContents.loadURL(`${site}/asked`);
          return webContents;
        }),
      );
      const inPages = (code: string) =>
        Promise.all(pages.map((page) => page.executeJavaScript(code)));
      // An open page hears a moment later that something is gone.
      const draftsOnceGoneFrom = async (index: number): Promise<readonly unknown[]> => {
        const drafts = await inPages("localStorage.getItem('draft')");
        return drafts[index] === null ? drafts : draftsOnceGoneFrom(index);
      };
      await inPages("localStorage.setItem('draft', 'd1')");
      await ofShop.clearStorageData({ origin: sites[0] ?? '', storages: ['localstorage'] });
      await ofShop.clearCache();
      const some = await draftsOnceGoneFrom(0);
      await ofShop.clearStorageData();
      return [some, await draftsOnceGoneFrom(1)];
    },
    [market, market.replace('127.0.0.1', '127.0.0.2')],
  );
  expect(left).toEqual([
    [null, 'd1'],
    [null, null],
  ]);
});

it('takes no file from a page when the host prevents it', async () => {
  await host.run(
    async ({ BrowserWindow }, { market }) => {
      const window = new BrowserWindow();
      window.webContents.session.once('will-download', (event) => event.preventDefault());
      await window.loadURL(`${market}/asked`);
      await window.webContents.executeJavaScript(`{
        const link = document.createElement('a');
        link.download = 'film.mp4';
        link.href = '/film';
        link.click();
      }`);
    },
    { market },
  );
  await expect.poll(() => isFilmGivenUp).toBe(true);
});

it('gives a page the permissions that the host grants, and its files a folder', async () => {
  const { permissions, downloadFolder } = await host.run(
    async ({ app, BrowserWindow, session }) => {
      session.defaultSession.setPermissionRequestHandler((_page, permission, answer) =>
        answer(permission === 'notifications'),
      );
      const window = new BrowserWindow();
      await window.loadURL('shop://main/page');
      const permissions = await window.webContents.executeJavaScript(`{
      const link = document.createElement('a');
      link.download = '売上.csv';
      link.href = URL.createObjectURL(new Blob(['1,2']));
      link.click();
      Promise.all(['notifications', 'geolocation'].map(
        async (name) => (await navigator.permissions.query({ name })).state));
    }`);
      return { permissions, downloadFolder: app.getPath('downloads') };
    },
  );
  expect(permissions).toEqual(['granted', 'denied']);
  const file = join(downloadFolder, '売上.csv');
  await expect.poll(() => readTextOf(file)).toBe('1,2');
});

function readTextOf(path: string): string | null {
  return existsSync(path) ? readFileSync(path, 'utf8') : null;
}
