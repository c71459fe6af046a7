import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import {
  type ListingSnapshot,
  SimilarCandidateCheckState,
  SnapshotSearchKind,
} from '#screens/server/imports/listingSnapshots.ts';
import { ExecutorSnapshotRefreshScreenPort } from '#screens/session/executorRequests/executorScreenPorts.ts';
import { ImportScreenPage } from './ImportScreenPage.tsx';
import type { ImportScreenPorts } from './importScreenPorts.ts';
import { NO_REVIEW_DRAFT_MEMORY } from './sameItemReview/reviewDraft.ts';
import { SameItemAnswer } from './sameItemReview/sameItemAnswers.ts';
import {
  done,
  NOT_REACHED,
  sampleImportPorts,
  sampleListing,
  similarProduct,
} from './sampleImportScreen.ts';

type ServerPort = ImportScreenPorts['serverPort'];

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const line = (title: string) => page.getByRole('listitem').filter({ hasText: title });
const CHECK = { errorNumber: null, requestedRevision: 1, indexedThroughListingSnapshotId: 0 };

const answerOf = (
  listingSnapshots: readonly ListingSnapshot[],
  state = SimilarCandidateCheckState.CHECKED,
) =>
  done({
    searchKind: SnapshotSearchKind.EVERYTHING,
    listingSnapshots,
    similarCandidateCheck: { ...CHECK, state },
  });

test('a screen that could not open opens with the next try', async () => {
  const { readImportScreenSetup } = sampleImportPorts().serverPort;
  const readSetup = vi
    .fn<ServerPort['readImportScreenSetup']>(readImportScreenSetup)
    .mockResolvedValueOnce(NOT_REACHED);
  draw(<ImportScreenPage ports={sampleImportPorts([], { readImportScreenSetup: readSetup })} />);
  await expect.element(page.getByText(/E-SCREEN-101/)).toBeVisible();
  await button('再読み込み').click();
  await expect.element(page.getByText('すべて取り込み済みです')).toBeVisible();
});

test('the listings are read again when the executor has read a list, and for each other search', async () => {
  const readListingSnapshots = vi.fn<ServerPort['readListingSnapshots']>(() => answerOf([]));
  let kind = SnapshotRefreshStatusKind.READING;
  const snapshotRefreshPort = new ExecutorSnapshotRefreshScreenPort({
    requestSending: {
      sendExecutorRequest: async (request) => {
        const { platformAccountIds, requestKind } = request as {
          platformAccountIds: readonly number[];
          requestKind: string;
        };
        const snapshotRefreshStatuses = platformAccountIds.map((platformAccountId) => ({
          platformAccountId,
          snapshotRefreshStatus: { kind },
        }));
        const isAnswered = true;
        return {
          isRelayed: true,
          executorAnswer: { isAnswered, requestKind, snapshotRefreshStatuses },
        };
      },
    },
  });
  draw(
    <ImportScreenPage
      ports={{ ...sampleImportPorts([], { readListingSnapshots }), snapshotRefreshPort }}
    />,
  );
  await expect.element(page.getByText('読み込み中…（0 / 3）')).toBeVisible();
  expect(readListingSnapshots).toHaveBeenCalledTimes(1);
  kind = SnapshotRefreshStatusKind.READ;
  await snapshotRefreshPort.rereadStatuses();
  await expect.element(page.getByText('すべて読みました')).toBeVisible();
  expect(readListingSnapshots).toHaveBeenCalledTimes(2);

  const field = page.getByRole('searchbox', { name: '商品名・商品 ID・商品ページの URL' });
  readListingSnapshots.mockResolvedValueOnce(NOT_REACHED);
  await field.fill(' コート ');
  await field.click();
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(page.getByText(/E-SCREEN-101/)).toBeVisible();
  // What was found before is no answer to this search.
  await expect.element(page.getByText('すべて取り込み済みです')).not.toBeInTheDocument();
  await button('検索の文字を消す').click();
  await expect.element(page.getByText('すべて取り込み済みです')).toBeVisible();
  expect(readListingSnapshots.mock.calls.slice(2)).toEqual([['コート'], ['']]);
});

test('nothing is imported before the server has looked for what is the same', async () => {
  const listings = [sampleListing(1)];
  const readListingSnapshots = vi
    .fn<ServerPort['readListingSnapshots']>(() => answerOf(listings))
    .mockReturnValueOnce(answerOf(listings, SimilarCandidateCheckState.CHECKING));
  const advancing = Promise.withResolvers<void>();
  const advanceSimilarCandidateCheck = vi.fn<ServerPort['advanceSimilarCandidateCheck']>(
    async () => {
      await advancing.promise;
      return done({ ...CHECK, state: SimilarCandidateCheckState.CHECKED });
    },
  );
  draw(
    <ImportScreenPage
      ports={sampleImportPorts([], { readListingSnapshots, advanceSimilarCandidateCheck })}
    />,
  );
  await expect.element(line('デニムジャケット M')).toBeVisible();
  await expect.element(button(/デニムジャケット M/)).not.toBeInTheDocument();
  advancing.resolve();
  await button(/デニムジャケット M/).click();
  await expect.element(page.getByRole('dialog', { name: '出品を取り込む' })).toBeVisible();
  expect(advanceSimilarCandidateCheck).toHaveBeenCalledOnce();
});

