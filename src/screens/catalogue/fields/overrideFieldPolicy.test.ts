import { expect, test } from 'vitest';
import {
  decideOverrideSave,
  overrideFieldView,
  shownOverrideTextOf,
} from './overrideFieldPolicy.ts';

test.each([
  [null, '　', { kind: 'UNCHANGED' }],
  ['靴', '', { kind: 'REMOVE_OVERRIDE' }],
  ['靴', ' ', { kind: 'REMOVE_OVERRIDE' }],
  ['靴', '靴', { kind: 'UNCHANGED' }],
  ['靴', '靴 ', { kind: 'SET_OVERRIDE', overrideText: '靴 ' }],
  [null, '𠮷野家の靴', { kind: 'SET_OVERRIDE', overrideText: '𠮷野家の靴' }],
  [
    null,
    '𠮷野家の靴 ',
    { kind: 'REFUSED_INPUT', messageValues: { enteredLength: 6, maximumLength: 5 } },
  ],
])('saved %j, entered %j', (savedOverrideText, enteredText, decision) => {
  const field = { savedOverrideText, inheritedText: '商品名', maximumLength: 5, enteredText };
  expect(decideOverrideSave(field)).toMatchObject(decision);
});

test('a blank field shows and applies the inherited text', () => {
  const field = {
    savedOverrideText: '靴',
    inheritedText: '商品名',
    maximumLength: null,
    enteredText: '靴',
  };
  expect(shownOverrideTextOf(field)).toBe('靴');
  const blankField = { ...field, enteredText: ' ' };
  expect(shownOverrideTextOf(blankField)).toBe('商品名');
  expect(overrideFieldView(blankField)).toEqual({
    inputText: ' ',
    placeholderText: '商品名',
    isOverriding: false,
    canRevert: false,
  });
});
