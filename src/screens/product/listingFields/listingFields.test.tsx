import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { CategoryInferenceDecisionReason } from '#screens/catalogue/categories/categorySuggestion.ts';
import { ListingFieldChoiceState } from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type { ListingFieldValues } from '#screens/catalogue/product/listingFieldValues.ts';
import { ListingFieldSource } from '#screens/catalogue/product/listingStateEnums.ts';
import {
  CategoryAttributeListingFieldForm,
  ReflectionOutcome,
  TargetValueState,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SaveEnd, SaveRequest } from '#screens/catalogue/saving/savedField.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import {
  listingSettingLaneOf,
  productSavingPlacesOf,
} from '#screens/productFields/productSavingPlaces.ts';
import type { FieldReflection } from '#screens/server/listingFields/listingFieldReflectionServer.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import { samplePlatformProductOf } from '../platforms/samplePlatformProduct.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { CategoryAttributeFieldsSection } from './CategoryAttributeFieldsSection.tsx';
import { ListingFieldsSection } from './ListingFieldsSection.tsx';

const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const REFUSED = {
  kind: ServerAnswerKind.REFUSED,
  refusalReason: 'PRODUCT_NOT_ACTIVE',
  errorNumber: 'E-SERVER-001',
} as const;

/** What the server holds, and how it answers the next edits; then it takes everything. */
let stored: ListingFieldValues;
let answers: (ServerAnswer<null> | Promise<ServerAnswer<null>>)[];
const tellUnsaved = vi.fn();
let drawAnew: ReturnType<typeof draw>;
const editListingFields = vi.fn(
  async (listingSettingId: number, fieldValues: ListingFieldValues) => {
    const answer = (await answers.shift()) ?? DONE;
    if (answer.kind === ServerAnswerKind.DONE && listingSettingId === 12) {
      stored = { ...stored, ...fieldValues };
    }
    return answer as ServerAnswer<null>;
  },
);

beforeEach(() => {
  stored = {};
  answers = [];
  tellUnsaved.mockReset();
  editListingFields.mockClear();
});

const fieldOf = (
  fieldName: string,
  names: Readonly<Record<string, string>>,
  dependsOnFieldName: string | null = null,
) => ({
  fieldName,
  dependsOnFieldName,
  choiceState:
    Object.keys(names).length > 0
      ? ListingFieldChoiceState.CHOOSABLE
      : ListingFieldChoiceState.NOT_USED,
  choices: Object.entries(names).map(([listingFieldValue, name]) => ({
    listingFieldValue,
    name,
    groupName: null,
    shippingPayers: null,
  })),
  platformAppOnlyChoices: [],
});

const ports: Partial<ListingScreenPorts> & Pick<ListingScreenPorts, 'serverPort'> = {
  serverPort: {
    editListingFields,
    readProduct: async () => ({
      kind: ServerAnswerKind.DONE,
      doneBody: samplePlatformProductOf({
        MERCARI: { listingSettingId: 12, listingFields: stored },
      }),
    }),
  } as Partial<ListingScreenServerPort> as ListingScreenServerPort, // nothing else is called
  listingFieldChoicesPort: {
    // Only shoes have a size.
    readListingFieldChoices: async (_platformCode, { category_id: category }) => ({
      kind: ServerAnswerKind.DONE,
      doneBody: [
        fieldOf('category_id', { 1: '靴', 2: '本' }),
        fieldOf('size', category === '1' ? { 25: '25cm', 26: '26cm' } : {}, 'category_id'),
        fieldOf('ship_method', { 5: 'らくらく便' }),
        fieldOf('period_days', { 3: '3日', often: '何日でも' }),
      ],
    }),
  },
};

const inputs = {
  ports,
  platformCode: 'MERCARI',
  displayName: 'メルカリ',
  isProductActive: true,
  fieldListFrame: SummaryListFrame.PANEL as SummaryListFrame | undefined,
  pageStates: [] as readonly PageState[],
  sellerDefaults: {} as ListingFieldValues,
};

