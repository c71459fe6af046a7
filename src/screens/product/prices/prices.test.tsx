import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { stockPriceSectionValuesOf } from '#screens/catalogue/product/detailSectionValues.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { ProductContentEdit } from '#screens/catalogue/product/productEdits.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import type { ReadProduct } from '#screens/productFields/productReading.ts';
import { saveInputBeforeListing } from '#screens/productFields/savingBeforeListing.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import type { SellerSettingsServerPort } from '#screens/server/settings/settingsScreenServer.ts';
import { SellerSettingsReadingProvider } from '../fields/SellerSettingsReadingProvider.tsx';
import { PlatformLinePriceFields } from './PlatformLinePriceFields.tsx';
import { PlatformLinePriceWindow } from './PlatformLinePriceWindow.tsx';
import { PriceChangeConfirmingProvider } from './PriceChangeConfirmingProvider.tsx';
import { PriceSection } from './PriceSection.tsx';
import { platformLinePriceOf } from './platformLinePrice.ts';
import { SAMPLE_PRICED_PRODUCT, sampleSellerSettingsWith } from './samplePricedProduct.ts';

const basePrice = page.getByRole('textbox', { name: '基準価格' });
const window = page.getByRole('dialog', { name: 'フリマごとの価格の確認' });
const save = window.getByRole('button', { name: '保存' });
const heading = page.getByRole('heading', { name: '商品' });

const SETTINGS = {
  kind: ServerAnswerKind.DONE,
  doneBody: sampleSellerSettingsWith({}),
} as const;

type SettingsReading = SellerSettingsServerPort['readSellerSettings'];

/** The page of a product whose prices the server stores. */
function openedPage(
  readSellerSettings: SettingsReading = async () => SETTINGS,
  product = SAMPLE_PRICED_PRODUCT,
) {
  let stored = product;
  const line = { isDown: false };
  const reading = new RecordReading<ReadProduct>(async () =>
    line.isDown
      ? { isRead: false, notice: { text: '接続できませんでした', errorNumber: '' } }
      : { isRead: true, record: { product: stored, absenceNotice: null } },
  );
  const tellUnsaved = vi.fn();
  const account = new SavingAccount({ tellUnsaved });
  const editProductContent = vi.fn(
    async (
      _productId: number,
      edit: ProductContentEdit,
    ): ReturnType<ProductDetailServerPort['editProductContent']> => {
      stored = productAfter(stored, edit);
      return { kind: ServerAnswerKind.DONE, doneBody: { removedPlatformPrices: [] } };
    },
  );
  const sentEdits = () => editProductContent.mock.calls.map(([, edit]) => edit);
  return {
    line,
    reading,
    account,
    tellUnsaved,
    editProductContent,
    sentEdits,
    readSellerSettings,
  };
}

/** Its answer gets lost. */
function loseNextAnswer({ editProductContent }: OpenedPage): void {
  const save = editProductContent.getMockImplementation();
  editProductContent.mockImplementationOnce(async (...call) => {
    await save?.(...call);
    return { kind: ServerAnswerKind.NOT_REACHED };
  });
}

/** For being below the marketplace's lowest one. */
function refuseNextPrice(
  { editProductContent }: OpenedPage,
  place: { readonly listingSwitchId: number; readonly platformCode: string },
): void {
  editProductContent.mockResolvedValueOnce({
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'FINAL_PRICE_OUTSIDE_RANGE',
    errorNumber: 'E-PRODUCT-002',
    finalPricesOutsideRange: [{ ...place, finalPrice: 200, shortageYen: 100, excessYen: 0 }],
  });
}

function productAfter(product: ProductDetail, edit: ProductContentEdit): ProductDetail {
  const platformPrices = new Map(
    edit.platformPrices?.map(({ listingSwitchId, price }) => [listingSwitchId, price]),
  );
  return {
    ...product,
    basePrice: edit.basePrice ?? product.basePrice,
    listingSettings: product.listingSettings.map((setting) => ({
      ...setting,
      listingSwitches: setting.listingSwitches.map((one) => ({
        ...one,
        platformPrice: platformPrices.get(one.listingSwitchId) ?? one.platformPrice,
      })),
    })),
  };
}

