import { useSyncExternalStore } from 'react';
import { Route, Routes } from 'react-router';
import { Toaster } from 'sonner';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import {
  ProductContentSaveQueuesProvider,
  useProductsReadAhead,
} from '#screens/productFields/ProductContentSaveQueuesProvider.tsx';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import { useOpenedProductReading } from '../useOpenedProductReading.ts';
import { sampleVariedProductOf } from '../variations/sampleVariedProduct.ts';
import {
  SellerSettingsReadingProvider,
  useSellerSettingsReading,
  useSellerSettingsSettling,
} from './SellerSettingsReadingProvider.tsx';
import { platformPriceEnablingOf } from './sellerSettingsReading.ts';
import { useOpenQuestion } from './useOpenQuestion.ts';

let shownProduct: ProductDetail;
let account: SavingAccount;

beforeEach(() => {
  shownProduct = { ...sampleVariedProductOf([{ name: '赤' }, { name: '青' }]), name: '靴' };
  readProduct.mockReset().mockImplementation(async () => ({
    kind: ServerAnswerKind.DONE,
    doneBody: shownProduct,
  }));
});

function ProductNameField() {
  const { record, readingNumber, reading, ...opened } = useOpenedProductReading(7, {
    serverPort: serverPort as ListingScreenServerPort, // nothing else is called
  });
  account = opened.account;
  const variationName = productSavingPlacesOf(account).variationName(2);
  const { text, enterText, leave } = useSavedField<string>({
    read: { value: record?.product?.name ?? '', readingNumber },
    textOf: (name) => name,
    readText: (name) => ({ value: name }),
    save: async () => SaveEnd.NOT_REACHED,
    place: productSavingPlacesOf(account).name,
  });
  return (
    <>
      {record === null && opened.notice === null && <p>読み込み中</p>}
      <input
        aria-label="商品名"
        value={text}
        onChange={(event) => enterText(event.target.value)}
        onBlur={leave}
      />
      <button type="button" onClick={reading.reread}>
        再読み込み
      </button>
      <button
        type="button"
        onClick={() => account.fieldOf(variationName.fieldId).enterText('赤', '')}
      >
        青を赤にする
      </button>
      <output>
        {useSyncExternalStore(account.listenForChange, () => account.unsavedFieldIds().join())}
      </output>
    </>
  );
}

const readProduct = vi.fn<ListingScreenServerPort['readProduct']>();
const serverPort: Partial<ListingScreenServerPort> = { readProduct };

function ReadingAhead() {
  useProductsReadAhead([7], serverPort as ListingScreenServerPort); // nothing else is called
  return null;
}

function Settling({
  onSettled,
}: {
  readonly onSettled: (isPlatformPriceEnabled: boolean | null) => void;
}) {
  const settle = useSellerSettingsSettling();
  return (
    <button type="button" onClick={async () => onSettled(platformPriceEnablingOf(await settle()))}>
      {useSellerSettingsReading().kind}
    </button>
  );
}

function Asking({
  onAnswered,
}: {
  readonly onAnswered: (asked: string, answer: string | null) => void;
}) {
  const { question, ask, settle } = useOpenQuestion<string, string>();
  const askFor = (asked: string) => ask(asked).then((answer) => onAnswered(asked, answer));
  return (
    <>
      <button type="button" onClick={() => askFor(question === null ? '一' : '二')}>
        聞く
      </button>
      <button type="button" onClick={() => settle('はい')}>
        答える
      </button>
      <output>{question}</output>
    </>
  );
}

function openProductAndSales() {
  draw(
    <SavingAccountsProvider value={new SavingAccounts()}>
      <ProductContentSaveQueuesProvider>
        <Toaster />
        <LinkConfirmingLeaving to={productScreenPathOf(7)}>商品</LinkConfirmingLeaving>
        <LinkConfirmingLeaving to="/sales">売却</LinkConfirmingLeaving>
        <LinkConfirmingLeaving to="/before">前の商品</LinkConfirmingLeaving>
        <Routes>
          <Route path={productScreenPathOf(7)} element={<ProductNameField />} />
          <Route path="/before" element={<ReadingAhead />} />
          <Route path="*" element={null} />
        </Routes>
      </ProductContentSaveQueuesProvider>
    </SavingAccountsProvider>,
  );
}

const name = page.getByRole('textbox', { name: '商品名' });

test('a change that fails after the seller has gone on leads back to it', async () => {
  openProductAndSales();
  await page.getByRole('link', { name: '商品', exact: true }).click();
  await expect.element(name).toHaveValue('靴');
  await name.fill('長靴');
  await page.getByRole('link', { name: '売却' }).click();
  await expect.element(page.getByText('「靴」の変更を保存できませんでした')).toBeVisible();
  await page.getByRole('button', { name: '商品を開く' }).click();
  await expect.element(name).toHaveValue('長靴');
});

