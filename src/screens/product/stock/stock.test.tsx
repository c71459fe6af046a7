import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { CountConfirmationStage } from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import { DeletionMethod } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ProductDetail, ProductVariation } from '#screens/catalogue/product/productDetail.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { ProductScreenFocusKind } from '#screens/navigation/screenPaths/productScreenPath.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { ProductContentEditingProvider } from '../content/ProductContentEditingProvider.tsx';
import { ProductDetailLinesSection } from '../ProductDetailLinesSection.tsx';
import { scrollToProductScreenFocus } from '../ports/productScreenScrolling.ts';
import { StockRestorationQuestionPlace } from '../variations/StockRestorationQuestionPlace.tsx';
import { sampleVariedProductOf } from '../variations/sampleVariedProduct.ts';
import { ProductDetailStockPriceSection } from './ProductDetailStockPriceSection.tsx';

const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const heading = page.getByRole('heading', { name: '商品' });
const line = page.getByRole('button', { name: /^在庫と種類/ });
const textbox = (name: string) => page.getByRole('textbox', { name, exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });

const RED_AND_BLUE: readonly Partial<ProductVariation>[] = [
  { name: '赤' },
  { name: '青', stock: 0 },
];

beforeEach(() => page.viewport(1024, 800));

/** The page of a product whose variations a server stores. */
function openedPage(
  variations: readonly Partial<ProductVariation>[] = RED_AND_BLUE,
  script: Partial<ProductDetailServerPort> = {},
) {
  let stored = [...variations];
  const reading = new RecordReading<ProductDetail>(async () => ({
    isRead: true,
    record: sampleVariedProductOf(stored),
  }));
  const tellUnsaved = vi.fn();
  const account = new SavingAccount({ tellUnsaved });
  const change = (variationId: number, changed: Partial<ProductVariation>) => {
    stored = stored.map((one, index) => (index + 1 === variationId ? { ...one, ...changed } : one));
  };
  const add = (variation: Partial<ProductVariation>) => {
    stored = [...stored, variation];
  };
  const editProductContent = vi.fn<ProductDetailServerPort['editProductContent']>(
    async (_productId, edit) => {
      for (const { variationId, ...changed } of edit.variations ?? []) change(variationId, changed);
      for (const { variationId, price } of edit.variationPrices ?? []) {
        change(variationId, { variationPrice: price });
      }
      return { ...DONE, doneBody: { removedPlatformPrices: [] } };
    },
  );
  const serverPort = createScriptedScreenPort<ProductDetailServerPort>({
    editProductContent,
    ...script,
  });
  const readProduct = async () => ({ ...DONE, doneBody: sampleVariedProductOf(stored) });
  return {
    reading,
    account,
    tellUnsaved,
    editProductContent,
    serverPort,
    readProduct,
    change,
    add,
    remove: (variationId: number) => {
      stored = stored.toSpliced(variationId - 1, 1);
    },
  };
}

function Page({ opened }: { readonly opened: ReturnType<typeof openedPage> }) {
  const { reading, account, serverPort, readProduct } = opened;
  const { record: product, readingNumber } = useRecordReading(reading, account);
  if (!product) return null;
  const inputs = {
    ports: {
      productDetailServerPort: serverPort,
      serverPort: createScriptedScreenPort<ListingScreenServerPort>({ readProduct }),
    },
    product,
    readingNumber,
    account,
    onChanged: reading.reread,
  };
  return (
    <StockRestorationQuestionPlace>
      <ProductContentEditingProvider {...inputs}>
        <h1>商品</h1>
        <ProductDetailLinesSection product={product} hasProductDetailPort>
          <ProductDetailStockPriceSection {...inputs} />
        </ProductDetailLinesSection>
        <ConfirmDialogHost />
      </ProductContentEditingProvider>
    </StockRestorationQuestionPlace>
  );
}

async function chooseOperation(variationName: string, operation: string) {
  await button(`${variationName}のほかの操作`).click();
  await page.getByRole('menuitem', { name: operation }).click();
}

