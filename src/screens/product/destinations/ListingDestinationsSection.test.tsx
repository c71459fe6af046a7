import { useEffect, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { CountConfirmationStage } from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import { WithdrawalExclusionReason } from '#screens/catalogue/notices/operationResultPolicy.ts';
import {
  ContentItem,
  ListingTaskState,
  ProductState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  productSteppingOrderOfCreatedProducts,
  productSteppingRouteStateOf,
} from '#screens/catalogue/product/productStepping.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { ToastHost } from '#screens/kit/notices/ToastHost.tsx';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import {
  type ProductScreenFocus,
  ProductScreenFocusKind,
  productScreenPathOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import type {
  ListingScreenServerPort,
  ListingStartAnswer,
} from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { ProductRestoringProvider } from '../heading/ProductRestoringProvider.tsx';
import {
  SAMPLE_PLATFORMS,
  samplePageOf,
  samplePlatformProductOf,
  sampleTaskOf,
} from '../platforms/samplePlatformProduct.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import {
  ListingDecidingBandSlot,
  ListingDecidingBandSlotProvider,
} from './ListingDecidingBandSlot.tsx';
import { ListingDestinationsSection } from './ListingDestinationsSection.tsx';

const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const COMPLETE = {
  listingFields: { category_id: '1', ship_method: 'a', delivery_method: 'a', size: '1' },
};
const WITHDRAWN = { ...COMPLETE, listingSwitches: [{ isOn: false }] };
const PLANNED = { listingSwitches: [{ listingTask: sampleTaskOf(ListingTaskState.WAITING) }] };
/** Everything that the start was for is planned. */
const ALL_STARTED = { ...DONE, doneBody: { platformOutcomes: [] } } as const;

const button = (name: string) => page.getByRole('button', { name, exact: true });
const destination = (name: string) => page.getByRole('checkbox', { name, exact: true });
const dialog = page.getByRole('dialog');

beforeEach(() => page.viewport(1280, 900));

type Script = {
  readonly server?: Partial<ListingScreenServerPort>;
  readonly detail?: Partial<ProductDetailServerPort>;
  readonly others?: Partial<ListingScreenPorts>;
  /** Among which the product was opened. */
  readonly createdProductIds?: readonly number[];
};

function ProductPage({
  reading,
  account,
  ports,
  onScrollToFocus,
  createdProductIds = [],
}: Pick<Script, 'createdProductIds'> & {
  readonly reading: RecordReading<ProductDetail>;
  readonly account: SavingAccount;
  readonly ports: ListingScreenPorts;
  readonly onScrollToFocus: (focus: ProductScreenFocus) => void;
}) {
  const { record: product, readingNumber } = useRecordReading(reading, account);
  const [sheet, setSheet] = useState<{ readonly platformCode: string | null; isOpen: boolean }>({
    platformCode: null,
    isOpen: false,
  });
  const { pathname } = useLocation();
  const navigate = useNavigate();
  // biome-ignore lint/correctness/useExhaustiveDependencies: once
  useEffect(() => {
    const order = productSteppingOrderOfCreatedProducts(createdProductIds);
    void navigate(productScreenPathOf(7), { state: productSteppingRouteStateOf(order) });
  }, []);
  return (
    product && (
      <ProductRestoringProvider ports={ports} product={product} onChanged={reading.reread}>
        <output>{pathname}</output>
        <ListingDecidingBandSlotProvider>
          <ListingDestinationsSection
            ports={ports}
            product={product}
            readingNumber={readingNumber}
            account={account}
            onChanged={reading.reread}
            onProductReread={reading.reread}
            onScrollToFocus={(focus) => {
              onScrollToFocus(focus);
              if ('platformCode' in focus) setSheet({ ...focus, isOpen: true });
            }}
            sheet={sheet}
            onSheetClose={() => setSheet({ ...sheet, isOpen: false })}
          />
          <ListingDecidingBandSlot />
        </ListingDecidingBandSlotProvider>
      </ProductRestoringProvider>
    )
  );
}

