import { RAKUMA_FLIGHT_JS } from './rakumaFlightScript.ts';
import { RAKUMA_SESSION_ACTION_JS } from './rakumaSessionActionScript.ts';

/**
 * Runs in Rakuma's page: finds how the page saves listings, which changes with every release of the
 * site. Declarations only; callers name `rakumaDetect`, `__rakumaFlight` and `__rakumaFlightReady`.
 */
export const RAKUMA_BOOTSTRAP = `${RAKUMA_FLIGHT_JS}${RAKUMA_SESSION_ACTION_JS}${String.raw`
const __RK_SCAN_POLL_MS = 150;
const __RK_SCAN_STABLE_MS = 1500;
const __RK_SCAN_MAX_MS = 12000;

async function rakumaDetect(force) {
  const source = [...document.querySelectorAll('script')]
    .map(({ src }) => src || '')
    .find((src) => src.includes('dpl='));
  const dpl = source ? /dpl=([^&"]*)/.exec(source)[1] : '';
  const endpoint = location.pathname;
  const known = self.__rakumaCfg;
  if (known && !force && known.dpl === dpl && known.endpoint === endpoint) return known;

  const flight = __rakumaFlight();
  if (!flight) __rakumaFail('flight', 'RSC ペイロードを取得できない');
  const reference = /"isSameUserSession":"(\$[^0-9a-f"])([0-9a-f]+)"/.exec(flight);
  if (!reference) __rakumaFail('isSameUserSession 参照', '現在ページ ' + endpoint);
  const session = __rakumaSessionActionOf(flight, reference[2]);
  const scan = await __rakumaScanActionIds();
  if (!scan.uploadActionId && !scan.createActionId && !scan.draftActionId) {
    __rakumaFail(
      'action ID',
      'webpack モジュール ' + scan.moduleCount + ' 件から 1 つも特定できない' +
        ' (waitedMs=' + scan.waitedMs + ' 件数推移=' + scan.trail.join('→') + ')',
    );
  }
  self.__rakumaCfg = {
    endpoint,
    uploadActionId: scan.uploadActionId,
    createActionId: scan.createActionId,
    draftActionId: scan.draftActionId,
    sessionActionId: session.actionId,
    token: session.token,
    refMarker: reference[1],
    promiseMarker: session.boundReference.replace(/[0-9a-f]+$/, ''),
    formDataMarker: __rakumaFormDataMarkerOf(scan.sources),
    formFieldPrefix: '_',
    routerTree: __rakumaRouterTreeHeaderOf(flight),
    dpl,
    sessionActionReading: session.sessionActionReading,
    moduleCount: scan.moduleCount,
  };
  return self.__rakumaCfg;
}

function __rakumaFormDataMarkerOf(sources) {
  const pattern =
    /instanceof FormData[\s\S]{0,200}?"(\$[^0-9a-f"])"\s*\+\s*[^;,"]{1,40}?\.toString\(16\)/;
  for (const source of sources) {
    const found = pattern.exec(source);
    if (found) return found[1];
  }
  return '$K';
}

