import { useLocation } from 'react-router';
import { Toaster } from 'sonner';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import { OtherProductListingsFold } from '#screens/listingLinks/OtherProductListingsFold.tsx';
import {
  sampleCandidateOf,
  sampleLinkedProductWith,
  sampleListedVariationOf,
} from '#screens/listingLinks/sampleLinkedProduct.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import { FrameBandsReadingRequestProvider } from '#screens/navigation/frameBandsHandedDown.tsx';
import { ProductContentSaveQueuesProvider } from '#screens/productFields/ProductContentSaveQueuesProvider.tsx';
import type { ListingPageRelinkingServerPort } from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import type { ListingPageSplittingServerPort } from '#screens/server/listingPages/listingPageSplittingServer.ts';
import type { MismatchResolutionServerPort } from '#screens/server/listingPages/mismatchResolutionServer.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { MismatchSectionPanel } from './MismatchSectionPanel.tsx';
import { PlatformRelistAction } from './PlatformRelistAction.tsx';
import { useLinkedListingMenu } from './useLinkedListingMenu.tsx';

const doneWith = <DoneBody,>(doneBody: DoneBody) =>
  ({ kind: ServerAnswerKind.DONE, doneBody }) as const;
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const REFUSED = {
  kind: ServerAnswerKind.REFUSED,
  refusalReason: 'SOMETHING',
  errorNumber: 'E-SERVER-001',
} as const;
const button = (name: string) => page.getByRole('button', { name, exact: true });

function OpenedPath() {
  return <output aria-label="画面">{useLocation().pathname}</output>;
}

const drawOnScreen = (content: React.ReactNode) =>
  draw(
    <DeclaredPlatformNamesProvider
      declaredPlatforms={[{ platformCode: 'MERCARI', platformName: 'メルカリ' }]}
    >
      <ProductContentSaveQueuesProvider>{content}</ProductContentSaveQueuesProvider>
      <OpenedPath />
      <ConfirmDialogHost />
      <Toaster />
    </DeclaredPlatformNamesProvider>,
  );

function ListingMenu({
  ports,
  product,
  productNow = product,
}: {
  readonly ports: Partial<ListingScreenPorts>;
  readonly product: ProductDetail;
  /** What another reading gives. */
  readonly productNow?: ProductDetail;
}) {
  const serverPort = {
    readProduct: async () => doneWith(productNow),
  } as unknown as ListingScreenServerPort; // the others are not called
  const { lineMenu, openedWindowView } = useLinkedListingMenu({
    ports: { serverPort, ...ports },
    product,
    platform: { platformCode: 'MERCARI', platformName: 'メルカリ' },
    onChanged: async () => {},
    onNotice: () => {},
  });
  return (
    <>
      {lineMenu}
      {openedWindowView}
    </>
  );
}

async function chooseInMenu(name: RegExp) {
  await button('メルカリの出品の操作').click();
  await page.getByRole('menuitem', { name }).click();
}

const relinkingPortWith = (port: Partial<ListingPageRelinkingServerPort>) =>
  ({
    searchLinkTargetCandidates: async () =>
      doneWith([sampleCandidateOf(7, 'デニムジャケット'), sampleCandidateOf(8, '青いジャケット')]),
    readLinkTargetProduct: async (productId) =>
      doneWith({
        productId,
        name: '青いジャケット',
        variations: [{ variationId: 81, name: 'M', stock: 0 }],
      }),
    readOtherProductListings: async () => doneWith([]),
    relinkListingPage: async () => doneWith({ isSourceProductTrashed: true }),
    ...port,
  }) satisfies ListingPageRelinkingServerPort;

async function openRelinking(port: ListingPageRelinkingServerPort): Promise<void> {
  drawOnScreen(
    <ListingMenu
      ports={{ listingPageRelinkingServerPort: port }}
      product={sampleLinkedProductWith()}
    />,
  );
  await chooseInMenu(/^別の商品に紐付け直す/);
}

