import { expect, test } from 'vitest';
import {
  type ListingFieldDefaultChoice,
  ListingFieldDefaultChoiceKind,
  listingFieldDefaultsEditOf,
} from './listingFieldDefaultsEdit.ts';

const NONE = { kind: 'NONE' };
const value = (enteredText: string): ListingFieldDefaultChoice => ({
  kind: ListingFieldDefaultChoiceKind.CHOSEN_VALUE,
  enteredText,
});
const none: ListingFieldDefaultChoice = { kind: ListingFieldDefaultChoiceKind.NONE };
const unset: ListingFieldDefaultChoice = { kind: ListingFieldDefaultChoiceKind.UNSET };

test.each([
  ['MERCARI', {}, 'brand', none, { brand: NONE }],
  ['MERCARI', { brand: NONE }, 'brand', none, null],
  ['MERCARI', { brand: NONE, size: 'M' }, 'brand', unset, { size: 'M' }],
  ['MERCARI', { brand: '' }, 'brand', unset, null],
  [
    'MERCARI',
    { ship_method: '1', ship_class: '2' },
    'ship_method',
    value('3'),
    { ship_method: '3' },
  ],
  ['MERCARI', { ship_method: '1', ship_class: '2' }, 'ship_method', value('1'), null],
  [
    'MERCARI',
    { return_policy: true, old: null },
    'brand',
    value('5'),
    { return_policy: true, brand: '5' },
  ],
  ['MERCARI', {}, 'size', value('M'), null],
  ['YAHOO_FURIMA', { brand: { brandId: 7 } }, 'brand', value('7'), null],
  ['YAHOO_FURIMA', { brand: { brandId: 7 } }, 'brand', value('8'), { brand: { brandId: '8' } }],
  ['YAHOO_AUCTION', {}, 'period_days', value('５'), { period_days: 5 }],
  ['YAHOO_AUCTION', {}, 'period_days', value('5 日'), null],
  ['YAHOO_AUCTION', {}, 'ship_name', value(' 宅配便 '), { ship_name: '宅配便' }],
  ['YAHOO_AUCTION', { ship_name: '宅配便' }, 'ship_name', value(' '), {}],
])('%s with %j: %s becomes %j', (platformCode, current, fieldName, choice, changed) => {
  const edit = listingFieldDefaultsEditOf({
    platformCode,
    currentDefaultListingFields: current,
    fieldName,
    choice,
    dependentFieldNames: fieldName === 'ship_method' ? ['ship_class'] : [],
  });
  expect(edit?.defaultListingFields ?? null).toEqual(changed);
});
