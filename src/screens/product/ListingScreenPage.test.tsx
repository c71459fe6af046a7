import { Navigate, Route, Routes } from 'react-router';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  NeedsSettingKind,
  NeedsSettingReason,
  NeedsSettingSubjectKind,
} from '#screens/catalogue/product/needsSettingReasons.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  productSteppingOrderOfCreatedProducts,
  productSteppingRouteStateOf,
} from '#screens/catalogue/product/productStepping.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import { FrameBandsReadingRequestProvider } from '#screens/navigation/frameBandsHandedDown.tsx';
import {
  UnsavedWorkProvider,
  useUnsavedWorkKinds,
} from '#screens/navigation/leaving/unsavedWork.tsx';
import { REREADING_AFTER_FAILURE_MILLISECONDS } from '#screens/navigation/rereads/useRepeatedReread.ts';
import {
  PRODUCT_SCREEN_ROUTE_PATH,
  type ProductScreenFocus,
  ProductScreenFocusKind,
  productScreenPathOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { ListingScreenPage } from './ListingScreenPage.tsx';
import { ProductScreenPage } from './ProductScreenPage.tsx';
import { SAMPLE_PLATFORMS } from './platforms/samplePlatformProduct.ts';
import type { ListingScreenPorts } from './ports/listingScreenPorts.ts';
import {
  NOT_REACHED,
  SAMPLE_SCREEN_PRODUCT as PRODUCT,
  sampleListingScreenPortsOf,
} from './sampleProductScreen.ts';

const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const heading = page.getByRole('heading', { level: 1 });

const rereadFrameBands = vi.fn();
let readUnsavedWorkKinds: ReturnType<typeof useUnsavedWorkKinds>;

function UnsavedWorkReading() {
  readUnsavedWorkKinds = useUnsavedWorkKinds();
  return null;
}

function openScreen(ports: ListingScreenPorts, openedFocus: ProductScreenFocus | null = null) {
  draw(
    <UnsavedWorkProvider ask={async () => true}>
      <DeclaredPlatformNamesProvider declaredPlatforms={SAMPLE_PLATFORMS}>
        <UnsavedWorkReading />
        <FrameBandsReadingRequestProvider value={rereadFrameBands}>
          <div data-screen="" className="@container/screen">
            <ListingScreenPage
              ports={ports}
              openedProductId={PRODUCT.productId}
              openedFocus={openedFocus}
            />
          </div>
        </FrameBandsReadingRequestProvider>
        <ConfirmDialogHost />
      </DeclaredPlatformNamesProvider>
    </UnsavedWorkProvider>,
  );
}

const answerOf = (product: ProductDetail): ServerAnswer<ProductDetail> => ({
  kind: ServerAnswerKind.DONE,
  doneBody: product,
});

test('a failed reading keeps the product, and one that is gone empties the screen', async () => {
  await page.viewport(1280, 800);
  let answer = answerOf(PRODUCT);
  openScreen(sampleListingScreenPortsOf(async () => answer));
  await expect.element(heading).toHaveTextContent('デニムジャケット');
  const reread = async (next: typeof answer) => {
    await button('ほかの操作').click();
    // The answer changes at the press: the screen also reads by itself, and would take the menu away before.
    const change = () => {
      answer = next;
    };
    addEventListener('click', change, { capture: true, once: true });
    await page.getByRole('menuitem', { name: '再読み込み' }).click();
  };

  await reread(NOT_REACHED);
  await expect.element(page.getByText(/サーバに接続できませんでした/)).toBeVisible();
  await expect.element(heading).toHaveTextContent('デニムジャケット');
  await reread({ kind: ServerAnswerKind.ABSENT, errorNumber: 'E-PRODUCT-001' });
  await expect.element(heading).toHaveTextContent('出品');
  expect(page.getByRole('region', { name: '出品先' }).elements()).toHaveLength(0);
});

test('the marketplaces stand beside the product where there is room', async () => {
  await page.viewport(1280, 800);
  openScreen(sampleListingScreenPortsOf(async () => answerOf(PRODUCT)));
  const topOf = async (name: string) => {
    const section = page.getByRole('region', { name, exact: true });
    await expect.element(section).toBeVisible();
    return section.element().getBoundingClientRect().top;
  };
  expect(await topOf('出品先')).toBe(await topOf('商品の写真と内容'));
  const screen = document.querySelector<HTMLElement>('[data-screen]');
  if (screen) screen.style.width = '999px';
  expect(await topOf('出品先')).toBeGreaterThan(await topOf('商品の写真と内容'));
  expect(await topOf('共通設定')).toBeGreaterThan(await topOf('出品先'));
});

test('two quick presses lead to the product after the next one', async () => {
  await page.viewport(1280, 800);
  const order = productSteppingOrderOfCreatedProducts([7, 8, 9]);
  draw(
    <Routes>
      <Route
        index
        element={
          <Navigate to={productScreenPathOf(7)} state={productSteppingRouteStateOf(order)} />
        }
      />
      <Route
        path={`screens/${PRODUCT_SCREEN_ROUTE_PATH}`}
        element={
          <ProductScreenPage ports={sampleListingScreenPortsOf(async () => answerOf(PRODUCT))} />
        }
      />
    </Routes>,
  );
  await button('次の商品').dblClick();
  await expect.element(page.getByText('3 / 3')).toBeVisible();
});

test('another main PC is told, and this one can take over', async () => {
  const thisDevice = { deviceId: '3f9a', deviceName: 'Windows（3f9a）' };
  const switchPlatformOperatingDevice = vi.fn(
    async (_device: unknown, shouldTakeOver: boolean): Promise<ServerAnswer<null>> =>
      shouldTakeOver
        ? DONE
        : {
            kind: ServerAnswerKind.REFUSED,
            refusalReason: 'OTHER_DEVICE_OPERATING',
            errorNumber: 'E-OPERATINGDEVICE-101',
          },
  );
  openScreen(
    sampleListingScreenPortsOf(async () => answerOf(PRODUCT), {
      thisDevice,
      server: { switchPlatformOperatingDevice },
    }),
  );
  await button('この PC をメイン PC にする').click();
  await button('メイン PC にする').click();
  await expect.element(page.getByText(/メイン PC は別の PC です/)).not.toBeInTheDocument();
  expect(switchPlatformOperatingDevice.mock.lastCall?.slice(0, 2)).toEqual([thisDevice, true]);
  await expect.poll(() => rereadFrameBands).toHaveBeenCalledOnce();
});

test('once the server is back, the screen no longer says that it could not be reached', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  let isReached = false;
  const orNotReached =
    <Arguments extends unknown[], Answer>(ask: (...inputs: Arguments) => Promise<Answer>) =>
    async (...inputs: Arguments) =>
      isReached ? ask(...inputs) : NOT_REACHED;
  const ports = sampleListingScreenPortsOf(async () => answerOf(PRODUCT), {
    thisDevice: { deviceId: '3f9a', deviceName: 'Windows（3f9a）' },
    server: { switchPlatformOperatingDevice: orNotReached(async () => DONE) },
  });
  const readSellerSettings = ports.sellerSettingsPort?.readSellerSettings ?? expect.unreachable();
  openScreen({
    ...ports,
    sellerSettingsPort: { readSellerSettings: orNotReached(readSellerSettings) },
  });
  const notices = page.getByText(/サーバに接続できませんでした/);
  await expect.poll(() => notices.elements()).toHaveLength(2);
  isReached = true;
  await vi.advanceTimersByTimeAsync(REREADING_AFTER_FAILURE_MILLISECONDS);
  await expect.element(notices).not.toBeInTheDocument();
});

