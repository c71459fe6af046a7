import { createHmac, randomUUID } from 'node:crypto';

type TokenKind = 'access' | 'refresh';

const REFRESH_TOKEN_LIFE_SECONDS = 30 * 24 * 3600;

/** Tokens outlive a restart of the local server, so that a developer stays logged in. */
export function newAccessToken(userId: number, lifeSeconds: number): string {
  return tokenOf('access', userId, lifeSeconds);
}

export function newRefreshToken(userId: number): string {
  return tokenOf('refresh', userId, REFRESH_TOKEN_LIFE_SECONDS);
}

/** Null for a token that is not valid, or not any more. The windows judge by the same clock. */
export function userIdOfToken(kind: TokenKind, token: string): number | null {
  const [header = '', payload = '', signature] = token.split('.');
  if (signature !== signatureOf(`${header}.${payload}`)) return null;
  const content = JSON.parse(Buffer.from(payload, 'base64url').toString());
  return content.token_type === kind && content.exp * 1000 > Date.now() ? content.user_id : null;
}

function tokenOf(kind: TokenKind, userId: number, lifeSeconds: number): string {
  const partOf = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
  const content = `${partOf({ alg: 'HS256', typ: 'JWT' })}.${partOf({
    token_type: kind,
    user_id: userId,
    exp: Math.floor(Date.now() / 1000) + lifeSeconds,
    jti: randomUUID(),
  })}`;
  return `${content}.${signatureOf(content)}`;
}

function signatureOf(content: string): string {
  return createHmac('sha256', 'only for the local server').update(content).digest('base64url');
}