test('a name is the same in the table and in the fold, and sent once', async () => {
  const opened = openedPage();
  draw(<Page opened={opened} />);
  await chooseOperation('赤', '種類ごとの項目');
  const name = textbox('赤の種類名');
  await name.fill('青');
  await heading.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/同じ種類名があります/);
  await line.click(); // stays open
  await name.fill('朱 ');
  await heading.click();
  await expect.element(textbox('朱の種類名')).toHaveValue('朱');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await textbox('朱の JAN').fill('4900000000001');
  await heading.click();
  await expect
    .poll(() => opened.editProductContent.mock.calls.map(([, edit]) => edit))
    .toEqual([
      { variations: [{ variationId: 1, name: '朱' }] },
      { variations: [{ variationId: 1, janCode: '4900000000001' }] },
    ]);
});

test('a long name is shown whole, or two sizes of a colour would look alike', async () => {
  await page.viewport(800, 800);
  const name = '霜降りのラベンダーグレーに白いボーダー・長袖・裏起毛 M';
  draw(<Page opened={openedPage([{ name }, { name: name.replace('M', 'L') }])} />);
  const field = textbox(`${name}の種類名`);
  await expect.element(field).toBeVisible();
  const { clientHeight, clientWidth, scrollHeight, scrollWidth } = field.element();
  expect([scrollWidth, scrollHeight]).toEqual([clientWidth, clientHeight]);
});

test('on a phone, whoever is led to a missing name gets its field', async () => {
  await page.viewport(390, 800);
  draw(<Page opened={openedPage([{ name: null }, { name: '赤' }, { name: '青' }])} />);
  await expect.element(line).toBeVisible();
  scrollToProductScreenFocus({ kind: ProductScreenFocusKind.STOCK_AND_VARIATIONS });
  await expect.element(textbox('（種類名なし）の種類名')).toBeInViewport();
});

test('prices that are left quickly one after the other are all saved', async () => {
  const opened = openedPage();
  draw(<Page opened={opened} />);
  await textbox('赤の価格').fill('￥１，９８０');
  await textbox('青の価格').fill('abc');
  await heading.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/価格は数字で入力/);
  await textbox('青の価格').fill('2500');
  await heading.click();
  await expect.element(textbox('青の価格')).toHaveValue('2,500');
  await textbox('赤の価格').fill('');
  await heading.click();
  await expect
    .poll(() => opened.editProductContent.mock.calls.map(([, edit]) => edit.variationPrices))
    .toEqual([
      [{ variationId: 1, price: 1980 }],
      [{ variationId: 2, price: 2500 }],
      [{ variationId: 1, price: null }],
    ]);
});

test('stock that comes back from 0 is listed where the seller chooses', async () => {
  const restoreStockFromZero = vi.fn<ProductDetailServerPort['restoreStockFromZero']>(
    async (variationId, { stockAfter }) => {
      opened.change(variationId, { stock: stockAfter });
      const doneBody = { excludedListingSwitches: [] };
      return { ...DONE, doneBody };
    },
  );
  const opened = openedPage(RED_AND_BLUE, { restoreStockFromZero });
  const drawAnew = draw(<Page opened={opened} />);
  const stockOfBlue = textbox('在庫数').nth(1);
  const dialog = page.getByRole('dialog', { name: '在庫を 3 に戻します' });
  await stockOfBlue.fill('3');
  await userEvent.keyboard('{Enter}');
  await dialog.getByRole('button', { name: 'やめる' }).click();
  await expect.element(stockOfBlue).toHaveValue('0');

  // The new base price can't be saved: the variation would be listed at the old one.
  const basePrice = opened.account.fieldOf('base-price');
  basePrice.enterText('12a', '1200');
  await stockOfBlue.fill('3');
  await userEvent.keyboard('{Enter}');
  await dialog.getByRole('checkbox', { name: 'ラクマ' }).click();
  await dialog.getByRole('button', { name: '出品する' }).click();
  const notice = page.getByRole('alert');
  await expect.element(notice).toMatchTextContent(/^保存できなかった入力を修正すると出品できます/);
  expect(restoreStockFromZero).not.toHaveBeenCalled();
  basePrice.dropText();

  // A base price that is still on its way has to arrive before the listing.
  const price = Promise.withResolvers<void>();
  void opened.account.enqueue('content', () => price.promise);
  await stockOfBlue.fill('3');
  await userEvent.keyboard('{Enter}');
  await dialog.getByRole('checkbox', { name: 'ラクマ' }).click();
  await dialog.getByRole('button', { name: '出品する' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  await opened.reading.reread();
  expect(restoreStockFromZero).not.toHaveBeenCalled();
  price.resolve();
  await expect.poll(() => restoreStockFromZero).toHaveBeenCalledOnce();
  const restoration = { stockBefore: 0, stockAfter: 3, listingSwitchIdsToList: [22] };
  expect(restoreStockFromZero.mock.calls.map(([, sent]) => sent)).toEqual([restoration]);
  await expect.element(stockOfBlue).toHaveValue('3');

  // Another window was quicker.
  opened.change(2, { stock: 0 });
  await opened.reading.reread();
  await stockOfBlue.fill('3');
  await userEvent.keyboard('{Enter}');
  opened.change(2, { stock: 1 });
  await dialog.getByRole('button', { name: '在庫だけ戻す' }).click();
  await expect.element(stockOfBlue).toHaveValue('1');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/ほかの画面で 1 に増えています/);
  expect(restoreStockFromZero).toHaveBeenCalledOnce();
  opened.change(2, { stock: 4 });
  await stockOfBlue.fill('3');
  await userEvent.keyboard('{Enter}');
  await expect.element(stockOfBlue).toHaveValue('4');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/ほかの画面で 4 に増えています/);

  // The page goes before the seller can be asked: the stock is saved, and nothing is listed.
  opened.change(2, { stock: 0 });
  await opened.reading.reread();
  await stockOfBlue.fill('1');
  drawAnew(null);
  expect(await opened.account.flush()).toBe(true);
  expect(restoreStockFromZero.mock.lastCall?.[1]).toEqual({
    stockBefore: 0,
    stockAfter: 1,
    listingSwitchIdsToList: [],
  });
});

