import type { ReactNode } from 'react';
import { Navigate, useLocation } from 'react-router';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { BulkTargetDeclineReason } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import { RelistExclusionReason } from '#screens/catalogue/bulkOperations/relisting.ts';
import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ToastHost } from '#screens/kit/notices/ToastHost.tsx';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import { EndedBulkOperationProvider } from '#screens/navigation/frameBandsHandedDown.tsx';
import {
  UnsavedWorkProvider,
  useUnsavedWorkKinds,
} from '#screens/navigation/leaving/unsavedWork.tsx';
import { REREADING_AFTER_FAILURE_MILLISECONDS } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { ProductListScreenPage } from '../ProductListScreenPage.tsx';
import type { BulkOperationServerPort } from '../reading/bulkOperationPorts.ts';
import { SAMPLE_START, sampleBulkPorts, samplePlanOf } from '../sampleBulkPorts.ts';
import { done, NOT_REACHED, sampleProduct, sampleProductListPorts } from '../sampleProductList.ts';

const PRODUCTS_OF_TWO_PAGES = Array.from({ length: 60 }, (_, index) => sampleProduct(index + 1));
const PRODUCTS = PRODUCTS_OF_TWO_PAGES.slice(0, 5);

const button = (name: string | RegExp) => page.getByRole('button', { name });
const checkOf = (name: string) =>
  page.getByRole('checkbox', { name: `${name}を選ぶ`, exact: true });

function drawList(...answers: Parameters<typeof sampleBulkPorts>) {
  return drawListOf(PRODUCTS, ...answers);
}

function drawListOf(
  products: readonly ProductRow[],
  ...answers: Parameters<typeof sampleBulkPorts>
) {
  const bulkOperationPorts = sampleBulkPorts(...answers);
  const ports = sampleProductListPorts(products, { bulkOperationPorts });
  const readProductList = vi.spyOn(ports.productListPort, 'readProductList');
  const savingAccounts = new SavingAccounts();
  draw(
    <SavingAccountsProvider value={savingAccounts}>
      <UnsavedWorkProvider ask={async () => true}>
        <ProductListScreenPage ports={ports} />
        <ToastHost />
        <UnsavedWorkReading />
      </UnsavedWorkProvider>
    </SavingAccountsProvider>,
  );
  return { readProductList, savingAccounts };
}

let readUnsavedWorkKinds: ReturnType<typeof useUnsavedWorkKinds>;

function UnsavedWorkReading() {
  readUnsavedWorkKinds = useUnsavedWorkKinds();
  return null;
}

beforeEach(async () => {
  await page.viewport(1280, 800);
});

test('an order whose answer got lost shows what came of it, and keeps its id in a window opened anew', async () => {
  const startBulkOperation = vi
    .fn<BulkOperationServerPort['startBulkOperation']>()
    .mockReturnValueOnce(NOT_REACHED)
    .mockReturnValueOnce(done({ ...SAMPLE_START, isAlreadyStarted: true, itemsPlan: null }))
    .mockReturnValue(done({ ...SAMPLE_START, itemsPlan: null }));
  const { readProductList } = drawList({ startBulkOperation });
  const addFiveTo = async (...names: string[]) => {
    for (const name of names) await checkOf(name).click();
    await button('在庫変更').click();
    await page.getByRole('combobox', { name: '変え方' }).selectOptions('増やす');
    await page.getByRole('textbox', { name: '数', exact: true }).fill('5');
    await button('2 件の在庫を変更する').click();
  };
  await addFiveTo('商品 1', '商品 2');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  expect(readProductList.mock.invocationCallOrder.at(-1)).toBeGreaterThan(
    startBulkOperation.mock.invocationCallOrder[0] ?? Number.NaN,
  );
  await button('やめる').click();
  await button('選択を外す').click();
  await addFiveTo('商品 2', '商品 1');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/前に始めていたため/);
  await button('2 件の在庫を変更する').click();
  await expect.element(page.getByText('在庫の変更を始めました。')).toBeVisible();
  const [lost, repeated, oncemore] = startBulkOperation.mock.calls.map(
    ([, requestId]) => requestId,
  );
  expect(repeated).toBe(lost);
  expect(oncemore).not.toBe(lost);
});

