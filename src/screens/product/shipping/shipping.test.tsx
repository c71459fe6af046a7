import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  ProductCondition,
  ProductState,
  ShippingDurationSetting,
  ShippingPayerSetting,
  ShippingSettingSource,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { PlatformShippingSection } from './PlatformShippingSection.tsx';
import { ProductCommonSettingsSection } from './ProductCommonSettingsSection.tsx';
import { ProductCommonSettingsSaveTiming } from './productCommonSettings.ts';

const { ON_CHOICE, ON_SAVE_PRESS } = ProductCommonSettingsSaveTiming;

const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const refusalOf = (refusalReason: string): ServerAnswer<never> => ({
  kind: ServerAnswerKind.REFUSED,
  refusalReason,
  errorNumber: 'E-PRODUCT-1',
});

const settingOf = (effectiveValue: string, source: ShippingSettingSource) => ({
  effectiveValue,
  source,
  skippedValues: [],
});

const RAKUMA = {
  listingSettingId: 3,
  platformCode: 'RAKUMA',
  listingFields: { ship_method: '10', size: 'M' },
  shippingSettings: {
    payer: settingOf('SELLER', ShippingSettingSource.SELLER_DEFAULT),
    duration: settingOf('WITHIN_1_2_DAYS', ShippingSettingSource.SELLER_DEFAULT),
    originPrefecture: settingOf('TOKYO', ShippingSettingSource.SELLER_DEFAULT),
    needsSettingReasons: [],
  },
} as unknown as ListingSetting; // no more is read

const SHOES = {
  productId: 7,
  state: ProductState.ACTIVE,
  condition: ProductCondition.NEW,
  productShippingSettings: {
    shippingPayer: ShippingPayerSetting.INHERIT,
    shippingDuration: ShippingDurationSetting.INHERIT,
    shippingOriginPrefecture: 'TOKYO',
  },
  listingSettings: [RAKUMA],
  detailPlatforms: [
    { platformCode: 'RAKUMA', hasBuyerPaidShipping: true, hasUndecidedShippingOrigin: true },
  ],
} as unknown as ProductDetail; // no more is read

type RenderSection = (
  section: Pick<
    Parameters<typeof ProductCommonSettingsSection>[0],
    'product' | 'readingNumber' | 'account'
  >,
) => ReactNode;

function ProductPage({
  reading,
  account,
  renderSection,
}: {
  readonly reading: RecordReading<ProductDetail>;
  readonly account: SavingAccount;
  readonly renderSection: RenderSection;
}) {
  const { record, readingNumber } = useRecordReading(reading, account);
  return record && renderSection({ product: record, readingNumber, account });
}

/** What is saved is read again. */
function openProduct(renderSection: RenderSection) {
  let stored = SHOES;
  const reading = new RecordReading<ProductDetail>(async () => ({ isRead: true, record: stored }));
  const tellUnsaved = vi.fn();
  const account = new SavingAccount({ tellUnsaved });
  const drawAnew = draw(
    <ProductPage reading={reading} account={account} renderSection={renderSection} />,
  );
  return {
    store: (change: Partial<ProductDetail>) => {
      stored = { ...stored, ...change };
    },
    tellUnsaved,
    close: () => drawAnew(null),
  };
}