/** The section on the page of a product. `store` is what the next reading shows. */
function openSection(firstProduct: ProductDetail, { server, detail, others, ...opening }: Script) {
  let stored = firstProduct;
  let isServerReached = true;
  const reading = new RecordReading<ProductDetail>(async () =>
    isServerReached
      ? { isRead: true, record: stored }
      : { isRead: false, notice: { text: '', errorNumber: '' } },
  );
  const account = new SavingAccount({ tellUnsaved: () => {} });
  const onScrollToFocus = vi.fn();
  const ports: ListingScreenPorts = {
    serverPort: createScriptedScreenPort<ListingScreenServerPort>({
      readProduct: async () => ({ kind: ServerAnswerKind.DONE, doneBody: stored }),
      ...server,
    }),
    productDetailServerPort: createScriptedScreenPort<ProductDetailServerPort>({ ...detail }),
    ...others,
  };
  draw(
    <DeclaredPlatformNamesProvider declaredPlatforms={SAMPLE_PLATFORMS}>
      <ProductPage
        {...opening}
        reading={reading}
        account={account}
        ports={ports}
        onScrollToFocus={onScrollToFocus}
      />
      <ConfirmDialogHost />
      <ToastHost />
    </DeclaredPlatformNamesProvider>,
  );
  return {
    account,
    onScrollToFocus,
    reread: reading.reread,
    store: (product: ProductDetail) => {
      stored = product;
    },
    loseConnection: () => {
      isServerReached = false;
    },
    reachServerAgain: () => {
      isServerReached = true;
      return reading.reread();
    },
  };
}

const startOf = (answer: Awaited<ReturnType<ListingScreenServerPort['startProductListing']>>) =>
  vi.fn<ListingScreenServerPort['startProductListing']>(async () => answer);

test('the product is listed with what was typed last, and never twice', async () => {
  const calls: string[] = [];
  const startProductListing = vi.fn(async () => {
    calls.push('listed');
    opened.loseConnection();
    return ALL_STARTED;
  });
  const opened = openSection(samplePlatformProductOf({ MERCARI: COMPLETE, RAKUMA: WITHDRAWN }), {
    server: { startProductListing },
  });
  await destination('ラクマ').click();
  const saving = Promise.withResolvers<void>();
  void opened.account.enqueue('content', async () => {
    await saving.promise;
    calls.push('saved');
  });
  await button('出品する').click();
  saving.resolve();
  await vi.waitFor(() => expect(calls).toEqual(['saved', 'listed']));
  expect(startProductListing).toHaveBeenCalledWith(7, ['MERCARI', 'RAKUMA'], undefined);
  // The page can't be read, so the product still looks as if it weren't listed.
  await expect.element(button('出品しています…')).toHaveAttribute('aria-disabled', 'true');
  await expect.element(destination('ラクマ')).toBeChecked();

  opened.store(samplePlatformProductOf({ MERCARI: PLANNED, RAKUMA: WITHDRAWN }));
  await opened.reachServerAgain();
  await expect
    .element(page.getByText('選んだ出品先は、すべて', { exact: false }).first())
    .toBeVisible();
  await expect.element(destination('ラクマ')).not.toBeChecked();
});

test.each([
  ['everywhere', { MERCARI: {} }],
  ['on one marketplace', { MERCARI: {}, RAKUMA: COMPLETE }],
])('what was missing %s until right before the press is listed, too', async (_, settings) => {
  const startProductListing = startOf(ALL_STARTED);
  const opened = openSection(samplePlatformProductOf(settings), {
    server: { startProductListing },
  });
  const saving = Promise.withResolvers<void>();
  void opened.account.enqueue('content', async () => {
    await saving.promise;
    opened.store(samplePlatformProductOf({ ...settings, MERCARI: COMPLETE }));
  });
  await button('出品する').click({ force: true });
  saving.resolve();
  await vi.waitFor(() => expect(startProductListing).toHaveBeenCalledOnce());
  expect(startProductListing).toHaveBeenCalledWith(7, Object.keys(settings), undefined);
});

test('what the seller withdraws while a listing waits for a missing value stays off sale', async () => {
  const startProductListing = startOf(ALL_STARTED);
  const { account } = openSection(samplePlatformProductOf({ MERCARI: {}, RAKUMA: COMPLETE }), {
    server: { startProductListing },
  });
  const saving = Promise.withResolvers<void>();
  void account.enqueue('content', () => saving.promise);
  await button('出品する').click();
  account.tellWithdrawal();
  saving.resolve();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/取り下げの操作をした/);
  expect(startProductListing).not.toHaveBeenCalled();
});

