import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { BulkImportDeclineReason } from '#screens/server/imports/importRecords.ts';
import type { LinkTargetProduct } from '#screens/server/imports/linkVariationPlan.ts';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import type { ImportScreenPorts } from '../importScreenPorts.ts';
import {
  done,
  NOT_REACHED,
  sampleImportPorts,
  sampleListing,
  similarListing,
  similarProduct,
} from '../sampleImportScreen.ts';
import type { ReviewDraft } from './reviewDraft.ts';
import { SampleReview } from './SampleReview.tsx';
import { SameItemAnswer } from './sameItemAnswers.ts';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const question = page.getByRole('region', { name: 'この出品と同一商品ですか' });

await page.viewport(1280, 800);

// A question takes no press in its first moment. Here each look at the clock finds that moment over.
const now = performance.now.bind(performance);
let lookCount = 0;
vi.spyOn(performance, 'now').mockImplementation(() => {
  lookCount += 1;
  return now() + 1000 * lookCount;
});

function drawReview(
  listings: readonly ListingSnapshot[],
  {
    targets,
    draft = null,
    ...serverPort
  }: Partial<ImportScreenPorts['serverPort']> & {
    readonly targets?: readonly ListingSnapshot[];
    readonly draft?: ReviewDraft | null;
  } = {},
) {
  const startImport = vi.fn<ImportScreenPorts['serverPort']['startImport']>(() =>
    done({ bulkOperationId: 9, isAlreadyStarted: false, declinedItems: [] }),
  );
  const onStarted = vi.fn();
  const memory = {
    readReviewDraft: () => draft,
    writeReviewDraft: vi.fn<(draft: ReviewDraft) => void>(),
    clearReviewDraft: vi.fn(),
  };
  const ports = {
    ...sampleImportPorts(listings, { startImport, ...serverPort }),
    reviewDraftMemory: memory,
  };
  draw(<SampleReview ports={ports} listings={listings} targets={targets} onStarted={onStarted} />);
  return { startImport, onStarted, memory };
}

const productWithStock = (stock: number): LinkTargetProduct => ({
  productId: 7,
  name: 'デニム',
  variations: [{ variationId: 11, name: null, stock }],
});

test('from pairs over questions to an import that starts once', async () => {
  const mateOf = (id: number) => ({
    nearCertainSameItemListingSnapshotId: id,
    similarListingSnapshots: [similarListing(id)],
  });
  const { startImport, onStarted, memory } = drawReview(
    [
      sampleListing(1, 'MERCARI', mateOf(2)),
      sampleListing(2, 'RAKUMA', mateOf(1)),
      sampleListing(3, 'MERCARI', { similarExistingProducts: [similarProduct(7, 'デニム')] }),
      sampleListing(4, 'MERCARI', { similarListingSnapshots: [similarListing(5)] }),
      sampleListing(5, 'RAKUMA', { similarListingSnapshots: [similarListing(4)] }),
    ],
    { readLinkTargetProduct: () => done(productWithStock(0)) },
  );
  await page.getByRole('checkbox', { name: /メルカリとラクマ$/ }).click();
  await button('選んだ 1 組をまとめる').click();

  await question.getByRole('button', { name: '同一商品です' }).click();
  await question.getByRole('button', { name: '同一商品です' }).last().click();
  await expect.element(page.getByText(/E-SCREEN-762/)).toBeVisible();
  await page.getByRole('radio', { name: '在庫を入れて出品を続ける' }).click();
  await page.getByRole('textbox', { name: '入れる在庫' }).fill('３');
  await question.getByRole('button', { name: '同一商品です' }).last().click();
  await expect.element(page.getByText('2 件目 / 3 件')).toBeVisible();
  await button('スキップ').click();

  const confirmation = page.getByRole('dialog', { name: '3 件の出品を取り込みます' });
  await expect.element(confirmation.getByText('1 組（2 件）')).toBeVisible();
  startImport.mockResolvedValueOnce(NOT_REACHED);
  await button('3 件を取り込む').click();
  await expect.element(confirmation.getByText(/E-SCREEN-101/)).toBeVisible();
  await button('3 件を取り込む').click();
  await vi.waitFor(() =>
    expect(onStarted.mock.lastCall).toMatchObject([
      { startedText: '3 件の取り込みを始めました。' },
      [],
    ]),
  );
  const [lost, answered] = startImport.mock.calls;
  expect(answered).toEqual(lost);
  expect(answered?.[0].importItems).toMatchObject([
    { sourceListing: { externalItemId: 'item-1' }, importRequests: [{}, {}] },
    {
      importRequests: [{ externalItemId: 'item-3', linkTargetProductId: 7 }],
      zeroStockLinkAnswers: [{ variationId: 11, restockQuantity: 3 }],
    },
  ]);
  expect(memory.clearReviewDraft).toHaveBeenCalled();
});

test('the last answer leads to a window also while the listings are being read again', async () => {
  drawReview(
    [sampleListing(3, 'MERCARI', { similarExistingProducts: [similarProduct(7, 'デニム')] })],
    {
      readLinkTargetProduct: () => done(productWithStock(1)),
      readListingSnapshots: () => new Promise(() => {}),
    },
  );
  await question.getByRole('button', { name: '同一商品です' }).click();
  const reading = page.getByRole('dialog', { name: '出品を取り込む' });
  await expect.element(reading.getByText('出品を読み込み中…')).toBeVisible();
});

