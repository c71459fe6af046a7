import { expect, test } from 'vitest';
import { excludedPlatformsTextOf } from './excludedPlatforms.ts';

test('each marketplace that was left out is told with its reason, a new one too', () => {
  const rakuma = { platformCode: 'RAKUMA', platformName: 'ラクマ' };
  expect(
    excludedPlatformsTextOf([
      { ...rakuma, sellRefusalReason: 'PLATFORM_NOT_SELECTED', itemCount: 3 },
      { ...rakuma, sellRefusalReason: 'SOMETHING_NEW', itemCount: 1 },
    ]),
  ).toBe(
    'ラクマを外したもの 3 件（利用するフリマに選ばれていない）・ラクマを外したもの 1 件（出品できない状態）',
  );
  expect(excludedPlatformsTextOf([])).toBeNull();
});
