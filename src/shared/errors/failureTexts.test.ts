import { expect, test } from 'vitest';
import { scrub } from './failureTexts.ts';

test.each([
  ['Cookie: a=1; b=2\nHost: x', '[REDACTED]\nHost: x'],
  ['got "authorization": "Bearer abcdefgh"', 'got "[REDACTED]'],
  ['sent bearer abc.def~ghi to x', 'sent [REDACTED] to x'],
  ['token eyJhbGciOiJIUzI1NiJ9.payload-x', 'token [REDACTED]'],
  ['?user=a&password=secret&page=2', '?user=a&[REDACTED]&page=2'],
  ['{"password": "with a \\" blank", "page": 2}', '{"[REDACTED], "page": 2}'],
  [JSON.stringify({ body: '{"password":"a b","page":2}' }), '{"body":"{\\"[REDACTED]}'],
  ['商品 5 が見つかりません', '商品 5 が見つかりません'],
])('%j', (text, scrubbed) => {
  expect(scrub(text)).toBe(scrubbed);
});