test('the chosen listings are imported, and the seller reads what became of them', async () => {
  const startImport = vi.fn(sampleImportPorts().serverPort.startImport);
  const listings = ['コート', 'マグカップ'].map((title, index) =>
    sampleListing(index + 1, 'MERCARI', { title }),
  );
  draw(<ImportScreenPage ports={sampleImportPorts(listings, { startImport })} />);
  await button('選択').click();
  await page.getByRole('checkbox', { name: 'マグカップを選ぶ' }).click();
  await button('選んだ 1 件を取り込む').click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('button', { name: '1 件を取り込む' }).click();
  await expect
    .element(page.getByText('取り込みが終わりました（1 件を取り込みました）'))
    .toBeVisible();
  await expect.element(page.getByText('1 件の取り込みを始めました。')).not.toBeInTheDocument();
  expect(startImport.mock.lastCall?.[0].importItems).toMatchObject([
    { importRequests: [{ externalItemId: 'item-2' }] },
  ]);
});

test('what another PC has imported meanwhile is offered no more', async () => {
  const readListingSnapshots = vi
    .fn<ServerPort['readListingSnapshots']>(() =>
      answerOf([sampleListing(1, 'RAKUMA', { isImported: true })]),
    )
    .mockReturnValueOnce(answerOf([sampleListing(1, 'RAKUMA')]));
  draw(<ImportScreenPage ports={sampleImportPorts([], { readListingSnapshots })} />);
  await button('1 件を取り込む').click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog.getByText(/^ほかの画面で取り込みが済んだため/)).toBeVisible();
  await dialog.getByRole('button', { name: 'やめる' }).click();
  await expect.element(page.getByText('すべて取り込み済みです')).toBeVisible();
});

test('who comes back to a running import sees its end', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const listings = (facts: Partial<ListingSnapshot>) => [sampleListing(1, 'RAKUMA', facts)];
  const readListingSnapshots = vi
    .fn<ServerPort['readListingSnapshots']>(() => answerOf(listings({ isImported: true })))
    .mockReturnValueOnce(answerOf(listings({ isImportInProgress: true })));
  draw(<ImportScreenPage ports={sampleImportPorts([], { readListingSnapshots })} />);
  await expect.element(page.getByText(/^取り込み中です。/)).toBeVisible();
  await vi.waitFor(() => {
    vi.advanceTimersByTime(5000);
    expect(readListingSnapshots).toHaveBeenCalledTimes(2);
  });
  await expect.element(page.getByText('すべて取り込み済みです')).toBeVisible();
});

test('decisions that a search leaves out are not taken back with those that it shows', async () => {
  const listings = ['コート', 'マグカップ'].map((title, index) =>
    sampleListing(index + 1, 'MERCARI', {
      title,
      similarExistingProducts: [similarProduct(7, title)],
    }),
  );
  const answers = listings.map(({ externalItemId, platformAccountId }) => ({
    listing: { platformAccountId, externalItemId },
    counterpartIdentityText: 'product:7',
    answer: SameItemAnswer.DIFFERENT_ITEM,
  }));
  const readListingSnapshots = (searchText: string) =>
    answerOf(listings.filter(({ title }) => title.includes(searchText)));
  const reviewDraftMemory = {
    ...NO_REVIEW_DRAFT_MEMORY,
    readReviewDraft: () => ({ savedAt: new Date(), answers }),
  };
  draw(
    <>
      <ImportScreenPage
        ports={{ ...sampleImportPorts([], { readListingSnapshots }), reviewDraftMemory }}
      />
      <ConfirmDialogHost />
    </>,
  );
  await expect.element(button('決めた 2 件を取り消す')).toBeVisible();
  await page.getByRole('searchbox').fill('コート');
  await userEvent.keyboard('{Enter}');
  await button('決めた 1 件を取り消す').click();
  await button('取り消す').click();
  await expect.element(button('決めた 1 件を取り消す')).not.toBeInTheDocument();
  await button('検索の文字を消す').click();
  await expect.element(button('決めた 1 件を取り消す')).toBeVisible();
});

test('two listings of one title on one marketplace leave nothing to take back', async () => {
  const listings = [1, 2].map((id) =>
    sampleListing(id, 'MERCARI', {
      similarListingSnapshots: [{ listingSnapshotId: 3 - id }],
    }),
  );
  draw(<ImportScreenPage ports={sampleImportPorts(listings)} />);
  await expect.element(button('2 件を取り込む')).toBeVisible();
  await expect.element(button(/取り消す/)).not.toBeInTheDocument();
});
