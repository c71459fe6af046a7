import { readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import puppeteer, { type Page } from 'puppeteer-core';
import { startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { type RunningSelvio, startSelvio } from '../../tests/support/runningSelvio.ts';
import { CHROMIUM_SWITCHES_OF_USER, chromiumProgramPath } from '../chromiumProgram.ts';
import { durationOf, type Measurement, medianOf } from './measurement.ts';

const RUNS = 5;
const IDLE_MILLISECONDS = 5000;

/** Selvio from its start to a login screen that takes a key press, and what it costs afterwards. */
export async function benchApplicationStart(): Promise<readonly Measurement[]> {
  await using cleanUp = new AsyncDisposableStack();
  const server = cleanUp.adopt(await startSelvioServer(), (started) => started.close());

  const chromiumStarts: number[] = [];
  const selvioStarts: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    chromiumStarts.push(await durationOf(startChromiumAlone));
    let selvio: RunningSelvio | null = null;
    selvioStarts.push(
      await durationOf(async () => {
        selvio = await startSelvio({ apiBaseUrl: server.address });
        await (await selvio.mainPage()).waitForSelector('input[type=password]:enabled');
      }),
    );
    await (selvio as RunningSelvio | null)?.stop(); // assigned in the function above
  }

  await using selvio = await startSelvio({ apiBaseUrl: server.address });
  const mainPage = await selvio.mainPage();
  await mainPage.waitForSelector('input[type=password]:enabled');
  const pages = { 'main window': mainPage, 'executor window': await selvio.executorPage() };
  const scripts = await mainPage.$$eval('script[src], link[rel=modulepreload]', (elements) =>
    elements.map((element) => element.getAttribute('src') ?? element.getAttribute('href') ?? ''),
  );
  const idle: Measurement[] = [];
  for (const [name, page] of Object.entries(pages)) idle.push(...(await idleCostOf(name, page)));

  return [
    { name: 'Chromium alone, start to a page', median: medianOf(chromiumStarts), unit: 'ms' },
    { name: 'Selvio, start to a usable login screen', median: medianOf(selvioStarts), unit: 'ms' },
    {
      name: 'scripts of the login screen, compressed',
      median: compressedKilobytesOf(scripts),
      unit: 'kB',
    },
    ...idle,
  ];
}

async function startChromiumAlone(): Promise<void> {
  const browser = await puppeteer.launch({
    executablePath: chromiumProgramPath(),
    pipe: true,
    args: [...CHROMIUM_SWITCHES_OF_USER],
  });
  await browser.newPage();
  await browser.close();
}

async function idleCostOf(name: string, page: Page): Promise<readonly Measurement[]> {
  const before = await page.metrics();
  await wait(IDLE_MILLISECONDS);
  const after = await page.metrics();
  const busySeconds = (after.TaskDuration ?? 0) - (before.TaskDuration ?? 0);
  return [
    { name: `${name}, memory of its page`, median: (after.JSHeapTotalSize ?? 0) / 1e6, unit: 'MB' },
    {
      name: `${name}, processor time while idle`,
      median: (busySeconds * 1000) / (IDLE_MILLISECONDS / 1000),
      unit: 'ms a second',
    },
  ];
}

function compressedKilobytesOf(scripts: readonly string[]): number {
  const folder = resolve(import.meta.dirname, '../../dist/page/assets');
  const loaded = new Set(scripts.map((address) => address.split('/').at(-1)));
  return readdirSync(folder)
    .filter((file) => loaded.has(file))
    .reduce((sum, file) => sum + gzipSync(readFileSync(join(folder, file))).length / 1000, 0);
}