test('what the seller notes down is saved one by one, and a typed memo is not left unasked', async () => {
  await page.viewport(1280, 800);
  let product = PRODUCT;
  const organizeProduct = vi.fn(async (_id: number, organization: object) => {
    product = { ...product, organization: { ...product.organization, ...organization } };
    return DONE;
  });
  openScreen(
    sampleListingScreenPortsOf(async () => answerOf(product), { detail: { organizeProduct } }),
  );
  await page.getByRole('button', { name: /^整理/ }).click();
  await page.getByRole('checkbox', { name: 'ピン留め' }).click();
  await expect.element(page.getByRole('checkbox', { name: 'ピン留め' })).not.toBeChecked();

  const memo = page.getByRole('textbox', { name: 'メモ', exact: true });
  await expect.element(button('メモを保存')).toBeDisabled();
  await memo.fill('右の棚');
  await expect.poll(() => readUnsavedWorkKinds()).toHaveLength(1);
  await page.getByRole('button', { name: /^整理/ }).click();
  await page.getByRole('button', { name: /^整理.*メモ「右の棚」（未保存）$/ }).click();
  await button('メモを保存').click();
  await expect.poll(() => readUnsavedWorkKinds()).toHaveLength(0);

  const tagName = page.getByRole('textbox', { name: 'タグの名前' });
  await tagName.fill('あ'.repeat(513));
  await expect.element(button('タグを付ける')).toBeDisabled();
  await tagName.fill('冬物');
  await userEvent.keyboard('{Enter}');
  await expect.element(tagName).toHaveValue('');
  // From another window, after this one has read the product.
  product = {
    ...product,
    organization: { ...product.organization, tagNames: ['冬物', '左の棚'] },
  };
  await tagName.fill(' 値下げ可 ');
  await userEvent.keyboard('{Enter}');
  await button('タグ「冬物」を外す').click();
  await expect.element(button('タグ「冬物」を外す')).not.toBeInTheDocument();
  expect(organizeProduct.mock.calls.map(([, change]) => change)).toEqual([
    { isPinned: false },
    { memo: '右の棚' },
    { tagNames: ['冬物', '左の棚', '値下げ可'] },
    { tagNames: ['左の棚', '値下げ可'] },
  ]);
});