type OpenedPage = ReturnType<typeof openedPage>;

function Page({
  opened: { reading, account, editProductContent, readSellerSettings },
  isPlatformPriceEnabled = true,
  onCloseWindow,
}: {
  readonly opened: OpenedPage;
  readonly isPlatformPriceEnabled?: boolean;
  readonly onCloseWindow?: () => void;
}) {
  const { record, readingNumber } = useRecordReading(reading, account);
  const product = record?.product;
  const values = product && stockPriceSectionValuesOf(product);
  const listingSetting = product?.listingSettings[1]; // Rakuma
  if (!values || !listingSetting) return null;
  const inputs = { product, readingNumber, account, serverPort: { editProductContent } };
  const rakuma = {
    platformName: 'ラクマ',
    fields: platformLinePriceOf({
      listingSetting,
      product,
      sellerSettingsReading: { kind: 'READ', sellerSettings: SETTINGS.doneBody } as Parameters<
        typeof platformLinePriceOf
      >[0]['sellerSettingsReading'], // the enum's value
    }).fields,
  };
  return (
    <SellerSettingsReadingProvider sellerSettingsPort={{ readSellerSettings }}>
      <PriceChangeConfirmingProvider reading={reading}>
        <h1>商品</h1>
        {onCloseWindow ? (
          <PlatformLinePriceWindow isOpen onClose={onCloseWindow} {...rakuma} {...inputs} />
        ) : (
          <>
            <PriceSection {...inputs} {...{ values, isPlatformPriceEnabled }} />
            {isPlatformPriceEnabled && <PlatformLinePriceFields {...rakuma} {...inputs} />}
          </>
        )}
      </PriceChangeConfirmingProvider>
    </SellerSettingsReadingProvider>
  );
}

test('a new base price and the prices that follow it are saved together', async () => {
  const opened = openedPage();
  draw(<Page opened={opened} />);
  await basePrice.fill('1200');
  await heading.click();
  await window.getByRole('textbox', { name: '赤・メルカリの保存するとこの価格' }).fill('0');
  await save.click();
  const priceToMend = window.getByRole('textbox', { name: '赤・メルカリの保存するとこの価格' });
  await expect.element(priceToMend).toHaveFocus();
  expect(opened.sentEdits()).toEqual([]);

  await window.getByRole('textbox', { name: '赤・メルカリの基準価格からの増減' }).click();
  await userEvent.keyboard('-50{Enter}');
  await expect.element(window).not.toBeInTheDocument();
  expect(opened.sentEdits()).toEqual([
    {
      basePrice: 1200,
      platformPrices: [
        { listingSwitchId: 31, price: 1100 },
        { listingSwitchId: 32, price: 1200 },
        { listingSwitchId: 21, price: 1150 },
        { listingSwitchId: 22, price: 1200 },
      ],
    },
  ]);
  await expect.element(basePrice).toHaveValue('1,200');
});

test('the window says which price is not sent until the seller has chosen between page and Selvio', async () => {
  const heldPage = { priceMismatch: { variations: [] }, listedVariations: [{ variationId: 1 }] };
  const product = {
    ...SAMPLE_PRICED_PRODUCT,
    listingSettings: SAMPLE_PRICED_PRODUCT.listingSettings.map((setting) =>
      setting.platformCode === 'RAKUMA' ? { ...setting, listingPages: [heldPage] } : setting,
    ),
  } as unknown as ProductDetail; // the window needs no more of a page
  draw(<Page opened={openedPage(undefined, product)} />);
  await basePrice.fill('1200');
  await heading.click();
  const held = window.getByRole('listitem').filter({ hasText: '食い違いの欄で選ぶまで' });
  await expect.element(held).toMatchTextContent(/赤・ラクマ/);
});

