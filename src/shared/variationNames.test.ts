import { expect, test } from 'vitest';
import { isVariationNameTaken, variationIdsWithSharedNameOf } from './variationNames.ts';

test.each<[string | null, string | null, boolean]>([
  ['Ｔシャツ', 'tシャツ ', true],
  ['Tシャツ', 'T シャツ', false],
  [null, null, false],
  ['　', ' ', false],
])('%j and %j are the same name: %s', (name, otherName, isSame) => {
  expect(isVariationNameTaken(name, [otherName])).toBe(isSame);
  const variations = [name, '赤', otherName].map((one, index) => ({
    variationId: index,
    name: one,
  }));
  expect([...variationIdsWithSharedNameOf(variations)]).toEqual(isSame ? [0, 2] : []);
});
