import { expect, test } from 'vitest';
import { phoneTabScreensOf } from '#screens/navigation/openedFramedScreen.ts';
import {
  FramedLineKind,
  framedScreenGroupsOf,
  framedScreenLinesOf,
  framedScreensShownOf,
  isFramedScreenLineSelected,
  lineSelectionOf,
} from '../navigation/framedScreen.ts';
import { FRAMED_SCREENS } from './framedScreens.tsx';

const { PHONE_TAB, SIDEBAR_LINE } = FramedLineKind;

test.each([
  ['/screens/products', SIDEBAR_LINE, ['商品一覧']],
  ['/screens/products-of-others', SIDEBAR_LINE, []],
  ['/screens/listing/7', SIDEBAR_LINE, ['出品']],
  ['/screens/bulk-history/12', SIDEBAR_LINE, ['商品一覧']],
  ['/screens/sales', SIDEBAR_LINE, ['売却']],
  ['/screens/sales', PHONE_TAB, ['通知']],
])('on %s the selected lines (%s) are %j', (path, lineKind, titles) => {
  const lines = (lineKind === PHONE_TAB ? phoneTabScreensOf : framedScreenLinesOf)(FRAMED_SCREENS);
  const selected = lines.filter((screen) =>
    isFramedScreenLineSelected(lineSelectionOf(screen, FRAMED_SCREENS, lineKind), path),
  );
  expect(selected.map((screen) => screen.screenTitle)).toEqual(titles);
});

test('a browser shows no screen that needs this PC, and the lines stand in their groups', () => {
  const lines = framedScreenLinesOf(framedScreensShownOf(FRAMED_SCREENS, false));
  const groups = framedScreenGroupsOf(lines).map(({ screens }) =>
    screens.map((screen) => screen.screenTitle),
  );
  expect(groups).toEqual([['商品一覧', '出品', '通知', '売却', '会計'], ['取り込み'], ['設定']]);
});
