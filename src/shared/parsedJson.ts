/** Undefined for anything but a JSON text. No JSON text itself gives undefined. */
export function parsedJsonOf(text: unknown): unknown {
  if (typeof text !== 'string') return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