test('a refused stock goes back, and the line opens to say why', async () => {
  const answer =
    Promise.withResolvers<Awaited<ReturnType<ProductDetailServerPort['changeStock']>>>();
  const opened = openedPage(RED_AND_BLUE, { changeStock: () => answer.promise });
  draw(<Page opened={opened} />);
  await button('在庫を 1 増やす').first().click();
  await line.click();
  await expect.element(line).toHaveAttribute('aria-expanded', 'false');
  answer.resolve({ kind: ServerAnswerKind.NOT_REACHED });
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await expect.element(textbox('在庫数').first()).toHaveValue('1');
});

test('a lost answer is no longer told once the screen shows the new stock', async () => {
  const opened = openedPage(RED_AND_BLUE, {
    changeStock: async () => ({ kind: ServerAnswerKind.NOT_REACHED }),
  });
  draw(<Page opened={opened} />);
  await button('在庫を 1 増やす').first().click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  opened.change(1, { stock: 2 });
  await opened.reading.reread();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(textbox('在庫数').first()).toHaveValue('2');
});

test('a lost reduction is left to the seller’s eye: a sale may have lowered the stock, too', async () => {
  const opened = openedPage([{ name: '赤', stock: 3 }, { name: '青' }], {
    changeStock: async () => ({ kind: ServerAnswerKind.NOT_REACHED }),
  });
  draw(<Page opened={opened} />);
  await button('在庫を 1 減らす').first().click();
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/違うときだけ、再度変更してください/);
  opened.change(1, { stock: 2 });
  await opened.reading.reread();
  await expect.element(textbox('在庫数').first()).toHaveValue('2');
  await expect.element(page.getByRole('alert')).toBeVisible();
});

test('a window that is made narrow doesn’t open the variations over the page', async () => {
  draw(<Page opened={openedPage()} />);
  await expect.element(textbox('赤の価格')).toBeVisible();
  await page.viewport(375, 700);
  await expect.element(textbox('赤の価格')).not.toBeInTheDocument();
});

