import { expect, test } from 'vitest';
import { findScreenSampleCatalogMistakes } from '#screens/kit/samples/screenSamples.ts';
import { readScreenSampleCatalog } from './screenSampleCatalog.ts';

test('every sample file can be read and the catalogue is sound', async () => {
  const unreadableFiles: string[] = [];
  const catalog = await readScreenSampleCatalog((file, reason) =>
    unreadableFiles.push(`${file}: ${reason}`),
  );
  expect(unreadableFiles).toEqual([]);
  expect(findScreenSampleCatalogMistakes(catalog)).toEqual([]);
});
