/**
 * Works out what follows from a record and a few settings once, until either of them changes. A record that
 * the running step may still change is worked out anew each time.
 */
export function derivedOnce<Source extends object, Settings, Derived>(
  derive: (source: Source, settings: Settings) => Derived,
): (source: Source, settings: Settings) => Derived {
  const known = new WeakMap<Source, { readonly settings: string; readonly derived: Derived }>();
  return (source, settings) => {
    if (!Object.isFrozen(source)) return derive(source, settings);
    const settingsText = textOf(settings);
    const earlier = known.get(source);
    if (earlier?.settings === settingsText) return earlier.derived;
    const derived = derive(source, settings);
    known.set(source, { settings: settingsText, derived });
    return derived;
  };
}

const textsOfFrozen = new WeakMap<object, string>();

/** Keeps the text of settings that last: the same ones are asked about for every product. */
function textOf(settings: unknown): string {
  const isLasting = typeof settings === 'object' && settings !== null && Object.isFrozen(settings);
  const known = isLasting ? textsOfFrozen.get(settings) : undefined;
  if (known !== undefined) return known;
  const text = JSON.stringify(settings) ?? '';
  if (isLasting) textsOfFrozen.set(settings, text);
  return text;
}
