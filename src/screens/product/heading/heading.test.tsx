import { useState } from 'react';
import { Route, Routes, useLocation, useNavigate } from 'react-router';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  productSteppingOrderOfListPage,
  productSteppingRouteStateOf,
} from '#screens/catalogue/product/productStepping.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  confirmStoreSnapshot,
  settleConfirmation,
} from '#screens/kit/confirmDialog/confirmDialog.ts';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import {
  UnsavedWorkProvider,
  useReportUnsavedWork,
} from '#screens/navigation/leaving/unsavedWork.tsx';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductCopyServerPort } from '#screens/server/product/productCopyServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { ProductHeadingBand } from './ProductHeadingBand.tsx';
import { ProductRestoringProvider, useProductRestoring } from './ProductRestoringProvider.tsx';
import { ProductSteppingPart } from './ProductSteppingPart.tsx';
import { TrashedProductBand } from './TrashedProductBand.tsx';
import { withProductCopyOperation } from './withProductCopyOperation.tsx';
import { withProductTrashingOperation } from './withProductTrashingOperation.tsx';

const ACTIVE = {
  productId: 7,
  name: '靴',
  state: ProductState.ACTIVE,
  listingSettings: [],
} as unknown as ProductDetail; // no more is read
const TRASHED: ProductDetail = { ...ACTIVE, state: ProductState.TRASHED };

const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

function OpenedPath() {
  const navigate = useNavigate();
  return (
    <button type="button" onClick={() => navigate(-1)}>
      {useLocation().pathname}
    </button>
  );
}

function TypedText() {
  const [isTyped, setIsTyped] = useState(false);
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, isTyped);
  return (
    <input
      type="checkbox"
      aria-label="入力した"
      checked={isTyped}
      onChange={(event) => setIsTyped(event.target.checked)}
    />
  );
}

/** Shows its second and third product of four. */
function ProductList() {
  const navigate = useNavigate();
  const order = productSteppingOrderOfListPage({
    productIds: [7, 8],
    offset: 1,
    totalCount: 4,
    query: { conditions: {}, sort: {} } as ProductListQuery, // handed on unread
  });
  return (
    <button
      type="button"
      onClick={() =>
        navigate(productScreenPathOf(8), { state: productSteppingRouteStateOf(order) })
      }
    >
      開く
    </button>
  );
}

const opened = (productId: number) =>
  page.getByRole('button', { name: productScreenPathOf(productId), exact: true });

test('a step past the page of the list reads the whole list, and going back leads to the list', async () => {
  const wholeList = Promise.withResolvers<ServerAnswer<readonly number[]>>();
  const readMatchingProductIds = vi
    .fn<() => Promise<ServerAnswer<readonly number[]>>>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockReturnValue(wholeList.promise);
  const serverPort = { readProduct: async () => NOT_REACHED } as unknown as ListingScreenServerPort; // no more is called
  const stepping = (productId: number) => (
    <Route
      path={productScreenPathOf(productId)}
      element={
        <ProductSteppingPart
          ports={{ matchingProductIdsPort: { readMatchingProductIds }, serverPort }}
          productId={productId}
        />
      }
    />
  );
  const ask = vi.fn(async () => true);
  draw(
    <UnsavedWorkProvider ask={ask}>
      <OpenedPath />
      <TypedText />
      <Routes>
        <Route index element={<ProductList />} />
        {stepping(8)}
        {stepping(9)}
      </Routes>
    </UnsavedWorkProvider>,
  );
  await page.getByRole('button', { name: '開く' }).click();
  const next = page.getByRole('button', { name: '次の商品' });
  await expect.element(page.getByText('3 / 4')).toBeVisible();
  await next.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await next.click();
  await page.getByRole('checkbox', { name: '入力した' }).click();
  expect(ask).not.toHaveBeenCalled();
  wholeList.resolve({ kind: ServerAnswerKind.DONE, doneBody: [5, 7, 8, 9] });
  await expect.element(page.getByText('4 / 4')).toBeVisible();
  expect(ask).toHaveBeenCalledOnce();
  await expect.element(next).toBeDisabled();
  await opened(9).click();
  await expect.element(page.getByRole('button', { name: '開く' })).toBeVisible();
});

const HeadingBand = withProductCopyOperation(withProductTrashingOperation(ProductHeadingBand));

async function chooseOperation(label: string) {
  await page.getByRole('button', { name: 'ほかの操作' }).click();
  await page.getByText(label).click();
}

test('who has left hears that a product is not in the trash after all', async () => {
  const answer = Promise.withResolvers<typeof NOT_REACHED>();
  const trashProduct = vi.fn(() => answer.promise);
  const tellUnsaved = vi.fn();
  const drawAnew = draw(
    <HeadingBand
      ports={{
        productDetailServerPort: { trashProduct } as unknown as ProductDetailServerPort, // no more is called
      }}
      product={ACTIVE}
      account={new SavingAccount({ tellUnsaved })}
      onProductReread={async () => {}}
    />,
  );
  await chooseOperation('ゴミ箱に入れる');
  await vi.waitFor(() => expect(confirmStoreSnapshot().open).toBe(true));
  settleConfirmation(true);
  await expect.poll(() => trashProduct).toHaveBeenCalledOnce();
  drawAnew(null);
  answer.resolve(NOT_REACHED);
  await expect.poll(() => tellUnsaved).toHaveBeenCalledOnce();
});

