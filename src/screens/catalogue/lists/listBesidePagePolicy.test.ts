import { expect, test } from 'vitest';
import {
  openedPageNameOf,
  pageGroupsOf,
  pageNameCurrentBesidePageOf,
  pageOpeningHistoryStackingOf,
  pagePathOf,
  ScreenHistoryStacking,
  shownPageNameOf,
} from './listBesidePagePolicy.ts';

const LIST_PATH = '/screens/settings';

test.each([
  [pagePathOf(LIST_PATH, 'platforms'), 'platforms'],
  [`${LIST_PATH}/platforms/`, 'platforms'],
  [LIST_PATH, null],
  [`${LIST_PATH}/`, null],
  [`${LIST_PATH}/platforms//`, null],
  [`${LIST_PATH}-old/platforms`, null],
  [`${LIST_PATH}/unknown`, null],
])('%s opens the page %s', (path, pageName) => {
  expect(openedPageNameOf(path, LIST_PATH, ['account', 'platforms'])).toBe(pageName);
});

test('without an opened page the first one stands beside the list', () => {
  const pageNames = ['account', 'platforms'];
  expect(shownPageNameOf(null, pageNames)).toBe('account');
  expect(pageNameCurrentBesidePageOf(null, pageNames)).toBe('account');
  expect(pageNameCurrentBesidePageOf('platforms', pageNames)).toBeNull();
  expect(shownPageNameOf(null, [])).toBeNull();
});

test('side by side, pages replace each other in the history', () => {
  expect(pageOpeningHistoryStackingOf(759.5)).toBe(ScreenHistoryStacking.STACKED);
  expect(pageOpeningHistoryStackingOf(760)).toBe(ScreenHistoryStacking.REPLACED);
});

test('only neighbours of the same title share a group', () => {
  const pages = ['A', 'A', 'B', 'A'].map((groupTitle, index) => ({ groupTitle, index }));
  expect(
    pageGroupsOf(pages).map(({ groupTitle, pages }) => [groupTitle, ...pages.map((p) => p.index)]),
  ).toEqual([
    ['A', 0, 1],
    ['B', 2],
    ['A', 3],
  ]);
});
