import { RAKUMA_LOGIN_PAGE_PATH_PATTERN } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';

/** Stands in the failure of a script whose page led to the login. */
export const LOGIN_PAGE_MARK = 'ログインのページ';

/** Also when a page never gets ready its script runs, and says itself what is missing. */
const READINESS_JS = `
function __selvioIsRakumaPageReady() {
  try {
    const queue = self.webpackChunk_N_E;
    return Array.isArray(queue) && queue.push !== Array.prototype.push && __rakumaFlightReady();
  } catch {
    return false;
  }
}

async function __selvioWaitUntilRakumaPageReady() {
  const startedAt = Date.now();
  while (!__selvioIsRakumaPageReady() && Date.now() - startedAt < 10000) {
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}
`;

/** The text of a script that gives the expression's value once the page's own scripts have run. */
export function rakumaDetectionAfterReadinessCodeOf(
  detectionScript: string,
  expression: string,
): string {
  return `(async () => {
if (${RAKUMA_LOGIN_PAGE_PATH_PATTERN}.test(location.pathname)) throw new Error('${LOGIN_PAGE_MARK}');
${detectionScript}
${READINESS_JS}
await __selvioWaitUntilRakumaPageReady();
return ${expression};
})()`;
}
