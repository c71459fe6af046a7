import { expect, test } from 'vitest';
import {
  choiceGroupsOf,
  chosenChoiceLabelOf,
  isSearchFieldShown,
  matchingChoiceCountTextOf,
  matchingChoicesOf,
  movedActiveIndexOf,
} from './searchableChoices.ts';

const CHOICES = [
  choiceOf('nike', 'Nike エア', '靴', 'スポーツ'),
  choiceOf('gap', 'GAP', 'ガーデン', null),
  choiceOf('adidas', 'Adidas', null, 'スポーツ'),
];

test.each([
  ['', ['nike', 'gap', 'adidas']],
  ['　 ', ['nike', 'gap', 'adidas']],
  ['ｎＩＫＥ', ['nike']],
  ['靴　ｴｱ', ['nike']],
  ['靴 gap', []],
  ['ｶﾞｰﾃﾞﾝ', ['gap']],
  ['がーでん', []],
  ['スポーツ', ['nike', 'adidas']],
])('「%s」 finds %j', (searchText, values) => {
  const { matchingCount, shownChoices } = matchingChoicesOf(CHOICES, searchText);
  expect(shownChoices.map((choice) => choice.choiceValue)).toEqual(values);
  expect(matchingCount).toBe(values.length);
});

test.each([
  [0, '当てはまるブランドがありません。言葉を変えてください。'],
  [50, null],
  [51, '51 件のうち 50 件を出しています。言葉を足して絞り込んでください。'],
])('%i matches', (count, text) => {
  const choices = Array.from({ length: count }, (_, index) => choiceOf(`${index}`, '靴'));
  expect(matchingChoiceCountTextOf(matchingChoicesOf(choices, '靴'), 'ブランド')).toBe(text);
});

test('a search field is offered from 8 choices on', () => {
  expect([7, 8].map(isSearchFieldShown)).toEqual([false, true]);
});

test.each([
  [2, 'ArrowDown', 3, 2],
  [0, 'ArrowUp', 3, 0],
  [-1, 'ArrowUp', 3, 0],
  [-1, 'ArrowDown', 3, 0],
  [5, 'ArrowUp', 3, 2],
  [5, 'ArrowDown', 3, 2],
  [5, 'a', 3, 2],
  [0, 'End', 3, 2],
  [2, 'Home', 3, 0],
  [1, 'End', 0, -1],
])('from %i, %s among %i choices goes to %i', (activeIndex, key, count, movedIndex) => {
  expect(movedActiveIndexOf(activeIndex, key, count)).toBe(movedIndex);
});

test.each([
  ['', null],
  [null, null],
  ['gap', { text: 'GAP', isInChoices: true }],
  ['9', { text: '不明なブランド（ID 9）', isInChoices: false }],
])('the chosen value %j reads %j', (chosenValue, label) => {
  expect(chosenChoiceLabelOf(CHOICES, chosenValue, 'ブランド')).toEqual(label);
});

test('a group that comes back stands twice', () => {
  const choices = ['A', 'A', null, 'A'].map((group, index) =>
    choiceOf(`${index}`, '', null, group),
  );
  expect(
    choiceGroupsOf(choices).map(({ groupLabel, choices }) => [groupLabel, choices.length]),
  ).toEqual([
    ['A', 2],
    [null, 1],
    ['A', 1],
  ]);
});

function choiceOf(
  choiceValue: string,
  label: string,
  supplementText: string | null = null,
  groupLabel: string | null = null,
) {
  return { choiceValue, label, supplementText, groupLabel };
}
