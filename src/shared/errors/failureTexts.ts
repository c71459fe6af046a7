/** Takes credentials out of a text before it is logged or counted. */
export function scrub(text: string): string {
  return SECRET_PATTERNS.reduce((left, pattern) => left.replace(pattern, '[REDACTED]'), text);
}

export function errorName(failure: unknown): string {
  if (failure instanceof Error) return failure.name || 'Error';
  const { code, name, status }: Readonly<Record<string, unknown>> = Object(failure);
  if (typeof name === 'string' && name !== '') return name;
  if (typeof code === 'string' && code !== '') return code;
  return typeof status === 'number' ? `HTTP${status}` : 'Unknown';
}

export function errorMessage(failure: unknown): string {
  if (failure instanceof Error) return failure.message || String(failure);
  if (typeof failure === 'string') return failure;
  try {
    return JSON.stringify(failure) ?? String(failure);
  } catch {
    return String(failure);
  }
}

/** With the stack where there is one, and without credentials. */
export function failureTextOf(failure: unknown): string {
  return scrub((failure instanceof Error && failure.stack) || errorMessage(failure));
}

/** In a JSON text within another one, backslashes stand before the quotes. */
const SECRET_PATTERNS: readonly RegExp[] = [
  // Headers, to the end of their line.
  /(?:authorization|(?:set-)?cookie)\\*['"]?[ \t]*[:=].*/gi,
  /bearer\s+[\w.~+/=-]{8,}/gi,
  // Every JWT begins so.
  /eyJ[\w.-]{16,}/g,
  // Named secrets; a quoted one goes to its closing quote.
  /(?:access_token|refresh_token|id_token|api_?key|secret|password|passwd|dpop|csrf[_-]?token|session[_-]?id)\\*['"]?\s*[:=]\s*(?:\\*"(?:\\.|[^"\\])*"?|\\*'(?:\\.|[^'\\])*'?|[^\s,;&"']*)/gi,
];