test('what the seller arranges outlives readings and the closed fold', async () => {
  const saveDetailedAllocation = vi.fn<ProductDetailServerPort['saveDetailedAllocation']>(
    async (variationId, priorityOrder) => {
      opened.change(variationId, { detailedAllocation: { isEnabled: true, priorityOrder } });
      return DONE;
    },
  );
  const disableDetailedAllocation = vi.fn(async (variationId: number) => {
    const detailedAllocation = { isEnabled: false, priorityOrder };
    opened.change(variationId, { detailedAllocation });
    return DONE;
  });
  const priorityOrder = [{ listingSwitchId: 31, enteredQuantity: 2 }];
  const opened = openedPage(
    [{ apparentStockQuantity: 2, detailedAllocation: { isEnabled: true, priorityOrder } }],
    { saveDetailedAllocation, disableDetailedAllocation },
  );
  draw(<Page opened={opened} />);
  const fold = button('見かけの在庫（フリマごとに出す数） 2（詳細設定）');
  const lines = page
    .getByRole('list', { name: 'この順に在庫を割り当てます' })
    .getByRole('listitem');
  await line.click();
  await fold.click();
  await button('＋ メルカリ').click();
  await button('上へ').nth(1).click();
  await textbox('メルカリに出す数').fill('2');
  await opened.reading.reread();
  await fold.click();
  await fold.click();
  expect(opened.account.hasTextAwaitingButton()).toBe(true);
  await button('詳細設定を保存').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/0 か 1 です/);
  await textbox('メルカリに出す数').fill('1');
  // Mercari gets its first piece, and would list it at the old base price.
  const basePrice = opened.account.fieldOf('base-price');
  basePrice.enterText('12a', '1200');
  await button('詳細設定を保存').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/修正すると出品できます/);
  expect(saveDetailedAllocation).not.toHaveBeenCalled();
  basePrice.dropText();
  await button('詳細設定を保存').click();
  await expect
    .poll(() => saveDetailedAllocation.mock.calls.map(([, order]) => order))
    .toEqual([[{ listingSwitchId: 11, enteredQuantity: 1 }, ...priorityOrder]]);
  await expect.element(lines.first()).toMatchTextContent(/メルカリ$/);
  expect(opened.account.hasTextAwaitingButton()).toBe(false);

  await button('使わないに戻す').click();
  await expect.element(button('使わないに戻す')).not.toBeInTheDocument();
  await expect.poll(() => lines.elements().length).toBe(1);
  await button('詳細設定を保存').click(); // the same allocation, in use again
  await expect.poll(() => saveDetailedAllocation).toHaveBeenCalledTimes(2);
});

test('what is saved at the second try, after the seller has left, is told as no failure', async () => {
  const firstAnswer = Promise.withResolvers<{ kind: ServerAnswerKind.NOT_REACHED }>();
  const changeApparentStock = vi
    .fn<ProductDetailServerPort['changeApparentStock']>()
    .mockReturnValueOnce(firstAnswer.promise)
    .mockResolvedValue(DONE);
  const opened = openedPage([{ apparentStockQuantity: 2 }], { changeApparentStock });
  const drawAnew = draw(<Page opened={opened} />);
  await line.click();
  await chooseOperation('（種類名なし）', '見かけの在庫');
  await textbox('（種類名なし）の見かけの在庫').fill('1');
  drawAnew(null);
  await expect.poll(() => changeApparentStock).toHaveBeenCalledOnce();
  firstAnswer.resolve({ kind: ServerAnswerKind.NOT_REACHED });
  expect(await opened.account.flush()).toBe(true);
  expect(changeApparentStock).toHaveBeenCalledTimes(2);
  expect(opened.tellUnsaved).not.toHaveBeenCalled();
});

test.each([
  ['an apparent stock', () => textbox('（種類名なし）の見かけの在庫').fill('1'), '1'],
  ['an order of marketplaces', () => button('詳細設定を保存').click(), '2'],
])('%s refused after its fold was closed opens it, and says why', async (_, save, shown) => {
  const answer = Promise.withResolvers<{
    readonly kind: ServerAnswerKind.REFUSED;
    readonly refusalReason: string;
    readonly errorNumber: string;
  }>();
  const priorityOrder = [{ listingSwitchId: 31, enteredQuantity: 2 }];
  const opened = openedPage(
    [{ apparentStockQuantity: 2, detailedAllocation: { isEnabled: false, priorityOrder } }],
    {
      changeApparentStock: () => answer.promise,
      saveDetailedAllocation: () => answer.promise,
    },
  );
  draw(<Page opened={opened} />);
  await line.click();
  await chooseOperation('（種類名なし）', '見かけの在庫');
  const field = textbox('（種類名なし）の見かけの在庫');
  await save();
  await page.getByRole('button', { name: /^見かけの在庫（フリマ/ }).click();
  await expect.element(field).not.toBeInTheDocument();
  answer.resolve({
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'PRODUCT_NOT_ACTIVE',
    errorNumber: 'E-PRODUCT-003',
  });
  await expect.element(field).toHaveValue(shown);
  await expect.element(page.getByRole('alert')).toMatchTextContent(/ゴミ箱にある商品/);
});

