import { expect, test } from 'vitest';
import { needsSettingLinesOf } from './needsSettingLines.ts';
import {
  type NeedsSetting,
  NeedsSettingKind,
  NeedsSettingReason,
  NeedsSettingSubjectKind,
} from './needsSettingReasons.ts';
import type { ListingSetting } from './productDetail.ts';

const SETTINGS = [
  {
    platformCode: 'RAKUMA',
    listingPages: [],
    listingFields: { category_id: '1', delivery_method: '2' },
    listingSwitches: [
      { listingSwitchId: 1, listingTask: { listingTaskId: 10 } },
      { listingSwitchId: 2, listingTask: { listingTaskId: 20 } },
    ],
  },
] as unknown as readonly ListingSetting[]; // the rules read nothing else

const PLATFORMS = [{ platformCode: 'RAKUMA', platformName: 'ラクマ' }];

const TASK: NeedsSetting = {
  kind: NeedsSettingKind.LISTING_TASK_MISSING_REQUIRED_FIELDS,
  serverKindText: 'LISTING_TASK_MISSING_REQUIRED_FIELDS',
  subjectKind: NeedsSettingSubjectKind.LISTING_TASK,
  subjectId: 10,
  reasons: [],
  serverReasonTexts: [],
};

test('what several listings need is one line, counted', () => {
  const lines = needsSettingLinesOf([TASK, { ...TASK, subjectId: 20 }], SETTINGS, PLATFORMS);
  expect(lines).toMatchObject([
    {
      platformName: 'ラクマ',
      text: '「サイズ」が入っていません。',
      destinations: [{ kind: 'PLATFORM_LISTING_FIELDS', platformCode: 'RAKUMA' }],
      needsSettingCount: 2,
    },
  ]);
});

test('a listing for which nothing else is missing waits for the name of a variation', () => {
  const [setting] = SETTINGS;
  const complete = setting && {
    ...setting,
    listingFields: { ...setting.listingFields, size: 'M' },
  };
  const textWith = (names: readonly (string | null)[]) => {
    const variations = names.map((name) => ({ name }));
    return needsSettingLinesOf([TASK], complete ? [complete] : [], PLATFORMS, variations)[0]?.text;
  };
  expect(textWith([null, 'M'])).toBe('種類名が入っていません。種類名を入れると出品できます。');
  expect(textWith([null])).toBe('出品に必須の項目が入っていません。');
});

test('an unknown reason keeps its number, and one without a listing leads nowhere', () => {
  const payerReason = NeedsSettingReason.SHIPPING_METHOD_NOT_USABLE_WITH_PAYER;
  const reasons = [null, payerReason];
  const needsSetting = { ...TASK, reasons, serverReasonTexts: ['NEW_REASON', payerReason] };
  const [unknownLine, payerLine] = needsSettingLinesOf([needsSetting], SETTINGS, PLATFORMS);
  expect(unknownLine).toMatchObject({
    text: 'このフリマで設定が要る項目があります。',
    errorNumber: 'E-SERVERPORT-802',
  });
  expect(payerLine?.errorNumber).toBeNull();
  expect(payerLine?.destinations.map((destination) => destination.kind)).toEqual([
    'PLATFORM_SHIPPING',
    'PLATFORM_LISTING_FIELDS',
  ]);
  expect(needsSettingLinesOf([{ ...TASK, subjectId: 99 }], SETTINGS, PLATFORMS)).toMatchObject([
    { platformName: 'フリマ', destinations: [] },
  ]);
});