const fieldOf = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}：`) });
const saveButton = page.getByRole('button', { name: '変更を保存' });

async function choose(name: string, choice: string): Promise<void> {
  await fieldOf(name).click();
  // Some choices say more after their name.
  await page.getByRole('option', { name: new RegExp(`^${choice}`) }).click();
}

beforeEach(() => page.viewport(1280, 800));

type EditProductContent = ProductDetailServerPort['editProductContent'];

function openCommonSettings(saveTiming: ProductCommonSettingsSaveTiming) {
  const editProductContent = vi.fn<EditProductContent>();
  const ports = {
    productDetailServerPort: { editProductContent } as unknown as ProductDetailServerPort, // no more is called
  };
  const opened = openProduct((section) => (
    <ProductCommonSettingsSection ports={ports} saveTiming={saveTiming} {...section} />
  ));
  const sentFields = () => editProductContent.mock.calls.map(([, edit]) => edit.productFields);
  return { ...opened, editProductContent, sentFields };
}

test('a draft saves each choice at once, and a refused one goes back under its reason', async () => {
  const { editProductContent, sentFields, store } = openCommonSettings(ON_CHOICE);
  editProductContent.mockResolvedValueOnce(refusalOf('PRODUCT_NOT_ACTIVE'));
  await choose('商品の状態', '傷や汚れあり');
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(fieldOf('商品の状態')).toHaveAccessibleName('商品の状態：新品、未使用');
  await expect.element(saveButton).not.toBeInTheDocument();

  editProductContent.mockImplementationOnce(async (_productId, { productFields }) => {
    store({ condition: productFields?.condition ?? ProductCondition.UNSET });
    return { ...DONE, doneBody: { removedPlatformPrices: [] } };
  });
  await choose('商品の状態', '未使用に近い');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(fieldOf('商品の状態')).toHaveAccessibleName('商品の状態：未使用に近い');
  expect(sentFields()).toEqual([{ condition: 'DAMAGE' }, { condition: 'LIKE_NEW' }]);
});

test('a refusal that comes after the seller has left is still told', async () => {
  const { editProductContent, tellUnsaved, close } = openCommonSettings(ON_CHOICE);
  const answer = Promise.withResolvers<Awaited<ReturnType<EditProductContent>>>();
  editProductContent.mockReturnValueOnce(answer.promise);
  await choose('商品の状態', '傷や汚れあり');
  close();
  answer.resolve(refusalOf('PRODUCT_NOT_ACTIVE'));
  await expect
    .poll(() => tellUnsaved.mock.calls)
    .toEqual([['condition', expect.objectContaining({ errorNumber: 'E-PRODUCT-1' })]]);
});

test('a listed product waits for the button, which sends again what did not arrive', async () => {
  const { editProductContent, sentFields } = openCommonSettings(ON_SAVE_PRESS);
  editProductContent.mockResolvedValue(NOT_REACHED);
  await choose('商品の状態', '未使用に近い');
  await page.getByRole('button', { name: /^配送/ }).click();
  await choose('発送までの日数', '4〜7日で発送');
  expect(sentFields()).toEqual([]);

  await saveButton.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(saveButton).toBeEnabled();
  const changes = [{ condition: 'LIKE_NEW' }, { shippingDuration: 'WITHIN_4_7_DAYS' }];
  await saveButton.click();
  await expect.poll(sentFields).toEqual([...changes, ...changes]);
});

test('a payer that the shipping method can’t take clears the method first', async () => {
  const editListingSetting = vi
    .fn<ProductDetailServerPort['editListingSetting']>()
    .mockResolvedValueOnce(refusalOf('SHIPPING_METHOD_NOT_USABLE_WITH_PAYER'))
    .mockResolvedValueOnce(DONE);
  const editListingFields = vi.fn(async () => DONE);
  // The method was chosen a moment ago, and the page has not read it yet.
  const readProduct = async () => ({ ...DONE, doneBody: { ...SHOES, listingSettings: [RAKUMA] } });
  const ports = {
    serverPort: { editListingFields, readProduct } as unknown as ListingScreenServerPort, // no more is called
    productDetailServerPort: { editListingSetting } as unknown as ProductDetailServerPort, // no more is called
  };
  openProduct((section) => (
    <PlatformShippingSection
      ports={ports}
      displayName="ラクマ"
      listingSetting={{ ...RAKUMA, listingFields: { size: 'M' } }}
      {...section}
    />
  ));
  await page.getByRole('button', { name: /^配送/ }).click();
  await choose('ラクマの送料の負担', '着払い');
  await expect
    .element(page.getByText(/^ラクマの送料の負担を着払いにしたため、配送方法の選択を外しました。/))
    .toBeVisible();
  expect(editListingFields.mock.calls).toEqual([[3, { ship_method: null }]]);
  expect(editListingSetting.mock.calls.map(([, edit]) => edit)).toEqual([
    { shippingPayer: 'BUYER' },
    { shippingPayer: 'BUYER' },
  ]);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
