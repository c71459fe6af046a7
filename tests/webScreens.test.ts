import puppeteer, { type Browser, type Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { chromiumSwitchesOfThisMachine } from '#local/onlyThisMachine.ts';
import { DEMO_SELLER } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { serverBridgeOf } from '#local/selvioServer/serverBridge.ts';
import { newTryOutState } from '#local/selvioServer/startContent/tryOutState.ts';
import { CHROMIUM_SWITCHES_OF_USER, chromiumProgramPath } from '../scripts/chromiumProgram.ts';

let server: SelvioServer;
let browser: Browser;

beforeAll(async () => {
  server = await startSelvioServer({ newState: newTryOutState });
  browser = await puppeteer.launch({
    executablePath: chromiumProgramPath(),
    args: [...chromiumSwitchesOfThisMachine(), ...CHROMIUM_SWITCHES_OF_USER],
    defaultViewport: { width: 1280, height: 800 },
  });
});

afterAll(async () => {
  await browser?.close();
  await server.close();
});

test('a browser has the screens at their paths, without what needs the PC', async () => {
  const page = await browser.newPage();
  await page.goto(`${server.address}/web/`);
  await page.locator('input[type=email]').fill(DEMO_SELLER.username);
  await page.locator('input[type=password]').fill(DEMO_SELLER.password);
  await page.locator('button').click();
  await expect.poll(() => shownTextOf(page)).toContain('ウールのピーコート');
  expect(await shownTextOf(page)).not.toMatch(/メッセージ|スマホで開く/);

  await page.locator('nav a ::-p-text(会計)').click();
  await expect.poll(() => page.url()).toBe(`${server.address}/web/screens/accounting`);
  await page.reload();
  await page.waitForSelector('nav a[aria-current=page][href$=accounting]');
  await page.goBack();
  await expect.poll(() => shownTextOf(page)).toContain('ウールのピーコート');
});

test('a phone is logged in by the code on the PC, and nobody else after it', async () => {
  const address = await issuedMobileLoginUrl();
  const openWithPhone = async () => {
    const context = await browser.createBrowserContext();
    const page = await context.newPage();
    await page.setViewport({ width: 375, height: 760, isMobile: true, hasTouch: true });
    await page.goto(address.replace('#', '?purpose=open-selvio#'));
    return page;
  };
  const phone = await openWithPhone();
  await expect.poll(() => shownTextOf(phone)).toContain('ウールのピーコート');
  expect(phone.url()).toBe(`${server.address}/web/screens/products`);
  const other = await openWithPhone();
  await expect.poll(() => shownTextOf(other)).toContain('Selvio にログイン');
});

async function issuedMobileLoginUrl(): Promise<string> {
  const login = await serverBridgeOf(server.address).selvioLogin?.(DEMO_SELLER);
  const response = await fetch(`${server.address}/api/mobile-product-creation-qr/`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${login?.ok ? login.accessToken : ''}` },
  });
  return (await response.json()).mobile_login_url;
}

function shownTextOf(page: Page): Promise<string> {
  return page.evaluate(() => document.body.textContent ?? '');
}
