// Saves a picture of each window of the running Selvio, and of its Chrome for Mercari.
import { globSync, readFileSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import puppeteer, { type Page } from 'puppeteer-core';
import { findDebuggingPort } from '../local/electron/debuggingPort.ts';
import { localPaths } from '../local/electron/localPaths.ts';

const port = await findDebuggingPort();
if (port === null) {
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
for (const one of [port, ...chromePorts]) {
  const browser = await puppeteer
    .connect({
      browserURL: `http://127.0.0.1:${one}`,
      defaultViewport: null,
      protocolTimeout: 5000,
    })
    .catch(() => null);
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