function Screen({
  account,
  reading,
  pageStates,
  sellerDefaults,
  ...section
}: typeof inputs & {
  readonly account: SavingAccount;
  readonly reading: RecordReading<ListingFieldValues>;
}) {
  const { record, readingNumber } = useRecordReading(reading, account);
  if (!record) return null;
  const common = {
    ...section,
    account,
    readingNumber,
    listingSetting: {
      listingSettingId: 12,
      listingFields: record,
      listingFieldsToSend: Object.entries(sellerDefaults).map(([fieldName, effectiveValue]) => ({
        fieldName,
        effectiveValue,
        source: ListingFieldSource.SELLER_DEFAULT,
      })),
      listingPages: pageStates.map((state) => ({ state })),
      shippingSettings: null,
      categoryInference: {
        categoryInferenceKind: null,
        categoryInferenceDecisionReason: CategoryInferenceDecisionReason.NO_INFERENCE_ROUTE,
        inferredCategories: [],
        resolvedCategories: [],
        isWaitingForLogin: false,
      },
    },
  };
  return (
    <>
      <ListingFieldsSection {...common} />
      <CategoryAttributeFieldsSection {...common} product={{ productId: 7 }} />
    </>
  );
}

/** Over a reading and an account of its own, as the product screen has them. */
function drawSection(given: Partial<typeof inputs> = {}): SavingAccount {
  const account = new SavingAccount({ tellUnsaved });
  const reading = new RecordReading(async () => ({ isRead: true, record: stored }));
  drawAnew = draw(<Screen {...inputs} {...given} account={account} reading={reading} />);
  return account;
}

const line = (label: string, value: string) =>
  page.getByRole('button', { name: `メルカリの${label}：${value}`, exact: true });
const saveButton = page.getByRole('button', { name: '保存', exact: true });

async function choose(label: string, shownValue: string, choice: string) {
  await line(label, shownValue).click();
  await page.getByRole('option', { name: choice, exact: true }).click();
}

test('in an opened line a choice is saved at once, and a refused one goes back', async () => {
  drawSection();
  await choose('カテゴリ', '未設定', '靴');
  await choose('サイズ', '未設定', '25cm');
  await expect.poll(() => stored).toEqual({ category_id: '1', size: '25' });
  answers = [REFUSED];
  await choose('サイズ', '25cm', '26cm');
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/ゴミ箱にある商品は操作できません。/);
  await expect.element(line('サイズ', '25cm')).toBeVisible();
  await choose('サイズ', '25cm', '25cm');
  expect(editListingFields).toHaveBeenCalledTimes(3);
  await expect.element(saveButton).not.toBeInTheDocument();
});

test('the other fields go by what the seller set as a default', async () => {
  drawSection({ sellerDefaults: { category_id: '1' } });
  await choose('サイズ', '未設定', '25cm');
  await expect.poll(() => stored).toEqual({ size: '25' });
});

test('a choice that did not arrive stands there and is sent again before the product is listed', async () => {
  const account = drawSection();
  answers = [NOT_REACHED];
  await choose('カテゴリ', '未設定', '靴');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await expect.element(line('カテゴリ', '靴')).toBeVisible();
  expect(await account.flush()).toBe(true);
  expect(stored).toEqual({ category_id: '1' });
});

test('a choice that is refused when the seller has gone is told, and kept', async () => {
  const { promise, resolve } = Promise.withResolvers<ServerAnswer<null>>();
  answers = [promise];
  const account = drawSection();
  await choose('カテゴリ', '未設定', '靴');
  drawAnew(null);
  resolve(REFUSED);
  await expect.poll(() => tellUnsaved).toHaveBeenCalledOnce();
  expect(account.hasUnsavedText()).toBe(true);
});

test('a choice that did not arrive when the seller has gone is sent once more', async () => {
  const { promise, resolve } = Promise.withResolvers<ServerAnswer<null>>();
  answers = [promise];
  const account = drawSection();
  await choose('カテゴリ', '未設定', '靴');
  drawAnew(null);
  resolve(NOT_REACHED);
  expect(await account.flush()).toBe(true);
  expect(stored).toEqual({ category_id: '1' });
});

test('what is on sale changes by the button alone, all fields in one request', async () => {
  stored = { category_id: '1', size: '25' };
  const account = drawSection({ pageStates: [PageState.OPEN] });
  await choose('サイズ', '25cm', '26cm');
  await choose('配送方法', '未設定', 'らくらく便');
  expect(account.hasTextAwaitingButton()).toBe(true);
  answers = [REFUSED];
  await saveButton.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await choose('カテゴリ', '靴', '本');
  // Books have no size: what stood there isn't sent.
  await expect.element(line('サイズ', '26cm')).not.toBeInTheDocument();
  await saveButton.click();
  await expect.element(page.getByRole('status')).toHaveTextContent('出品項目を保存しました。');
  expect(editListingFields.mock.calls).toEqual([
    [12, { size: '26', ship_method: '5' }],
    [12, { category_id: '2', ship_method: '5' }],
  ]);
  expect(account.hasUnsavedText()).toBe(false);
});

