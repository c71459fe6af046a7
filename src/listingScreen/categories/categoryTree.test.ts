import { expect, test } from 'vitest';
import { categoryTreeLinesOf, categoryTreePlaceOfChosen } from './categoryTree.ts';

const options = [
  { categoryId: '1', categoryPath: ['食器', '皿'] },
  { categoryId: '2', categoryPath: ['食器', '皿', '小皿'] },
  { categoryId: '3', categoryPath: ['食器', '皿', '大皿'] },
  { categoryId: '4', categoryPath: ['食器', '皿'] },
  { categoryId: '5', categoryPath: ['家具'] },
];

test.each([
  [[], ['食器 >', '家具 5']],
  [['食器'], ['皿 1', '皿 >', '皿 4']],
  [
    ['食器', '皿'],
    ['小皿 2', '大皿 3'],
  ],
  [['家具', '皿'], []],
])('lists what stands below %j', (place, lines) => {
  expect(
    categoryTreeLinesOf(options, place).map(
      (line) => `${line.categoryName} ${'categoryId' in line ? line.categoryId : '>'}`,
    ),
  ).toEqual(lines);
});

test('opens where the chosen category is listed', () => {
  expect(categoryTreePlaceOfChosen(options, '2')).toEqual(['食器', '皿']);
  expect(categoryTreePlaceOfChosen(options, '9')).toEqual([]);
});