test('what a relisting without an answer has done is not done once more, though its rest is under way', async () => {
  const startRelisting = vi.fn<BulkOperationServerPort['startRelisting']>(() => NOT_REACHED);
  drawList({
    previewRelisting: (targets) => {
      const isUnderWay = startRelisting.mock.calls.length > 0;
      const { items, ...plan } = samplePlanOf(targets);
      return done({
        ...plan,
        items: items.map((item) => ({
          ...item,
          declinedReason:
            isUnderWay && item.productId > 1 ? RelistExclusionReason.LISTING_TASK_REMAINING : null,
          relistTargets: [],
        })),
        relistedPageCount: 1,
      });
    },
    startRelisting,
  });
  await page.getByRole('tab', { name: /販売中/ }).click();
  for (const name of ['商品 1', '商品 2']) await checkOf(name).click();
  await button('再出品').click();
  await button('2 件を再出品する').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await button('やめる').click();
  await button('再出品').click();
  await button('1 件を再出品する').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-361/);
  expect(startRelisting).toHaveBeenCalledOnce();
});

test('all that match are those that the preview promised, and what the start leaves out after all is told', async () => {
  const startBulkOperation = vi.fn<BulkOperationServerPort['startBulkOperation']>((targets) =>
    done({
      ...SAMPLE_START,
      itemsPlan: samplePlanOf(targets, (productId) => ({
        ...(productId === 2 && {
          declinedReason: BulkTargetDeclineReason.TRASHING_PRODUCT_ALREADY_TRASHED,
        }),
      })),
    }),
  );
  const selected = (...productIds: number[]) =>
    ({ kind: BulkTargetSelectionKind.SELECTED, productIds }) as const;
  // Listings end one after the other: whoever is asked again after each of them never starts.
  let endedListingCount = 1;
  drawList({
    previewBulkOperation: (targets) => {
      endedListingCount += 1;
      const planNow = samplePlanOf(
        { ...targets, targetProducts: selected(1, 2, 3) },
        (productId) => ({
          ...(productId > endedListingCount && {
            declinedReason: BulkTargetDeclineReason.TRASHING_LISTING_IN_PROGRESS,
          }),
        }),
      );
      return done(planNow);
    },
    startBulkOperation,
  });
  await button('全件選択 (5)').click();
  await button('その他').click();
  await button('ゴミ箱').click();
  await expect.element(page.getByText(/入札は取り消され/)).toBeVisible();
  await button('2 件をゴミ箱に入れる').click();
  await expect.element(page.getByText('すでにゴミ箱に入っています。')).toBeVisible();
  expect(startBulkOperation.mock.lastCall?.[0]).toMatchObject({
    targetProducts: selected(1, 2),
  });
});

test('a selection outlives paging, shows what is out of sight, and ends with other conditions', async () => {
  drawListOf(PRODUCTS_OF_TWO_PAGES);
  await checkOf('商品 2').click();
  await userEvent.keyboard('{Shift>}');
  await checkOf('商品 5').click();
  await userEvent.keyboard('{/Shift}');
  await button('次へ').click();
  await expect.element(page.getByText('画面の外に 4 件')).toBeVisible();
  await button('全件選択 (60)').click();
  await expect.element(page.getByText('選択中 60 件')).toBeVisible();
  await expect.element(button('全件選択を解除')).toHaveFocus();
  await expect.element(checkOf('商品 51')).toBeDisabled();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('checkbox', { name: /全部選ぶ/ })).toHaveFocus();

  await checkOf('商品 51').click();
  await page.getByRole('tab', { name: /販売中/ }).click();
  await expect.element(page.getByText(/選択中/)).not.toBeInTheDocument();
});

test('the products that the list is opened with are selected for one change, and a list that is opened anew begins with nothing selected', async () => {
  const ports = sampleProductListPorts(PRODUCTS, { bulkOperationPorts: sampleBulkPorts() });
  ports.stateMemory.remember({ ...ports.stateMemory.recall(), tab: ProductListTab.TRASH });
  const visit = (number: number) => (
    <SavingAccountsProvider key={number} value={new SavingAccounts()}>
      <OpenedWithSelection>
        <ProductListScreenPage ports={ports} />
        <ToastHost />
      </OpenedWithSelection>
    </SavingAccountsProvider>
  );
  const drawAnew = draw(visit(1));
  await expect.element(page.getByText('選択中 2 件')).toBeVisible();
  await checkOf('商品 5').click();
  await button('価格変更').click();
  await page.getByRole('combobox', { name: '基準価格' }).selectOptions('増減');
  await page.getByRole('textbox', { name: '増減の値' }).fill('10');
  await button('3 件の価格を変更する').click();
  await expect.element(page.getByText('価格の変更を始めました。')).toBeVisible();
  await expect.element(checkOf('商品 5')).not.toBeChecked();

  await checkOf('商品 5').click();
  drawAnew(visit(2));
  await expect.element(checkOf('商品 2')).not.toBeChecked();
  await expect.element(checkOf('商品 5')).not.toBeChecked();
});