/** Rakuma refuses an action whose tree differs from what its own page sends. */
function __rakumaRouterTreeHeaderOf(flight) {
  try {
    const initialTree = flight.indexOf('"initialTree":');
    if (initialTree !== -1) {
      const treeText = __rakumaSliceBalanced(flight, flight.indexOf('[', initialTree), '[', ']');
      return encodeURIComponent(JSON.stringify(__rakumaRouterTree(JSON.parse(treeText))));
    }
    const firstRow = /(?:^|\n)0:(?=\{"P":)/.exec(flight);
    if (!firstRow) return null;
    const start = firstRow.index + firstRow[0].length;
    const page = JSON.parse(__rakumaSliceBalanced(flight, start, '{', '}'));
    return encodeURIComponent(JSON.stringify(__rakumaRouterTree(page.f[0][0])));
  } catch {
    return null;
  }
}

function __rakumaRouterTree(node) {
  const [segment, routes, , , fifth] = node;
  const children = Object.entries(routes || {}).map(([name, child]) => [
    name,
    __rakumaRouterTree(child),
  ]);
  const isFifthKept = fifth !== undefined && fifth !== null && fifth !== '$undefined';
  return [segment, Object.fromEntries(children), null, null, isFifthKept ? fifth : 0];
}

function __rakumaSliceBalanced(text, start, opening, closing) {
  let depth = 0;
  let isInString = false;
  for (let position = start; position >= 0 && position < text.length; position += 1) {
    const character = text[position];
    if (isInString) {
      if (character === '\\') position += 1;
      else if (character === '"') isInString = false;
    } else if (character === '"') isInString = true;
    else if (character === opening) depth += 1;
    else if (character === closing) {
      depth -= 1;
      if (depth === 0) return text.slice(start, position + 1);
    }
  }
  throw new Error('balanced slice failed');
}

/** The page's modules arrive little by little, so one look may come too early. */
async function __rakumaScanActionIds() {
  const startedAt = Date.now();
  const found = {};
  const trail = [];
  let moduleCount = 0;
  let grownAt = startedAt;
  for (;;) {
    const sources = __rakumaModuleSources();
    for (const source of sources) __rakumaFindActionIds(source, found);
    const now = Date.now();
    if (sources.length > moduleCount || trail.length === 0) grownAt = now;
    moduleCount = sources.length;
    if (trail.at(-1) !== moduleCount) trail.push(moduleCount);
    const waitedMs = now - startedAt;
    const isEveryIdFound = found.uploadActionId && found.createActionId && found.draftActionId;
    if (isEveryIdFound || now - grownAt >= __RK_SCAN_STABLE_MS || waitedMs >= __RK_SCAN_MAX_MS) {
      return { ...found, sources, moduleCount, waitedMs, trail };
    }
    await new Promise((resolve) => setTimeout(resolve, __RK_SCAN_POLL_MS));
  }
}

/** The field names are sent to Rakuma's server, so they outlive the shortening of its scripts. */
function __rakumaFindActionIds(source, found) {
  if (!/tempImgId:|itemRequestBody:|draftsBody:/.test(source)) return;
  const assignments = source.matchAll(
    new RegExp('(\\w+)=\\(0,\\w+\\.\\$\\)\\("(' + __RK_ACTION_ID + ')"\\)', 'g'),
  );
  const idByName = new Map([...assignments].map(([, name, id]) => [name, id]));
  const idOfCall = (...patterns) => {
    const call = patterns.map((pattern) => pattern.exec(source)).find(Boolean);
    if (!call) return undefined;
    const assigned = new RegExp(
      '\\b' + call[1] + '\\s*=\\s*[^;\\n]{0,160}?"(' + __RK_ACTION_ID + ')"',
    );
    return idByName.get(call[1]) || (assigned.exec(source) || [])[1];
  };
  found.uploadActionId ||= idOfCall(
    /(\w+)\(\{tempImgId:[^}]*?formData:/,
    /(\w+)\(\{tempImgId:/,
  );
  found.createActionId ||= idOfCall(/(\w+)\(\{itemRequestBody:/);
  found.draftActionId ||= idOfCall(/(\w+)\(\{draftsBody:/);
}

function __rakumaModuleSources() {
  let load;
  try {
    const name = '__rkprobe_' + Math.random().toString(36).slice(2);
    self.webpackChunk_N_E.push([[name], {}, (pageRequire) => { load = pageRequire; }]);
  } catch (failure) {
    throw new Error('webpack require 取得に失敗: ' + ((failure && failure.message) || failure));
  }
  if (!load || !load.m) throw new Error('webpack module map (req.m) が見つからない');
  return Object.values(load.m).map((pageModule) => {
    try {
      return String(pageModule);
    } catch {
      return '';
    }
  });
}
`}`;