test('a listing can’t be moved to a bundle', async () => {
  await page.viewport(1280, 800);
  const bundle = { productId: 8, name: 'まとめ売り', isBundle: true, variations: [] };
  const port = relinkingPortWith({ readLinkTargetProduct: async () => doneWith(bundle) });
  await openRelinking(port);
  await button('青いジャケット').click();
  await expect
    .element(page.getByText(/^まとめ商品には、ほかの出品を紐付けられません。/))
    .toBeVisible();
  await expect.element(button('紐付け直す')).toBeDisabled();
});

test('a listing moves to the product that the seller finds, and the screen follows it', async () => {
  await page.viewport(1280, 800);
  const relinkListingPage = vi
    .fn<ListingPageRelinkingServerPort['relinkListingPage']>()
    .mockResolvedValueOnce({
      ...REFUSED,
      zeroStockVariationIds: [81],
      currentLinkTargets: [],
      mergeBlockers: [],
    })
    .mockResolvedValueOnce(doneWith({ isSourceProductTrashed: true }));
  const port = relinkingPortWith({ relinkListingPage });
  await openRelinking(port);
  await expect.element(button('紐付け直す')).toBeDisabled();
  await expect.element(button('デニムジャケット')).not.toBeInTheDocument();
  await button('青いジャケット').click();
  await expect.element(page.getByRole('combobox', { name: 'Mの紐付け先' })).toHaveValue('81');
  await expect.element(button('青いジャケット')).toHaveAttribute('aria-pressed', 'true');
  // Unless the seller chooses otherwise, nothing is listed a second time.
  await expect.element(page.getByRole('radio', { name: '出品しない' })).toBeChecked();
  await button('紐付け直す').click();

  const question = page.getByRole('group', { name: '「M」' });
  await expect.element(question).toBeVisible();
  await button('紐付け直す').click();
  await expect.element(page.getByText(/すべての問いに答えてください/)).toBeVisible();
  expect(relinkListingPage).toHaveBeenCalledTimes(1);
  await question.getByRole('radio', { name: '在庫を入れて出品を続ける' }).click();
  await question.getByRole('textbox', { name: '入れる在庫' }).fill('2');
  await button('紐付け直す').click();

  await expect.element(page.getByText(/ゴミ箱から元に戻せます/)).toBeVisible();
  await expect.element(page.getByLabelText('画面')).toHaveTextContent('/screens/listing/8');
  expect(relinkListingPage).toHaveBeenLastCalledWith(
    31,
    expect.objectContaining({
      linkTargetProductId: 8,
      linkTargets: [{ listedVariationId: 51, seenVariationId: 1, variationId: 81 }],
      zeroStockChoices: [{ variationId: 81, choice: 'CONTINUE_WITH_STOCK', enteredStock: 2 }],
      shouldTurnOffSourceListingSwitches: true,
    }),
  );
});

test('of several listings on a marketplace, the seller moves the one of the size that she means', async () => {
  await page.viewport(1280, 800);
  const relinkListingPage = vi.fn(async () => doneWith({ isSourceProductTrashed: false }));
  const product = sampleLinkedProductWith();
  const [setting] = product.listingSettings;
  const [pageOfM] = setting?.listingPages ?? [];
  if (!setting || !pageOfM) throw new Error('The sample has a listing.');
  const rowOfL = { listedVariationId: 52, variationId: 2, variationName: 'L' };
  const pageOfL = {
    ...pageOfM,
    listingPageId: 32,
    listedVariations: [sampleListedVariationOf(rowOfL)],
  };
  drawOnScreen(
    <ListingMenu
      ports={{ listingPageRelinkingServerPort: relinkingPortWith({ relinkListingPage }) }}
      product={{
        ...product,
        listingSettings: [{ ...setting, listingPages: [pageOfM, pageOfL] }],
      }}
    />,
  );
  await chooseInMenu(/^別の商品に紐付け直す（L）/);
  await button('青いジャケット').click();
  await expect.element(page.getByText(/^メルカリ（L）の出品を/)).toBeVisible();
  await button('紐付け直す').click();
  await expect
    .poll(() => relinkListingPage.mock.calls)
    .toMatchObject([[32, { linkTargets: [{ listedVariationId: 52, variationId: 81 }] }]]);
});