test('a field that is saved anew while all wait for their turn keeps its last value', async () => {
  stored = { category_id: '1', size: '25' };
  const account = drawSection({ pageStates: [PageState.OPEN] });
  const { promise, resolve } = Promise.withResolvers<void>();
  void account.enqueue(listingSettingLaneOf(12), () => promise);
  await choose('サイズ', '25cm', '26cm');
  await choose('配送方法', '未設定', 'らくらく便');
  await saveButton.click();
  await choose('サイズ', '26cm', '25cm');
  await saveButton.click();
  resolve();
  await expect.poll(account.isSaving).toBe(false);
  expect(stored).toEqual({ category_id: '1', size: '25', ship_method: '5' });
});

test('one field that can not be read keeps all others from being sent', async () => {
  drawSection({ platformCode: 'YAHOO_AUCTION', fieldListFrame: undefined });
  await choose('配送方法', '未設定', 'らくらく便');
  await choose('出品期間（日数）', '未設定', '何日でも');
  await saveButton.click();
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/^出品期間（日数）: この項目は数字で入力してください。.*E-SCREEN-006/);
  await expect.element(page.getByText('未設定: カテゴリ・配送方法', { exact: true })).toBeVisible();
  expect(editListingFields).not.toHaveBeenCalled();
});

test('a typed text is sent when the seller leaves it, and a date can be taken back', async () => {
  stored = { closing_ymd: '2026-06-10' };
  drawSection({ platformCode: 'YAHOO_AUCTION' });
  const fee = page.getByRole('textbox', { name: '送料（着払いの「その他」のとき・円）' });
  await fee.fill('800');
  expect(editListingFields).not.toHaveBeenCalled();
  await userEvent.tab();
  await expect.poll(() => stored).toEqual({ closing_ymd: '2026-06-10', ship_fee: '800' });
  const clearButton = page.getByRole('button', { name: '固定をやめる' });
  await clearButton.click();
  await expect.poll(() => stored).toEqual({ closing_ymd: null, ship_fee: '800' });
  await expect.element(clearButton).not.toBeInTheDocument();
});

/** The size goes over to listing setting 13, where the field is empty. */
const sizeReflectionOf = (fieldName: string): ServerAnswer<FieldReflection> => ({
  kind: ServerAnswerKind.DONE,
  doneBody: {
    fieldName,
    sourceName: '25cm',
    targetReflections: [
      {
        listingSettingId: 13,
        platformCode: 'RAKUMA',
        platformName: 'ラクマ',
        outcome: ReflectionOutcome.REFLECTABLE,
        listingFieldValue: '7',
        reflectedName: '25cm',
        matchingCount: 1,
        targetValueState: TargetValueState.EMPTY,
        dependsOnFieldName: null,
      },
    ],
  },
});

test('a saved size is carried over, and the product counts as saving until then', async () => {
  stored = { category_id: '1' };
  const { promise, resolve } = Promise.withResolvers<ServerAnswer<null>>();
  answers = [DONE, promise];
  const account = drawSection({
    ports: {
      ...ports,
      listingFieldReflectionPort: {
        readFieldReflection: async (_, fieldName) => sizeReflectionOf(fieldName),
      },
    },
  });
  await choose('サイズ', '未設定', '25cm');
  await expect.poll(() => editListingFields.mock.calls.at(-1)).toEqual([13, { size: '7' }]);
  expect(account.isSaving()).toBe(true);
  resolve(DONE);
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('ラクマのサイズに「25cm」を設定しました。');
  await expect.element(page.getByRole('button', { name: 'ほかのフリマにも設定' })).toBeVisible();
});

