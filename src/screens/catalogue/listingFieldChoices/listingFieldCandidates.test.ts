import { expect, test, vi } from 'vitest';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { listingFieldCandidateSearchingOf } from './listingFieldCandidateSearching.ts';
import {
  listingFieldCandidateSummaryOf,
  listingFieldCandidatesOf,
  sellerDefaultChoicePartsOf,
  unusableChosenChoiceGuideOf,
} from './listingFieldCandidates.ts';
import {
  type ChoicesReadingProgress,
  ChoicesReadingProgressKind,
  dependencyValuesIdentityOf,
  ListingFieldChoiceState,
  type ListingFieldChoices,
  type ListingFieldChoicesReading,
  shouldReadChoicesAgain,
} from './listingFieldChoices.ts';
import {
  choiceWayWithKeptPlatformAppOnlyChoiceOf,
  fieldChoiceWayOf,
} from './listingFieldChoiceWay.ts';
import { editingWayOf } from './listingFieldEditingWay.ts';
import { LISTING_FIELD_INPUTS_BY_PLATFORM } from './listingFieldInputs.ts';
import { ListingFieldOptionsDisplayKind } from './listingFieldOptionsDisplay.ts';
import {
  shippingMethodClearingEditOf,
  shippingMethodNameOf,
  shippingMethodOptionsOfListingFieldChoices,
} from './shippingMethods.ts';

const FOR_SELLERS = {
  listingFieldValue: '1',
  name: 'らくらく便',
  groupName: null,
  shippingPayers: ['SELLER'],
};
const FOR_ALL = { ...FOR_SELLERS, listingFieldValue: '2', name: '普通郵便', shippingPayers: null };

const SHIP_METHOD: ListingFieldChoices = {
  fieldName: 'ship_method',
  dependsOnFieldName: null,
  choiceState: ListingFieldChoiceState.CHOOSABLE,
  choices: [FOR_SELLERS, FOR_ALL],
  platformAppOnlyChoices: [
    { listingFieldValue: '9', name: '大型便', packageSizeFieldName: 'package_size' },
  ],
};
const SIZE: ListingFieldChoices = {
  ...SHIP_METHOD,
  fieldName: 'size',
  dependsOnFieldName: 'category_id',
};

const READING: ListingFieldChoicesReading = readingOf([SHIP_METHOD, SIZE]);
const NOT_READ: ListingFieldChoicesReading = {
  readValues: {},
  answer: { kind: ServerAnswerKind.NOT_REACHED },
};

test.each<[string, ListingFieldChoicesReading | null, string, boolean]>([
  ['before the first answer', null, 'A', true],
  ['when a field changed that others depend on', READING, 'B', true],
  ['when only blanks were typed', READING, ' A ', false],
  ['after a failure', NOT_READ, 'B', false],
])('whether choices are read again %s', (_, reading, category_id, isReadAgain) => {
  expect(shouldReadChoicesAgain(reading, { category_id })).toBe(isReadAgain);
});

test('what the choices depend on is told by one text', () => {
  expect(dependencyValuesIdentityOf(READING, { category_id: ' B ', size: 'M' })).toBe(
    '[["category_id","B"]]',
  );
});

test.each<[string, Partial<ListingFieldChoices>, string, object]>([
  ['the server offers choices', {}, 'A', { kind: 'CHOICES' }],
  ['its category has just changed', {}, 'B', { kind: 'GUIDE', guideText: '選択肢を読んでいます…' }],
  [
    'it waits for another one',
    { choiceState: ListingFieldChoiceState.WAITING_FOR_FIELD },
    'A',
    { kind: 'GUIDE', guideText: '先にカテゴリを選んでください。' },
  ],
  [
    'nobody knows what it waits for',
    { choiceState: ListingFieldChoiceState.WAITING_FOR_FIELD, dependsOnFieldName: null },
    'A',
    { kind: 'HIDDEN' },
  ],
  [
    'its values are searched',
    { choiceState: ListingFieldChoiceState.SEARCHED },
    'A',
    { kind: 'SEARCHED_CHOICES' },
  ],
])('what a field offers when %s', (_, field, category_id, expected) => {
  const choiceWay = fieldChoiceWayOf('size', readingOf([{ ...SIZE, ...field }]), { category_id });
  expect(candidatesOf({ choiceWay, dependsOnFieldLabel: 'カテゴリ' })).toMatchObject(expected);
});

