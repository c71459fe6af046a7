import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  AttentionKind,
  AttentionSubjectKind,
  PlatformAccountQuestion,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { CountConfirmationStage } from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import { WithdrawalExclusionReason } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { AutoRelistChoice } from '#screens/catalogue/product/autoRelist.ts';
import { ListingTaskState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { UnmetExistenceCondition } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import type { FailureRetryServerPort } from '#screens/server/notifications/notificationScreenServer.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { orderPlatformSections } from '../facts/platformCardDisplay.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { PlatformSettingsTable } from './PlatformSettingsTable.tsx';
import {
  SAMPLE_PLATFORMS,
  samplePageOf,
  samplePlatformProductOf,
  sampleTaskOf,
} from './samplePlatformProduct.ts';

const PLATFORM_CODES = SAMPLE_PLATFORMS.map(({ platformCode }) => platformCode);
const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const COMPLETE = { listingFields: { category_id: '1', ship_method: 'easy' } };
const TWO_VARIATIONS = ['赤', '青'];

const button = (name: string) => page.getByRole('button', { name, exact: true });
const dialog = page.getByRole('dialog');

beforeEach(() => page.viewport(1280, 1000));

type Script = {
  readonly server?: Partial<ListingScreenServerPort>;
  readonly detail?: Partial<ProductDetailServerPort>;
  readonly others?: Partial<ListingScreenPorts>;
};

function ProductPage({
  reading,
  account,
  ports,
}: {
  readonly reading: RecordReading<ProductDetail>;
  readonly account: SavingAccount;
  readonly ports: ListingScreenPorts;
}) {
  const { record: product, readingNumber } = useRecordReading(reading, account);
  return (
    product && (
      <PlatformSettingsTable
        ports={ports}
        product={product}
        readingNumber={readingNumber}
        account={account}
        onChanged={reading.reread}
        onProductReread={reading.reread}
        placements={orderPlatformSections(product.platformListingStates, PLATFORM_CODES)}
        listingPlatformCodes={PLATFORM_CODES}
      />
    )
  );
}

/** The table on the page of a product. Gives how a later reading shows another product. */
function openTable(firstProduct: ProductDetail, { server = {}, detail = {}, others }: Script) {
  let stored = firstProduct;
  const reading = new RecordReading<ProductDetail>(async () => ({ isRead: true, record: stored }));
  const tellUnsaved = vi.fn();
  const account = new SavingAccount({ tellUnsaved });
  const ports: ListingScreenPorts = {
    serverPort: createScriptedScreenPort<ListingScreenServerPort>(server),
    productDetailServerPort: createScriptedScreenPort<ProductDetailServerPort>(detail),
    ...others,
  };
  const drawAnew = draw(
    <DeclaredPlatformNamesProvider declaredPlatforms={SAMPLE_PLATFORMS}>
      <ProductPage reading={reading} account={account} ports={ports} />
      <ConfirmDialogHost />
    </DeclaredPlatformNamesProvider>,
  );
  return {
    account,
    tellUnsaved,
    leavePage: () => drawAnew(null),
    readNow: (product: ProductDetail) => {
      stored = product;
      return reading.reread();
    },
    storeForNextReading: (product: ProductDetail) => {
      stored = product;
    },
  };
}

test('a variation is listed once what was typed is saved, and not twice before the screen shows it', async () => {
  const product = samplePlatformProductOf({ MERCARI: COMPLETE }, TWO_VARIATIONS);
  const calls: string[] = [];
  const turnOnListingSwitch = vi.fn(async () => {
    calls.push('listed');
    return {
      ...DONE,
      doneBody: {
        listingTaskId: null,
        unmetExistenceConditions: [UnmetExistenceCondition.OUT_OF_STOCK],
      },
    };
  });
  const { account } = openTable(product, { server: { turnOnListingSwitch } });
  const saving = Promise.withResolvers<void>();
  void account.enqueue('content', async () => {
    await saving.promise;
    calls.push('saved');
  });
  await button('出品する').first().click();
  await expect.element(button('送信中…').first()).toBeDisabled();
  saving.resolve();
  await expect.element(page.getByText('・在庫が 0 です。')).toBeVisible();
  expect(calls).toEqual(['saved', 'listed']);
  await expect.element(button('出品する').first()).toBeEnabled();

  account.fieldOf('name').enterText('新しい名前', '');
  await button('出品する').first().click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('保存できなかった入力を修正すると出品できます');
  expect(turnOnListingSwitch).toHaveBeenCalledOnce();
});

test('withdrawing a variation asks again when the marketplace deletes its page', async () => {
  const listed = samplePlatformProductOf(
    { MERCARI: { ...COMPLETE, listingPages: [samplePageOf({ listedVariations: undefined })] } },
    TWO_VARIATIONS,
  );
  const turnOffListingSwitch = vi
    .fn<ProductDetailServerPort['turnOffListingSwitch']>()
    .mockResolvedValueOnce(countAskedOf(CountConfirmationStage.NOT_CONFIRMED, 1))
    .mockResolvedValueOnce(NOT_REACHED);
  openTable(listed, { detail: { turnOffListingSwitch } });
  await button('取り下げる').last().click();
  await expect.element(dialog).toMatchTextContent(/メルカリで青の出品を取り下げますか？/);
  await dialog.getByRole('button', { name: '取り下げる' }).click();
  await expect.element(dialog).toMatchTextContent(/メルカリの商品が削除されます.*1 ページ/s);
  await dialog.getByRole('button', { name: '取り下げる' }).click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(turnOffListingSwitch.mock.calls).toEqual([
    [12, null],
    [12, 1],
  ]);
});

test('all variations are withdrawn with the count that the seller saw, and what stays is told', async () => {
  const product = {
    ...samplePlatformProductOf({ MERCARI: COMPLETE }, TWO_VARIATIONS),
    productDeletingPageCountsOnPlatformWithdrawal: [
      { platformCode: 'MERCARI', productDeletingPageCount: 2 },
    ],
  };
  const withdrawn = samplePlatformProductOf(
    { MERCARI: { ...COMPLETE, listingSwitches: [{ isOn: false }, {}] } },
    TWO_VARIATIONS,
  );
  const excluded = {
    platformCode: 'MERCARI',
    exclusionReason: WithdrawalExclusionReason.LISTING_IN_PROGRESS,
    errorNumber: 'E-LISTING-1',
  };
  const withdrawProduct = vi.fn(async () => {
    opened.storeForNextReading(withdrawn);
    return {
      ...DONE,
      doneBody: {
        excludedListingSwitches: [11, 12].map((listingSwitchId) => ({
          ...excluded,
          listingSwitchId,
        })),
      },
    };
  });
  const opened = openTable(product, { detail: { withdrawProduct } });
  // A listing that still waits for a photo would undo the withdrawal, and so is given up.
  const photo = Promise.withResolvers<void>();
  void opened.account.enqueue('photos', () => photo.promise);
  const listing = opened.account.listing(async () => {});
  await button('まとめて取り下げる').click();
  await dialog.getByRole('button', { name: '取り下げる' }).click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/操作中のものがありますが/);
  await expect.element(button('まとめて取り下げる')).not.toBeInTheDocument();
  expect(withdrawProduct).toHaveBeenCalledExactlyOnceWith(
    7,
    { platformCodes: ['MERCARI'], listingSwitchIds: [] },
    2,
  );
  photo.resolve();
  expect(await listing).toMatchObject({ isSent: false });
});

