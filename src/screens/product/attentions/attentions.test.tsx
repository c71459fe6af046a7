import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { BundleRequestAnswerWindow } from '#screens/attentions/BundleRequestAnswerWindow.tsx';
import type { BundleRequestOpening } from '#screens/attentions/bundleRequestQuestions.ts';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  BundleRequestQuestionKind,
  UncertainListingResolutionChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { Attention, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type CancellationQuestion,
  CancellationQuestionKind,
  StockReturnChoice,
} from '#screens/catalogue/product/stockReturnQuestion.ts';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ALL_READ, sampleRefreshPort } from '#screens/import/sampleImportScreen.ts';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import type { AttentionAnswerServerPort } from '#screens/server/attentions/attentionAnswerServer.ts';
import type { BundleRequestAnswerServerPort } from '#screens/server/attentions/bundleRequestAnswerServer.ts';
import type { LinkCandidatesServerPort } from '#screens/server/imports/importScreenServer.ts';
import type { FailureRetryServerPort } from '#screens/server/notifications/notificationScreenServer.ts';
import { LinkTargetUrlIdReadingKind } from '#screens/session/executorRequests/linkTargetUrlId.ts';
import { ProductAttentionSection } from './ProductAttentionSection.tsx';

const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const refused = (refusalReason: string): ServerAnswer<never> => ({
  kind: ServerAnswerKind.REFUSED,
  refusalReason,
  errorNumber: 'E-OTHER-001',
});
const button = (name: string) => page.getByRole('button', { name, exact: true });

function attentionOf(
  kind: AttentionKind,
  subjectId: number,
  facts: Partial<Attention> = {},
): Attention {
  return {
    kind,
    serverKindText: '',
    subjectKind: AttentionSubjectKind.LISTING_TASK,
    subjectId,
    platformAccountId: 1,
    warningContentHash: null,
    isFailureRetryable: true,
    ...facts,
  };
}

function productWith(...attentions: readonly Attention[]) {
  return {
    productId: 7,
    name: '靴',
    basePrice: 1000,
    variations: [],
    images: [],
    attentions,
    listingSettings: [
      {
        platformCode: 'RAKUMA',
        platformAccountId: 1,
        listingFields: { category_id: '1', size: '1', delivery_method: '1' },
        listingPages: [],
        listingSwitches: [{ listingSwitchId: 3, listingTask: { listingTaskId: 4 } }],
      },
    ],
  } as unknown as ProductDetail; // no more is read
}

type SectionInputs = Parameters<typeof ProductAttentionSection>[0];

function drawSection(inputs: Omit<SectionInputs, 'account' | 'onScrollToFocus'>) {
  const accounts = new SavingAccounts();
  const { account } = accounts.recordOf('product:7', () => ({ kept: null, tellUnsaved: () => {} }));
  const withInputs = (changed: Partial<SectionInputs> = {}) => (
    <SavingAccountsProvider value={accounts}>
      <DeclaredPlatformNamesProvider
        declaredPlatforms={[{ platformCode: 'RAKUMA', platformName: 'ラクマ' }]}
      >
        <ProductAttentionSection
          account={account}
          onScrollToFocus={() => {}}
          {...inputs}
          {...changed}
        />
      </DeclaredPlatformNamesProvider>
    </SavingAccountsProvider>
  );
  const drawAnew = draw(withInputs());
  return {
    account,
    drawAnew: (changed: Partial<SectionInputs>) => drawAnew(withInputs(changed)),
  };
}

test('the failures of a line are retried up to the first that is refused, until the screen shows it', async () => {
  await page.viewport(1280, 800);
  const retryOneFailure = vi
    .fn<FailureRetryServerPort['retryOneFailure']>()
    .mockResolvedValueOnce({ kind: ServerAnswerKind.DONE, doneBody: { retriedCount: 1 } })
    .mockResolvedValueOnce(refused('RETRY_TARGET_NOT_IN_FAILED_STATE'));
  const reread = Promise.withResolvers<void>();
  drawSection({
    product: productWith(
      ...[4, 5, 6].map((taskId) => attentionOf(AttentionKind.LISTING_FAILED, taskId)),
    ),
    answerPorts: {
      failureRetryServerPort: { retryOneFailure },
    },
    onAnswered: () => reread.promise,
  });
  await button('再試行').click();
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/もう失敗の状態ではありません。/);
  await expect.element(button('送っています…')).toBeDisabled();
  reread.resolve();
  await expect.element(button('再試行')).toBeEnabled();
  expect(retryOneFailure.mock.calls.map(([, taskId]) => taskId)).toEqual([4, 5]);
});

