import { globSync, readFileSync } from 'node:fs';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_SELLER, serverStateRecord } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { NEW_SELLER } from '#local/selvioServer/startContent/tryOutState.ts';
import { FIRST_USE_GUIDANCE_CLOSED_STORAGE_NAME } from '#screens/frame/firstUse/firstUseGuidanceClosing.ts';
import { DesktopNoticeDestinationKind } from '#screens/frame/notices/desktopNoticePolicy.ts';
import { PC_STORAGE_NAME_STARTS } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import {
  newUserDataFolder,
  type RunningSelvio,
  startSelvio,
  type UserDataFolder,
} from './support/runningSelvio.ts';

/** The product list, which only a valid login can read. */
const LOGGED_IN = 'まだ商品がありません';
const REFRESH = 'POST api/token/refresh/';
const SALE_NOTICE = {
  title: '商品が売れました',
  body: 'ウールのピーコート',
  destination: { kind: DesktopNoticeDestinationKind.NOTIFICATIONS } as const,
};

let server: SelvioServer;
let folder: UserDataFolder;
let selvio: RunningSelvio;
let page: Page;

// One seller's road: each test goes on where the one before has ended.
beforeAll(async () => {
  // A minute passes with each request, so that an old refresh token is of no use.
  let minutes = 0;
  server = await startSelvioServer({
    now: () => new Date(60_000 * minutes++),
    newState: () => serverStateRecord.parse({ sellers: [DEMO_SELLER, NEW_SELLER] }),
  });
  folder = await newUserDataFolder();
  selvio = await startSelvio({ apiBaseUrl: server.address, userDataFolder: folder.path });
  page = await selvio.mainPage();
  // Neither of them sells anywhere yet, and the window of the first choices would lie over everything.
  await page.evaluate(
    (name) => localStorage.setItem(name, '1'),
    FIRST_USE_GUIDANCE_CLOSED_STORAGE_NAME,
  );
});

afterAll(async () => {
  await selvio?.stop();
  await folder?.[Symbol.asyncDispose]();
  await server.close();
});

test('a wrong password is told, and the right one leads in', async () => {
  await page.locator('input[type=email]').fill(DEMO_SELLER.username);
  await page.locator('input[type=password]').fill('wrong');
  await page.locator('button').click();
  await expect.poll(shownText).toContain('メールアドレスかパスワードが違います。');
  await page.locator('input[type=password]').fill(DEMO_SELLER.password);
  await page.locator('button').click();
  await expect.poll(shownText).toContain(LOGGED_IN);
});

test('a refused access token is renewed without the seller', async () => {
  await page.evaluate(() => localStorage.setItem('access_token', 'refused'));
  await page.reload();
  await expect.poll(shownText).toContain(LOGGED_IN);
  // The page that is being left may have renewed it, too.
  expect(refreshCount()).toBeGreaterThanOrEqual(1);
});

test('a line that goes down during a renewal logs nobody out', async () => {
  const countBefore = refreshCount();
  server.switches.isAnswerLost = (name) => name === REFRESH;
  await page.evaluate(() => localStorage.setItem('access_token', 'refused'));
  await page.reload();
  // The window has tried to renew the token again by itself, and now waits for the next occasion.
  await expect.poll(refreshCount).toBeGreaterThanOrEqual(countBefore + 2);
  server.switches.isAnswerLost = () => false;
  await page.reload();
  await expect.poll(shownText).toContain(LOGGED_IN);
});

test('the tokens are renewed for as long as Selvio is open', async () => {
  const countBefore = refreshCount();
  // An hour passes within a second, but only for what waits for minutes: all else would never rest.
  const { identifier } = await page.evaluateOnNewDocument(() => {
    const { setTimeout } = globalThis;
    const setFastTimeout = (run: () => void, milliseconds = 0) =>
      setTimeout(run, milliseconds > 60_000 ? milliseconds / 3600 : milliseconds);
    Object.assign(globalThis, { setTimeout: setFastTimeout });
  });
  await page.reload();
  // Each refresh token serves once, so the third one shows that the second was kept.
  await expect.poll(refreshCount).toBeGreaterThanOrEqual(countBefore + 3);
  await page.removeScriptToEvaluateOnNewDocument(identifier);
  await expect.poll(shownText).toContain(LOGGED_IN);
});