test('a failure is told when the seller has left the product by then', async () => {
  const answer = Promise.withResolvers<typeof NOT_REACHED>();
  const opened = openTable(samplePlatformProductOf({ MERCARI: COMPLETE }, TWO_VARIATIONS), {
    detail: { turnOffListingSwitch: () => answer.promise },
  });
  await button('青は出品しない').click();
  await dialog.getByRole('button', { name: '取り下げる' }).click();
  await expect.element(button('送信中…').first()).toBeVisible();
  opened.leavePage();
  answer.resolve(NOT_REACHED);
  await vi.waitFor(() => expect(opened.tellUnsaved).toHaveBeenCalledOnce());
});

test('an account is taken over, and one that somebody else took meanwhile is asked about anew', async () => {
  const askedQuestion = {
    question: PlatformAccountQuestion.TAKEOVER,
    askedAccount: { externalAccountId: 'a', displayName: '青い店' },
  };
  const closeAccountQuestion = vi.fn();
  const addPlatformAccount = vi
    .fn<ListingScreenServerPort['addPlatformAccount']>()
    .mockResolvedValueOnce({
      kind: ServerAnswerKind.REFUSED,
      refusalReason: 'EXTERNAL_ACCOUNT_NO_LONGER_IN_USE_BY_ANOTHER_SELLER',
      errorNumber: 'E-ACCOUNT-1',
    })
    .mockResolvedValueOnce(DONE);
  openTable(samplePlatformProductOf({}), {
    server: { addPlatformAccount },
    others: {
      loggedInAccountPort: {
        ...NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS,
        readAccountQuestion: (code) => (code === 'RAKUMA' ? askedQuestion : null),
        closeAccountQuestion,
      },
    },
  });
  await page.getByRole('heading', { name: 'ラクマ' }).click();
  const takeOver = button('こちらに引き継ぐ（青い店）');
  await takeOver.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(closeAccountQuestion).toHaveBeenCalledExactlyOnceWith('RAKUMA', askedQuestion);
  await takeOver.click();
  await expect.element(takeOver).not.toBeInTheDocument();
});

