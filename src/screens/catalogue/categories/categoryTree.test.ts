import { expect, test } from 'vitest';
import { chosenCategoryTextOf, shownPathTextOf } from './categoryPaths.ts';
import {
  categoryTreeLinesOf,
  categoryTreePlaceOfChosen,
  chosenCategorySummaryOf,
  matchingCategoriesOf,
  searchedCategoryChoicesOf,
} from './categoryTree.ts';

const OPTIONS = [
  { categoryId: '1', categoryPath: ['靴', 'メンズ'] },
  { categoryId: '2', categoryPath: ['靴', 'メンズ', 'ブーツ'] },
  { categoryId: '3', categoryPath: ['靴', 'メンズ', 'サンダル'] },
  { categoryId: '4', categoryPath: ['靴', 'レディース'] },
  { categoryId: '5', categoryPath: ['靴', 'レディース'] },
  { categoryId: '6', categoryPath: ['その他'] },
  { categoryId: '7', categoryPath: [] },
];

test.each([
  [[], ['靴 >', 'その他 6']],
  [['靴'], ['メンズ 1', 'メンズ >', 'レディース 4', 'レディース 5']],
  [
    ['靴', 'メンズ'],
    ['ブーツ 2', 'サンダル 3'],
  ],
  [['服'], []],
  [['その他', 'メンズ'], []],
])('the tree at %j lists %j', (place, lines) => {
  expect(
    categoryTreeLinesOf(OPTIONS, place).map((line) =>
      line.kind === 'LEAF' ? `${line.categoryName} ${line.categoryId}` : `${line.categoryName} >`,
    ),
  ).toEqual(lines);
});

test.each([
  ['3', ['靴', 'メンズ'], '靴 › メンズ › サンダル', '靴 › メンズ', true],
  ['6', [], 'その他', null, true],
  ['7', [], '不明なカテゴリ（ID 7）', null, true],
  ['9', [], '不明なカテゴリ（ID 9）', null, false],
])('the chosen category %s', (id, place, pathSentence, parentPathSentence, isInOptions) => {
  expect(categoryTreePlaceOfChosen(OPTIONS, id)).toEqual(place);
  expect(chosenCategorySummaryOf(OPTIONS, id)).toMatchObject({
    pathSentence,
    parentPathSentence,
    isInOptions,
  });
});

test('a search finds a category by any level of its path', () => {
  expect(searchedCategoryChoicesOf(OPTIONS, 'ブーツ 靴').shownChoices).toEqual([
    { choiceValue: '2', label: 'ブーツ', supplementText: '靴 › メンズ', groupLabel: null },
  ]);
  expect(matchingCategoriesOf(OPTIONS, 'ﾒﾝｽﾞ')).toMatchObject({
    matchingCount: 3,
    shownCategories: [{ categoryId: '1', fullPathText: '靴 > メンズ' }, {}, {}],
  });
  expect(shownPathTextOf(['a', 'b', 'c', 'd', 'e'])).toBe('c > d > e');
  expect(['3', '7'].map((id) => chosenCategoryTextOf(OPTIONS, id)?.text)).toEqual([
    '靴 > メンズ > サンダル',
    '不明なカテゴリ（ID 7）',
  ]);
});
