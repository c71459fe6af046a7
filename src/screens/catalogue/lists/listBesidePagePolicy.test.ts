import { expect, test } from 'vitest';
import {
  pageGroupsOf,
  pageNameCurrentBesidePageOf,
  pageOpeningHistoryStackingOf,
  ScreenHistoryStacking,
  shownPageNameOf,
} from './listBesidePagePolicy.ts';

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