test('the product that loses a listing is listed anew only with what was typed into it', async () => {
  await page.viewport(1280, 800);
  const accounts = new SavingAccounts();
  const { account } = accounts.recordOf('product:7', () => ({ kept: null, tellUnsaved: () => {} }));
  account.fieldOf('base-price').enterText('12a', '4800');
  const relinkListingPage = vi.fn(async () => doneWith({ isSourceProductTrashed: false }));
  drawOnScreen(
    <SavingAccountsProvider value={accounts}>
      <ListingMenu
        ports={{ listingPageRelinkingServerPort: relinkingPortWith({ relinkListingPage }) }}
        product={sampleLinkedProductWith()}
      />
    </SavingAccountsProvider>,
  );
  await chooseInMenu(/^別の商品に紐付け直す/);
  await button('青いジャケット').click();
  await page.getByRole('radio', { name: '新しく出品する' }).click();
  await button('紐付け直す').click();
  await expect
    .element(page.getByText(/^保存できなかった入力を修正すると出品できます/))
    .toBeVisible();
  expect(relinkListingPage).not.toHaveBeenCalled();
  account.fieldOf('base-price').dropText();
  await button('紐付け直す').click();
  await expect
    .poll(() => relinkListingPage.mock.calls)
    .toMatchObject([[31, { shouldTurnOffSourceListingSwitches: false }]]);
});

test('a split whose answer was lost is sent again as the same one, and leads to the new product', async () => {
  await page.viewport(1280, 800);
  const splitListingPage = vi
    .fn<ListingPageSplittingServerPort['splitListingPage']>()
    .mockResolvedValueOnce({
      ...REFUSED,
      currentProductId: null,
      sourceStockRefusalReason: null,
      sourceStockErrorNumber: null,
    })
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValueOnce(doneWith({ splitProductId: 9 }));
  drawOnScreen(
    <ListingMenu
      ports={{ listingPageSplittingServerPort: { splitListingPage } }}
      product={sampleLinkedProductWith(
        { listedVariations: [sampleListedVariationOf({ splitStock: 2 })] },
        { hasQuantity: true },
      )}
    />,
  );
  await chooseInMenu(/^紐付けを解除する/);
  await expect.element(page.getByRole('textbox', { name: '新しい商品の在庫' })).toHaveValue('2');
  await button('紐付けを解除する').click();
  await expect.element(page.getByText(/E-SERVER-001/)).toBeVisible();
  await button('紐付けを解除する').click();
  await expect.element(page.getByText(/E-SCREEN-101/)).toBeVisible();
  // Other stocks need a new request id: under the old one, the server may have made the product with 2 pieces.
  await page.getByRole('textbox', { name: '新しい商品の在庫' }).fill('4');
  await button('紐付けを解除する').click();
  await expect.poll(() => splitListingPage.mock.calls.length).toBe(3);
  await expect.element(button('紐付けを解除する')).toBeEnabled();
  const form = document.querySelector('form');
  form?.requestSubmit();
  form?.requestSubmit();

  await expect.element(page.getByLabelText('画面')).toHaveTextContent('/screens/listing/9');
  const requestIds = splitListingPage.mock.calls.map(([, split]) => split.creatingRequestId);
  expect(requestIds).toHaveLength(4);
  expect(new Set(requestIds).size).toBe(3);
  expect(requestIds[3]).toBe(requestIds[2]);
  await button('元の商品を開く').click();
  await expect.element(page.getByLabelText('画面')).toHaveTextContent('/screens/listing/7');
});

