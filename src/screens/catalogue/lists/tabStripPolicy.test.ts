import { expect, test } from 'vitest';
import {
  isTabCountShown,
  shownStartRevealingTab,
  shownTabTextsOf,
  tabNameAfterKeystrokeOf,
} from './tabStripPolicy.ts';

const TABS = ['all', 'sold', 'trash'].map((tabName) => ({ tabName, label: tabName }));

test.each([
  ['all', 'ArrowRight', 'sold'],
  ['trash', 'ArrowRight', null],
  ['sold', 'ArrowLeft', 'all'],
  ['all', 'ArrowLeft', null],
  ['all', 'Home', 'all'],
  ['all', 'End', 'trash'],
  ['sold', 'Tab', null],
  ['gone', 'End', null],
])('from %s, %s selects %s', (selectedTabName, key, tabName) => {
  expect(tabNameAfterKeystrokeOf(TABS, selectedTabName, key)).toBe(tabName);
});

test.each([
  ['visible', 120, 50, 100],
  ['cut off at its start', 80, 50, 80],
  ['cut off at its end', 270, 60, 130],
  ['wider than the strip', 110, 300, 210],
])('a tab %s', (_, tabStart, tabWidth, shownStart) => {
  const strip = { tabStart, tabWidth, shownStart: 100, shownWidth: 200 };
  expect(shownStartRevealingTab(strip)).toBe(shownStart);
});

test('a count of 0 shows, and a change of a count changes the texts', () => {
  const tab = { tabName: 'sold', label: '売れた' };
  expect([0, null, undefined].map((count) => isTabCountShown({ ...tab, count }))).toEqual([
    true,
    false,
    false,
  ]);
  expect(shownTabTextsOf([{ ...tab, count: 0 }])).not.toBe(shownTabTextsOf([tab]));
  expect(shownTabTextsOf([{ ...tab, count: null }])).toBe(shownTabTextsOf([tab]));
});
