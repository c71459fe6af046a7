import { Route, Routes, useNavigate } from 'react-router';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { CountConfirmationStage } from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import {
  ProductListSortField,
  ProductListTab,
} from '#screens/catalogue/productList/productListConditions.ts';
import type {
  ProductListPageContent,
  ProductRow,
} from '#screens/catalogue/productList/productListPage.ts';
import { INITIAL_PRODUCT_LIST_SCREEN_STATE } from '#screens/catalogue/productList/productListScreenState.ts';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import { sampleDuplicatePair } from './duplicatePairs/sampleDuplicatePair.ts';
import { ProductListScreenPage } from './ProductListScreenPage.tsx';
import type {
  PhoneSelection,
  ProductListContext,
  ProductListExtension,
} from './reading/productListExtension.ts';
import type { ProductListScreenPorts } from './reading/productListScreenPorts.ts';
import { done, NOT_REACHED, sampleProduct, sampleProductListPorts } from './sampleProductList.ts';

const PRODUCTS_OF_THREE_PAGES = Array.from({ length: 120 }, (_, index) => sampleProduct(index + 1));
const PRODUCTS = PRODUCTS_OF_THREE_PAGES.slice(0, 5);

beforeEach(async () => {
  await page.viewport(1280, 800);
});

/** A list that the test rereads as the executor does. */
async function drawTriggeredList(productListPort: ReturnType<typeof listOf>) {
  const triggers = new Map<string, () => void>();
  const reportRereadNotFinished = vi.fn();
  drawList(
    sampleProductListPorts(PRODUCTS, {
      productListPort,
      rereadTriggers: {
        listenForRereadTrigger: (kind, reread) => {
          triggers.set(kind, reread);
          return () => {};
        },
        reportRereadNotFinished,
      },
    }),
  );
  await expect.element(linkOf('商品 1')).toBeVisible();
  return { reportRereadNotFinished, triggers };
}

/** A list whose readings are seen. What it answers can be changed. */
function listOf(products: readonly ProductRow[] = PRODUCTS) {
  const readProductList = vi.fn<ProductListScreenPorts['productListPort']['readProductList']>(
    sampleProductListPorts(products).productListPort.readProductList,
  );
  return {
    readProductList,
    answerWith: (answered: readonly ProductRow[]) =>
      readProductList.mockImplementation(
        sampleProductListPorts(answered).productListPort.readProductList,
      ),
    lastQuery: () => readProductList.mock.lastCall?.[0],
    lastOffset: () => readProductList.mock.lastCall?.[1].offset,
  };
}

function drawList(
  ports: ProductListScreenPorts,
  extensions?: readonly ProductListExtension[],
): void {
  draw(
    <>
      <ProductListScreenPage ports={ports} extensions={extensions} />
      <ConfirmDialogHost />
    </>,
  );
}

/** A question takes no press before it could have been read. */
async function confirmWith(label: string): Promise<void> {
  const button = page.getByRole('button', { name: label });
  await expect.element(button).toHaveAttribute('aria-disabled', 'false');
  await button.click();
}

const linkOf = (name: string) => page.getByRole('link', { name, exact: true });

test('a search is read on Enter, not while it is typed, and ends with the emptied field', async () => {
  const list = listOf();
  drawList(sampleProductListPorts(PRODUCTS, { productListPort: list }));
  await expect.element(linkOf('商品 1')).toBeVisible();
  const field = page.getByRole('searchbox', { name: '検索' });
  await field.fill('コート');
  expect(list.lastQuery()?.conditions.search).toBeNull();
  await userEvent.keyboard('{Enter}');
  await expect
    .poll(() => list.lastQuery()?.conditions.search)
    .toEqual({ words: 'コート', scope: 'ALL' });
  await page.getByRole('button', { name: '検索の文字を消す' }).click();
  await expect.poll(() => list.lastQuery()?.conditions.search).toBeNull();
});