test('what was ticked or typed stays when the screen gets as narrow as a phone', async () => {
  const mateOf = (id: number) => ({
    nearCertainSameItemListingSnapshotId: id,
    similarListingSnapshots: [similarListing(id)],
  });
  drawReview(
    [
      sampleListing(1, 'MERCARI', mateOf(2)),
      sampleListing(2, 'RAKUMA', mateOf(1)),
      sampleListing(3, 'MERCARI', { similarExistingProducts: [similarProduct(7, 'デニム')] }),
    ],
    { readLinkTargetProduct: () => done(productWithStock(0)) },
  );
  await page.getByRole('checkbox', { name: /メルカリとラクマ$/ }).click();
  await page.viewport(700, 800);
  await button('選んだ 1 組をまとめる').click();
  await question.getByRole('button', { name: '同一商品です' }).click();
  await page.getByRole('radio', { name: '在庫を入れて出品を続ける' }).click();
  await page.getByRole('textbox', { name: '入れる在庫' }).fill('3');
  await page.viewport(1280, 800);
  await expect.element(page.getByRole('textbox', { name: '入れる在庫' })).toHaveValue('3');
});

test('a page left without gathering its ticks has none when the seller comes back', async () => {
  drawReview([
    sampleListing(1, 'MERCARI', { nearCertainSameItemListingSnapshotId: 2 }),
    sampleListing(2, 'RAKUMA', { nearCertainSameItemListingSnapshotId: 1 }),
  ]);
  const pair = page.getByRole('checkbox', { name: /メルカリとラクマ$/ });
  await pair.click();
  await button('このページをスキップ').click();
  await button('戻る').click();
  await expect.element(pair).not.toBeChecked();
});

test('the review of one listing keeps what was decided about others', async () => {
  const asked = sampleListing(1, 'MERCARI', {
    similarExistingProducts: [similarProduct(7, 'デニム')],
  });
  const decided = sampleListing(2, 'MERCARI', {
    similarExistingProducts: [similarProduct(8, 'シャツ')],
  });
  const decidedAnswer = {
    listing: { platformAccountId: 1, externalItemId: 'item-2' },
    counterpartIdentityText: 'product:8',
    answer: SameItemAnswer.DIFFERENT_ITEM,
  };
  const { memory, onStarted } = drawReview([asked, decided], {
    targets: [asked],
    draft: { savedAt: new Date(), answers: [decidedAnswer] },
  });
  await button('別の商品です').click();
  await button('1 件を取り込む').click();
  await vi.waitFor(() => expect(onStarted).toHaveBeenCalled());
  expect(memory.writeReviewDraft.mock.lastCall?.[0].answers).toEqual([decidedAnswer]);
  expect(memory.clearReviewDraft).not.toHaveBeenCalled();
});

test('a product that is read too late answers no question that the seller has left', async () => {
  const reading = Promise.withResolvers<LinkTargetProduct>();
  const listings = [1, 2].map((id) =>
    sampleListing(id, 'MERCARI', { similarExistingProducts: [similarProduct(id, 'デニム')] }),
  );
  const { memory } = drawReview(listings, {
    readLinkTargetProduct: async () => done(await reading.promise),
  });
  await button('同一商品です').click();
  await expect.element(button('別の商品です')).toBeDisabled();
  await button('スキップ').click();
  await expect.element(page.getByText('2 件目 / 2 件')).toBeVisible();
  reading.resolve(productWithStock(1));
  await button('前の 1 件').click();
  await expect.element(button('同一商品です')).toHaveAttribute('aria-pressed', 'false');
  expect(memory.writeReviewDraft).not.toHaveBeenCalled();

  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
});

test('what others imported meanwhile is left out, new questions come up again, and nothing declined is told as started', async () => {
  const plain = [sampleListing(1, 'MERCARI'), sampleListing(2, 'RAKUMA')];
  const [first, second] = plain;
  const { startImport, onStarted } = drawReview(plain, {
    readListingSnapshots: async () =>
      sampleImportPorts([
        { ...first, isImported: true } as ListingSnapshot, // `first` brings all other fields
        { ...second, similarExistingProducts: [similarProduct(7, 'デニム')] } as ListingSnapshot,
      ]).serverPort.readListingSnapshots(''),
  });
  await expect.element(page.getByText('確認が必要な出品が 1 件増えました。')).toBeVisible();
  await expect.element(button('0 件を取り込む')).toBeDisabled();
  await button('確認する').click();
  await button('別の商品です').click();
  const declineReason = BulkImportDeclineReason.ACCOUNT_RELEASED;
  const declinedItems = [{ itemPosition: 0, declineReason, errorNumber: 'E-IMPORT-403' }];
  startImport.mockReturnValueOnce(
    done({ bulkOperationId: 9, isAlreadyStarted: false, declinedItems }),
  );
  await button('1 件を取り込む').click();
  expect(startImport.mock.lastCall?.[0].importItems).toMatchObject([
    { isNewProductConfirmed: true, importRequests: [{ externalItemId: 'item-2' }] },
  ]);
  await vi.waitFor(() =>
    expect(onStarted.mock.lastCall).toMatchObject([
      { startedText: null, declineNotices: [{}] },
      [],
    ]),
  );
});

test('a second listing on a marketplace can not be linked, and the seller hears it before she tries', async () => {
  const product = {
    ...similarProduct(7, 'デニム'),
    price: 3000,
    coverImageUrl: null,
    stockQuantity: 1,
    listedPlatformCodes: ['MERCARI'],
    titleMatch: null,
  };
  drawReview([sampleListing(1, 'MERCARI', { similarExistingProducts: [product] })], {
    readLinkTargetProduct: () =>
      done({
        ...productWithStock(1),
        variations: [{ variationId: 11, name: null, stock: 1, listedAccountIds: [1] }],
      }),
  });
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/^この商品は、メルカリで既に出品中です。/);
  await expect.element(question.getByRole('button', { name: '同一商品です' })).toBeDisabled();
  await expect
    .element(page.getByRole('link', { name: '商品を開く' }))
    .toHaveAttribute('href', expect.stringContaining('listing/7'));
});