test('a start whose answer was lost counts as failed only until the screen shows it', async () => {
  const opened = openSection(samplePlatformProductOf({ RAKUMA: WITHDRAWN }), {
    server: { startProductListing: startOf(NOT_REACHED) },
    createdProductIds: [7, 8],
  });
  await destination('ラクマ').click();
  await button('出品して次へ').click();
  const notice = page.getByText('サーバに接続できませんでした', { exact: false });
  await expect.element(notice.first()).toBeVisible();
  opened.store(samplePlatformProductOf({ RAKUMA: PLANNED }));
  await opened.reread();
  await expect.element(notice).not.toBeInTheDocument();
  await expect.element(button('次の商品へ')).toBeVisible();
});

test('what was listed since it was chosen is not listed again unasked when it ends', async () => {
  const opened = openSection(samplePlatformProductOf({ RAKUMA: WITHDRAWN }), {});
  await destination('ラクマ').click();
  for (const state of [PLANNED, WITHDRAWN]) {
    opened.store(samplePlatformProductOf({ RAKUMA: state }));
    await opened.reread();
  }
  await expect.element(destination('ラクマ')).not.toBeChecked();
});

test('a text that could not be saved holds the listing', async () => {
  const startProductListing = startOf(ALL_STARTED);
  const { account } = openSection(samplePlatformProductOf({ MERCARI: COMPLETE }), {
    server: { startProductListing },
  });
  account.fieldOf('base-price').enterText('12a', '1200');
  await button('出品する').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('保存できなかった入力を修正すると出品できます');
  expect(startProductListing).not.toHaveBeenCalled();
});

const REFUSED_START: ListingStartAnswer = {
  platformOutcomes: [
    {
      platformCode: 'MERCARI',
      refusalReason: 'NEEDS_SETTING',
      errorNumber: null,
      needsSettingReasons: ['PRODUCT_NAME_EMPTY'],
      listingSwitchOutcomes: [],
    },
  ],
};

test('after a clean start the next product opens by itself, after one with notices it does not', async () => {
  const startProductListing = startOf(ALL_STARTED).mockResolvedValueOnce({
    ...DONE,
    doneBody: REFUSED_START,
  });
  openSection(samplePlatformProductOf({ MERCARI: COMPLETE }), {
    server: { startProductListing },
    createdProductIds: [7, 8],
  });
  await button('出品して次へ').click();
  await expect
    .element(page.getByText('・商品名が入っていません。', { exact: false }))
    .toBeVisible();
  const shownPath = page.getByRole('status').first();
  await expect.element(shownPath).toHaveTextContent(productScreenPathOf(7));
  await button('出品して次へ').click();
  await expect.element(shownPath).toHaveTextContent(productScreenPathOf(8));
});

test('who types while the product is being listed stays, and goes on by a press', async () => {
  const answer = Promise.withResolvers<typeof ALL_STARTED>();
  const opened = openSection(samplePlatformProductOf({ MERCARI: COMPLETE }), {
    server: { startProductListing: () => answer.promise },
    createdProductIds: [7, 8],
  });
  await button('出品して次へ').click();
  await expect.element(button('出品しています…')).toBeVisible();
  opened.account.fieldOf('memo').enterText('棚 3', '');
  opened.store(samplePlatformProductOf({ MERCARI: PLANNED }));
  answer.resolve(ALL_STARTED);
  await button('次の商品へ').click();
  await expect.element(page.getByRole('status').first()).toHaveTextContent(productScreenPathOf(8));
});

test('a start at a later time covers the marketplaces that were shown when it was begun', async () => {
  const startProductListing = startOf(NOT_REACHED);
  const opened = openSection(samplePlatformProductOf({ MERCARI: COMPLETE }), {
    server: { startProductListing },
    others: { clock: { now: () => new Date('2026-03-05T10:00+09:00') } },
  });
  await button('予約して出品').click();
  opened.store(samplePlatformProductOf({ MERCARI: COMPLETE, RAKUMA: COMPLETE }));
  await opened.reread();
  const time = dialog.getByLabelText('出品する日時（日本時間）', { exact: true });
  await expect.element(time).toHaveValue('2026-03-05T11:00');
  await time.fill('2026-03-05T09:00');
  await button('予約する').click();
  await expect.element(dialog.getByRole('alert')).toMatchTextContent(/E-SCREEN-549/);
  await time.fill('2026-03-06T09:00');
  await button('予約する').click();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  expect(startProductListing).toHaveBeenCalledExactlyOnceWith(
    7,
    ['MERCARI'],
    new Date('2026-03-06T00:00:00Z'),
  );
});