test('a marketplace added to the saved order joins what is being arranged', async () => {
  const appendListingSwitchToPriorityOrder = vi.fn(async () => DONE);
  const priorityOrder = [{ listingSwitchId: 31, enteredQuantity: 2 }];
  const opened = openedPage(
    [{ apparentStockQuantity: 2, detailedAllocation: { isEnabled: true, priorityOrder } }],
    { appendListingSwitchToPriorityOrder },
  );
  draw(<Page opened={opened} />);
  await line.click();
  await chooseOperation('（種類名なし）', '見かけの在庫');
  await expect.element(textbox('（種類名なし）の見かけの在庫')).toHaveFocus();
  await textbox('メルカリShopsに出す数').fill('1');
  await button('並びの最後に足す').first().click();
  await expect.element(textbox('メルカリに出す数')).toHaveValue('1');
  await expect.element(textbox('メルカリShopsに出す数')).toHaveValue('1');
});

test('a variation is deleted after the questions about its pages', async () => {
  const deleteVariation = vi.fn<ProductDetailServerPort['deleteVariation']>(async () => ({
    ...DONE,
    doneBody: { deletionMethod: DeletionMethod.MARK_DELETED },
  }));
  deleteVariation.mockResolvedValueOnce({
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'DELETION_NOT_CONFIRMED',
    errorNumber: 'E-PRODUCT-001',
    requestedCountConfirmation: { stage: CountConfirmationStage.NOT_CONFIRMED, count: 2 },
  });
  const opened = openedPage(RED_AND_BLUE, { deleteVariation });
  draw(<Page opened={opened} />);
  await chooseOperation('赤', '種類を削除');
  const dialog = page.getByRole('dialog', { name: '種類「赤」を削除します' });
  await expect.element(dialog).toMatchTextContent(/2 ページ/);
  await dialog.getByRole('button', { name: '削除する' }).click();
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('種類を削除しました。売れた記録は残ります。');
  expect(deleteVariation.mock.calls).toEqual([
    [1, null],
    [1, 2],
  ]);
});

test('a name that could not be saved stays in sight when its variation is the only one left', async () => {
  const opened = openedPage();
  draw(<Page opened={opened} />);
  await textbox('赤の種類名').fill('青');
  await heading.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/同じ種類名があります/);
  opened.remove(2);
  await opened.reading.reread();
  await expect.element(textbox('赤の種類名')).toHaveValue('青');
  // The other variation of this name is gone, so the name can be saved.
  await expect.poll(opened.account.flush).toBe(true);
});

test('a variation is added once, and the form keeps what was refused', async () => {
  const addVariation = vi.fn<ProductDetailServerPort['addVariation']>(async () => DONE);
  addVariation.mockResolvedValueOnce({
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'FINAL_PRICE_OUTSIDE_RANGE',
    errorNumber: 'E-PRODUCT-002',
    addedVariationFinalPricesOutsideRange: [
      {
        listingSettingId: 1,
        platformCode: 'MERCARI',
        finalPrice: 200,
        shortageYen: 100,
        excessYen: 0,
      },
    ],
  });
  const opened = openedPage(RED_AND_BLUE, {
    addVariation,
    readAddedVariationSwitchInitialValues: async () => ({
      ...DONE,
      doneBody: [{ listingSettingId: 1, platformCode: 'MERCARI', isOn: true }],
    }),
  });
  draw(<Page opened={opened} />);
  await button('種類を追加').click();
  await textbox('種類名').fill('緑');
  await textbox('種類の価格').fill('200');
  await line.click();
  await line.click();
  await page.getByRole('checkbox', { name: 'メルカリに出品する' }).click();
  await button('種類を追加').click();
  await expect.element(page.getByText('メルカリ: ¥200 は最低価格に ¥100 足りません')).toBeVisible();
  await textbox('種類の価格').fill('');
  await textbox('在庫').click();
  await userEvent.keyboard('5');
  await button('種類を追加').dblClick();
  await expect.element(textbox('種類の価格')).not.toBeInTheDocument();
  expect(addVariation.mock.calls.map(([, added]) => added)).toMatchObject([
    { variationPrice: 200 },
    { name: '緑', stock: 5, variationPrice: null, chosenListingSwitches: [{ isOn: false }] },
  ]);
});

