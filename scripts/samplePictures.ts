// npx node scripts/samplePictures.ts <screen name> [folder]
// Takes pictures of the screen's sample scenes, each at three widths, and names the files.
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import puppeteer, { type Browser, type Viewport } from 'puppeteer-core';
import { createServer } from 'vite';
import { chromiumSwitchesOfThisMachine } from '../local/onlyThisMachine.ts';
import { CHROMIUM_SWITCHES_OF_USER, chromiumProgramPath } from './chromiumProgram.ts';

const VIEWPORTS: readonly Viewport[] = [
  { width: 375, height: 760, deviceScaleFactor: 2, isMobile: true, hasTouch: true },
  { width: 800, height: 800 },
  { width: 1280, height: 800 },
];

// Without it a wide page has neither a mouse nor a finger, and controls take sizes that no seller sees.
const MOUSE_SETTING =
  '--blink-settings=primaryPointerType=4,availablePointerTypes=4,primaryHoverType=2,availableHoverTypes=2';

const [screenName, folder = 'pictures'] = process.argv.slice(2);
if (!screenName) {
  console.error('Usage: npx node scripts/samplePictures.ts <screen name> [folder]');
  process.exit(1);
}

// A cache of its own, since several people take pictures at the same time.
const cacheDir = mkdtempSync(join(tmpdir(), 'selvio-samples-'));
const server = await createServer({
  configFile: resolve(import.meta.dirname, '../vite.config.ts'),
  cacheDir,
  logLevel: 'error',
  server: { port: 0, hmr: false, watch: null },
  optimizeDeps: { entries: ['screenSamples/index.html', '**/*.samples.tsx'] },
});
let browser: Browser | null = null;
try {
  await server.listen();
  browser = await puppeteer.launch({
    executablePath: chromiumProgramPath(),
    args: [
      ...chromiumSwitchesOfThisMachine(),
      ...CHROMIUM_SWITCHES_OF_USER,
      '--lang=ja',
      MOUSE_SETTING,
    ],
  });
  const address = `${server.resolvedUrls?.local[0]}screenSamples/index.html`;
  mkdirSync(folder, { recursive: true });
  await takePictures(browser, address, screenName, folder);
} finally {
  await browser?.close();
  await server.close();
  rmSync(cacheDir, { recursive: true, force: true });
}

async function takePictures(
  browser: Browser,
  address: string,
  screenName: string,
  folder: string,
): Promise<void> {
  const page = await browser.newPage();
  page.on('console', (message) => {
    if (message.type() === 'error') console.error(message.text());
  });
  page.on('pageerror', (error) => console.error(error));

  await page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: 'reduce' }]);

  await page.goto(address);
  await page.waitForSelector('main a');
  const scenePaths = await page.$$eval('main a', (links) => links.map((link) => link.hash));
  const wanted = scenePaths.filter((path) => path.split('/').at(-2) === screenName);
  if (wanted.length === 0) throw new Error(`No samples of the name "${screenName}"`);

  for (const scenePath of wanted) {
    for (const viewport of VIEWPORTS) {
      await page.setViewport(viewport);
      await page.goto('about:blank');
      await page.goto(address + scenePath, { waitUntil: 'networkidle0' });
      await page.waitForSelector('[data-sample-scene]');
      await page.evaluate(() => document.fonts.ready);
      const sceneName = scenePath.split('/').at(-1);
      const file = join(folder, `${screenName}-${sceneName}-${viewport.width}.png`);
      await page.screenshot({
        path: file,
        fullPage: true,
        // A picture beyond the viewport is drawn as for a mouse, one within it as for a finger.
        captureBeyondViewport: !viewport.hasTouch,
      });
      console.log(file);
    }
  }
}
