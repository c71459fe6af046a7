import { expect, test } from 'vitest';
import {
  fieldOf,
  idTextOf,
  mercariTimeOf,
  parseMercariResponseBody,
} from './mercariResponseBody.ts';
import { readMercariSessionAccount } from './mercariSessionAccount.ts';

test.each([
  ['{"id":12345678901234567}', { id: '12345678901234567' }],
  ['[-1234567890123456,123456789012345]', ['-1234567890123456', 123456789012345]],
  ['[1234567890123456.5,1234567890123456e0]', [1234567890123456.5, 1234567890123456]],
  [
    String.raw`{"a\"1234567890123456":"1234567890123456 \\"}`,
    { 'a"1234567890123456': '1234567890123456 \\' },
  ],
  ['<html>', undefined],
  ['{"open: 1234567890123456', undefined],
])('parses %s', (bodyText, body) => {
  expect(parseMercariResponseBody(bodyText)).toEqual(body);
});

test('fields are read through objects only', () => {
  expect(fieldOf({ data: { id: 1 } }, ['data', 'id'])).toBe(1);
  expect(fieldOf({ data: [{ id: 1 }] }, ['data', '0', 'id'])).toBeUndefined();
  expect(fieldOf({}, ['toString'])).toBeUndefined();
  expect([idTextOf(15), idTextOf('x'), idTextOf(''), idTextOf(1.5)]).toEqual([
    '15',
    'x',
    null,
    null,
  ]);
  expect(readMercariSessionAccount({ data: { id: 15, name: '店' } })).toEqual({
    externalAccountId: '15',
    displayName: '店',
  });
  expect(readMercariSessionAccount({ data: { id: 15, name: '' } })).toBeNull();
});

test.each([
  ['2024-05-06T07:08:09.123456789Z', '2024-05-06T07:08:09.123Z'],
  ['2024-05-06T07:08:09+09:00', '2024-05-05T22:08:09.000Z'],
  ['2024-05-06T07:08:09', undefined],
  ['2024-13-06T07:08:09Z', undefined],
  [1_700_000_000, undefined],
])('the time %s is %s', (value, time) => {
  expect(mercariTimeOf(value)?.toISOString()).toBe(time);
});