test('a price that can’t be right leaves the filter as it was, and says why', async () => {
  const list = listOf();
  drawList(sampleProductListPorts(PRODUCTS, { productListPort: list }));
  await page.getByRole('button', { name: '絞り込み' }).click();
  await page.getByRole('textbox', { name: '円以上' }).fill('5000');
  await page.getByRole('textbox', { name: '円以下' }).fill('1000');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-302/);
  await expect
    .poll(() => list.lastQuery()?.conditions.priceFilter)
    .toEqual({ lowestPrice: 5000, highestPrice: null });
  await page.getByRole('textbox', { name: '円以下' }).fill('9000');
  await userEvent.keyboard('{Enter}');
  await expect
    .poll(() => list.lastQuery()?.conditions.priceFilter)
    .toEqual({ lowestPrice: 5000, highestPrice: 9000 });
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('the list that got shorter moves to its last page, and a failed reading keeps what is shown', async () => {
  const list = listOf(PRODUCTS_OF_THREE_PAGES);
  const ports = sampleProductListPorts(PRODUCTS_OF_THREE_PAGES, { productListPort: list });
  ports.stateMemory.remember({ ...INITIAL_PRODUCT_LIST_SCREEN_STATE, offset: 100 });
  drawList(ports);
  await expect.element(linkOf('商品 101')).toBeVisible();
  list.answerWith(PRODUCTS_OF_THREE_PAGES.slice(0, 60));
  const rereading = page.getByRole('button', { name: '再読み込み' });
  await rereading.click();
  await expect.element(linkOf('商品 51')).toBeVisible();
  expect(ports.stateMemory.recall().offset).toBe(50);

  list.readProductList.mockReturnValue(NOT_REACHED);
  await rereading.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await expect.element(linkOf('商品 51')).toBeVisible();
});

test.each([
  ['return to the window', 'focus'],
  ['network', 'online'],
])(
  'what could not be read before the network was there comes with the %s',
  async (_what, event) => {
    const ports = sampleProductListPorts(PRODUCTS);
    const readSellerSettings = vi
      .spyOn(ports.sellerSettingsPort, 'readSellerSettings')
      .mockReturnValueOnce(NOT_REACHED);
    drawList(ports);
    await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
    await expect.element(linkOf('商品 1')).toBeVisible();
    window.dispatchEvent(new Event(event));
    await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
    expect(readSellerSettings).toHaveBeenCalledTimes(2);
  },
);

test('what is still being saved when the list opens stands there once it is saved', async () => {
  const list = listOf();
  const accounts = new SavingAccounts();
  const { account } = accounts.recordOf('product:1', () => ({ kept: null, tellUnsaved: vi.fn() }));
  const save = Promise.withResolvers<void>();
  void account.enqueue('name', () => save.promise);
  draw(
    <SavingAccountsProvider value={accounts}>
      <ProductListScreenPage ports={sampleProductListPorts(PRODUCTS, { productListPort: list })} />
    </SavingAccountsProvider>,
  );
  await expect.element(linkOf('商品 1')).toBeVisible();
  list.answerWith([{ ...sampleProduct(1), name: '直した名前' }]);
  save.resolve();
  await expect.element(linkOf('直した名前')).toBeVisible();
});

test('who waits in front of the list sees it once the server is back, and what changes from then on', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const list = listOf();
  list.readProductList.mockReturnValueOnce(NOT_REACHED);
  drawList(sampleProductListPorts(PRODUCTS, { productListPort: list }));
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await vi.advanceTimersByTimeAsync(30_000);
  await expect.element(linkOf('商品 1')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  list.answerWith(PRODUCTS.slice(1));
  await vi.advanceTimersByTimeAsync(60_000);
  await expect.element(linkOf('商品 1')).not.toBeInTheDocument();
  await expect.element(linkOf('商品 2')).toBeVisible();
});

test('a sort that the server refuses goes back to the newest first, and says so', async () => {
  const list = listOf();
  const readSorted = list.readProductList.getMockImplementation();
  list.readProductList.mockImplementation(async (query, ...rest) =>
    query.sort.sortField === ProductListSortField.TOTAL_STOCK
      ? {
          kind: ServerAnswerKind.MALFORMED,
          errorNumber: 'E-API-001',
          malformedParameters: ['sort_field'],
        }
      : (readSorted?.(query, ...rest) ?? NOT_REACHED),
  );
  drawList(sampleProductListPorts(PRODUCTS, { productListPort: list }));
  const sort = page.getByRole('combobox', { name: '並び順' });
  await sort.selectOptions('在庫が多い順');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-311/);
  await expect.element(sort).toHaveValue('newest');
  await sort.selectOptions('商品名順');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('the executor hears when its trigger could not be followed', async () => {
  const list = listOf();
  const { reportRereadNotFinished, triggers } = await drawTriggeredList(list);
  list.answerWith(PRODUCTS.slice(1));
  triggers.get(ScreenRereadTriggerKind.PRODUCT_LIST)?.();
  await expect.element(linkOf('商品 1')).not.toBeInTheDocument();
  expect(reportRereadNotFinished).not.toHaveBeenCalled();
  list.readProductList.mockReturnValue(NOT_REACHED);
  triggers.get(ScreenRereadTriggerKind.PRODUCT_LIST)?.();
  await expect
    .poll(() => reportRereadNotFinished.mock.calls)
    .toEqual([[ScreenRereadTriggerKind.PRODUCT_LIST]]);
});

test('a slow answer is shown although more happens before it', async () => {
  const list = listOf();
  const { triggers } = await drawTriggeredList(list);
  const answer = Promise.withResolvers<ServerAnswer<ProductListPageContent>>();
  list.readProductList.mockClear();
  list.readProductList.mockImplementation(() => answer.promise);
  triggers.get(ScreenRereadTriggerKind.PRODUCT_LIST)?.();
  await expect.poll(() => list.readProductList.mock.calls.length).toBe(1);
  triggers.get(ScreenRereadTriggerKind.LISTING_STATES)?.();
  // Another reading would cancel this one, and never be answered.
  list.readProductList.mockImplementation(() => new Promise(() => {}));
  answer.resolve(
    await done({
      products: [sampleProduct(201)],
      totalCount: 1,
      priceColumnPlatformCode: null,
    }),
  );
  await expect.element(linkOf('商品 201')).toBeVisible();
});

test('a pin shows at once, and goes back when it is refused', async () => {
  const answers = [Promise.withResolvers<ServerAnswer<null>>(), NOT_REACHED];
  const organizeProduct = vi.fn(async () => {
    const answer = answers[organizeProduct.mock.calls.length - 1];
    return answer && 'promise' in answer ? answer.promise : NOT_REACHED;
  });
  const list = listOf();
  drawList(sampleProductListPorts(PRODUCTS, { productListPort: { ...list, organizeProduct } }));
  await page.getByRole('button', { name: '商品 1をピン留めする' }).click();
  const pinned = page.getByRole('button', { name: '商品 1のピン留めを外す' });
  await expect.element(pinned).toBeDisabled();
  list.answerWith([sampleProduct(1, { isPinned: true })]);
  const [firstAnswer] = answers;
  if (firstAnswer && 'resolve' in firstAnswer) {
    firstAnswer.resolve({ kind: ServerAnswerKind.DONE, doneBody: null });
  }
  await expect.element(pinned).toBeEnabled();
  await pinned.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await expect.element(pinned).toBeEnabled();
});

test('a product leaves the trash for good only after the seller agreed to what goes with it', async () => {
  const trashed = [sampleProduct(1, { name: '', tabs: [ProductListTab.TRASH] })];
  const deleteProduct = vi.fn(async (_productId: number, confirmedCount: number | null) =>
    confirmedCount === null
      ? {
          kind: ServerAnswerKind.REFUSED as const,
          refusalReason: 'DELETION_NOT_CONFIRMED',
          errorNumber: 'E-API-1',
          requestedCountConfirmation: { stage: CountConfirmationStage.NOT_CONFIRMED, count: 3 },
        }
      : done({ deletionMethod: 'PURGE' as never }),
  );
  const restoreProduct = () => {
    trashed.pop();
    return NOT_REACHED;
  };
  const productListPort = { deleteProduct, restoreProduct };
  const ports = sampleProductListPorts(trashed, { productListPort });
  ports.stateMemory.remember({ ...INITIAL_PRODUCT_LIST_SCREEN_STATE, tab: ProductListTab.TRASH });
  drawList(ports);
  const deletion = page.getByRole('button', { name: '（商品名なし）を削除する' });
  await deletion.click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toMatchTextContent(/3 件のコメントの送信も一緒に取り消されます。/);
  await page.getByRole('button', { name: 'やめる' }).click();
  await expect.element(deletion).toBeEnabled();
  expect(deleteProduct).toHaveBeenCalledTimes(1);

  await deletion.click();
  await expect.element(dialog).toBeVisible();
  await confirmWith('削除する');
  await expect.element(page.getByText('「（商品名なし）」を削除しました。')).toBeVisible();
  expect(deleteProduct).toHaveBeenLastCalledWith(1, 3);

  await page.getByRole('button', { name: '（商品名なし）を元に戻す' }).click();
  await expect.element(deletion).not.toBeInTheDocument();
  // Only the answer got lost.
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a failure in the trash is told on another page, too', async () => {
  const trashed = PRODUCTS_OF_THREE_PAGES.map((product) => ({
    ...product,
    tabs: [ProductListTab.TRASH],
  }));
  const restored = Promise.withResolvers<Awaited<typeof NOT_REACHED>>();
  const productListPort = { restoreProduct: () => restored.promise };
  const ports = sampleProductListPorts(trashed, { productListPort });
  ports.stateMemory.remember({ ...INITIAL_PRODUCT_LIST_SCREEN_STATE, tab: ProductListTab.TRASH });
  drawList(ports);
  await page.getByRole('button', { name: '商品 1を元に戻す', exact: true }).click();
  await page.getByRole('button', { name: '次へ', exact: true }).first().click();
  await expect.element(linkOf('商品 51')).toBeVisible();
  restored.resolve(NOT_REACHED);
  await expect.element(page.getByRole('alert')).toBeVisible();
});

function OpenedProduct() {
  const navigate = useNavigate();
  return (
    <button type="button" onClick={() => navigate(-1)}>
      戻る
    </button>
  );
}

function drawListAndProducts(ports: ProductListScreenPorts): void {
  draw(
    <Routes>
      <Route index element={<ProductListScreenPage ports={ports} />} />
      <Route path="*" element={<OpenedProduct />} />
    </Routes>,
  );
}

test('the list opens where the seller left it for a product, and the next page at its top', async () => {
  const ports = sampleProductListPorts(PRODUCTS_OF_THREE_PAGES);
  drawListAndProducts(ports);
  const link = linkOf('商品 30');
  await link.click();
  await page.getByRole('button', { name: '戻る' }).click();
  await expect.element(link).toBeInViewport();
  const next = page.getByRole('button', { name: '次へ' });
  await next.click();
  await expect.element(linkOf('商品 51')).toBeInViewport();
  await next.click();
  await expect.element(page.getByRole('button', { name: '前へ' })).toHaveFocus();
});

test('a list in which the seller acts before it is read opens at its top', async () => {
  const list = listOf(PRODUCTS_OF_THREE_PAGES);
  drawListAndProducts(sampleProductListPorts(PRODUCTS_OF_THREE_PAGES, { productListPort: list }));
  await linkOf('商品 30').click();
  const reading = Promise.withResolvers<ServerAnswer<ProductListPageContent>>();
  list.readProductList.mockReturnValueOnce(reading.promise);
  await page.getByRole('button', { name: '戻る' }).click();
  await page.getByRole('searchbox', { name: '検索' }).click();
  const products = PRODUCTS_OF_THREE_PAGES.slice(0, 50);
  reading.resolve(done({ products, totalCount: 120, priceColumnPlatformCode: null }));
  await expect.element(linkOf('商品 1')).toBeInViewport();
});

test('two products become one, and the pair that is left is declared different', async () => {
  let pairs = [sampleDuplicatePair(1, 2), sampleDuplicatePair(3, 4)];
  const hidden = new Set<string>();
  const trashProduct = vi.fn(async () => {
    pairs = pairs.slice(1);
    return done(null);
  });
  drawList(
    sampleProductListPorts(PRODUCTS, {
      duplicateProductPairsPorts: {
        readingPort: {
          readDuplicateProductPairs: () => done({ pairs, nextAfterProductId: null }),
        },
        mergingPorts: {
          relinkListingPage: () => done({ isSourceProductTrashed: false }),
          trashProduct,
        },
        hidingMemory: {
          recall: () => new Set(hidden),
          hide: (identity) => void hidden.add(identity),
          restoreAll: () => hidden.clear(),
        },
        deviceId: null,
      },
    }),
  );
  await page.getByRole('button', { name: /同じ品物かもしれない商品が 2 組あります/ }).click();
  await page.getByRole('button', { name: '確かめる' }).click();
  await page.getByRole('button', { name: '「商品 1」に 1 つにする' }).click();
  await confirmWith('1 つにする');
  await expect.element(page.getByText('1 つにしました')).toBeVisible();
  expect(trashProduct).toHaveBeenCalledExactlyOnceWith(2, false, 1);
  await page.getByRole('button', { name: '別の品物です' }).click();
  await expect.element(page.getByText('確かめ終わりました')).toBeVisible();
  expect([...hidden]).toEqual(['3-4']);
});

const pressProduct = vi.fn();
const tellPhoneSelection = vi.fn<(selection: PhoneSelection) => void>();

function SelectionMark({
  product,
  context,
}: {
  readonly product: ProductRow;
  readonly context: ProductListContext;
}) {
  return (
    context.phoneSelection.isSelecting && (
      <Checkbox
        aria-label={`${product.name}を選ぶ`}
        onCheckedChange={() => pressProduct(product.productId)}
      />
    )
  );
}

function SelectionListener({ context }: { readonly context: ProductListContext }) {
  tellPhoneSelection(context.phoneSelection);
  return null;
}

test('on a phone the seller starts selecting, and an extension hears of the end', async () => {
  await page.viewport(375, 700);
  drawList(sampleProductListPorts(PRODUCTS), [
    {
      extensionName: 'selection',
      BandAtPageEnd: SelectionListener,
      selectionColumn: {
        HeaderCell: SelectionListener,
        RowCell: SelectionMark,
        isOfferedIn: () => true,
      },
    },
  ]);
  await page.getByRole('button', { name: '選択' }).click();
  await expect.element(page.getByRole('tablist')).not.toBeInTheDocument();
  await page.getByText('商品 2', { exact: true }).click({ force: true });
  expect(pressProduct.mock.calls).toEqual([[2]]);
  await page.getByRole('button', { name: 'やめる' }).click();
  await expect.element(linkOf('商品 2')).toBeVisible();
  expect(tellPhoneSelection).toHaveBeenLastCalledWith(
    expect.objectContaining({ isSelecting: false, finishedRound: 1 }),
  );
});

test('on a phone the sort stays where it is when the marketplaces come before it', async () => {
  await page.viewport(375, 700);
  const settings = Promise.withResolvers<void>();
  const ports = sampleProductListPorts(PRODUCTS);
  const { readSellerSettings } = ports.sellerSettingsPort;
  drawList({
    ...ports,
    sellerSettingsPort: {
      readSellerSettings: (operation) => settings.promise.then(() => readSellerSettings(operation)),
    },
  });
  const startOfSort = () =>
    page.getByRole('combobox', { name: '並び順' }).element().getBoundingClientRect().x;
  const startAtFirst = startOfSort();
  settings.resolve();
  await expect
    .element(page.getByRole('combobox', { name: '出品中のフリマで絞り込み' }))
    .toBeVisible();
  expect(startOfSort()).toBeCloseTo(startAtFirst, -1);
});

test('an answer that was overtaken is not shown', async () => {
  const slow = Promise.withResolvers<ServerAnswer<ProductListPageContent>>();
  const list = listOf();
  drawList(sampleProductListPorts(PRODUCTS, { productListPort: list }));
  await expect.element(linkOf('商品 1')).toBeVisible();
  list.readProductList.mockReturnValueOnce(slow.promise);
  await page.getByRole('tab', { name: /未出品/ }).click();
  list.answerWith([sampleProduct(7)]);
  await page.getByRole('tab', { name: /販売中/ }).click();
  await expect.element(linkOf('商品 1')).not.toBeInTheDocument();
  slow.resolve({
    kind: ServerAnswerKind.DONE,
    doneBody: { products: [sampleProduct(8)], totalCount: 1, priceColumnPlatformCode: null },
  });
  await slow.promise;
  await expect.element(linkOf('商品 7')).toBeVisible();
});
