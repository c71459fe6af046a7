// Saves a picture of each window of the running Selvio, and of its Chrome for Mercari.
import { globSync, readFileSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import puppeteer, { type Browser, type Page } from 'puppeteer-core';
import { localPaths } from '../local/electron/localPaths.ts';
import { readSelvioAddresses } from '../local/runningSelvio.ts';

const selvio = await connectTo(readSelvioAddresses()?.debuggingPort);
if (!selvio) {
  console.error('Selvio is not running. "npm start" starts it.');
  process.exit(1);
}
// Chrome notes its port in its profile. Of one that has ended the note may still be there.
const notes = globSync(`${localPaths.userData}/mercari-chrome-profile-*/DevToolsActivePort`);
const chromePorts = notes.map((file) => Number.parseInt(readFileSync(file, 'utf8'), 10));

const folder = resolve(import.meta.dirname, '../.local/pictures');
await rm(folder, { recursive: true, force: true });
await mkdir(folder, { recursive: true });
let count = 0;
for (const browser of [selvio, ...(await Promise.all(chromePorts.map(connectTo)))]) {
  const pages = (await browser?.pages()) ?? [];
  // What the seller sees comes before the hidden windows.
  const isHidden = (page: Page) => Number(!page.url().endsWith('/index.html'));
  for (const page of pages.sort((a, b) => isHidden(a) - isHidden(b))) {
    count += 1;
    const path = join(folder, `window-${count}.png`);
    const isShown = await page.screenshot({ path }).then(
      () => true,
      () => false,
    );
    console.log(`${isShown ? path : 'minimised on the display'}   ${page.url()}`);
  }
  await browser?.disconnect();
}

async function connectTo(port: number | undefined): Promise<Browser | null> {
  const browserURL = `http://127.0.0.1:${port}`;
  const settings = { browserURL, defaultViewport: null, protocolTimeout: 5000 };
  return puppeteer.connect(settings).catch(() => null);
}
