import { readFileSync } from 'node:fs';
import { release } from 'node:os';
import { pathToFileURL } from 'node:url';
import { joinWorlds } from './worldBridge.ts';

/** The preload script's world in a page, beside the page's own. */
export const PRELOAD_WORLD = 'selvio-preload';

type PagePreload = {
  /** Runs in the page's own world, before the preload script. */
  readonly pageScript: string;
  readonly preloadScript: string;
};

export function readPagePreload(path: string, additionalArguments: readonly string[]): PagePreload {
  const worldBridgeName = crypto.randomUUID();
  const process = {
    type: 'renderer',
    platform: globalThis.process.platform,
    argv: [globalThis.process.execPath, ...additionalArguments],
    contextIsolated: true,
    sandboxed: true,
  };
  return {
    pageScript: inTopFrame(`(${joinWorlds})(${JSON.stringify(worldBridgeName)}, 'page');`),
    preloadScript: inTopFrame(`((process, worldBridgeName, tellHost, module, exports) => {
${readFileSync(path, 'utf8')}
})(
  { ...${JSON.stringify(process)}, getSystemVersion: () => ${JSON.stringify(release())} },
  ${JSON.stringify(worldBridgeName)}, globalThis.tellHost, { exports: {} }, {}
);
//# sourceURL=${pathToFileURL(path)}`),
  };
}

function inTopFrame(script: string): string {
  return `if (window === window.parent) ${script}`;
}