test('maintenance is told from the start, and left by reading again', async () => {
  server.switches.isUnderMaintenance = true;
  await page.reload();
  await expect.poll(shownText).toContain('ただいまメンテナンス中です。');
  server.switches.isUnderMaintenance = false;
  await page.locator('::-p-aria(再読み込み[role="button"])').click();
  await expect.poll(shownText).not.toContain('ただいまメンテナンス中です。');
});

test('a login that has ended leads to the login screen, which knows it', async () => {
  await endLogin();
  await expect.poll(shownFields).toEqual([DEMO_SELLER.username, DEMO_SELLER.password]);
  // The window may be closed, and nothing that sells is withdrawn.
  expect(selvio.desktop.notices).toMatchObject([{ title: 'Selvio のログインが切れました' }]);
  await page.locator('button').click();
  await expect.poll(shownText).toContain(LOGGED_IN);
});

test('another seller who logs in then finds nothing of the first', async () => {
  await endLogin();
  await expect.poll(shownFields).toEqual([DEMO_SELLER.username, DEMO_SELLER.password]);
  const executorPage = await selvio.executorPage();
  await page.evaluate(() => Object.assign(globalThis, { memoryOfFirstSeller: true }));
  await page.locator('input[type=email]').fill(NEW_SELLER.username);
  await page.locator('input[type=password]').fill(NEW_SELLER.password);
  await page.locator('button').click();
  await expect.poll(shownText).toContain(LOGGED_IN);

  expect(executorPage.isClosed()).toBe(true);
  expect(await page.evaluate(() => 'memoryOfFirstSeller' in globalThis)).toBe(false);
  const storedNames = await page.evaluate(() => Object.keys(localStorage));
  const ownerlessNames = storedNames.filter(
    (name) =>
      !/^selvio\.endstate\.\d+\./.test(name) &&
      !PC_STORAGE_NAME_STARTS.some((start) => name.startsWith(start)),
  );
  expect(ownerlessNames).toEqual([]);

  await endLogin();
  await expect.poll(shownFields).toEqual([NEW_SELLER.username, NEW_SELLER.password]);
  await page.locator('button').click();
  await expect.poll(shownText).toContain(LOGGED_IN);
});

test('a logout leaves neither an executor nor a password, nor what the desktop tells', async () => {
  const executorPage = await selvio.executorPage();
  await page.evaluate((notice) => {
    const { selvioBridge } = globalThis as typeof globalThis & { selvioBridge: WindowBridge };
    selvioBridge.desktopNotices?.showDesktopNotice(notice);
  }, SALE_NOTICE);
  await selvio.untilDesktop(({ notices }) => notices.at(-1)?.title === SALE_NOTICE.title);
  // What the page removes from its storage stays in the storage's files for long.
  const refresh = await page.evaluate(() => localStorage.getItem('refresh_token'));
  // Chromium writes the server's answers down a while after the page has them.
  await expect.poll(cachedAnswers).not.toEqual([]);
  await page.locator('::-p-aria(ログアウト[role="button"])').click();
  // A question can't be confirmed before it could have been read.
  await page.locator('[role=dialog] button[aria-disabled=false]').click();
  await expect.poll(shownFields).toEqual(['', '']);
  expect(executorPage.isClosed()).toBe(true);
  expect(selvio.desktop.notices).toEqual([]);
  const renewal = await fetch(`${server.address}/api/token/refresh/`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ refresh }),
  });
  expect(renewal.status).toBe(401);
  expect(cachedAnswers()).toEqual([]);
});

/** As it ends when the server renews it no more. */
async function endLogin(): Promise<void> {
  await page.evaluate(() => {
    localStorage.setItem('access_token', 'refused');
    localStorage.setItem('refresh_token', 'refused');
  });
  await page.reload();
}

function shownText(): Promise<string> {
  return page.evaluate(() => document.body.textContent ?? '');
}

function shownFields(): Promise<string[]> {
  return page.$$eval('input', (fields) => fields.map(({ value }) => value));
}

/** Chromium's files with what the server has answered. */
function cachedAnswers(): readonly string[] {
  return globSync(`${folder.path}/**/Cache_Data/*_0`).filter((file) =>
    readFileSync(file).includes(`${server.address}/api`),
  );
}

function refreshCount(): number {
  return server.receivedRequests.filter((name) => name === REFRESH).length;
}
