import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { build, preview } from 'vite';
import { launchBareChromium, workOf, workOfKeys } from './benchedPage.ts';
import { FRAME_MILLISECONDS, type Measurement, medianOf } from './measurement.ts';

const RUNS = 15;

/** What the page works for one step of the seller, until it is drawn. */
export async function benchComponents(): Promise<readonly Measurement[]> {
  await using cleanUp = new AsyncDisposableStack();
  const outDir = mkdtempSync(join(tmpdir(), 'selvio-bench-'));
  cleanUp.defer(() => rmSync(outDir, { recursive: true, force: true }));
  const configuration = {
    configFile: resolve(import.meta.dirname, '../../vite.config.ts'),
    root: join(import.meta.dirname, 'page'),
    logLevel: 'error',
    build: { outDir, emptyOutDir: true },
  } as const;
  await build(configuration);
  const server = await preview({ ...configuration, preview: { port: 0, strictPort: false } });
  cleanUp.defer(() => server.close());
  const browser = await launchBareChromium();
  cleanUp.defer(() => browser.close());
  const page = await browser.newPage();
  const address = server.resolvedUrls?.local[0] ?? '';

  await page.goto(`${address}#table`);
  await (await page.waitForSelector('td input'))?.click();
  const stockKeys = await workOfKeys(page, '1');
  await (await page.waitForSelector('input[aria-label="商品を探す"]'))?.click();
  const redrawings: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    // Leaves 38 rows.
    await page.keyboard.sendCharacter('7');
    redrawings.push(await workOf(page, () => page.keyboard.press('Backspace')));
  }

  await page.goto('about:blank');
  await page.goto(address);
  const openings: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    await page.keyboard.press('Escape');
    await page.waitForSelector('[role=listbox]', { hidden: true });
    const button = await page.waitForSelector('button');
    openings.push(await workOf(page, async () => button?.click()));
  }
  await page.waitForSelector('input[type=search]:focus');
  const brandKeys = await workOfKeys(page, '4');
  return [
    {
      name: 'a key in a stock field, table of 200 products',
      median: stockKeys,
      unit: 'ms',
      limit: FRAME_MILLISECONDS,
    },
    {
      name: 'drawing 162 of its rows anew, after a search',
      median: medianOf(redrawings),
      unit: 'ms',
    },
    { name: 'opening a picker of 5,000 brands', median: medianOf(openings), unit: 'ms' },
    { name: 'a key in its search', median: brandKeys, unit: 'ms', limit: FRAME_MILLISECONDS },
  ];
}