function OpenedWithSelection({ children }: { readonly children: ReactNode }) {
  const { state } = useLocation();
  return state ? children : <Navigate to="/" state={{ selectedProductIds: [2, 3] }} />;
}

test.each([
  {
    name: 'a window takes in a product that has waited once the other operation has ended',
    open: async () => {
      await button('その他').click();
      await button('ゴミ箱').click();
    },
    isTakenIn: true,
  },
  {
    name: 'ten percent off does not come on top of what another device has just changed',
    open: async () => {
      await button('価格変更').click();
      await page.getByRole('combobox', { name: '基準価格' }).selectOptions('増減');
      await page.getByRole('textbox', { name: '増減の値' }).fill('-10');
    },
    isTakenIn: false,
  },
])('$name', async ({ open, isTakenIn }) => {
  let isWaiting = true;
  const ports = sampleProductListPorts(PRODUCTS, {
    bulkOperationPorts: sampleBulkPorts({
      previewBulkOperation: (targets) =>
        done({
          ...samplePlanOf(targets),
          ...(isWaiting && {
            items: [],
            productsWaitingInOtherBulkOperation: [{ productId: 1, productName: '商品 1' }],
          }),
        }),
    }),
  });
  const savingAccounts = new SavingAccounts();
  const listAfterEndOf = (bulkOperationId: string | null) => (
    <EndedBulkOperationProvider value={bulkOperationId}>
      <SavingAccountsProvider value={savingAccounts}>
        <ProductListScreenPage ports={ports} />
      </SavingAccountsProvider>
    </EndedBulkOperationProvider>
  );
  const drawAnew = draw(listAfterEndOf(null));
  await checkOf('商品 1').click();
  await open();
  await expect.element(page.getByText(/ほかの一括操作が終わっていない/)).toBeVisible();
  isWaiting = false;
  drawAnew(listAfterEndOf('7'));
  // Once the page has taken a key, it has had time to count again.
  await userEvent.keyboard('{Shift}');
  const waitingText = expect.element(page.getByText(/ほかの一括操作が終わっていない/));
  await (isTakenIn ? waitingText.not.toBeInTheDocument() : waitingText.toBeVisible());
});

test('words that are not searched yet keep no product from being ticked, but all of them', async () => {
  drawList();
  const field = page.getByRole('searchbox', { name: '検索' });
  await field.fill('コート');
  await expect.element(button('全件選択 (5)')).toBeDisabled();
  await checkOf('商品 2').click();
  await expect.element(page.getByText('選択中 1 件')).toBeVisible();
  await field.click();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('全件選択 (5)')).toBeEnabled();
});

test('nothing is chosen from a list that still shows other products', async () => {
  const { readProductList } = drawList();
  const answer = Promise.withResolvers<Awaited<ReturnType<typeof readProductList>>>();
  await expect.element(checkOf('商品 1')).toBeEnabled();
  readProductList.mockReturnValueOnce(answer.promise);
  await page.getByRole('tab', { name: /ゴミ箱/ }).click();
  await expect.element(checkOf('商品 1')).toBeDisabled();
  await expect.element(button('全件選択 (5)')).toBeDisabled();
  await expect.element(button('商品 1を削除する')).toBeDisabled();
  answer.resolve({
    kind: ServerAnswerKind.DONE,
    doneBody: { products: [sampleProduct(7)], totalCount: 1, priceColumnPlatformCode: null },
  });
  await expect.element(button('全件選択 (1)')).toBeEnabled();
});

test('a time that is only begun does not list at once', async () => {
  drawList();
  await checkOf('商品 1').click();
  await page.getByRole('button', { name: '出品', exact: true }).click();
  await expect.element(button('1 件を出品する')).toBeEnabled();
  await page.getByLabelText('最初の時刻（日本時間）').click();
  await userEvent.keyboard('{ArrowUp}');
  await page.getByRole('textbox', { name: '1 回の件数' }).click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-353/);
  await expect.element(button('出品する')).toBeDisabled();
});