test('a retry that found nothing to do is still told once the screen shows the product anew', async () => {
  await page.viewport(1280, 800);
  const reread = Promise.withResolvers<void>();
  drawSection({
    product: productWith(attentionOf(AttentionKind.LISTING_FAILED, 4)),
    answerPorts: {
      failureRetryServerPort: {
        retryOneFailure: async () => ({
          kind: ServerAnswerKind.DONE,
          doneBody: { retriedCount: 0 },
        }),
      },
    },
    onAnswered: () => reread.promise,
  });
  await button('再試行').click();
  await expect.element(button('送っています…')).toBeDisabled();
  reread.resolve();
  await expect.element(button('再試行')).toBeEnabled();
  expect(page.getByText(/再試行するものはありませんでした。$/).elements()).toHaveLength(1);
});

test.each([
  [AttentionKind.LISTING_FAILED, ['再試行']],
  [
    AttentionKind.LISTING_RESULT_UNCERTAIN,
    ['対応する', 'もう一度出品する', 'もう一度出品する（確かめた）'],
  ],
  [AttentionKind.WARNING_REPLY_AWAITED, ['対応する', 'そのまま出品する']],
])('after %s nothing is listed while a typed price is not saved', async (kind, presses) => {
  await page.viewport(1280, 800);
  const sendToServer = vi.fn();
  const { account } = drawSection({
    product: productWith(attentionOf(kind, 4)),
    answerPorts: {
      failureRetryServerPort: { retryOneFailure: sendToServer },
      attentionAnswerServerPort: {
        answerListingTaskWarning: sendToServer,
        resolveUncertainListing: sendToServer,
      } as unknown as AttentionAnswerServerPort, // no more is called
    },
  });
  account.fieldOf('base-price').enterText('12a', '1200');
  for (const name of presses) await button(name).click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('保存できなかった入力を修正すると出品できます');
  await expect.element(button(presses.at(-1) ?? '')).toBeEnabled();
  expect(sendToServer).not.toHaveBeenCalled();
});

test('listing once more needs a confirmation, and a question stays until it is answered', async () => {
  await page.viewport(1280, 800);
  const resolveUncertainListing = vi
    .fn<AttentionAnswerServerPort['resolveUncertainListing']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValue(DONE);
  const onAnswered = vi.fn();
  const uncertain = attentionOf(AttentionKind.LISTING_RESULT_UNCERTAIN, 4);
  const { drawAnew } = drawSection({
    product: productWith(uncertain, { ...uncertain, subjectId: 5 }),
    answerPorts: {
      attentionAnswerServerPort: {
        resolveUncertainListing,
      } as unknown as AttentionAnswerServerPort, // no more is called
    },
    onAnswered,
  });
  await button('対応する').click();
  await button('もう一度出品する').click();
  await button('戻る').click();
  expect(resolveUncertainListing).not.toHaveBeenCalled();
  await button('もう一度出品する').click();
  await button('もう一度出品する（確かめた）').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(onAnswered).not.toHaveBeenCalled();
  await button('もう一度出品する（確かめた）').click();
  await expect.element(page.getByText('2 件目 / 2 件')).toBeVisible();
  expect(resolveUncertainListing.mock.lastCall?.slice(0, 2)).toEqual([
    4,
    {
      resolutionChoice: UncertainListingResolutionChoice.RELIST,
      isRelistConfirmed: true,
      listingToLink: null,
    },
  ]);
  expect(onAnswered).toHaveBeenCalledOnce();
  // Another window answers the second question, so it is gone.
  drawAnew({ product: productWith() });
  await expect.element(page.getByText('選んだ内容を送りました。')).toBeVisible();
});