test('a product that was read ahead stands there at once, without a failure of that time', async () => {
  openProductAndSales();
  const readAhead = async () => {
    await page.getByRole('link', { name: '前の商品' }).click();
    await expect.poll(() => readProduct).toHaveBeenCalledOnce();
  };
  const silent = new Promise<never>(() => {});
  readProduct.mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED });
  await readAhead();
  readProduct.mockReturnValue(silent);
  await page.getByRole('link', { name: '商品', exact: true }).click();
  await expect.element(page.getByText('読み込み中')).toBeVisible();

  await page.getByRole('link', { name: '売却' }).click();
  readProduct.mockReset().mockResolvedValueOnce({
    kind: ServerAnswerKind.DONE,
    doneBody: shownProduct,
  });
  await readAhead();
  readProduct.mockReturnValue(silent);
  await page.getByRole('link', { name: '商品', exact: true }).click();
  await expect.element(name).toHaveValue('靴');
});

test('who has left hears of no failure when the product holds the change', async () => {
  openProductAndSales();
  await page.getByRole('link', { name: '商品', exact: true }).click();
  await expect.element(name).toHaveValue('靴');
  await page.getByRole('link', { name: '売却' }).click();
  const notice = { text: 'サーバに接続できませんでした。', errorNumber: '' };
  const isNamedBoots = (product: ProductDetail) => product.name === '長靴';
  shownProduct = { ...shownProduct, name: '長靴' };
  await account.tellUnsavedChange(notice, isNamedBoots);
  await expect.element(page.getByText(notice.text)).not.toBeInTheDocument();
  shownProduct = { ...shownProduct, name: '靴' };
  await account.tellUnsavedChange(notice, isNamedBoots);
  await expect.element(page.getByText('「靴」への操作が終わっていません')).toBeVisible();
  await expect.element(page.getByText(notice.text)).toBeVisible();
});

test('what was typed into a variation goes with it, and a product in the trash says why nothing is saved', async () => {
  openProductAndSales();
  await page.getByRole('link', { name: '商品', exact: true }).click();
  await expect.element(name).toHaveValue('靴');
  await page.getByRole('button', { name: '青を赤にする' }).click();
  const unsaved = page.getByRole('status');
  await expect.element(unsaved).toHaveTextContent('variation:2:name');
  // Another window has moved the product to the trash and deleted its second variation.
  shownProduct = {
    ...shownProduct,
    state: ProductState.TRASHED,
    variations: shownProduct.variations.slice(0, 1),
  };
  await page.getByRole('button', { name: '再読み込み' }).click();
  await expect.element(unsaved).toBeEmptyDOMElement();

  await name.fill('長靴');
  await page.getByRole('link', { name: '売却' }).click();
  await expect.element(page.getByText(/^ゴミ箱にある商品です。/)).toBeVisible();
});

test('whoever decides by the settings has them read again', async () => {
  const readingOf = (isPlatformPriceEnabled: boolean) => ({
    kind: ServerAnswerKind.DONE as const,
    doneBody: { isPlatformPriceEnabled } as SellerSettings, // no more is read
  });
  const readSellerSettings = vi
    .fn<() => Promise<ServerAnswer<SellerSettings>>>()
    .mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED })
    .mockResolvedValueOnce(readingOf(false))
    .mockResolvedValueOnce(readingOf(true))
    .mockResolvedValue({ kind: ServerAnswerKind.NOT_REACHED });
  const settled = vi.fn();
  draw(
    <SellerSettingsReadingProvider sellerSettingsPort={{ readSellerSettings }}>
      <Settling onSettled={settled} />
    </SellerSettingsReadingProvider>,
  );
  await page.getByRole('button', { name: 'NOT_READ' }).click();
  const button = page.getByRole('button', { name: 'READ', exact: true });
  await button.click();
  await button.click();
  await expect.poll(() => settled.mock.calls).toEqual([[false], [true], [true]]);
});

test('every question gets an answer, also one that is replaced or whose page goes', async () => {
  const answered = vi.fn();
  const drawAnew = draw(<Asking onAnswered={answered} />);
  const ask = page.getByRole('button', { name: '聞く' });
  await ask.click();
  await ask.click();
  await expect.element(page.getByRole('status')).toHaveTextContent('二');
  await page.getByRole('button', { name: '答える' }).click();
  await ask.click();
  drawAnew(null);
  await expect
    .poll(() => answered.mock.calls)
    .toEqual([
      ['一', null],
      ['二', 'はい'],
      ['一', null],
    ]);
});
