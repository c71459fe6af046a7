// Saves a picture of each window of the running Selvio.
import { mkdir } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import puppeteer from 'puppeteer-core';
import { findDebuggingPort } from '../local/electron/debuggingPort.ts';

const port = await findDebuggingPort();
if (port === null) {
  console.error('Selvio is not running. "npm start" starts it.');
  process.exit(1);
}
const folder = resolve(import.meta.dirname, '../.local/pictures');
await mkdir(folder, { recursive: true });
const browser = await puppeteer.connect({
  browserURL: `http://127.0.0.1:${port}`,
  defaultViewport: null,
});
for (const [index, page] of (await browser.pages()).entries()) {
  const path = join(folder, `window-${index + 1}.png`);
  await page.screenshot({ path });
  console.log(`${path}   ${page.url()}`);
}
await browser.disconnect();