test('a variation is added only once it is known where it will be sold, and at which price', async () => {
  type Reading = Awaited<
    ReturnType<ProductDetailServerPort['readAddedVariationSwitchInitialValues']>
  >;
  const answers: ((answer: Reading) => void)[] = [];
  const addVariation = vi.fn<ProductDetailServerPort['addVariation']>(async () => DONE);
  const opened = openedPage(RED_AND_BLUE, {
    addVariation,
    readAddedVariationSwitchInitialValues: () =>
      new Promise<Reading>((resolve) => answers.push(resolve)),
  });
  const answerAll = (answer: Reading) => {
    for (const resolve of answers.splice(0)) resolve(answer);
  };
  draw(<Page opened={opened} />);
  await button('種類を追加').click();
  await textbox('種類名').fill('緑');
  await button('種類を追加').click();
  await expect.poll(() => answers.length).toBe(2);
  answerAll({ kind: ServerAnswerKind.NOT_REACHED });
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await button('種類を追加').click();
  await expect.poll(() => answers.length).toBe(1);
  const basePrice = opened.account.fieldOf('base-price');
  basePrice.enterText('12a', '1200');
  const soldOnMercari = {
    ...DONE,
    doneBody: [{ listingSettingId: 1, platformCode: 'MERCARI', isOn: true }],
  };
  answerAll(soldOnMercari);
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/^保存できなかった入力を修正すると出品できます/);
  basePrice.dropText();
  // Given up while a photo is on its way.
  const photo = Promise.withResolvers<void>();
  const isPhotoSaved = opened.account.enqueue('photos', () => photo.promise);
  await button('種類を追加').click();
  await button('やめる').click();
  photo.resolve();
  await isPhotoSaved;

  await button('種類を追加').click();
  await textbox('種類名').fill('桃');
  await expect.poll(() => answers.length).toBe(1);
  answerAll(soldOnMercari);
  await button('種類を追加').click();
  await expect
    .poll(() =>
      addVariation.mock.calls.map(([, added]) => [added.name, added.chosenListingSwitches]),
    )
    .toEqual([['桃', [{ listingSettingId: 1, isOn: true }]]]);
});

test('a variation that was added without an answer is not offered again', async () => {
  const opened = openedPage(RED_AND_BLUE, {
    addVariation: async (_productId, { name }) => {
      opened.add({ name });
      return { kind: ServerAnswerKind.NOT_REACHED };
    },
    readAddedVariationSwitchInitialValues: async () => ({ ...DONE, doneBody: [] }),
  });
  draw(<Page opened={opened} />);
  await button('種類を追加').click();
  await textbox('種類名').fill('緑');
  await button('種類を追加').click();
  await expect.element(textbox('緑の種類名')).toBeVisible();
  await expect.element(textbox('種類の価格')).not.toBeInTheDocument();
});

test('the next variation can be typed while the one before is being added', async () => {
  const answer = Promise.withResolvers<typeof DONE>();
  const addVariation = vi.fn(() => answer.promise);
  const opened = openedPage(RED_AND_BLUE, {
    addVariation,
    readAddedVariationSwitchInitialValues: async () => ({ ...DONE, doneBody: [] }),
  });
  draw(<Page opened={opened} />);
  await button('種類を追加').click();
  await textbox('種類名').fill('緑');
  await button('種類を追加').click();
  await expect.poll(() => addVariation).toHaveBeenCalledOnce();
  await textbox('種類名').fill('黄');
  opened.add({ name: '緑' });
  answer.resolve(DONE);
  await expect.element(textbox('緑の種類名')).toBeVisible();
  await expect.element(textbox('種類名')).toHaveValue('黄');
});

test("a variation's photos are sent in the order in which they were chosen", async () => {
  const selectImagesForVariation = vi.fn<ProductDetailServerPort['selectImagesForVariation']>(
    async (variationId, selectedProductImageIds) => {
      opened.change(variationId, { selectedProductImageIds });
      return DONE;
    },
  );
  selectImagesForVariation.mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED });
  const opened = openedPage(RED_AND_BLUE, { selectImagesForVariation });
  draw(<Page opened={opened} />);
  const opening = page.getByRole('button', { name: /^赤の写真/ });
  await opening.click();
  const window = page.getByRole('dialog', { name: /^赤の写真/ });
  const photos = window.getByRole('button', { name: /^写真（/ });
  await photos.nth(2).click();
  await photos.nth(0).click();
  await window.getByRole('button', { name: '完了' }).click();
  await expect.element(window.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await window.getByRole('button', { name: '完了' }).click();
  await expect.element(opening).toMatchTextContent(/写真 2 枚を選んでいます$/);
  expect(selectImagesForVariation.mock.lastCall).toEqual([1, [3, 1]]);
});
