import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { startSelvio } from '../../tests/support/runningSelvio.ts';
import { launchBareChromium } from './benchedPage.ts';
import { durationOf, LOGIN_MILLISECONDS, type Measurement, medianOf } from './measurement.ts';

const RUNS = 5;
const SETTLING_MILLISECONDS = 1000;
const IDLE_MILLISECONDS = 2000;

/** Selvio from its start to a login screen that takes a key press, and what it costs afterwards. */
export async function benchApplicationStart(): Promise<readonly Measurement[]> {
  await using cleanUp = new AsyncDisposableStack();
  const server = cleanUp.adopt(await startSelvioServer(), (started) => started.close());

  const runs: Measurement[][] = [];
  for (let run = 0; run < RUNS; run++) {
    const chromiumStart = await durationOf(startChromiumAlone);
    const startedAt = performance.now();
    await using selvio = await startSelvio({
      apiBaseUrl: server.address,
      hasProcessForEachPage: true,
    });
    const mainPage = await selvio.mainPage();
    await mainPage.waitForSelector('input[type=password]:enabled');
    const selvioStart = performance.now() - startedAt;
    runs.push([
      { name: 'Chromium alone, start to a page', median: chromiumStart, unit: 'ms' },
      {
        name: 'Selvio, start to a usable login screen',
        median: selvioStart,
        unit: 'ms',
        limit: chromiumStart + LOGIN_MILLISECONDS,
      },
      ...(await idleCostOf('main window', mainPage)),
      ...(await idleCostOf('executor window', await selvio.executorPage())),
    ]);
  }
  return (runs[0] ?? []).map((measurement, index) => {
    const medianOver = (figure: 'median' | 'limit') =>
      medianOf(runs.map((run) => run[index]?.[figure] ?? Number.NaN));
    return {
      ...measurement,
      median: medianOver('median'),
      ...(measurement.limit && { limit: medianOver('limit') }),
    };
  });
}

async function startChromiumAlone(): Promise<void> {
  const browser = await launchBareChromium();
  await browser.newPage();
  await browser.close();
}

async function idleCostOf(name: string, page: Page): Promise<readonly Measurement[]> {
  await wait(SETTLING_MILLISECONDS);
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