test('the screen opens at the section that was asked for, and stands in what is missing', async () => {
  await page.viewport(1280, 800);
  openScreen(
    sampleListingScreenPortsOf(async () => answerOf({ ...PRODUCT, description: '' })),
    { kind: ProductScreenFocusKind.PRODUCT_CONTENT },
  );
  await expect.element(page.getByRole('textbox', { name: '商品説明' })).toHaveFocus();
});

test('a phone shows the description that was typed, also before it is saved', async () => {
  await page.viewport(390, 800);
  openScreen(sampleListingScreenPortsOf(async () => answerOf(PRODUCT)));
  await button(/^商品説明/).click();
  await page.getByRole('textbox', { name: '商品説明' }).fill('左袖にほつれがあります。');
  await userEvent.keyboard('{Escape}');
  await expect.element(button(/^商品説明.*左袖にほつれがあります。/)).toBeVisible();
});

test('in a narrow frame the way to a marketplace opens its sheet, and nothing opens by itself', async () => {
  await page.viewport(1280, 800);
  const attention = {
    kind: AttentionKind.WITHDRAWAL_FAILED,
    serverKindText: 'WITHDRAWAL_FAILED',
    subjectKind: AttentionSubjectKind.LISTING_PAGE,
    subjectId: 1,
    platformAccountId: 1,
    warningContentHash: null,
    isFailureRetryable: true,
  };
  const product = { ...PRODUCT, attentions: [attention] };
  openScreen(
    sampleListingScreenPortsOf(async () => answerOf(product)),
    { kind: ProductScreenFocusKind.PRICE_SECTION, platformCode: 'MERCARI' },
  );
  await expect.element(heading).toHaveTextContent('デニムジャケット');
  await page.viewport(960, 800);
  await expect.element(button('フリマの欄へ')).toBeVisible();
  const sheet = page.getByRole('dialog', { name: 'メルカリ' });
  expect(sheet.elements()).toHaveLength(0);
  await button('フリマの欄へ').click();
  await expect.element(sheet).toBeVisible();
});

