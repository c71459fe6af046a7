import { expect, test } from 'vitest';
import * as z from 'zod/mini';
import { objectsOf, ServerBodyReading } from './serverBodyReading.ts';
import { serverIdOf, terminalIdOf } from './serverIds.ts';
import { listOf, record, time } from './serverRecords.ts';

const reading = new ServerBodyReading('read_product', 200);
const table = { SKU_CODE: 1, JAN_CODE: 2 };

const body = {
  integer: 3,
  fraction: 0.5,
  text: '',
  time: '2026-04-01T09:30:00.5+09:00',
  nothing: null,
  list: [{ text: 'a' }],
  texts: ['a', 'b'],
};

test('gives what the body holds', () => {
  expect({
    integer: reading.integerOf(body, 'integer'),
    fraction: reading.jsonValueOf(body, 'fraction'),
    text: reading.textOf(body, 'text'),
    time: reading.timeOf(body, 'time').toISOString(),
    nothing: reading.nullableTextOf(body, 'nothing'),
    list: objectsOf(reading, body, 'list'),
    texts: reading.ifPresent(body, 'texts', reading.textListOf),
    absent: reading.ifPresent(body, 'absent', reading.textListOf),
    choice: reading.choiceOf({ item: 'JAN_CODE' }, 'item', table),
  }).toEqual({ ...body, time: '2026-04-01T00:30:00.500Z', choice: 2 });
});

const sale = record({ soldAt: time, itemName: z.nullable(z.string()) }, { itemName: 'title' });

test('a description reads the names of the server', () => {
  const sold = { sold_at: '2026-04-01T09:30:00+09:00', title: null, newer: 1 };
  const soldAt = new Date('2026-04-01T00:30:00Z');
  expect(reading.read(sale, sold)).toEqual({ soldAt, itemName: null });
});

test.each([
  [() => reading.read(listOf(sale), [{ sold_at: '5' }]), '0.soldAt が custom でない（"5"）'],
  [() => reading.read(sale, [], 'sale'), 'sale が object でない（[]）'],
  [() => reading.objectOf([], '本文'), '本文 が オブジェクト でない（[]）'],
  [() => reading.integerOf(body, 'fraction'), 'fraction が 整数 でない（0.5）'],
  [() => reading.timeOf({ time: '5' }, 'time'), 'time が 日時の文字 でない（"5"）'],
  [() => reading.nullableTextOf(body, 'absent'), 'absent が 文字 でない（undefined）'],
  [() => reading.ifPresent(body, 'nothing', reading.textOf), 'nothing が 文字 でない（null）'],
  [() => reading.textListOf({ list: ['a', 2] }, 'list'), 'list が 文字 でない（2）'],
  [() => objectsOf(reading, { list: [null] }, 'list'), 'list が オブジェクト でない（null）'],
  [
    () => reading.choiceOf({ item: 'toString' }, 'item', table),
    'item が SKU_CODE・JAN_CODE のどれか でない（"toString"）',
  ],
])('%s fails', (read, mismatch) => {
  expect(read).toThrow(
    expect.objectContaining({
      errorNumber: 'E-SERVERPORT-001',
      messageValues: { operationId: 'read_product', httpStatus: 200, mismatch },
    }),
  );
});

test('a server id survives the way through a text, and nothing else is one', () => {
  const idOf = (text: string) => serverIdOf('read_product', 'productId', text);
  expect(idOf(terminalIdOf(Number.MAX_SAFE_INTEGER))).toBe(9007199254740991);
  for (const text of ['', '0', '01', '-1', '1.5', ' 1', '9007199254740992']) {
    expect(() => idOf(text)).toThrow('E-SERVERPORT-002');
  }
});
