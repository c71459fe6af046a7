import { expect, test } from 'vitest';
import {
  ReflectionOutcome,
  TargetValueState,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  isReflectionOffered,
  type ReflectionLine,
  ReflectionTrigger,
  reflectedFieldNamesOfSaving,
  reflectFieldToOtherPlatforms,
  type TargetReflection,
} from './listingFieldReflection.ts';

const { REFLECTABLE, AMBIGUOUS, NO_MATCH, WAITING_FOR_FIELD, FIELD_NOT_USED } = ReflectionOutcome;
const { EMPTY, OTHER_VALUE, SAME_VALUE, NONE_CHOSEN } = TargetValueState;

const source = { listingSettingId: 1, platformCode: 'MERCARI', platformName: 'メルカリ' };

const rakuma: TargetReflection = {
  listingSettingId: 2,
  platformCode: 'RAKUMA',
  platformName: 'ラクマ',
  outcome: REFLECTABLE,
  listingFieldValue: '77',
  reflectedName: 'ABC',
  matchingCount: 1,
  targetValueState: EMPTY,
  dependsOnFieldName: null,
};
const auction: TargetReflection = {
  ...rakuma,
  listingSettingId: 3,
  platformCode: 'YAHOO_AUCTION',
  platformName: 'Yahoo!オークション',
};

/** Over a server that answers with these targets and refuses what is written to listing setting 9. */
async function reflect(
  targets: readonly Partial<TargetReflection>[],
  trigger: ReflectionTrigger,
  sourceName: string | null = 'ABC',
  idsChosenSince: readonly number[] = [],
) {
  const writes: (readonly [number, unknown])[] = [];
  const lines = await reflectFieldToOtherPlatforms(
    {
      reflectionPort: {
        readFieldReflection: async (_, fieldName) => ({
          kind: ServerAnswerKind.DONE,
          doneBody: {
            fieldName,
            sourceName,
            targetReflections: targets.map((target) => ({ ...rakuma, ...target })),
          },
        }),
      },
      editListingFields: async (listingSettingId, fieldValues) => {
        writes.push([listingSettingId, fieldValues]);
        return listingSettingId === 9
          ? { kind: ServerAnswerKind.NOT_REACHED }
          : { kind: ServerAnswerKind.DONE, doneBody: null };
      },
      isChosenSince: (listingSettingId) => idsChosenSince.includes(listingSettingId),
    },
    source,
    'brand',
    trigger,
  );
  return { writes, lines: lines.map(textOf) };
}

const textOf = (line: ReflectionLine) =>
  'text' in line ? `${line.kind} ${line.text}` : `${line.kind} ${line.notice.errorNumber}`;

test('saving fills empty fields alone, the button replaces what was chosen', async () => {
  const targets = [rakuma, { ...auction, targetValueState: OTHER_VALUE }];
  expect(await reflect(targets, ReflectionTrigger.AFTER_SAVING)).toEqual({
    writes: [[2, { brand: '77' }]],
    lines: ['SET ラクマのブランドに「ABC」を設定しました。'],
  });
  const targetsAfterwards = [
    { targetValueState: SAME_VALUE },
    { ...auction, targetValueState: NONE_CHOSEN },
    { listingSettingId: 9 },
  ];
  expect(await reflect(targetsAfterwards, ReflectionTrigger.BY_BUTTON)).toEqual({
    writes: [
      [3, { brand: '77' }],
      [9, { brand: '77' }],
    ],
    lines: [
      'UNCHANGED ラクマのブランドは「ABC」で設定済みです。',
      expect.stringMatching(/^SET /),
      'FAILED E-SCREEN-101',
    ],
  });
});

test('what the seller chose there meanwhile stays', async () => {
  expect(await reflect([rakuma], ReflectionTrigger.AFTER_SAVING, 'ABC', [2])).toEqual({
    writes: [],
    lines: [],
  });
});

test.each([
  [{ outcome: AMBIGUOUS, matchingCount: 3 }, 'ラクマには同じ名前のブランドが3件あるため、'],
  [{ outcome: NO_MATCH }, 'ラクマに同じブランドが見つからないため、'],
  [
    { outcome: WAITING_FOR_FIELD, dependsOnFieldName: 'category_id' },
    'ラクマのカテゴリが未設定のため、',
  ],
  [{ outcome: FIELD_NOT_USED }, 'ラクマの今のこの項目にはブランドの欄がないため、'],
  // An empty value would take away what was chosen there.
  [
    { listingFieldValue: null, targetValueState: OTHER_VALUE },
    'ラクマに同じブランドが見つからない',
  ],
])('nothing is written to a marketplace with %j', async (target, text) => {
  const { writes, lines } = await reflect([target], ReflectionTrigger.BY_BUTTON);
  expect(writes).toEqual([]);
  expect(lines).toEqual([expect.stringContaining(`NOT_SET ${text}`)]);
});

test('the button tells why there is nothing to carry over', async () => {
  expect((await reflect([rakuma], ReflectionTrigger.BY_BUTTON, null)).lines).toEqual([
    'NOT_SET ブランドが未設定のため、ほかのフリマに設定できません。',
  ]);
  expect((await reflect([], ReflectionTrigger.BY_BUTTON)).lines).toEqual([
    'NOT_SET ほかにブランドを設定できるフリマがありません。',
  ]);
});

test('only a saved brand or size that every marketplace can know is carried over', () => {
  const values = { size: 3, brand: '12', category_id: '5' };
  expect(reflectedFieldNamesOfSaving(values)).toEqual(['brand', 'size']);
  expect(reflectedFieldNamesOfSaving({ size: null, brand: { brandId: '1' } })).toEqual([]);
  expect(isReflectionOffered('brand', '12', '12')).toBe(true);
  expect(isReflectionOffered('brand', '12', ' 12')).toBe(false);
});
