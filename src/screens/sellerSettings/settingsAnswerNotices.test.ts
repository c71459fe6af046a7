import { expect, test } from 'vitest';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { noticeOfSettingsAnswer, settingFailureTextValuesOf } from './settingsAnswerNotices.ts';

test.each([
  ['LISTING_IN_PROGRESS', '出品の処理中です。処理が終わってから操作してください。', 'E-1'],
  ['OTHER_DEVICE_OPERATING', 'メイン PC は別の PC です。', ''],
])(
  'the settings have their own words for %s before those of all screens',
  (reason, text, errorNumber) => {
    expect(
      noticeOfSettingsAnswer({
        kind: ServerAnswerKind.REFUSED,
        refusalReason: reason,
        errorNumber: 'E-1',
      }),
    ).toStrictEqual({ text, errorNumber });
  },
);

test('a failure names the first field and the first check that has a name', () => {
  expect(
    settingFailureTextValuesOf({
      defaultListingFields: {},
      defaultShippingDuration: 'INHERIT',
      shouldAcceptPlatformWarnings: true,
      defaultShippingPayer: 'SELLER',
    }),
  ).toStrictEqual({
    fieldName: '発送までの日数',
    checkName: 'フリマの警告（食品・化粧品など）を承知して通す',
  });
  expect(settingFailureTextValuesOf({ purchaseGreeting: null })).toStrictEqual({});
});