test('what sells while the window is open is not on sale again after the split', async () => {
  const splitListingPage = vi
    .fn<ListingPageSplittingServerPort['splitListingPage']>()
    .mockResolvedValue(doneWith({ splitProductId: 9 }));
  const productWith = (row: Parameters<typeof sampleListedVariationOf>[0]) =>
    sampleLinkedProductWith(
      { listedVariations: [sampleListedVariationOf(row)] },
      { hasQuantity: true },
    );
  drawOnScreen(
    <ListingMenu
      ports={{ listingPageSplittingServerPort: { splitListingPage } }}
      product={productWith({ splitStock: 3, variationStock: 3 })}
      productNow={productWith({ splitStock: 2, variationStock: 2, hasSale: true })}
    />,
  );
  await chooseInMenu(/^紐付けを解除する/);
  await button('紐付けを解除する').click();
  await expect.element(page.getByText(/^在庫が変わりました/)).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: '新しい商品の在庫' })).toHaveValue('2');
  await page.getByRole('textbox', { name: 'この商品の在庫' }).fill('3');
  await button('紐付けを解除する').click();
  await expect.element(page.getByLabelText('画面')).toHaveTextContent('/screens/listing/9');
  expect(splitListingPage.mock.calls).toMatchObject([
    [
      31,
      {
        newProductStocks: [{ listedVariationId: 51, stock: 2 }],
        sourceProductStocks: [{ variationId: 1, seenStock: 2, stock: 3 }],
      },
    ],
  ]);
});

test('a split of a listing that has gone elsewhere is told where the listing is now', async () => {
  const splitListingPage = vi
    .fn<ListingPageSplittingServerPort['splitListingPage']>()
    .mockResolvedValue({
      ...REFUSED,
      currentProductId: 9,
      sourceStockRefusalReason: null,
      sourceStockErrorNumber: null,
    });
  drawOnScreen(
    <ListingMenu
      ports={{ listingPageSplittingServerPort: { splitListingPage } }}
      product={sampleLinkedProductWith()}
    />,
  );
  await chooseInMenu(/^紐付けを解除する/);
  await button('紐付けを解除する').click();
  await expect.element(page.getByLabelText('画面')).toHaveTextContent('/screens/listing/9');
  await expect.element(page.getByText(/^メルカリの出品は、すでに別の商品に/)).toBeVisible();
});

test('a relisting is started once all is saved, and once only, whatever becomes of its answers', async () => {
  const startProductRelisting = vi
    .fn<ProductDetailServerPort['startProductRelisting']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValue(doneWith({ bulkOperationId: 1, isAlreadyStarted: true }));
  const ports = {
    productDetailServerPort: { startProductRelisting } as unknown as ProductDetailServerPort, // the others are not called
  };
  const account = new SavingAccount({ tellUnsaved: () => {} });
  const readFrameBands = vi.fn();
  const actionAt = (readingNumber: number, product = sampleLinkedProductWith()) => (
    <FrameBandsReadingRequestProvider value={readFrameBands}>
      <PlatformRelistAction
        ports={ports}
        product={product}
        readingNumber={readingNumber}
        account={account}
        platformCode="MERCARI"
        displayName="メルカリ"
        listingSetting={{ platformCode: 'MERCARI', listingPages: [], listingSwitches: [] }}
      />
      <ConfirmDialogHost />
      <Toaster />
    </FrameBandsReadingRequestProvider>
  );
  const drawAnew = draw(actionAt(0));
  const relist = async () => {
    await button('再出品').click();
    await button('再出品する').click();
  };
  account.fieldOf('base-price').enterText('12a', '1200');
  await relist();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('保存できなかった入力を修正すると出品できます');
  expect(startProductRelisting).not.toHaveBeenCalled();
  account.fieldOf('base-price').dropText();
  drawAnew(actionAt(0));
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await relist();
  await expect.element(page.getByText(/E-SCREEN-101/)).toBeVisible();
  await relist();
  await expect.element(page.getByText(/^再出品を始めました/)).toBeVisible();
  expect(readFrameBands.mock.calls).toMatchObject([[{ bulkOperationId: '1', itemCount: 1 }]]);
  const [first, second] = startProductRelisting.mock.calls;
  expect(second?.[1].creatingRequestId).toBe(first?.[1].creatingRequestId);

  await expect.element(button('送信中…')).toBeDisabled();
  drawAnew(actionAt(nextReadingNumber()));
  await expect.element(button('再出品')).toBeEnabled();

  startProductRelisting.mockResolvedValueOnce(NOT_REACHED);
  await relist();
  await expect.element(page.getByText(/E-SCREEN-101/)).toBeVisible();
  // It had arrived: the new listing stands there.
  drawAnew(actionAt(nextReadingNumber(), sampleLinkedProductWith({ listingPageId: 99 })));
  await expect.element(page.getByText(/E-SCREEN-101/)).not.toBeInTheDocument();
  // The next press means the new listing, and sends another request.
  await relist();
  await expect.element(page.getByText(/^再出品を始めました/)).toBeVisible();
  const [lost, next] = startProductRelisting.mock.calls.slice(-2);
  expect(next?.[1].creatingRequestId).not.toBe(lost?.[1].creatingRequestId);
});