test('the only variation that is left costs what stands in the field, whatever it cost among others', async () => {
  const { listingSettings, variations } = SAMPLE_PRICED_PRODUCT;
  const opened = openedPage(undefined, {
    ...SAMPLE_PRICED_PRODUCT,
    variations: variations.slice(0, 1).map((one) => ({ ...one, variationPrice: 1500 })),
    listingSettings: listingSettings.map((setting) => ({
      ...setting,
      listingSwitches: setting.listingSwitches
        .slice(0, 1)
        .map((one) => ({ ...one, platformPrice: null })),
    })),
  });
  draw(<Page opened={opened} />);
  await expect.element(basePrice).toHaveValue('1,500');
  await basePrice.fill('1400');
  await heading.click();
  await expect
    .poll(opened.sentEdits)
    .toEqual([{ basePrice: 1400, variationPrices: [{ variationId: 1, price: null }] }]);
});

test('a listing asks about the price that is typed, also where its button takes no focus', async () => {
  const opened = openedPage();
  draw(<Page opened={opened} />);
  await basePrice.fill('1200');
  const holdingNotice = saveInputBeforeListing(opened.account);
  await save.click();
  expect(await holdingNotice).toBeNull();
  expect(opened.sentEdits()).toMatchObject([{ basePrice: 1200 }]);
});

test('the window closes when a reading holds the prices whose answer got lost', async () => {
  const opened = openedPage();
  loseNextAnswer(opened);
  draw(<Page opened={opened} />);
  await basePrice.fill('1200');
  await heading.click();
  await save.click();
  await expect.element(window).not.toBeInTheDocument();
  await expect.element(basePrice).toHaveValue('1,200');
  expect(opened.sentEdits()).toHaveLength(1);
});

test('the window proposes what was saved just before it', async () => {
  const opened = openedPage();
  const isArrived = Promise.withResolvers<void>();
  const save = opened.editProductContent.getMockImplementation();
  opened.editProductContent.mockImplementationOnce(async (...call) => {
    await isArrived.promise;
    return save?.(...call) ?? { kind: ServerAnswerKind.NOT_REACHED };
  });
  draw(<Page opened={opened} />);
  await page.getByRole('textbox', { name: '赤・ラクマの価格' }).fill('1300');
  await basePrice.fill('1200');
  await heading.click();
  isArrived.resolve();
  await expect
    .element(window.getByRole('textbox', { name: '赤・ラクマの保存するとこの価格' }))
    .toHaveValue('1,300');
});

test('a price that was set elsewhere while the window stood open stays', async () => {
  const opened = openedPage();
  draw(<Page opened={opened} />);
  await basePrice.fill('1200');
  await heading.click();
  await expect.element(window).toBeVisible();
  await opened.editProductContent(1, {
    platformPrices: [
      { listingSwitchId: 31, price: 900 },
      { listingSwitchId: 22, price: 800 },
    ],
  });
  // The seller passes through the first fields on the way to the last one.
  await window.getByRole('textbox', { name: '赤・ラクマの保存するとこの価格' }).click();
  await window.getByRole('textbox', { name: '青・メルカリの保存するとこの価格' }).fill('1250');
  opened.line.isDown = true;
  await save.click();
  await expect.element(window.getByText('接続できませんでした')).toBeVisible();
  expect(opened.sentEdits()).toHaveLength(1);
  opened.line.isDown = false;
  await save.click();
  await expect.element(window).not.toBeInTheDocument();
  expect(opened.sentEdits().at(-1)?.platformPrices).toEqual([
    { listingSwitchId: 31, price: 900 },
    { listingSwitchId: 32, price: 1200 },
    { listingSwitchId: 21, price: 1200 },
    { listingSwitchId: 22, price: 1250 },
  ]);
});