test('photos wait for their button, other settings are saved at once', async () => {
  const editListingSetting = vi.fn<ProductDetailServerPort['editListingSetting']>(async () => DONE);
  const { account } = openTable(
    samplePlatformProductOf({ MERCARI: { ...COMPLETE, selectedProductImageIds: [3, 9] } }),
    { detail: { editListingSetting } },
  );
  const sentEdits = () => editListingSetting.mock.calls.map(([, edit]) => edit);
  await page.getByText('詳しい設定').click();
  // The ninth photo was deleted.
  const save = button('送る写真を保存');
  await expect.element(save).toBeDisabled();
  await button('写真（選んでいない）').first().click();
  await expect.element(button('写真（選んでいない）')).toBeDisabled();
  expect(account.hasTextAwaitingButton()).toBe(true);
  await save.click();
  await vi.waitFor(() => expect(sentEdits()).toEqual([{ selectedProductImageIds: [3, 1] }]));

  await page.getByRole('radio', { name: 'しない' }).click();
  await page.getByText('このフリマだけのタイトル・説明').click();
  await page.getByRole('textbox', { name: 'メルカリだけのタイトル' }).fill('上着');
  await page.getByRole('heading', { name: 'フリマごとの設定' }).click();
  await vi.waitFor(() =>
    expect(sentEdits().slice(1)).toEqual([
      { autoRelistChoice: AutoRelistChoice.DISABLED },
      { titleOverride: '上着' },
    ]),
  );
});

