import { createHmac, randomUUID } from 'node:crypto';

type TokenKind = 'access' | 'refresh';

const REFRESH_TOKEN_LIFE_SECONDS = 30 * 24 * 3600;

export type SellerLogin = {
  readonly userId: number;
  /** Stays the same as long as a device renews its tokens. */
  readonly loginId: string;
};

/** Tokens outlive a restart of the local server, so that a developer stays logged in. */
export function newAccessToken(
  userId: number,
  lifeSeconds: number,
  loginId: string = randomUUID(),
): string {
  return tokenOf('access', { userId, loginId }, lifeSeconds);
}

export function newRefreshToken(userId: number, loginId: string = randomUUID()): string {
  return tokenOf('refresh', { userId, loginId }, REFRESH_TOKEN_LIFE_SECONDS);
}

/** Null for a token that is not valid, or not any more. The windows judge by the same clock. */
export function loginOfToken(kind: TokenKind, token: string): SellerLogin | null {
  const [header = '', payload = '', signature] = token.split('.');
  if (signature !== signatureOf(`${header}.${payload}`)) return null;
  const content = JSON.parse(Buffer.from(payload, 'base64url').toString());
  return content.token_type === kind && content.exp * 1000 > Date.now()
    ? { userId: content.user_id, loginId: content.login_id }
    : null;
}

function tokenOf(kind: TokenKind, { loginId, userId }: SellerLogin, lifeSeconds: number): string {
  const partOf = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
  const content = `${partOf({ alg: 'HS256', typ: 'JWT' })}.${partOf({
    token_type: kind,
    user_id: userId,
    login_id: loginId,
    exp: Math.floor(Date.now() / 1000) + lifeSeconds,
    jti: randomUUID(),
  })}`;
  return `${content}.${signatureOf(content)}`;
}

function signatureOf(content: string): string {
  return createHmac('sha256', 'only for the local server').update(content).digest('base64url');
}
