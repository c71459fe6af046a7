import { expect, test } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import {
  ListingFieldsSaveTiming,
  listingFieldsSaveTimingOf,
} from '#screens/product/listingFields/listingFieldsSaveTiming.ts';
import { buildListingFieldsEdit } from './listingFieldsEdit.ts';
import { NONE_CHOSEN_MARK } from './listingFieldValues.ts';

test.each<[string, string, unknown, string, unknown]>([
  ['YAHOO_AUCTION', 'period_days', null, '１２３', 123],
  ['YAHOO_AUCTION', 'period_days', '12', '12', 12],
  ['YAHOO_AUCTION', 'period_days', 12, '12', undefined],
  ['YAHOO_AUCTION', 'closing_ymd', null, '2026-02-30', '2026-02-30'],
  ['YAHOO_AUCTION', 'ship_fee', 800, ' 800 ', undefined],
  ['MERCARI', 'size', '', ' 　', undefined],
  ['MERCARI', 'size', 'M', '', null],
  ['MERCARI', 'brand', NONE_CHOSEN_MARK, '', null],
  ['MERCARI', 'brand', NONE_CHOSEN_MARK, '12', '12'],
  ['YAHOO_FURIMA', 'brand', { brandId: 1234 }, '1234', undefined],
  ['YAHOO_FURIMA', 'brand', { brandId: 1234 }, ' 5678 ', { brandId: '5678' }],
  ['YAHOO_FURIMA', 'brand', { brandId: 1234 }, '', null],
  ['YAHOO_FURIMA', 'brand', NONE_CHOSEN_MARK, '', null],
])('%s %s with %j saved and %j entered sends %j', (platform, name, saved, entered, sent) => {
  expect(buildListingFieldsEdit(platform, { [name]: saved }, { [name]: entered }, [])).toEqual({
    isReady: true,
    fieldValues: sent === undefined ? {} : { [name]: sent },
  });
});

test('a field that is set to none is sent once', () => {
  const editOver = (brand: unknown) => buildListingFieldsEdit('MERCARI', { brand }, {}, ['brand']);
  expect(editOver('12')).toEqual({ isReady: true, fieldValues: { brand: NONE_CHOSEN_MARK } });
  expect(editOver(NONE_CHOSEN_MARK)).toEqual({ isReady: true, fieldValues: {} });
});

test.each(['12a', '-1', '1,000', '9007199254740993', '9'.repeat(400)])(
  'with %s for a number nothing is sent, and every problem is told',
  (periodDays) => {
    const edit = buildListingFieldsEdit(
      'YAHOO_AUCTION',
      {},
      { closing_ymd: '2026-1-5', period_days: periodDays, ship_fee: '500' },
      [],
    );
    expect(edit.isReady).toBe(false);
    expect(
      !edit.isReady && edit.problems.map((one) => [one.fieldName, one.errorDescription.number]),
    ).toEqual([
      ['period_days', 'E-SCREEN-006'],
      ['closing_ymd', 'E-SCREEN-885'],
    ]);
  },
);

test.each([
  [true, [PageState.ENDED], ListingFieldsSaveTiming.ON_CHOOSING],
  [true, [PageState.ENDED, PageState.PAUSED], ListingFieldsSaveTiming.ON_SAVE_PRESSED],
  [false, [], ListingFieldsSaveTiming.ON_SAVE_PRESSED],
])('in an opened line: %s, with pages %j: %s', (isOpenedPlatformLine, states, timing) => {
  const listingPages = states.map((state) => ({ state }));
  expect(listingFieldsSaveTimingOf({ isOpenedPlatformLine, listingPages })).toBe(timing);
});
