import { expect, test } from 'vitest';
import * as z from 'zod/mini';
import { ServerBodyReading } from './serverBodyReading.ts';
import { serverIdOf, terminalIdOf } from './serverIds.ts';
import { listOf, record, time } from './serverRecords.ts';

const reading = new ServerBodyReading('read_product', 200);
const sale = record({ soldAt: time, itemName: z.nullable(z.string()) }, { itemName: 'title' });

test('a description reads the names of the server', () => {
  const sold = { sold_at: '2026-04-01T09:30:00+09:00', title: null, newer: 1 };
  const soldAt = new Date('2026-04-01T00:30:00Z');
  expect(reading.read(sale, sold)).toEqual({ soldAt, itemName: null });
});

test.each([
  [() => reading.read(listOf(sale), [{ sold_at: '5' }]), '0.soldAt が custom でない（"5"）'],
  [() => reading.read(sale, [], 'sale'), 'sale が object でない（[]）'],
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