test.each([
  ['出品', /すべて/, 'startBulkOperation'],
  ['再出品', /販売中/, 'startRelisting'],
] as const)('%s waits for what a product that was left still saves', async (name, tab, start) => {
  const send = vi.fn(() => done({ ...SAMPLE_START, itemsPlan: null, relistingPlan: null }));
  const { savingAccounts } = drawList({
    [start]: send,
    previewRelisting: (targets) => {
      const { items, ...plan } = samplePlanOf(targets);
      const relistedItems = items.map((item) => ({
        ...item,
        declinedReason: null,
        relistTargets: [],
      }));
      return done({ ...plan, items: relistedItems, relistedPageCount: 2 });
    },
  });
  const { account } = savingAccounts.recordOf('product:2', () => ({
    kept: null,
    tellUnsaved: () => {},
  }));
  const photo = Promise.withResolvers<void>();
  void account.enqueue('photos', () => photo.promise);
  await page.getByRole('tab', { name: tab }).click();
  for (const product of ['商品 1', '商品 2']) await checkOf(product).click();
  await page.getByRole('button', { name, exact: true }).click();
  await button(`2 件を${name}する`).click();
  await expect.element(button(/しています…$/)).toBeDisabled();
  expect(send).not.toHaveBeenCalled();

  await page.viewport(1280, 360);
  account.fieldOf('base-price').enterText('12a', '1200');
  photo.resolve();
  const refusal = page.getByRole('alert');
  await expect
    .element(refusal)
    .toHaveTextContent('「商品 2」: 保存できなかった入力を修正すると出品できます');
  await expect.element(refusal).toBeInViewport({ ratio: 1 });
  expect(send).not.toHaveBeenCalled();
  account.fieldOf('base-price').dropText();
  await button(`2 件を${name}する`).click();
  await expect.poll(() => send).toHaveBeenCalledOnce();
});

test('tags are pasted as a list, and what is filled in counts as unsaved until the window closes', async () => {
  const startBulkOperation = vi.fn<BulkOperationServerPort['startBulkOperation']>(() =>
    done({ ...SAMPLE_START, itemsPlan: null }),
  );
  drawList({ startBulkOperation });
  await checkOf('商品 1').click();
  await button('その他').click();
  await button('タグ・メモ').click();
  await page.getByRole('textbox', { name: 'タグを足す' }).fill('春物\nセール');
  await expect.poll(() => readUnsavedWorkKinds()).toHaveLength(1);
  await button('1 件のタグ・メモを変更する').click();
  await expect.poll(() => readUnsavedWorkKinds()).toHaveLength(0);
  expect(startBulkOperation.mock.lastCall?.[0].operationParameters).toMatchObject({
    tagNamesToAdd: ['春物', 'セール'],
  });
});