test('a listing that the marketplace does not show is not linked', async () => {
  await page.viewport(1280, 800);
  const resolveUncertainListing = vi.fn(async () => DONE);
  const readListingUrlId = vi
    .fn()
    .mockResolvedValueOnce({ kind: LinkTargetUrlIdReadingKind.ALREADY_READING })
    .mockResolvedValue({
      kind: LinkTargetUrlIdReadingKind.ANSWERED,
      listingUrlId: { isRead: true, urlId: 'u1' },
    });
  const candidate = { platformAccountId: 1, externalItemId: 'm1', title: '靴' };
  const linkCandidates = [candidate, { ...candidate, platformAccountId: 2, externalItemId: 'm2' }];
  const readLinkCandidates = vi
    .fn<LinkCandidatesServerPort['readLinkCandidates']>()
    .mockResolvedValueOnce(NOT_REACHED)
    .mockResolvedValue({ kind: ServerAnswerKind.DONE, doneBody: { linkCandidates } });
  drawSection({
    product: productWith(attentionOf(AttentionKind.LISTING_RESULT_UNCERTAIN, 4)),
    answerPorts: {
      attentionAnswerServerPort: {
        resolveUncertainListing,
      } as unknown as AttentionAnswerServerPort, // no more is called
      listingUrlIdReadingPort: { readListingUrlId },
      importScreenPorts: {
        serverPort: { readLinkCandidates },
        snapshotRefreshPort: sampleRefreshPort(ALL_READ),
      },
    },
  });
  await button('対応する').click();
  const link = button('この出品と紐付ける');
  await expect.element(link).toHaveAttribute('aria-disabled', 'true');
  // Candidates that could not be read must not look like none: the seller would list the product once more.
  await button('再読み込み').click();
  await page.getByRole('radio').click();
  await link.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(resolveUncertainListing).not.toHaveBeenCalled();
  await link.click();
  await expect.element(page.getByText('選んだ内容を送りました。')).toBeVisible();
  expect(resolveUncertainListing).toHaveBeenCalledExactlyOnceWith(
    4,
    expect.objectContaining({
      listingToLink: {
        externalItemId: 'm1',
        urlId: 'u1',
        listedVariations: [{ listingSwitchId: 3, externalVariantId: null }],
      },
    }),
    expect.anything(),
  );
});

test('after a cancelled sale the stock comes back, and the product is listed where the seller says', async () => {
  await page.viewport(1280, 800);
  const variation = { variationId: 1, productName: '靴', variationName: null, stock: 0 };
  const cancellationQuestion: CancellationQuestion = {
    questionKind: CancellationQuestionKind.ASK_WHETHER_TO_RETURN_STOCK,
    cancelledQuantity: 1,
    soldVariation: variation,
    isSoldVariationDeleted: false,
    isBundleVariation: false,
    returnDestinations: [],
    componentReturnQuestions: [],
    listingSwitchChoices: [{ listingSwitchId: 3, variation, platformCode: 'RAKUMA' }],
  };
  const answerStockReturn = vi.fn<AttentionAnswerServerPort['answerStockReturn']>(async () => ({
    kind: ServerAnswerKind.DONE,
    doneBody: {
      returnedQuantity: 1,
      relistedListingSwitches: [{ listingSwitchId: 3 }],
      resumedListingSwitches: [],
      excludedListingSwitches: [],
    },
  }));
  const { account } = drawSection({
    product: productWith(
      attentionOf(AttentionKind.SALE_CANCELLATION_REPLY_AWAITED, 9, {
        subjectKind: AttentionSubjectKind.SALE_CANCELLATION,
        cancellationQuestion,
      }),
    ),
    answerPorts: {
      attentionAnswerServerPort: { answerStockReturn } as unknown as AttentionAnswerServerPort, // no more is called
    },
  });
  await button('対応する').click();
  await expect.element(page.getByText(/ラクマ・1 個/)).toBeVisible();
  await expect.element(button('この内容で送る')).toBeDisabled();
  await page.getByRole('radio', { name: '在庫を戻す', exact: true }).click();
  await page.getByRole('checkbox').click();
  account.fieldOf('base-price').enterText('12a', '1200');
  await button('この内容で送る').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('保存できなかった入力を修正すると出品できます');
  account.fieldOf('base-price').dropText();
  await button('この内容で送る').click();
  await expect.element(page.getByText('出品の予定を作りました（1 件）。')).toBeVisible();
  expect(answerStockReturn).toHaveBeenCalledExactlyOnceWith(9, {
    stockReturnChoice: StockReturnChoice.RETURN_STOCK,
    returnDestinationVariationId: null,
    componentReturnDestinations: [],
    listingSwitchIdsToList: [3],
  });
});

