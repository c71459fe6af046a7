/**
 * Runs in Rakuma's page: the data stream that the page's own scripts were given. Declarations only.
 * Once the page has emptied its list, the scripts that filled it are run again, away from the page.
 */
export const RAKUMA_FLIGHT_JS = String.raw`
function __rakumaFlight() {
  const entries = Array.isArray(self.__next_f) ? self.__next_f : [];
  const live = entries.map((entry) => entry && entry[1]).filter((text) => typeof text === 'string');
  return live.join('') || __rakumaFlightFromDom();
}

function __rakumaFlightReady() {
  try {
    return __rakumaFlight().includes('isSameUserSession');
  } catch {
    return false;
  }
}

function __rakumaFlightFromDom() {
  const chunks = [];
  for (const { textContent } of document.querySelectorAll('script')) {
    if (!textContent || !textContent.includes('__next_f.push')) continue;
    const collected = __rakumaChunksOfRunScript(textContent);
    chunks.push(...(collected.length > 0 ? collected : __rakumaChunksInScriptText(textContent)));
  }
  return chunks.join('');
}

function __rakumaChunksOfRunScript(scriptText) {
  const chunks = [];
  const push = (entry) => {
    if (entry && typeof entry[1] === 'string') chunks.push(entry[1]);
  };
  const collector = { __next_f: { push } };
  try {
    new Function('self', 'globalThis', 'window', scriptText)(collector, collector, collector);
    return chunks;
  } catch {
    return [];
  }
}

function __rakumaChunksInScriptText(scriptText) {
  const calls = scriptText.matchAll(
    /__next_f\.push\(\s*\[\s*\d+\s*,\s*("(?:[^"\\]|\\[\s\S])*")/g,
  );
  return [...calls].flatMap(([, literal]) => {
    try {
      return [JSON.parse(literal)];
    } catch {
      return [];
    }
  });
}
`;