test('a refusal shows what the server would do now, until the form changes', async () => {
  const declined = {
    declinedReason: BulkTargetDeclineReason.STOCK_WOULD_BE_NEGATIVE,
    errorNumber: 'E-BULK-1',
  };
  drawList({
    startBulkOperation: async (targets) => ({
      kind: ServerAnswerKind.REFUSED,
      refusalReason: 'NO_APPLICABLE_PRODUCTS',
      errorNumber: 'E-BULK-212',
      itemsPlan: samplePlanOf(targets, () => declined),
    }),
  });
  await checkOf('商品 1').click();
  await button('在庫変更').click();
  const quantity = page.getByRole('textbox', { name: '数', exact: true });
  await quantity.fill('5');
  await button('1 件の在庫を変更する').click();
  await expect.element(page.getByText('在庫が足りないため、減らせません。')).toBeVisible();
  await expect.element(button('在庫を変更する')).toBeDisabled();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await quantity.fill('6');
  await quantity.fill('5');
  await expect.element(button('1 件の在庫を変更する')).toBeEnabled();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('what is still to be entered is no error, and the rest of the input counts as unsaved', async () => {
  drawList();
  await checkOf('商品 1').click();
  await button('価格変更').click();
  await page.getByRole('combobox', { name: '基準価格' }).selectOptions('増減');
  await expect.element(page.getByText(/^増減の値は数字で/)).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.poll(() => readUnsavedWorkKinds()).toHaveLength(1);
  await page.getByRole('textbox', { name: '増減の値' }).fill('-');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-780/);
});

test('a counted stock is sent only after the seller has heard what was sold meanwhile', async () => {
  const saleOf = (saleId: number, productId: number) => ({
    saleId,
    productId,
    productName: `商品 ${productId}`,
  });
  const sales = [saleOf(1, 1)];
  const hasFive = (productId: number) => productId === 2 && sales.length === 1;
  const startBulkOperation = vi.fn<BulkOperationServerPort['startBulkOperation']>(() =>
    done({ ...SAMPLE_START, itemsPlan: null }),
  );
  const previewBulkOperation: BulkOperationServerPort['previewBulkOperation'] = (targets) =>
    done(
      samplePlanOf(targets, (productId) => ({
        declinedReason: hasFive(productId)
          ? BulkTargetDeclineReason.STOCK_ALREADY_AS_REQUESTED
          : null,
      })),
    );
  const readSales = vi.fn(() => done({ sales: [...sales] })).mockReturnValueOnce(NOT_REACHED);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  drawList({ previewBulkOperation, startBulkOperation }, readSales);
  for (const name of ['商品 1', '商品 2']) await checkOf(name).click();
  await button('在庫変更').click();
  await expect.poll(() => readSales.mock.calls.length).toBe(1);
  await vi.advanceTimersByTimeAsync(REREADING_AFTER_FAILURE_MILLISECONDS);
  const quantity = page.getByRole('textbox', { name: '数', exact: true });
  await quantity.fill('5');
  await expect.element(button('1 件の在庫を変更する')).toBeEnabled();
  sales.unshift(saleOf(4, 3), saleOf(3, 2), saleOf(2, 1));
  await button('1 件の在庫を変更する').click();
  const notice = page.getByRole('alert');
  await expect.element(notice).toMatchTextContent(/売れた商品があります（商品 1）/);
  // A sale has left the other product with four pieces, so its stock is changed as well.
  await quantity.fill('6');
  await quantity.fill('5');
  await button('2 件の在庫を変更する').click();
  await expect.element(notice).toMatchTextContent(/売れた商品があります（商品 2）/);
  expect(startBulkOperation).not.toHaveBeenCalled();
  await button('2 件の在庫を変更する').click();
  await expect.element(page.getByText('在庫の変更を始めました。')).toBeVisible();
});

test('a comment is sent only after the seller has seen where it goes and that it stays', async () => {
  const plan = {
    items: [
      {
        productId: 1,
        targetName: '商品 1',
        declinedReason: null,
        errorNumber: null,
        listingPageIds: [1, 2],
        platformCodes: ['RAKUMA', 'MERCARI'],
      },
    ],
    productsWaitingInOtherBulkOperation: [],
    exceededCommentLimits: [],
    applicableItemCount: 1,
    targetPageCount: 2,
    targetPlatformCodes: ['RAKUMA', 'MERCARI'],
  };
  const startCommentSending = vi.fn<BulkOperationServerPort['startCommentSending']>(() =>
    done({ ...SAMPLE_START, commentSendingPlan: plan }),
  );
  drawList({
    previewCommentSending: () => done({ commentSendingPlan: plan, blockingRefusal: null }),
    startCommentSending,
  });
  await page.getByRole('tab', { name: /販売中/ }).click();
  await button('全件選択 (5)').click();
  await button('コメント送信').click();
  await page.getByRole('textbox', { name: 'コメントの本文' }).fill('値下げしました。');
  await button('内容を確認する').click();
  await expect.element(page.getByText('送り先: メルカリ・ラクマ')).toBeVisible();
  await expect.element(button('1 件に送信する')).toBeDisabled();
  await page.getByRole('checkbox', { name: /取り消せない/ }).click();
  await button('1 件に送信する').click();
  await expect.element(page.getByText('コメント送信を始めました。')).toBeVisible();
  expect(startCommentSending).toHaveBeenCalledOnce();
  expect(startCommentSending.mock.lastCall?.[0]).toMatchObject({
    targetProducts: { productIds: [1] },
  });
});

test('on a phone the seller first starts selecting, and a press on a card ticks it', async () => {
  await page.viewport(375, 900);
  drawList();
  // Like the frame, gives the list the whole height of the window.
  const frame = { display: 'flex', flexDirection: 'column', height: '900px' };
  Object.assign((document.body.lastElementChild as HTMLElement).style, frame); // where the list is drawn
  await button('選択').click();
  const band = button('価格変更').element().closest('.sticky');
  expect(band?.getBoundingClientRect().bottom).toBeGreaterThan(880);
  await button('価格変更').click({ force: true });
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await page.getByText('商品 2', { exact: true }).click({ force: true });
  await expect.element(page.getByText('選択中 1 件')).toBeVisible();
  await button('価格変更').click();
  await page.getByRole('combobox', { name: '基準価格' }).selectOptions('増減');
  await page.getByRole('textbox', { name: '増減の値' }).fill('−１０');
  await button('1 件の価格を変更する').click();
  await expect.element(page.getByText('価格の変更を始めました。')).toBeVisible();
  await expect.element(button('選択')).toBeVisible();
});