const openingOf = (
  bundleRequestId: number,
  questionKind = BundleRequestQuestionKind.REPLY_AWAITED,
): BundleRequestOpening => ({
  questionIdentity: `${questionKind}:${bundleRequestId}`,
  questionKind,
  bundleRequestId,
  platformAccountId: 1,
});

function drawBundleWindow(
  openings: readonly BundleRequestOpening[],
  answers: Partial<BundleRequestAnswerServerPort>,
) {
  draw(
    <BundleRequestAnswerWindow
      isOpen
      openings={openings}
      platformName="メルカリ"
      ports={{
        bundleRequestAnswerServerPort: {
          readBundleRequestQuestion: async (bundleRequestId: number) => ({
            kind: ServerAnswerKind.DONE,
            doneBody: {
              bundleRequestId,
              platformAccountId: 1,
              suggestedPrice: 100,
              requestOutcome: null,
              acceptTaskState: null,
              requestedListings: [
                {
                  externalItemId: 'm1',
                  productId: 7,
                  productName: '靴',
                  variationId: 1,
                  variationName: null,
                },
              ],
              candidateListings: [{ externalItemId: 'm9', price: 100 }],
            },
          }),
          ...answers,
        } as BundleRequestAnswerServerPort, // no more is called
      }}
      onAnswered={() => {}}
      onClose={() => {}}
    />,
  );
}

test('requests that others have settled are not told as answered', async () => {
  await page.viewport(1280, 800);
  const declineBundleRequest = vi
    .fn<BundleRequestAnswerServerPort['declineBundleRequest']>()
    .mockResolvedValueOnce(refused('BUNDLE_REQUEST_EXPIRED'))
    .mockResolvedValue(refused('BUNDLE_REQUEST_ALREADY_FINISHED'));
  drawBundleWindow([openingOf(1), openingOf(2)], { declineBundleRequest });
  for (const position of ['1 件目 / 2 件', '2 件目 / 2 件']) {
    await expect.element(page.getByText(position)).toBeVisible();
    await button('承諾しない').click();
    await button('承諾しない（確かめた）').click();
    if (position.startsWith('1')) {
      await expect.element(page.getByRole('alert')).toMatchTextContent(/期限を過ぎた/);
      await button('承諾しない（確かめた）').click();
    }
  }
  await expect.element(page.getByRole('alert')).toMatchTextContent(/もう終わっています/);
  await expect.element(page.getByText('1 件目 / 2 件')).not.toBeInTheDocument();
  await expect.element(page.getByText('選んだ内容を送りました。')).not.toBeInTheDocument();
});

test.each([
  ['承諾しない', null],
  ['Selvio で承諾する', /すでに「承諾しない」を選んでいます/],
])(
  'after a refusal to bundle whose answer got lost, 「%s」 is told as it stands',
  async (label, refusal) => {
    await page.viewport(1280, 800);
    const settled = refused('BUNDLE_REQUEST_ALREADY_DECLINED');
    drawBundleWindow([openingOf(1)], {
      declineBundleRequest: vi
        .fn<BundleRequestAnswerServerPort['declineBundleRequest']>()
        .mockResolvedValueOnce(NOT_REACHED)
        .mockResolvedValue(settled),
      acceptBundleRequest: async () => settled,
    });
    await button('承諾しない').click();
    await button('承諾しない（確かめた）').click();
    await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-101/);
    await button('戻る').click();
    await button(label).click();
    if (refusal) {
      await expect.element(page.getByRole('alert')).toMatchTextContent(refusal);
      await expect.element(page.getByText('選んだ内容を送りました。')).not.toBeInTheDocument();
    } else {
      await button('承諾しない（確かめた）').click();
      await expect.element(page.getByText('選んだ内容を送りました。')).toBeVisible();
      await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
    }
  },
);

test('a bundle is confirmed only with a listing that was read', async () => {
  await page.viewport(1280, 800);
  drawBundleWindow([openingOf(1, BundleRequestQuestionKind.PAGE_CONFIRMATION_AWAITED)], {});
  await button('まとめ商品を確定する').click();
  await page.getByRole('radio').click();
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/この画面では、まとめ商品の出品を読み込めません。/);
  await expect.element(button('このまとめ商品で確定する')).toBeDisabled();
});