test('a marketplace whose choice only lost its answer counts as chosen', async () => {
  const createListingSetting = vi.fn(async () => NOT_REACHED);
  const opened = openSection(samplePlatformProductOf({ MERCARI: COMPLETE }), {
    server: { addSelectedPlatforms: async () => DONE, createListingSetting },
  });
  await page.getByText(/^ほかのフリマ/).click();
  await destination('ラクマ').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  opened.store(samplePlatformProductOf({ MERCARI: COMPLETE, RAKUMA: COMPLETE }));
  await opened.reread();
  await expect.element(destination('ラクマ')).toBeChecked();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a marketplace that the seller did not use yet is added first', async () => {
  const calls: string[] = [];
  const addSelectedPlatforms = vi
    .fn<NonNullable<ListingScreenServerPort['addSelectedPlatforms']>>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockImplementation(async () => {
      calls.push('added');
      return DONE;
    });
  const createListingSetting = vi.fn(async () => {
    calls.push('chosen');
    opened.store(samplePlatformProductOf({ RAKUMA: COMPLETE }));
    return DONE;
  });
  const opened = openSection(samplePlatformProductOf({}), {
    server: { addSelectedPlatforms, createListingSetting },
  });
  await page.getByText('ほかのフリマ（5）').click();
  await destination('ラクマ').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(createListingSetting).not.toHaveBeenCalled();
  await destination('ラクマ').click();
  await expect.element(destination('ラクマ')).toBeChecked();
  expect(calls).toEqual(['added', 'chosen']);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a marketplace pressed while another is being saved waits for it, and counts once', async () => {
  const firstSaving = Promise.withResolvers<void>();
  const chosen: string[] = [];
  const createListingSetting = vi.fn(async (_productId: number, platformCode: string) => {
    await firstSaving.promise;
    chosen.push(platformCode);
    opened.store(
      samplePlatformProductOf(Object.fromEntries(chosen.map((code) => [code, COMPLETE]))),
    );
    return DONE;
  });
  const opened = openSection(samplePlatformProductOf({}), {
    server: { addSelectedPlatforms: async () => DONE, createListingSetting },
  });
  await page.getByText('ほかのフリマ（5）').click();
  for (const name of ['ラクマ', 'メルカリ', 'ラクマ', 'メルカリ']) await destination(name).click();
  firstSaving.resolve();
  await expect.element(destination('メルカリ')).toBeChecked();
  await expect.element(destination('ラクマ')).toBeChecked();
  expect(chosen).toEqual(['RAKUMA', 'MERCARI']);
});

test('unchecking a marketplace withdraws the product there, after every question', async () => {
  const product = {
    ...samplePlatformProductOf({ MERCARI: { ...COMPLETE, listingPages: [samplePageOf()] } }),
    productDeletingPageCountsOnPlatformWithdrawal: [
      { platformCode: 'MERCARI', productDeletingPageCount: 1 },
    ],
  };
  const withdrawProduct = vi
    .fn<ProductDetailServerPort['withdrawProduct']>()
    .mockResolvedValueOnce({
      kind: ServerAnswerKind.REFUSED,
      refusalReason: 'COUNT',
      errorNumber: 'E-COUNT-1',
      requestedCountConfirmation: { stage: CountConfirmationStage.COUNT_CHANGED, count: 2 },
    })
    .mockImplementation(async () => {
      const chosen = samplePlatformProductOf({ MERCARI: WITHDRAWN });
      const [state] = chosen.platformListingStates;
      opened.store({
        ...chosen,
        platformListingStates: state ? [{ ...state, hasNeverListedSwitch: true }] : [],
      });
      return { ...DONE, doneBody: { excludedListingSwitches: [] } };
    });
  const removeListingSetting = vi.fn(async () => NOT_REACHED);
  const opened = openSection(product, {
    server: { removeListingSetting },
    detail: { withdrawProduct },
  });
  await destination('メルカリ').click();
  await expect.element(dialog).toMatchTextContent(/メルカリの出品をすべて取り下げますか？/);
  await dialog.getByRole('button', { name: 'やめる' }).click();
  expect(withdrawProduct).not.toHaveBeenCalled();

  await destination('メルカリ').click();
  await dialog.getByRole('button', { name: '取り下げる' }).click();
  await expect.element(dialog).toMatchTextContent(/削除されるメルカリの商品の数が変わりました/);
  await dialog.getByRole('button', { name: '取り下げる' }).click();
  // The product was withdrawn, but the marketplace could not be removed from its destinations.
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  expect(withdrawProduct.mock.calls.map(([, , count]) => count)).toEqual([1, 2]);
  expect(removeListingSetting).toHaveBeenCalledExactlyOnceWith(1);
});

