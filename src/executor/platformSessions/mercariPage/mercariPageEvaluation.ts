import { pageScriptOf } from '#executor/platformSessions/pages/pageScript.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

export type MercariPageBrowser = Pick<WindowBridge, 'mercariChromeEval'>;

/** Fails when there is no browser, or no page in it that runs the function. */
export async function evaluateInMercariPage(
  browser: MercariPageBrowser,
  functionText: string,
  value?: unknown,
): Promise<unknown> {
  if (!browser.mercariChromeEval) throw new Error('mercariChromeEval is not available');
  return browser.mercariChromeEval(pageScriptOf(functionText, value));
}
