import { globSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';

test('no two errors of the application share a number', () => {
  const source = resolve(import.meta.dirname, '..');
  const numbers = globSync('**/*.ts', { cwd: source })
    .filter((file) => !file.endsWith('.test.ts'))
    .flatMap(
      (file) => readFileSync(join(source, file), 'utf8').match(/\bnumber: 'E-[^']+'/g) ?? [],
    );
  expect(numbers.length).toBeGreaterThan(0);
  expect(numbers.filter((number, index) => numbers.indexOf(number) !== index)).toEqual([]);
});