test('unchecking a marketplace on which the product is just being listed says that it stays', async () => {
  const exclusionReason = WithdrawalExclusionReason.LISTING_IN_PROGRESS;
  const removeListingSetting = vi.fn(async () => DONE);
  openSection(
    samplePlatformProductOf({ MERCARI: { ...COMPLETE, listingPages: [samplePageOf()] } }),
    {
      server: { removeListingSetting },
      detail: {
        withdrawProduct: async () => ({
          ...DONE,
          doneBody: {
            excludedListingSwitches: [
              {
                listingSwitchId: 1,
                platformCode: 'MERCARI',
                exclusionReason,
                errorNumber: 'E-SWITCH-301',
              },
            ],
          },
        }),
      },
    },
  );
  await destination('メルカリ').click();
  await dialog.getByRole('button', { name: '取り下げる' }).click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SWITCH-301/);
  expect(removeListingSetting).not.toHaveBeenCalled();
});

test('a product in the trash is taken out of it where it would be listed', async () => {
  const trashed = {
    ...samplePlatformProductOf({ MERCARI: COMPLETE }),
    state: ProductState.TRASHED,
  };
  const restoreProduct = vi.fn(async () => DONE);
  openSection(trashed, { detail: { restoreProduct } });
  await expect.element(button('出品する')).not.toBeInTheDocument();
  await button('元に戻す').click();
  expect(restoreProduct).toHaveBeenCalledOnce();
});

test('in a wide window what is missing is found in the table', async () => {
  const { onScrollToFocus } = openSection(samplePlatformProductOf({ MERCARI: {} }), {});
  await page.getByRole('button', { name: /^要設定 2 件/ }).click();
  expect(onScrollToFocus).toHaveBeenCalledExactlyOnceWith({
    kind: ProductScreenFocusKind.LISTING_FIELDS_SECTION,
    platformCode: 'MERCARI',
  });
});

test('what buyers go on reading after a change is told beside the marketplace', async () => {
  const refused = samplePageOf({ itemsNotReflectedOnOpenPage: [ContentItem.DESCRIPTION] });
  const { onScrollToFocus } = openSection(
    samplePlatformProductOf({
      MERCARI: { ...COMPLETE, listingPages: [samplePageOf()] },
      YAHOO_AUCTION: { ...COMPLETE, listingPages: [refused] },
    }),
    {},
  );
  await expect.element(page.getByText(/未反映の変更があります/)).toBeVisible();
  await button('確認する').click();
  expect(onScrollToFocus).toHaveBeenCalledExactlyOnceWith({
    kind: ProductScreenFocusKind.MISMATCH_SECTION,
    platformCode: 'YAHOO_AUCTION',
  });
});

test('who has to log in does so from the line', async () => {
  const openLoginWindow = vi.fn();
  const waiting = samplePlatformProductOf({ MERCARI: COMPLETE });
  openSection(
    {
      ...waiting,
      attentions: [
        {
          kind: AttentionKind.WAITING_FOR_LOGIN,
          serverKindText: '',
          subjectKind: AttentionSubjectKind.PLATFORM_ACCOUNT,
          subjectId: 1,
          platformAccountId: 1,
          warningContentHash: null,
          isFailureRetryable: false,
        },
      ],
    },
    { others: { platformLoginWindowOpener: { canOpenLoginWindow: () => true, openLoginWindow } } },
  );
  await button('メルカリにログインする').click();
  expect(openLoginWindow).toHaveBeenCalledExactlyOnceWith('MERCARI');
});