test('a price that a marketplace refuses can be mended, or given up with the whole change', async () => {
  const opened = openedPage();
  refuseNextPrice(opened, { listingSwitchId: 21, platformCode: 'MERCARI' });
  draw(<Page opened={opened} />);
  await basePrice.fill('200');
  await heading.click();
  await save.click();
  await expect
    .element(window.getByRole('textbox', { name: '赤・メルカリの保存するとこの価格' }))
    .toHaveFocus();
  await expect.element(window).toMatchTextContent(/最低価格に ¥100 足りません/);
  await window.getByRole('button', { name: 'やめる' }).click();
  await expect.element(basePrice).toHaveValue('1,000');
  expect(opened.account.hasUnsavedText()).toBe(false);
});

test.each([
  ['while the window asks', async () => SETTINGS, () => expect.element(window).toBeVisible()],
  [
    'before the settings are known',
    (): ReturnType<SettingsReading> => settingsToCome.promise,
    async () => {},
  ],
  [
    'after an outage',
    async () => SETTINGS,
    async ({ line, account, reading }: OpenedPage) => {
      await window.getByRole('button', { name: 'やめる' }).click();
      await expect.poll(account.isSaving).toBe(false);
      line.isDown = true;
      await reading.reread();
      await basePrice.fill('1200');
      line.isDown = false;
    },
  ],
])('a price whose page goes %s is kept, and told', async (_, readSellerSettings, awaitStep) => {
  const opened = openedPage(readSellerSettings);
  const drawAnew = draw(<Page opened={opened} />);
  await basePrice.fill('1200');
  await heading.click();
  await awaitStep(opened);
  drawAnew(null);
  settingsToCome.resolve(SETTINGS);
  expect(await opened.account.flush()).toBe(false);
  const text = expect.stringContaining('価格を保存していません');
  expect(opened.tellUnsaved).toHaveBeenCalledWith('base-price', { text, errorNumber: '' });
  expect(opened.sentEdits()).toEqual([]);
  drawAnew(<Page opened={opened} />);
  await expect.element(basePrice).toHaveValue('1,200');
  await expect.element(page.getByText(/価格を保存していません/)).toBeVisible();
});

test('a price that is on its way from the window when the page goes is told as what became of it', async () => {
  const opened = openedPage();
  const isArrived = Promise.withResolvers<void>();
  const saveContent = opened.editProductContent.getMockImplementation();
  opened.editProductContent.mockImplementationOnce(async (...call) => {
    await isArrived.promise;
    return saveContent?.(...call) ?? { kind: ServerAnswerKind.NOT_REACHED };
  });
  const drawAnew = draw(<Page opened={opened} />);
  await basePrice.fill('1200');
  await heading.click();
  await save.click();
  await expect.poll(opened.sentEdits).toHaveLength(1);
  drawAnew(null);
  isArrived.resolve();
  expect(await opened.account.flush()).toBe(true);
  expect(opened.tellUnsaved).not.toHaveBeenCalled();
});

const settingsToCome = Promise.withResolvers<typeof SETTINGS>();

test("a marketplace's own price is saved on leaving, and never as 0", async () => {
  // The seller's settings never arrive. The price doesn't wait for them, since no other price follows it.
  const opened = openedPage(() => new Promise(() => {}));
  const drawAnew = draw(<Page opened={opened} />);
  const red = page.getByRole('textbox', { name: '赤・ラクマの価格' });
  const refusal = page.getByRole('alert');
  await red.fill('0');
  await page.getByRole('textbox', { name: '青・ラクマの価格' }).fill('￥１，２００');
  await heading.click();
  const blue = { platformPrices: [{ listingSwitchId: 32, price: 1200 }] };
  await expect.poll(opened.sentEdits).toEqual([blue]);
  // The price that was saved since doesn't make the refused one look saved.
  await expect.element(refusal).toMatchTextContent(/1 円以上/);
  drawAnew(null);
  drawAnew(<Page opened={opened} />);
  await expect.element(red).toHaveValue('0');
  await expect.element(refusal).toMatchTextContent(/1 円以上/);
  await red.fill('');
  await heading.click();
  await expect
    .poll(opened.sentEdits)
    .toEqual([blue, { platformPrices: [{ listingSwitchId: 31, price: null }] }]);
  await expect.element(refusal).not.toBeInTheDocument();
});

