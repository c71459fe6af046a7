/** Gives the payload of a JWT. The signature isn't checked: only the server has to trust the token. */
export function decodeJwtPayload(token: unknown): Readonly<Record<string, unknown>> | null {
  const parts = typeof token === 'string' ? token.split('.') : [];
  const payloadText = parts.length === 3 ? parts[1] : undefined;
  if (payloadText === undefined) return null;
  try {
    const payload: unknown = JSON.parse(
      atob(payloadText.replaceAll('-', '+').replaceAll('_', '/')),
    );
    const isObject = typeof payload === 'object' && payload !== null && !Array.isArray(payload);
    return isObject ? { ...payload } : null;
  } catch {
    return null;
  }
}

/** Null for a token that names nobody. */
export function sellerIdOfToken(token: unknown): string | null {
  const userId = decodeJwtPayload(token)?.user_id;
  return typeof userId === 'number' || typeof userId === 'string' ? String(userId) : null;
}

/** Seconds since 1970. */
export function decodeJwtExpSeconds(token: unknown): number | null {
  const expSeconds = decodeJwtPayload(token)?.exp;
  return typeof expSeconds === 'number' && Number.isFinite(expSeconds) ? expSeconds : null;
}
