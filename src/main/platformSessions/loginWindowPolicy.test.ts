import { expect, test } from 'vitest';
import { decideLoginWindowStep } from './loginWindowPolicy.ts';

test.each([
  ['https://fril.jp/users/sign_in', null, 'ASK_EXECUTOR'],
  ['https://fril.jp/', 'CONFIRMED', 'CLOSE'],
  ['https://fril.jp/', 'LOGGED_OUT', 'KEEP_OPEN'],
  ['https://fril.jp/', 'UNDETERMINED', 'KEEP_OPEN'],
  ['https://login.example.com/', null, 'KEEP_OPEN'],
])('a login window at %s with the verdict %s: %s', (address, loginCheckVerdict, step) => {
  expect(decideLoginWindowStep({ platformKey: 'RAKUMA', address, loginCheckVerdict })).toBe(step);
});
