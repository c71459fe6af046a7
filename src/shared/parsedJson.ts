/** Undefined for what is no JSON text, which no JSON text says. */
export function parsedJsonOf(text: unknown): unknown {
  if (typeof text !== 'string') return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