test('the seller settles a different price, and sees which marketplaces could not follow', async () => {
  const finalPrice = {
    listingSwitchId: 1,
    platformCode: 'MERCARI',
    finalPrice: 200,
    shortageYen: 100,
    excessYen: 0,
  };
  const refusal = { ...REFUSED, warnedContentIssue: null, originPriceChangingPageCount: 3 };
  const resolvePriceMismatch = vi
    .fn<MismatchResolutionServerPort['resolvePriceMismatch']>()
    .mockResolvedValueOnce({ ...refusal, refusalReason: 'ORIGIN_PRICE_CHANGE_NOT_CONFIRMED' })
    .mockResolvedValueOnce({
      ...refusal,
      refusalReason: 'FINAL_PRICE_OUTSIDE_PLATFORM_RANGE',
      finalPricesOutsideRange: [finalPrice],
    });
  drawOnScreen(
    <MismatchSectionPanel
      listingPageId={31}
      platformCode="MERCARI"
      platformName="メルカリ"
      readingNumber={0}
      account={new SavingAccount({ tellUnsaved: () => {} })}
      serverPort={{ resolvePriceMismatch, resolveListingFieldMismatch: async () => doneWith(null) }}
      listingFields={{}}
      valueNamePorts={{}}
      priceMismatch={{
        isPlatformPriceEnabled: false,
        variations: [
          {
            variationId: 1,
            variationName: null,
            selvioPrice: 4800,
            observedPrice: 200,
          },
        ],
      }}
      listingFieldMismatch={null}
    />,
  );
  await button('フリマの価格を Selvio に写す').click();
  await expect.element(page.getByText(/出品中の 3 件の価格が変わります/)).toBeVisible();
  await button('写す').click();
  await expect.element(page.getByText('メルカリ: ¥200 は最低価格に ¥100 足りません')).toBeVisible();
});

test('a listing of another product is brought to this one, and the emptied product is named', async () => {
  const { productId, name, state, bundlePage, variations } = sampleLinkedProductWith();
  const port = relinkingPortWith({
    readOtherProductListings: async () =>
      doneWith([
        {
          listingPageId: 41,
          platformCode: 'MERCARI',
          title: 'ジャケット 美品',
          price: 3900,
          linkedProductId: 8,
          linkedProductName: '青いジャケット',
          listedVariations: [sampleListedVariationOf({ variationStock: 0 })],
        },
      ]),
  });
  drawOnScreen(
    <OtherProductListingsFold
      ports={{ listingPageRelinkingServerPort: port }}
      product={{ productId, name, state, bundlePage, variations }}
      search=""
      onChanged={async () => {}}
    />,
  );
  await button('ほかの商品に紐付いた出品').click();
  await expect
    .element(page.getByText('メルカリ・¥3,900・現在の紐付け先: 青いジャケット'))
    .toBeVisible();
  await button('この商品に紐付け直す').click();
  await expect.element(page.getByPlaceholder('商品名')).not.toBeInTheDocument();
  await button('紐付け直す').click();
  await expect
    .element(page.getByText('メルカリの出品を「デニムジャケット」に紐付け直しました。'))
    .toBeVisible();
  await expect.element(page.getByText(/^出品が無くなった「青いジャケット」は/)).toBeVisible();
});
