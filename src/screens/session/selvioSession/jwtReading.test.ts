import { expect, test } from 'vitest';
import { decodeJwtExpSeconds, decodeJwtPayload } from './jwtReading.ts';

const tokenOf = (payload: unknown) =>
  `header.${Buffer.from(JSON.stringify(payload)).toString('base64url')}.signature`;

test('reads the payload of a token, and of nothing else', () => {
  // Base64url without its closing signs, and with both of its own characters.
  const payload = { exp: 5, name: '>>>???~~~' };
  expect(tokenOf(payload)).toMatch(/-.*_/);
  expect(decodeJwtPayload(tokenOf(payload))).toEqual(payload);
  expect(decodeJwtExpSeconds(tokenOf(payload))).toBe(5);
  expect(decodeJwtExpSeconds(tokenOf({ exp: '5' }))).toBeNull();
  for (const token of [null, '', 'header.e30', 'a.%.b', tokenOf([1]), `${tokenOf({})}.more`]) {
    expect(decodeJwtPayload(token)).toBeNull();
  }
});