test('in a narrow window the band stands at the foot, and leads into the sheet where a value is saved at once', async () => {
  await page.viewport(800, 900);
  const choicesOf = (names: Readonly<Record<string, string>>) =>
    Object.entries(names).map(([categoryId, name]) => ({ categoryId, categoryPath: [name] }));
  const missingCategory = samplePlatformProductOf({
    MERCARI: { listingFields: { ship_method: 'a' } },
  });
  const editListingFields = vi
    .fn<ListingScreenServerPort['editListingFields']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockImplementation(async () => {
      opened.store(samplePlatformProductOf({ MERCARI: COMPLETE }));
      return DONE;
    });
  const opened = openSection(missingCategory, {
    server: { editListingFields },
    others: {
      listingFieldOptionsPort: {
        readCategoryOptions: async () => ({ ...DONE, doneBody: choicesOf({ 1: '靴', 2: '本' }) }),
        readShippingMethodOptions: async () => ({ ...DONE, doneBody: [] }),
      },
    },
  });
  const atFoot = () => document.querySelector('[data-listing-deciding-band-slot]')?.textContent;
  await vi.waitFor(() => expect(atFoot()).toMatch(/要設定 1 件/));
  await page.getByRole('button', { name: /^要設定 1 件/ }).click();
  const sheet = page.getByRole('dialog', { name: 'メルカリ', exact: true });
  await sheet.getByRole('button', { name: /^カテゴリ/ }).click();

  const fieldWindow = page.getByRole('dialog', { name: 'メルカリのカテゴリ' });
  await fieldWindow.getByText('靴').click();
  await expect.element(fieldWindow.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
  await fieldWindow.getByText('靴').click();
  await expect.element(fieldWindow).not.toBeInTheDocument();
  await expect.element(sheet.getByRole('button', { name: /^カテゴリ.*靴/ })).toBeVisible();
  expect(editListingFields.mock.calls).toEqual([
    [1, { category_id: '1' }],
    [1, { category_id: '1' }],
  ]);
  await sheet.getByRole('button', { name: '閉じる' }).click();
  await expect.element(button('出品する')).toHaveAttribute('aria-disabled', 'false');
});

test('a marketplace’s sheet stays until the withdrawal of a size has been answered', async () => {
  await page.viewport(800, 900);
  const answer = Promise.withResolvers<typeof DONE>();
  const listed = { ...COMPLETE, listingPages: [samplePageOf()] };
  openSection(samplePlatformProductOf({ MERCARI: listed }, ['赤', '青']), {
    detail: { turnOffListingSwitch: () => answer.promise },
  });
  await page.getByRole('button', { name: /^メルカリの設定を開く/ }).click();
  await button('青は出品しない').click();
  const question = page.getByRole('dialog', { name: /取り下げますか/ });
  await question.getByRole('button', { name: '取り下げる' }).click();
  await expect.element(button('閉じる')).toBeDisabled();
  answer.resolve(DONE);
  await expect.element(button('閉じる')).toBeEnabled();
});

test('a planned listing is moved to a later time', async () => {
  const planned = samplePlatformProductOf({ MERCARI: PLANNED });
  const rescheduleListingTask = vi.fn(async () => DONE);
  openSection(planned, {
    others: {
      listingTaskScheduleServerPort: { cancelListingTask: async () => DONE, rescheduleListingTask },
      clock: { now: () => new Date('2026-03-04T00:00:00Z') },
    },
  });
  await expect.element(page.getByText('3/5 9:00 に出品')).toBeVisible();
  await button('予約時刻を変更').click();
  const time = page.getByLabelText('予約時刻（日本時間）', { exact: true });
  await time.fill('2026-03-04T09:00');
  await button('変更する').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-567/);
  await time.fill('2026-03-06T10:00');
  await button('変更する').click();
  await expect.element(page.getByText('予約時刻を変更しました。')).toBeVisible();
  expect(rescheduleListingTask).toHaveBeenCalledExactlyOnceWith(
    5,
    new Date('2026-03-06T01:00:00Z'),
  );
});

test('a planned listing that was made although it was to be cancelled is not told as cancelled', async () => {
  const { reread, store } = openSection(samplePlatformProductOf({ MERCARI: PLANNED }), {
    others: {
      listingTaskScheduleServerPort: {
        cancelListingTask: async () => NOT_REACHED,
        rescheduleListingTask: async () => DONE,
      },
    },
  });
  await button('出品の予定を取り消す').click();
  await dialog.getByRole('button', { name: '予定を取り消す' }).click();
  const notice = page.getByRole('alert');
  await expect.element(notice).toMatchTextContent(/E-SCREEN-101/);
  const listed = samplePlatformProductOf({
    MERCARI: { ...COMPLETE, listingPages: [samplePageOf()] },
  });
  store(listed);
  await reread();
  await expect.element(button('出品の予定を取り消す')).not.toBeInTheDocument();
  store({ ...listed });
  await reread();
  await expect.element(notice).toBeVisible();
  store(samplePlatformProductOf({ MERCARI: COMPLETE }));
  await reread();
  await expect.element(notice).not.toBeInTheDocument();
});