test.each([
  ['of the marketplace itself opens its sheet', 200, 1],
  ['that the marketplace follows stands on the page', null, 0],
])('in a narrow frame a price too low %s', async (_, platformPrice, sheetCount) => {
  await page.viewport(960, 800);
  const product: ProductDetail = {
    ...PRODUCT,
    listingSettings: PRODUCT.listingSettings.map((setting) => ({
      ...setting,
      listingSwitches: setting.listingSwitches.map((one) => ({ ...one, platformPrice })),
    })),
    needsSettings: [
      {
        kind: NeedsSettingKind.UNLISTED_CONTENT_NOT_SENDABLE,
        serverKindText: '',
        subjectKind: NeedsSettingSubjectKind.LISTING_SWITCH,
        subjectId: PRODUCT.listingSettings[0]?.listingSwitches[0]?.listingSwitchId ?? 0,
        reasons: [NeedsSettingReason.PRICE_BELOW_PLATFORM_MINIMUM],
        serverReasonTexts: [''],
      },
    ],
  };
  openScreen(sampleListingScreenPortsOf(async () => answerOf(product)));
  await button('価格の欄へ').click();
  await expect.poll(() => page.getByRole('dialog').elements()).toHaveLength(sheetCount);
});

test.each([
  { width: 800, screenWidth: 800 },
  // The frame's side bar takes the rest.
  { width: 1100, screenWidth: 908 },
  { width: 1280, screenWidth: 1088 },
])('"出品する" stays in sight in a window of $width px', async ({ width, screenWidth }) => {
  await page.viewport(width, 600);
  openScreen(sampleListingScreenPortsOf(async () => answerOf(PRODUCT)));
  const screen = document.querySelector<HTMLElement>('[data-screen]');
  if (screen) screen.style.width = `${screenWidth}px`;
  await expect.element(button('出品する')).toBeVisible();
  page.getByRole('button', { name: /^整理/ }).element().scrollIntoView();
  await expect.element(button('出品する')).toBeInViewport();
});

test('a bundle sells the pieces of its products, and has no stock to be changed', async () => {
  const component = { componentVariationId: 8, productId: 8, quantityPerSet: 1 };
  const bundlePage = {
    platformCode: 'MERCARI',
    components: [{ ...component, productName: 'コーヒーカップ' }],
  };
  const product = { ...PRODUCT, bundlePage, variations: PRODUCT.variations.slice(0, 1) };
  openScreen(sampleListingScreenPortsOf(async () => answerOf(product)));
  await expect
    .element(page.getByText('在庫は、中身の商品「コーヒーカップ」で変えてください。'))
    .toBeVisible();
  await button(/^在庫と種類/).click();
  await expect.element(button(/^種類ごとの項目/)).toBeVisible();
  await expect.element(button('在庫を 1 増やす')).not.toBeInTheDocument();
  await expect.element(button('種類を追加')).not.toBeInTheDocument();
});

test('what a product sells for is looked up with its first photo', async () => {
  const imageFile = { contentBase64: btoa('\xff\xd8'), contentType: 'image/jpeg', fileName: '' };
  const readProductImageFile = vi.fn(
    async () => ({ kind: ServerAnswerKind.DONE, doneBody: imageFile }) as const,
  );
  const photos: Blob[] = [];
  openScreen(
    sampleListingScreenPortsOf(async () => answerOf(PRODUCT), {
      detail: { readProductImageFile },
      marketResearchPort: {
        readMarketResearchPlatforms: async () => ({
          isRead: true,
          marketResearchPlatforms: [{ platformCode: 'MERCARI', maxPhotoLongEdge: 400 }],
        }),
        researchMarket: async ({ photo }) => {
          photos.push(photo);
          return { isRead: true, soldListings: [] };
        },
      },
    }),
  );
  await button('相場を調べる').click();
  await expect.poll(() => photos).toHaveLength(1);
  expect(readProductImageFile).toHaveBeenCalledWith(PRODUCT.images[0]?.productImageId);
  expect([photos[0]?.type, await photos[0]?.arrayBuffer()]).toEqual([
    'image/jpeg',
    new Uint8Array([0xff, 0xd8]).buffer,
  ]);
});
