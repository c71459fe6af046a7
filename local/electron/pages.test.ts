import { createServer } from 'node:http';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { closeServer, listen } from '#local/listeningServer.ts';
import { buildTestPreload, newTestFolder, startHost, type TestHost } from './testing/startHost.ts';

const folder = newTestFolder();
const requestedPaths: string[] = [];
const server = createServer((request, response) => {
  requestedPaths.push(request.url ?? '');
  if (request.url === '/moved') return response.writeHead(302, { location: '/new' }).end();
  if (request.url === '/overtaken') return;
  const status = request.url === '/missing' ? 404 : 200;
  response.writeHead(status, { 'content-type': 'text/html' }).end('<title>Market</title>');
});
let market = '';
let preload = '';
let host: TestHost;

beforeAll(async () => {
  market = `http://127.0.0.1:${await listen(server)}`;
  preload = await buildTestPreload(folder.path);
  host = await startHost(folder.path);
});

afterAll(async () => {
  await host.stop();
  await closeServer(server);
  folder.remove();
});

describe('the preload script', () => {
  it('runs before the page in a world of its own, again after a reload', async () => {
    const seen = await host.run(
      async ({ BrowserWindow }, given) => {
        const window = new BrowserWindow({
          webPreferences: { preload: given.preload, additionalArguments: ['--shop=7'] },
        });
        const look = () =>
          window.webContents.executeJavaScript(
            '[seenAtStart, shopBridge.argument, shopBridge.system, typeof process, typeof tellHost, origin, isSecureContext]',
          );
        await window.loadURL('shop://main/page?a=b');
        const first = await look();
        const loaded = new Promise<void>((resolve) =>
          window.webContents.once('did-finish-load', () => resolve()),
        );
        window.webContents.reload();
        await loaded;
        return { first, second: await look(), address: window.webContents.getURL() };
      },
      { preload },
    );
    expect(seen.first).toEqual([
      'object',
      '--shop=7',
      expect.stringMatching(new RegExp(`^${process.platform} .`)),
      'undefined',
      'undefined',
      'http://main.shop.localhost',
      true,
    ]);
    expect(seen.second).toEqual(seen.first);
    expect(seen.address).toBe('shop://main/page?a=b');
  });

  it('passes calls, values and failures as Electron does', async () => {
    const passed = await host.run(
      async ({ BrowserWindow, ipcMain }, given) => {
        const window = new BrowserWindow({ webPreferences: { preload: given.preload } });
        await window.loadURL('shop://main/page');
        ipcMain.handle('echo', (event, ...values) => [event.senderFrame?.url, ...values]);
        ipcMain.handle('fail', () => {
          throw new TypeError('no stock');
        });
        const inPage = (code: string) =>
          window.webContents.executeJavaScript(`(async () => ${code})()`);
        const reported = new Promise((resolve) =>
          ipcMain.on('report', (event, value) =>
            resolve([event.sender === window.webContents, value]),
          ),
        );
        const heard = inPage(`new Promise((resolve) => {
        const stop = shopBridge.hear('notice', (...values) => { stop(); resolve(values); });
        shopBridge.tell('report', 'listening');
      })`);
        const report = await reported;
        window.webContents.send('notice', 1, ['two']);
        return {
          report,
          heard: await heard,
          echoed: await inPage(`{
          const [url, none, date, bytes, map] = await shopBridge.ask(
            'echo', undefined, new Date(5), new Uint8Array([1, 255]), new Map([['a', NaN]]));
          return [url, none === undefined, date.getTime(), [...bytes], bytes.constructor.name, String(map.get('a'))];
        }`),
          failures: await inPage(`Promise.all([
          shopBridge.ask('fail'), shopBridge.ask('nobody'), shopBridge.ask('echo', { call() {} }),
        ].map((asked) => asked.catch((failure) => failure.message)))`),
        };
      },
      { preload },
    );
    expect(passed).toEqual({
      report: [true, 'listening'],
      heard: [1, ['two']],
      echoed: ['shop://main/page', true, 5, [1, 255], 'Uint8Array', 'NaN'],
      failures: [
        "Error invoking remote method 'fail': TypeError: no stock",
        "Error invoking remote method 'nobody': Error: No handler registered for 'nobody'",
        'An object could not be cloned.',
      ],
    });
  });
});

describe('a page that moves', () => {
  it('tells of loads, and of failures with their code', async () => {
    const told = await host.run(
      async ({ BrowserWindow }, { market }) => {
        const window = new BrowserWindow();
        const visited: unknown[] = [];
        window.webContents.on('did-navigate', (_event, url, status) => visited.push([url, status]));
        const failureOf = (url: string) =>
          window.loadURL(url).then(null, ({ code, errno }) => [code, errno]);
        await window.loadURL(`${market}/moved`);
        await window.loadURL(`${market}/missing`);
        const refused = await failureOf('http://127.0.0.1:2/');
        const overtaken = failureOf(`${market}/overtaken`);
        await window.loadURL(`${market}/last`);
        return { visited, refused, overtaken: await overtaken };
      },
      { market },
    );
    expect(told).toEqual({
      visited: [
        [`${market}/new`, 200],
        [`${market}/missing`, 404],
        [`${market}/last`, 200],
      ],
      refused: ['ERR_CONNECTION_REFUSED', -102],
      overtaken: ['ERR_ABORTED', -3],
    });
  });

  it('goes only where the host lets it', async () => {
    const road = await host.run(
      async ({ BrowserWindow }, { market }) => {
        const window = new BrowserWindow();
        await window.loadURL(`${market}/home`);
        const asked: string[] = [];
        window.webContents.on('will-navigate', (event) => {
          asked.push(event.url);
          if (event.url.endsWith('/forbidden')) event.preventDefault();
        });
        window.webContents.setWindowOpenHandler(({ url }) => {
          asked.push(url);
          return { action: url.endsWith('/popup') ? 'allow' : 'deny' };
        });
        const inPage = (code: string) => window.webContents.executeJavaScript(code);
        const until = async (count: number) => {
          while (asked.length < count) await new Promise(setImmediate);
        };
        await inPage("location.href = '/forbidden'; null");
        await until(1);
        await inPage("window.denied = open('/denied'); null");
        await until(2);
        const opened = new Promise<InstanceType<typeof BrowserWindow>>((resolve) =>
          window.webContents.once('did-create-window', resolve),
        );
        await inPage("open('/popup'); null");
        const popup = await opened;
        await new Promise((resolve) => popup.webContents.once('did-navigate', resolve));
        const hasOpener = await popup.webContents.executeJavaScript('opener !== null');
        return {
          asked,
          hasOpener,
          at: await inPage('location.pathname'),
          isDenied: await inPage('denied.closed'),
        };
      },
      { market },
    );
    expect(road).toEqual({
      asked: [`${market}/forbidden`, `${market}/denied`, `${market}/popup`],
      hasOpener: true,
      at: '/home',
      isDenied: true,
    });
    expect(requestedPaths).not.toContain('/forbidden');
    expect(requestedPaths).not.toContain('/denied');
  });
});
