import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import puppeteer, { type Browser, type BrowserContext, type Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { closeServer, listen } from '#local/listeningServer.ts';
import { certificateSwitch, createHttp2Server } from '#local/marketplaces/http2Server.ts';
import { chromiumSwitchesOfThisMachine } from '#local/onlyThisMachine.ts';
import { DEMO_SELLER } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { serverBridgeOf } from '#local/selvioServer/serverBridge.ts';
import { NEW_SELLER, newTryOutState } from '#local/selvioServer/startContent/tryOutState.ts';
import { PAGE_TIME_LIMIT_MILLISECONDS } from '#local/selvioWindows.ts';
import type { SelvioCredentials } from '#shared/windowBridge/bridgeRecords.ts';
import packageSettings from '../package.json' with { type: 'json' };
import {
  CHROMIUM_SWITCHES_OF_USER,
  FEW_PROCESSES,
  NO_OPTIMISED_CODE,
  windowlessChromiumProgramPath,
} from '../scripts/chromiumProgram.ts';

const PHOTO_PATH = join(import.meta.dirname, '../local/selvioServer/startContent/photos/mug.jpg');

let server: SelvioServer;
let browser: Browser;

beforeAll(async () => {
  server = await startSelvioServer({ newState: newTryOutState });
  browser = await puppeteer.launch({
    executablePath: windowlessChromiumProgramPath(),
    args: [
      ...chromiumSwitchesOfThisMachine(),
      ...CHROMIUM_SWITCHES_OF_USER,
      certificateSwitch(),
      ...FEW_PROCESSES,
      NO_OPTIMISED_CODE,
    ],
    defaultViewport: { width: 1280, height: 800 },
  });
});

afterAll(async () => {
  await browser?.close();
  await server.close();
});

test('a browser has the screens at their paths, without what needs the PC', async () => {
  const page = await openPage();
  const versions = new Set<string | undefined>();
  page.on('request', (request) => {
    const isAsking = URL.parse(request.url())?.pathname.startsWith('/api/');
    if (isAsking) versions.add(request.headers()['x-selvio-version']);
  });
  await page.goto(`${server.address}/web/`);
  await logIn(page, DEMO_SELLER);
  await expect.poll(() => shownTextOf(page)).toContain('ウールのピーコート');
  expect([...versions]).toEqual([packageSettings.version]);
  expect(await shownTextOf(page)).not.toMatch(/メッセージ|スマホで開く/);

  await page.locator('nav a ::-p-text(会計)').click();
  await expect.poll(() => page.url()).toBe(`${server.address}/web/screens/accounting`);
  await page.reload();
  await page.waitForSelector('nav a[aria-current=page][href$=accounting]');
  await page.goBack();
  await expect.poll(() => shownTextOf(page)).toContain('ウールのピーコート');
});

test('markup of strangers runs no script, and no other site shows the screens', async () => {
  const page = await openPage();
  // Only the document is loaded: it says itself what the page may run.
  await page.setRequestInterception(true);
  page.on('request', (request) =>
    request.resourceType() === 'document' ? request.continue() : request.abort(),
  );
  const response = await page.goto(`${server.address}/web/`);
  expect(response?.headers()['content-security-policy']).toBe("frame-ancestors 'none'");
  const refusedPart = await page.evaluate(async () => {
    const { promise, resolve } = Promise.withResolvers<string>();
    addEventListener('securitypolicyviolation', (event) => resolve(event.effectiveDirective));
    document.body.insertAdjacentHTML('beforeend', '<img src="data:," onerror="alert()">');
    return promise;
  });
  expect(refusedPart).toBe('script-src-attr');
  await page.close();
});

test("photos outlive their page, and the browser's own buttons ask before they would be lost", async () => {
  const openPhotos = async () => {
    const opened = await openPage();
    await opened.goto(`${server.address}/web/`);
    await opened.locator('nav a ::-p-text(出品)').click();
    return opened;
  };
  const droppedPage = await openPhotos();
  const photos = await droppedPage.waitForSelector('main input[type=file]');
  await photos?.uploadFile(PHOTO_PATH);
  await expect.poll(() => droppedPage.evaluate(keptPhotoCount)).toBe(1);
  await droppedPage.close();
  const page = await openPhotos();
  await expect.poll(() => shownTextOf(page)).toContain('写真 1 枚');

  for (const answer of ['やめる', '移動する']) {
    await page.evaluate(() => history.back());
    await page.waitForSelector('[role=dialog]');
    // An impatient seller goes back once more while the question is open.
    await page.evaluate(() => history.back());
    // A question can't be confirmed before it could have been read.
    const button = '[role=dialog] button:not([aria-disabled=true])';
    await page.locator(`${button} ::-p-text(${answer})`).click();
  }
  await expect.poll(() => page.url()).toBe(`${server.address}/web/screens/products`);
  await expect.poll(() => page.$('[role=dialog]')).toBeNull();
  await expect.poll(() => page.evaluate(keptPhotoCount)).toBe(0);
  await page.close();
});

test('a screen whose scripts do not arrive is read once the line is back, but cuts off no work', async () => {
  const page = await openPage();
  const questions: string[] = [];
  page.on('dialog', async (dialog) => {
    questions.push(dialog.type());
    await dialog.dismiss();
  });
  await page.goto(`${server.address}/web/`);
  await page.waitForSelector('nav a');
  await page.setOfflineMode(true);
  await page.locator('nav a ::-p-text(取り込み)').click();
  // The product list may show the same text, so the import screen has to be open first.
  await page.waitForSelector('nav a[aria-current=page][href$=imports]');
  await expect.poll(() => shownTextOf(page)).toContain('サーバに接続できませんでした。');
  await page.evaluate(() => {
    window.onbeforeunload = (event) => event.preventDefault();
  });
  const isReached = page.waitForResponse((response) => response.url() === page.url());
  await page.setOfflineMode(false);
  await isReached;
  await page.evaluate(() => {
    window.onbeforeunload = null;
  });
  await expect.poll(() => shownTextOf(page)).toContain('取り込み前');
  expect(questions).toEqual([]);
  await page.close();
});

test('a press opens a screen at once, however long its scripts take', async () => {
  const page = await openPage();
  await page.goto(`${server.address}/web/`);
  await page.waitForSelector('nav a');
  await page.setRequestInterception(true);
  page.on('request', (request) => {
    if (!request.url().includes('AccountingScreenPage')) void request.continue();
  });
  await page.locator('nav a ::-p-text(会計)').click();
  await page.waitForSelector('nav a[aria-current=page][href$=accounting]');
  expect(await shownTextOf(page)).toContain('読み込み中…');
  await page.close();
});

test('the next seller is in at once, and no other page keeps the first one', async () => {
  const context = await browser.createBrowserContext();
  const page = await openPage(context);
  await page.goto(`${server.address}/web/`);
  await logIn(page, DEMO_SELLER);
  await page.waitForSelector('nav');
  const otherPage = await openPage(context);
  await otherPage.goto(`${server.address}/web/screens/photo-upload`);
  // With photos in it, this page might stay with the first seller: the browser asks before they are lost.
  await (await otherPage.waitForSelector('main input[type=file]'))?.uploadFile(PHOTO_PATH);
  await expect.poll(() => shownTextOf(otherPage)).toContain('写真 1 枚');
  await otherPage.evaluate(() => Object.assign(globalThis, { memoryOfFirstSeller: true }));

  await page.bringToFront();
  await page.evaluate(() => {
    localStorage.setItem('access_token', 'refused');
    localStorage.setItem('refresh_token', 'refused');
  });
  await page.reload();
  await logIn(page, NEW_SELLER);
  await expect.poll(() => shownTextOf(page)).toContain('まだ商品がありません');
  await expect.poll(() => shownTextOf(otherPage)).toContain('まだ商品がありません');
  expect(await otherPage.evaluate(() => 'memoryOfFirstSeller' in globalThis)).toBe(false);
  await context.close();
});

test('a phone is logged in by the code on the PC, and its way back closes a sheet first', async () => {
  const address = await issuedMobileLoginUrl();
  const openWithPhone = async (prepare?: (page: Page) => Promise<unknown>) => {
    const context = await browser.createBrowserContext();
    const page = await openPage(context);
    await prepare?.(page);
    await page.setViewport({ width: 375, height: 760, isMobile: true, hasTouch: true });
    await page.goto(address.replace('#', '?purpose=open-selvio#'));
    return page;
  };
  const phoneInHotel = await openWithPhone(answerCodesWithText);
  await expect.poll(() => shownTextOf(phoneInHotel)).toContain('通信が切れたため');
  const phone = await openWithPhone();
  await expect.poll(() => shownTextOf(phone)).toContain('ウールのピーコート');
  expect(phone.url()).toBe(`${server.address}/web/screens/products`);
  // Also on the first screen, before which the browser's history holds nothing of Selvio.
  for (const screen of ['products', 'accounting']) {
    await phone.locator(`nav a[href$=${screen}]`).click();
    await phone.waitForSelector(`nav a[aria-current=page][href$=${screen}]`);
    await phone.locator('nav button ::-p-text(その他)').click();
    await phone.waitForSelector('[role=dialog][data-state=open]');
    await phone.evaluate(() => history.back());
    await expect.poll(() => phone.$('[role=dialog][data-state=open]')).toBeNull();
    await expect.poll(() => phone.url()).toBe(`${server.address}/web/screens/${screen}`);
  }
  const other = await openWithPhone();
  await expect.poll(() => shownTextOf(other)).toContain('この QR コードは使用済みか、期限切れです');
});

test('a press that closes the keyboard reaches what it was meant for', async () => {
  const page = await openPage(await browser.createBrowserContext());
  await page.setViewport({ width: 375, height: 760, isMobile: true, hasTouch: true });
  await page.goto(`${server.address}/web/`);
  await logIn(page, DEMO_SELLER);
  await expect.poll(() => shownTextOf(page)).toContain('ウールのピーコート');
  const search = await page.waitForSelector('input[type=search]');
  await search?.tap();
  await page.waitForSelector('nav a[href$=accounting]', { hidden: true });
  await page.evaluate(() => {
    const lowest = document.elementFromPoint(200, innerHeight - 20);
    addEventListener('click', ({ target }) => {
      document.title = target === lowest ? 'reached' : 'missed';
    });
  });
  await page.touchscreen.tap(200, 740);
  await page.waitForSelector('nav a[href$=accounting]');
  expect(await page.title()).toBe('reached');
});

/** Answers as a hotel's network may, which keeps the request from the server. */
async function answerCodesWithText(page: Page): Promise<void> {
  await page.setRequestInterception(true);
  page.on('request', (request) =>
    request.url().endsWith('/api/mobile-login/')
      ? request.respond({ contentType: 'text/html', body: '<p>Welcome</p>' })
      : request.continue(),
  );
}

test("a stranger's code takes the phone only when the seller agrees, whose login ends then", async () => {
  const context = await browser.createBrowserContext();
  const page = await openPage(context);
  await page.goto(`${server.address}/web/`);
  await logIn(page, NEW_SELLER);
  await page.waitForSelector('nav a');
  const sellerId = () => page.evaluate(() => localStorage.getItem('selvio.sellerId'));
  const own = await sellerId();
  const answerCode = async (seller: SelvioCredentials, answer: string) => {
    const former = await sellerId();
    await page.goto('about:blank');
    await page.goto(await issuedMobileLoginUrl(seller));
    await expect.poll(() => shownTextOf(page)).toContain('別のアカウントに切り替えますか？');
    expect(await sellerId()).toBe(former);
    const button = '[role=dialog] button:not([aria-disabled=true])';
    await page.locator(`${button} ::-p-text(${answer})`).click();
    await page.waitForSelector('nav a');
  };
  await answerCode(DEMO_SELLER, 'やめる');
  expect(await sellerId()).toBe(own);
  // The question comes also when the seller's login has run out by itself.
  await endLogin(page);
  await answerCode(DEMO_SELLER, '切り替える');
  expect(await sellerId()).not.toBe(own);

  const refreshToken = await page.evaluate(() => localStorage.getItem('refresh_token') ?? '');
  await answerCode(NEW_SELLER, '切り替える');
  expect(await sellerId()).toBe(own);
  const { selvioTokenRefresh } = serverBridgeOf(server.address);
  const renewal = () => selvioTokenRefresh?.({ refreshToken });
  await expect.poll(renewal).toMatchObject({ httpStatus: 401 });
  await context.close();
});

test('a change arrives once, also when the line goes down before its answer', async () => {
  const line = createHttp2Server();
  onTestFinished(() => closeServer(line));
  line.on('request', async (request, response) => {
    const { headers, method = '', url = '' } = request;
    const { authorization = '', 'content-type': contentType = '' } = headers;
    const content = await buffer(request);
    const answer = await fetch(server.address + url, {
      method,
      headers: { authorization, 'content-type': contentType },
      body: method === 'POST' ? content : null,
    });
    const answerBody = Buffer.from(await answer.arrayBuffer());
    if (url.endsWith('/mark-read/')) line.closeAllConnections();
    else {
      response
        .writeHead(answer.status, { 'content-type': answer.headers.get('content-type') ?? '' })
        .end(answerBody);
    }
  });
  const page = await openPage();
  await page.goto(`https://localhost:${await listen(line)}/web/`);
  await logIn(page, DEMO_SELLER);
  await page.locator('nav a ::-p-text(通知)').click();
  await expect.poll(() => shownTextOf(page)).toContain('E-SCREEN-101');
  expect(server.receivedRequests.filter((name) => name.endsWith('/mark-read/'))).toHaveLength(1);
});

async function openPage(context: Browser | BrowserContext = browser): Promise<Page> {
  const page = await context.newPage();
  // A page that stays open goes on drawing and asking beside the tests after it.
  onTestFinished(async () => {
    if (!page.isClosed()) await page.close();
  });
  page.setDefaultTimeout(PAGE_TIME_LIMIT_MILLISECONDS);
  return page;
}

async function logIn(page: Page, { password, username }: SelvioCredentials): Promise<void> {
  await page.locator('input[type=email]').fill(username);
  await page.locator('input[type=password]').fill(password);
  await page.locator('form button').click();
}

async function endLogin(page: Page): Promise<void> {
  await page.evaluate(() => {
    localStorage.setItem('access_token', 'refused');
    localStorage.setItem('refresh_token', 'refused');
  });
  await page.reload();
  await page.waitForSelector('input[type=email]');
}

async function issuedMobileLoginUrl(seller: SelvioCredentials = DEMO_SELLER): Promise<string> {
  const login = await serverBridgeOf(server.address).selvioLogin?.(seller);
  const response = await fetch(`${server.address}/api/mobile-product-creation-qr/`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${login?.ok ? login.accessToken : ''}` },
  });
  return (await response.json()).mobile_login_url;
}

/** Runs in the page. */
async function keptPhotoCount(): Promise<number> {
  const answerOf = <Answer>(request: IDBRequest<Answer>) =>
    new Promise<Answer>((resolve) => {
      request.onsuccess = () => resolve(request.result);
    });
  const database = await answerOf(indexedDB.open('selvio.photoLineups'));
  const count = await answerOf(database.transaction('photos').objectStore('photos').count());
  database.close();
  return count;
}

function shownTextOf(page: Page): Promise<string> {
  return page.evaluate(() => document.body.textContent ?? '');
}
