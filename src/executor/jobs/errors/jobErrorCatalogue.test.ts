import { expect, test } from 'vitest';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';

const tables = import.meta.glob<Record<string, Record<string, ErrorNumberEntry>>>(
  '../**/*ErrorNumber.ts',
  { eager: true },
);

test('a number leads to one entry only', () => {
  const numbers = Object.values(tables)
    .flatMap((exported) => Object.values(exported))
    .flatMap((table) => Object.values(table))
    .map(({ number }) => number);
  expect(numbers).toContain('E-JOB-001');
  expect(numbers.filter((number, index) => numbers.indexOf(number) !== index)).toEqual([]);
});
