import puppeteer, { type Browser, type CDPSession, type Page } from 'puppeteer-core';
import { chromiumSwitchesOfThisMachine } from '#local/onlyThisMachine.ts';
import { CHROMIUM_SWITCHES_OF_USER, chromiumProgramPath } from '../chromiumProgram.ts';
import { medianOf } from './measurement.ts';

const KEY_RUNS = 15;

/** A Chromium without anything of Selvio. */
export function launchBareChromium(): Promise<Browser> {
  return puppeteer.launch({
    executablePath: chromiumProgramPath(),
    pipe: true,
    defaultViewport: { width: 1280, height: 800 },
    args: [...chromiumSwitchesOfThisMachine(), ...CHROMIUM_SWITCHES_OF_USER],
  });
}

/** Types the character and takes it back, again and again. */
export async function workOfKeys(page: Page, character: string): Promise<number> {
  const works: number[] = [];
  for (let run = 0; run < KEY_RUNS; run++) {
    works.push(await workOf(page, () => page.keyboard.sendCharacter(character)));
    works.push(await workOf(page, () => page.keyboard.press('Backspace')));
  }
  return medianOf(works);
}

/**
 * What the page's thread works until the step is drawn: neither the waiting for the next frame nor what
 * else runs on the machine counts.
 */
export async function workOf(page: Page, step: () => Promise<unknown>): Promise<number> {
  const before = await workedMillisecondsOf(page);
  await step();
  await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))));
  return (await workedMillisecondsOf(page)) - before;
}

const meters = new WeakMap<Page, CDPSession>();

async function workedMillisecondsOf(page: Page): Promise<number> {
  const meter = meters.get(page) ?? (await page.createCDPSession());
  if (!meters.has(page)) {
    await meter.send('Performance.enable', { timeDomain: 'threadTicks' });
    meters.set(page, meter);
  }
  const { metrics } = await meter.send('Performance.getMetrics');
  return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN) * 1000;
}