test('a size that the seller chooses elsewhere meanwhile is not overwritten', async () => {
  stored = { category_id: '1' };
  const { promise, resolve } = Promise.withResolvers<void>();
  const readFieldReflection = vi.fn(async (_: number, fieldName: string) => {
    await promise;
    return sizeReflectionOf(fieldName);
  });
  const account = drawSection({
    ports: { ...ports, listingFieldReflectionPort: { readFieldReflection } },
  });
  await choose('サイズ', '未設定', '25cm');
  await expect.poll(() => readFieldReflection.mock.calls).toHaveLength(1);
  const { fieldId, lane } = productSavingPlacesOf(account)
    .listingSettingOf(13)
    .listingField('size');
  account.fieldOf<string>(fieldId).save({
    value: '8',
    read: { value: '', readingNumber: account.nextReadingNumber() - 1 },
    lane,
    textOf: (text) => text,
    request: new SaveRequest(() => SaveEnd.SAVED),
  });
  resolve();
  await expect.poll(() => account.isSaving()).toBe(false);
  expect(editListingFields.mock.calls).toEqual([[12, { size: expect.any(String) }]]);
});

const detailOf = (attributeId: string, attributeName: string, isMultipleChoice: boolean) => ({
  attributeId,
  attributeName,
  attributeUnit: null,
  isMultipleChoice,
  isRequired: !isMultipleChoice,
  choices: [
    { choiceId: '1', choiceName: '青' },
    { choiceId: '2', choiceName: '赤' },
  ],
});
const portsWithDetails: typeof ports = {
  ...ports,
  categoryAttributeFieldsPort: {
    readCategoryAttributeFields: async () => ({
      kind: ServerAnswerKind.DONE,
      doneBody: {
        listingFieldForm: CategoryAttributeListingFieldForm.ATTRIBUTE_SELECTIONS,
        categoryAttributeFields: [detailOf('8', '色', false), detailOf('9', '柄の色', true)],
      },
    }),
  },
};

test('a detail that was saved without an answer is not sent again by leaving', async () => {
  stored = { category_id: '1' };
  const { promise, resolve } = Promise.withResolvers<ServerAnswer<null>>();
  answers = [promise];
  const account = drawSection({ ports: portsWithDetails });
  await choose('色', '未設定', '青');
  await expect.poll(() => editListingFields).toHaveBeenCalledOnce();
  stored = { ...stored, attributes: [{ id: '8', values: ['1'] }] };
  resolve(NOT_REACHED);
  await expect.poll(() => account.isSaving() || account.hasUnsavedText()).toBe(false);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  drawAnew(null);
  expect(editListingFields).toHaveBeenCalledOnce();
});

test('details are chosen one after the other without waiting for the answers', async () => {
  stored = { category_id: '1' };
  const { promise, resolve } = Promise.withResolvers<ServerAnswer<null>>();
  answers = [promise];
  drawSection({ ports: portsWithDetails });
  await expect.element(line('色', '未設定')).toBeVisible();
  // From another window, after this one has read the product.
  stored = { ...stored, attributes: [{ id: '7', values: ['3'] }] };
  await choose('色', '未設定', '青');
  await line('柄の色', '未設定').click();
  await page.getByRole('checkbox', { name: '赤' }).click();
  await page.getByRole('checkbox', { name: '青' }).click();
  await page.getByRole('button', { name: '決定' }).click();
  await expect.element(line('柄の色', '青・赤')).toBeVisible();
  resolve(DONE);
  await expect
    .poll(() => stored.attributes)
    .toEqual([
      { id: '7', values: ['3'] },
      { id: '8', values: ['1'] },
      { id: '9', values: ['1', '2'] },
    ]);
  await expect.element(page.getByText('保存しました', { exact: true })).toBeVisible();
});

test('a detail that was chosen on another device stays, also where it could not be read', async () => {
  stored = { category_id: '1' };
  let isLineDown = false;
  const { readProduct, ...serverPort } = portsWithDetails.serverPort;
  drawSection({
    ports: {
      ...portsWithDetails,
      serverPort: {
        ...serverPort,
        readProduct: async (...inputs) => (isLineDown ? NOT_REACHED : readProduct(...inputs)),
      },
    },
  });
  await expect.element(line('色', '未設定')).toBeVisible();
  stored = { ...stored, attributes: [{ id: '7', values: ['3'] }] };
  isLineDown = true;
  await choose('色', '未設定', '青');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  isLineDown = false;
  await choose('色', '青', '赤');
  await expect
    .poll(() => stored.attributes)
    .toEqual([
      { id: '7', values: ['3'] },
      { id: '8', values: ['2'] },
    ]);
});