test('a copy takes over the name that was still being typed', async () => {
  const account = new SavingAccount({ tellUnsaved: vi.fn() });
  const nameSaved = Promise.withResolvers<void>();
  void account.enqueue('content', () => nameSaved.promise);
  const copyProduct = vi.fn(async () => NOT_REACHED);
  draw(
    <HeadingBand
      ports={{ productCopyServerPort: { copyProduct } }}
      product={ACTIVE}
      account={account}
      onProductReread={async () => {}}
    />,
  );
  await chooseOperation('複製して新しい商品を作る');
  expect(copyProduct).not.toHaveBeenCalled();
  nameSaved.resolve();
  await expect.poll(() => copyProduct).toHaveBeenCalledOnce();
  account.fieldOf('base-price').enterText('12a', '1200');
  await chooseOperation('複製して新しい商品を作る');
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('保存できなかった入力を修正すると複製できます');
  expect(copyProduct).toHaveBeenCalledOnce();
});

test('a bundle offers no copy of itself', async () => {
  const bundlePage = { platformCode: 'MERCARI', components: [] };
  draw(
    <HeadingBand
      ports={{ productCopyServerPort: { copyProduct: async () => NOT_REACHED } }}
      product={{ ...ACTIVE, bundlePage }}
      account={new SavingAccount({ tellUnsaved: vi.fn() })}
      onProductReread={async () => {}}
    />,
  );
  await page.getByRole('button', { name: 'ほかの操作' }).click();
  await expect.element(page.getByText('再読み込み')).toBeVisible();
  await expect.element(page.getByText(/^複製/)).not.toBeInTheDocument();
});

test.each([
  { meanwhile: 'the page was left', nextVisit: 2, milliseconds: 0 },
  { meanwhile: 'the line was down for an hour', nextVisit: 1, milliseconds: 3_600_000 },
])('a copy whose answer got lost keeps its id, though $meanwhile', async (given) => {
  const copyProduct = vi
    .fn<ProductCopyServerPort['copyProduct']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValueOnce({
      kind: ServerAnswerKind.DONE,
      doneBody: { copiedProductId: 12 },
    });
  const account = new SavingAccount({ tellUnsaved: vi.fn() });
  const pageOfVisit = (visit: number) => (
    <>
      <OpenedPath />
      <HeadingBand
        key={visit}
        ports={{ productCopyServerPort: { copyProduct } }}
        product={ACTIVE}
        account={account}
        onProductReread={async () => {}}
      />
    </>
  );
  const drawAnew = draw(pageOfVisit(1));
  const copy = () => chooseOperation('複製して新しい商品を作る');
  await copy();
  await expect.element(page.getByRole('alert')).toBeVisible();
  drawAnew(pageOfVisit(given.nextVisit));
  const later = Date.now() + given.milliseconds;
  onTestFinished(() => void vi.restoreAllMocks());
  vi.spyOn(Date, 'now').mockReturnValue(later);
  await copy();
  await expect.element(opened(12)).toBeVisible();
  const [firstRequest, secondRequest] = copyProduct.mock.calls;
  expect(secondRequest).toEqual(firstRequest);
});

function Restoring() {
  const restoring = useProductRestoring();
  return (
    <button type="button" disabled={restoring?.isRestoring} onClick={restoring?.restoreProduct}>
      元に戻す
    </button>
  );
}

test('a restored product says what comes next, until that is done', async () => {
  const restoreProduct = vi
    .fn<ProductDetailServerPort['restoreProduct']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValueOnce(DONE);
  const ports = {
    productDetailServerPort: { restoreProduct } as unknown as ProductDetailServerPort, // no more is called
  };
  const bandOf = (product: ProductDetail) => (
    <ProductRestoringProvider ports={ports} product={product} onChanged={async () => {}}>
      <TrashedProductBand ports={ports} product={product} />
      <Restoring />
    </ProductRestoringProvider>
  );
  const drawAnew = draw(bandOf(TRASHED));
  const restore = page.getByRole('button', { name: '元に戻す' });
  const whatComesNext = page.getByText(/^元に戻しました/);
  await restore.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await restore.click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(whatComesNext).not.toBeInTheDocument();
  drawAnew(bandOf(ACTIVE));
  await expect.element(whatComesNext).toBeVisible();
  await expect.element(page.getByText('ゴミ箱', { exact: true })).not.toBeInTheDocument();
  const listingSwitches = [{ listingTask: {} }];
  const listingSettings = [{ listingSwitches, listingPages: [] }] as unknown as []; // no more is read
  drawAnew(bandOf({ ...ACTIVE, listingSettings }));
  await expect.element(whatComesNext).not.toBeInTheDocument();
});