test('a failed listing is tried again when nothing is missing any more', async () => {
  const failedWith = (listingFields: Readonly<Record<string, string>>): ProductDetail => ({
    ...samplePlatformProductOf({
      MERCARI: {
        listingFields,
        listingSwitches: [{ listingTask: sampleTaskOf(ListingTaskState.FAILED) }],
      },
    }),
    attentions: [
      {
        kind: AttentionKind.LISTING_FAILED,
        serverKindText: '',
        subjectKind: AttentionSubjectKind.LISTING_TASK,
        subjectId: 5,
        platformAccountId: 1,
        warningContentHash: null,
        isFailureRetryable: true,
      },
    ],
  });
  const retryOneFailure = vi.fn(async () => ({ ...DONE, doneBody: { retriedCount: 1 } }));
  const opened = openTable(failedWith({ ship_method: 'easy' }), {
    others: {
      failureRetryServerPort: createScriptedScreenPort<FailureRetryServerPort>({ retryOneFailure }),
    },
  });
  await expect.element(page.getByText('カテゴリを選ぶと押せます')).toBeVisible();
  await expect.element(button('再試行')).toBeDisabled();
  await opened.readNow(failedWith(COMPLETE.listingFields));
  await button('再試行').click();
  await expect.poll(() => retryOneFailure.mock.calls).toHaveLength(1);
  // The marketplace's own line tells what becomes of it.
  await expect
    .element(page.getByRole('status').filter({ hasText: 'メルカリに出品できませんでした' }))
    .not.toBeInTheDocument();
});

test('a line that the seller has closed stays closed when the product is read again', async () => {
  const product = samplePlatformProductOf({ MERCARI: COMPLETE, RAKUMA: {} });
  const opened = openTable(product, {});
  const rakuma = page.getByRole('heading', { name: 'ラクマ' });
  const rakumaFields = page.getByRole('list', { name: 'ラクマの出品項目' });
  await expect.element(rakumaFields).toBeVisible();
  await rakuma.click();
  await opened.readNow({ ...product });
  await expect.element(rakumaFields).not.toBeInTheDocument();
  await opened.readNow({ ...product, productId: 8 });
  await expect.element(rakumaFields).toBeVisible();
});

function countAskedOf(stage: CountConfirmationStage, count: number) {
  return {
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'COUNT',
    errorNumber: 'E-COUNT-1',
    requestedCountConfirmation: { stage, count },
  } as const;
}

test('a lost answer is no longer told once the screen shows the variation withdrawn', async () => {
  const listed = (isOn: boolean) =>
    samplePlatformProductOf(
      { MERCARI: { ...COMPLETE, listingSwitches: [{ isOn }, {}] } },
      TWO_VARIATIONS,
    );
  const { readNow } = openTable(listed(true), {
    detail: { turnOffListingSwitch: async () => NOT_REACHED },
  });
  await button('赤は出品しない').click();
  await dialog.getByRole('button', { name: '取り下げる' }).click();
  const notice = page.getByRole('alert');
  await expect.element(notice).toMatchTextContent(/E-SCREEN-101/);
  await readNow(listed(true));
  await expect.element(notice).toBeVisible();
  await readNow(listed(false));
  await expect.element(notice).not.toBeInTheDocument();
});

test.each([
  [
    AttentionKind.WITHDRAWAL_FAILED,
    /^メルカリの取り下げができませんでした。\s取引中の注文があります\s時間をおいて/,
  ],
  [
    AttentionKind.CONTENT_SYNC_FAILED,
    /^メルカリに内容を反映できませんでした。\s取引中の注文があります\sエラー番号/,
  ],
])('what the marketplace refuses is told with its reason: %s', async (kind, text) => {
  const product = samplePlatformProductOf({
    MERCARI: { listingPages: [samplePageOf()], listingSwitches: [{ isOn: false }] },
  });
  const attention = {
    kind,
    serverKindText: kind,
    subjectKind: AttentionSubjectKind.LISTING_PAGE,
    subjectId: 1,
    platformAccountId: 1,
    warningContentHash: null,
    isFailureRetryable: true,
    contentIssueWarning: {
      errorNumber: 'E-JOB-1',
      platformErrorCode: null,
      platformMessage: '取引中の注文があります 〔手がかり〕HTTP 200',
    },
  };
  openTable({ ...product, attentions: [attention] }, {});
  await expect.element(page.getByRole('alert')).toMatchTextContent(text);
});
