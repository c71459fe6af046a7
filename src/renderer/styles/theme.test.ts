import { globSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { expect, test } from 'vitest';

test("no view uses a colour of Tailwind's own palette, which is off and draws nothing", () => {
  const source = resolve(import.meta.dirname, '../..');
  const uses = globSync('**/*.{ts,tsx}', { cwd: source }).flatMap((file) =>
    [
      ...readFileSync(resolve(source, file), 'utf8').matchAll(
        /\b(?:bg|text|border|ring|divide|outline|fill|stroke|from|via|to)-[a-z]+-(?:50|[1-9]00|950)\b/g,
      ),
    ].map(([colour]) => `${file}: ${colour}`),
  );
  expect(uses).toEqual([]);
});