test('a price below the lowest one names that, and has nobody try it again later', async () => {
  const opened = openedPage();
  refuseNextPrice(opened, { listingSwitchId: 31, platformCode: 'RAKUMA' });
  draw(<Page opened={opened} />);
  await page.getByRole('textbox', { name: '赤・ラクマの価格' }).fill('200');
  await heading.click();
  await expect.element(page.getByText(/最低価格に ¥100 足りません/)).toBeVisible();
  await expect.element(page.getByText(/再度お試しください/)).not.toBeInTheDocument();
});

test('a refused price of a marketplace holds no listing once such prices are off', async () => {
  const opened = openedPage();
  const drawAnew = draw(<Page opened={opened} />);
  await page.getByRole('textbox', { name: '赤・ラクマの価格' }).fill('0');
  await heading.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/1 円以上/);
  expect(await saveInputBeforeListing(opened.account)).not.toBeNull();
  drawAnew(<Page opened={opened} isPlatformPriceEnabled={false} />);
  expect(await saveInputBeforeListing(opened.account)).toBeNull();
});

test('after a lost answer the window of a marketplace also sends the price from before', async () => {
  const opened = openedPage();
  draw(<Page opened={opened} onCloseWindow={() => {}} />);
  const red = page.getByRole('textbox', { name: '赤・ラクマの価格' });
  await expect.element(red).toHaveValue('1,100');
  opened.line.isDown = true;
  loseNextAnswer(opened);
  for (const text of ['1300', '1100']) {
    await red.fill(text);
    await page.getByRole('button', { name: '決定' }).click();
    await expect.element(page.getByRole('button', { name: '決定' })).toBeEnabled();
  }
  await expect
    .poll(opened.sentEdits)
    .toEqual([1300, 1100].map((price) => ({ platformPrices: [{ listingSwitchId: 31, price }] })));
});

test('the window of a marketplace saves what was changed in it, also without an answer, or nothing', async () => {
  const opened = openedPage();
  const close = vi.fn();
  draw(<Page opened={opened} onCloseWindow={close} />);
  const decide = page.getByRole('button', { name: '決定' });
  await decide.click();
  expect(close).toHaveBeenCalledOnce();

  await page.getByRole('textbox', { name: '青・ラクマの価格' }).fill('12.5');
  await page.getByRole('textbox', { name: '赤・ラクマの価格' }).fill('1300');
  await decide.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/数字で入力/);
  expect(opened.sentEdits()).toEqual([]);

  await page.getByRole('textbox', { name: '青・ラクマの価格' }).fill('');
  loseNextAnswer(opened);
  await decide.click();
  await expect.poll(() => close).toHaveBeenCalledTimes(2);
  expect(opened.sentEdits()).toEqual([{ platformPrices: [{ listingSwitchId: 31, price: 1300 }] }]);
});

test('what the window of a marketplace could not save is told on the next screen, and stands there', async () => {
  const opened = openedPage();
  const answer =
    Promise.withResolvers<Awaited<ReturnType<ProductDetailServerPort['editProductContent']>>>();
  opened.editProductContent.mockReturnValueOnce(answer.promise);
  const drawAnew = draw(<Page opened={opened} onCloseWindow={() => {}} />);
  const red = page.getByRole('textbox', { name: '赤・ラクマの価格' });
  await red.fill('1300');
  await page.getByRole('button', { name: '決定' }).click();
  drawAnew(null);
  answer.resolve({ kind: ServerAnswerKind.REFUSED, refusalReason: '', errorNumber: 'E-1' });
  await expect.poll(() => opened.tellUnsaved).toHaveBeenCalledOnce();
  drawAnew(<Page opened={opened} onCloseWindow={() => {}} />);
  await expect.element(red).toHaveValue('1,300');
});
