import react from '@vitejs/plugin-react';
import type { Page } from 'puppeteer-core';
import { build } from 'vite';

/** Shows a page of the test in a window of the running application, in the place of Selvio's own. */
export async function showPageOfTest(page: Page, entryFile: string): Promise<void> {
  const script = await bundledScriptOf(entryFile);
  await page.setRequestInterception(true);
  page.on('request', (request) =>
    request.resourceType() === 'script'
      ? request.respond({ contentType: 'text/javascript', body: script })
      : request.continue(),
  );
  await page.reload();
}

async function bundledScriptOf(entryFile: string): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    plugins: [react()],
    build: {
      write: false,
      modulePreload: false,
      rolldownOptions: { input: entryFile, output: { codeSplitting: false } },
    },
  });
  const [script] = [built].flat().flatMap((one) => ('output' in one ? one.output : []));
  if (script?.type !== 'chunk') throw new Error(`${entryFile} gave no script.`);
  return script.code;
}
