import { expect, test } from 'vitest';
import {
  openedPlatformCodeOf,
  openedSettingsPageOf,
  SettingsPage,
  settingsTopBandHeadingOf,
  shownSettingsPagesOf,
} from './settingsPages.ts';

const LIST = '/screens/settings';
const inBrowser = shownSettingsPagesOf({ hasThisDevice: false, hasContentTemplates: true });

test.each([
  [LIST, '', null, null],
  [`${LIST}/price`, '', SettingsPage.PRICE, null],
  [`${LIST}/price/`, '', SettingsPage.PRICE, null],
  [`${LIST}/price/yen`, '', null, null],
  [`${LIST}/prices`, '#platform-MERCARI', null, null],
  [`${LIST}/main-pc`, '', null, null],
  [`${LIST}/platforms`, '#platform-MERCARI', SettingsPage.PLATFORMS, 'MERCARI'],
  [`${LIST}/platforms/MERCARI`, '', SettingsPage.PLATFORMS, 'MERCARI'],
  [`${LIST}/platforms/GONE`, '', SettingsPage.PLATFORMS, null],
  [LIST, '#platform-MERCARI', SettingsPage.PLATFORMS, 'MERCARI'],
  [`${LIST}/`, '#platform-GONE', SettingsPage.PLATFORMS, null],
  [LIST, '#platform-', null, null],
  [LIST, '#content-templates', SettingsPage.CONTENT_TEMPLATES, null],
])('%s%s opens %s of %s', (pathname, hash, openedPage, openedPlatformCode) => {
  const address = { pathname, hash };
  expect(openedSettingsPageOf(address, LIST, inBrowser)).toBe(openedPage);
  expect(openedPlatformCodeOf(address, LIST, ['MERCARI'])).toBe(openedPlatformCode);
});

test('the top bar leads back one level', () => {
  const headingOf = (openedPage: SettingsPage | null, openedPlatformName: string | null = null) =>
    settingsTopBandHeadingOf({ openedPage, openedPlatformName, listPath: LIST });
  expect(headingOf(null)).toStrictEqual({});
  expect(headingOf(SettingsPage.PLATFORMS, 'メルカリ')).toStrictEqual({
    screenTitle: 'メルカリ',
    parentScreenPath: `${LIST}/platforms`,
  });
  expect(headingOf(SettingsPage.TAX)).toStrictEqual({
    screenTitle: '税の設定',
    parentScreenPath: LIST,
  });
});
