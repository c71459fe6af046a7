import { expect, test } from 'vitest';
import { isMoreScreenOpen, phoneScreenHeadingOf, phoneTabScreensOf } from './openedFramedScreen.ts';
import { ScreenTitleSwitchGroup, titleSwitchScreensOf } from './topBarPolicy.ts';

const titleSwitchGroup = ScreenTitleSwitchGroup.NOTIFICATIONS_AND_SALES;
const SCREENS = [
  { screenPath: 'products', screenTitle: '商品一覧', phoneTabIcon: 'bag' },
  {
    screenPath: 'photo-upload',
    screenTitle: '出品',
    phoneTabIcon: 'pen',
    alsoSelectedScreenPaths: ['listing'],
    alsoSelectedScreenParentPath: 'products',
  },
  {
    screenPath: 'notifications',
    screenTitle: '通知',
    phoneTabIcon: 'bell',
    titleSwitchGroup,
  },
  {
    screenPath: 'sales',
    screenTitle: '売却',
    phoneTabScreenPath: 'notifications',
    titleSwitchGroup,
  },
  { screenPath: 'settings', screenTitle: '設定' },
  { screenPath: 'bulk-history', screenTitle: '一括の履歴', lineScreenPath: 'products' },
];

test.each([
  ['/screens/products', '商品一覧', null],
  ['/screens/listing/12', '出品', '/screens/products'],
  ['/screens/settings/platforms', '設定', '/screens/settings'],
  ['/screens/bulk-history', '一括の履歴', '/screens/products'],
])('the phone heading at %s is %s, its way back %s', (path, screenTitle, parentScreenPath) => {
  expect(phoneScreenHeadingOf(path, SCREENS)).toEqual({ screenTitle, parentScreenPath });
});

test('a path of no screen has no heading', () => {
  expect(phoneScreenHeadingOf('/screens/unknown', SCREENS)).toBeNull();
  expect(phoneScreenHeadingOf('/login', SCREENS)).toBeNull();
});

test('a screen is reached by a tab, through the tab of another, or through the sheet', () => {
  expect(phoneTabScreensOf(SCREENS).map((screen) => screen.screenTitle)).toEqual([
    '商品一覧',
    '出品',
    '通知',
  ]);
  expect(isMoreScreenOpen('/screens/settings/price', SCREENS)).toBe(true);
  expect(isMoreScreenOpen('/screens/sales', SCREENS)).toBe(false);
});

test('titles are switched between the screens of a group, not within a group of one', () => {
  const titlesAt = (path: string, screens = SCREENS) =>
    titleSwitchScreensOf(path, screens).map((screen) => screen.screenTitle);
  expect(titlesAt('/screens/sales')).toEqual(['通知', '売却']);
  expect(titlesAt('/screens/products')).toEqual([]);
  const withoutSales = SCREENS.filter((screen) => screen.screenPath !== 'sales');
  expect(titlesAt('/screens/notifications', withoutSales)).toEqual([]);
});
