import type { WebPreferences } from 'electron';
import type { CDPSession, Protocol } from 'puppeteer-core';
import { PRELOAD_WORLD, readPagePreload } from './pagePreload.ts';

/** Has the page tell of what happens in it, and run the preload script before each document. */
export async function preparePage(
  page: CDPSession,
  { additionalArguments = [], backgroundThrottling, preload }: WebPreferences,
): Promise<void> {
  const scripts = preload ? readPagePreload(preload, additionalArguments) : null;
  const addScript = (script: Protocol.Page.AddScriptToEvaluateOnNewDocumentRequest) =>
    page.send('Page.addScriptToEvaluateOnNewDocument', script);
  await Promise.all([
    page.send('Page.enable'),
    page.send('Page.setLifecycleEventsEnabled', { enabled: true }),
    page.send('Runtime.enable'),
    // Otherwise a hidden page counts as one in the background, with slow timers.
    backgroundThrottling === false &&
      page.send('Emulation.setFocusEmulationEnabled', { enabled: true }),
    scripts &&
      page.send('Runtime.addBinding', { name: 'tellHost', executionContextName: PRELOAD_WORLD }),
    scripts && addScript({ source: scripts.pageScript }),
    scripts && addScript({ source: scripts.preloadScript, worldName: PRELOAD_WORLD }),
  ]);
}