test('a choice that the payer rules out stays only where it is chosen, and says so', () => {
  const choiceWay = fieldChoiceWayOf('ship_method', READING, {});
  const offeredTo = (enteredText: string) =>
    candidatesOf({ choiceWay, enteredText, effectiveShippingPayer: 'BUYER' });
  expect(offeredTo('2')).toMatchObject({ choicesState: { choices: [{ choiceValue: '2' }] } });
  expect(unusableChosenChoiceGuideOf(offeredTo('2'), '2')).toBeNull();
  expect(unusableChosenChoiceGuideOf(offeredTo('1'), '1')).toBe(
    '今の送料の負担では使えません。選び直してください。',
  );
  expect(listingFieldCandidateSummaryOf(offeredTo('1'), '1', '配送方法')).toBe('らくらく便');
  const defaultTextOf = (defaultText: string) =>
    sellerDefaultChoicePartsOf(offeredTo(''), defaultText, '配送方法')
      ?.map((part) => part.text)
      .join('');
  expect(defaultTextOf('2')).toBe('普通郵便（既定）');
  expect(defaultTextOf('7')).toBe('設定済み（既定）');
});

test('what was chosen in the marketplace’s own app keeps its name', () => {
  const choiceWay = choiceWayWithKeptPlatformAppOnlyChoiceOf(
    fieldChoiceWayOf('ship_method', READING, {}),
    {
      fieldName: 'ship_method',
      reading: READING,
      savedValueText: '9',
      listingFieldValues: { package_size: 'M' },
    },
  );
  const candidates = candidatesOf({ choiceWay, enteredText: '9' });
  expect(listingFieldCandidateSummaryOf(candidates, '9', '配送方法')).toBe('大型便（M サイズ）');
  const options = shippingMethodOptionsOfListingFieldChoices([SHIP_METHOD, SIZE]);
  expect(shippingMethodNameOf({ ship_method: 9, package_size: ' M ' }, options)).toBe(
    '大型便（M サイズ）',
  );
});

const OPTIONS_NOTICE = { text: '読めませんでした', errorNumber: 'E-SCREEN-101' };
const ANSWERED = { kind: ChoicesReadingProgressKind.ANSWERED } as const;
const NOT_ANSWERED = {
  kind: ChoicesReadingProgressKind.NOT_READ,
  notice: { text: '接続できません', errorNumber: 'E-SCREEN-102' },
} as const;

test.each<[string, string, ChoicesReadingProgress, object]>([
  ['its list can’t be read', 'category_id', NOT_ANSWERED, { notice: OPTIONS_NOTICE }],
  ['its list is empty', 'ship_method', NOT_ANSWERED, { notice: NOT_ANSWERED.notice }],
  ['the server doesn’t know it', 'size', ANSWERED, { notice: { errorNumber: 'E-SCREEN-007' } }],
])('a field can’t be chosen when %s', (_, fieldName, choicesReadingProgress, expected) => {
  const optionsDisplays = {
    category: { kind: ListingFieldOptionsDisplayKind.NOT_READ, notice: OPTIONS_NOTICE },
    shippingMethod: { kind: ListingFieldOptionsDisplayKind.NOT_CHOOSABLE, notice: OPTIONS_NOTICE },
  } as const;
  const fieldInput = { fieldName, isFreeText: false };
  expect(editingWayOf({ fieldInput, optionsDisplays, choicesReadingProgress })).toMatchObject({
    kind: 'NOT_CHOOSABLE',
    ...expected,
  });
});

test('a brand is searched within the category, but its name is read without it', async () => {
  const brand = LISTING_FIELD_INPUTS_BY_PLATFORM.YAHOO_FURIMA?.find(
    (input) => input.fieldName === 'brand',
  );
  if (!brand) throw new Error('no brand');
  const searchListingFieldCandidates = vi.fn(async () => NOT_READ.answer as never); // only fails
  const search = listingFieldCandidateSearchingOf(
    { searchListingFieldCandidates },
    { platformCode: 'YAHOO_FURIMA', fieldInput: brand, categoryText: ' 12 ' },
  );
  await search('GAP', null);
  await search('', '7');
  expect(searchListingFieldCandidates.mock.calls).toMatchObject([
    [{ searchText: 'GAP', categoryId: '12' }],
    [{ chosenValue: '7', categoryId: null }],
  ]);
});

test('only shipping methods that are there are cleared', () => {
  expect(shippingMethodClearingEditOf({ ship_method: '1', size: 'M' })).toEqual({
    ship_method: null,
  });
  expect(shippingMethodClearingEditOf({ size: 'M' })).toBeNull();
});

function readingOf(fields: readonly ListingFieldChoices[]): ListingFieldChoicesReading {
  return {
    readValues: { category_id: 'A' },
    answer: { kind: ServerAnswerKind.DONE, doneBody: fields },
  };
}

function candidatesOf(special: Partial<Parameters<typeof listingFieldCandidatesOf>[0]>) {
  return listingFieldCandidatesOf({
    choiceWay: null,
    editingWay: editingWayOf({
      fieldInput: { fieldName: 'ship_name', isFreeText: true },
      optionsDisplays: null,
      choicesReadingProgress: ANSWERED,
    }),
    enteredText: '',
    effectiveShippingPayer: null,
    dependsOnFieldLabel: null,
    ...special,
  });
}
