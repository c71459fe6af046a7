import { afterEach, expect, test, vi } from 'vitest';
import {
  japanTimeInputTextOf,
  japanTimeTextOf,
  japanTimeWithWeekdayTextOf,
  readJapanTimeText,
} from './japanTimePolicy.ts';

const NOW = new Date('2026-03-05T00:00:00Z'); // 9:00 in Japan

afterEach(() => vi.unstubAllEnvs());

test.each(['UTC', 'America/New_York', 'Asia/Tokyo'])('a PC in %s shows Japan time', (zone) => {
  vi.stubEnv('TZ', zone);
  const moment = new Date('2026-12-31T15:00:30Z');
  expect(japanTimeInputTextOf(moment)).toBe('2027-01-01T00:00');
  expect(japanTimeTextOf(moment)).toBe('2027年1月1日 00:00');
  expect(japanTimeWithWeekdayTextOf(moment, NOW)).toBe('2027/1/1(金) 0:00');
  expect(japanTimeWithWeekdayTextOf(NOW, NOW)).toBe('3/5(木) 9:00');
  expect(readJapanTimeText('2027-01-01T00:00:30', NOW)).toEqual({ kind: 'READ', time: moment });
});

test.each([
  ['　', 'EMPTY_FIELD'],
  [' 2026-03-05T09:01 ', 'READ'],
  ['2026-03-05T09:00', 'NOT_FUTURE'],
  ['2028-02-29T00:00', 'READ'],
  ['2024-02-29T00:00', 'NOT_FUTURE'],
  ['0202-03-05T09:00', 'NOT_FUTURE'],
  ...[
    '2027-02-29T00:00',
    '2027-04-31T00:00',
    '2027-13-01T00:00',
    '2027-01-00T00:00',
    '2027-01-01T24:00',
    '2027-01-01T23:60',
    '2027-01-01T23:59:60',
    '2027-01-01T9:00',
    '2027-01-01 09:00',
    '2027-01-01T09:00Z',
    '２０２７-01-01T09:00',
    '12027-01-01T09:00',
  ].map((text) => [text, 'UNREADABLE']),
])('「%s」 is %s', (text, kind) => {
  expect(readJapanTimeText(`${text}`, NOW).kind).toBe(kind);
});
