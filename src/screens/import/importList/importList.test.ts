import { expect, test } from 'vitest';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import {
  SnapshotRefreshNotReadReason,
  SnapshotRefreshSkippedReason,
  SnapshotRefreshStatusKind,
} from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import {
  type ImportScreenFacts,
  type ListingSnapshot,
  SimilarCandidateCheckState,
  SnapshotListingState,
  SnapshotSearchKind,
} from '#screens/server/imports/listingSnapshots.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { listingIdentityTextOf } from '../sameItemReview/sameItemReviewPlan.ts';
import { SAMPLE_PLATFORMS, sampleListing, similarListing } from '../sampleImportScreen.ts';
import {
  describeSearchNotice,
  describeSnapshotListings,
} from '../snapshots/snapshotDescriptions.ts';
import { describeImportListingLine } from './importListingLine.ts';
import { importListSectionsOf } from './importListSections.ts';
import { describeImportListTabEmptiness, ImportListTab } from './importListTabs.ts';
import { describeImportReadingMarks } from './importReadingMarks.ts';
import { importStartOperationOf } from './importStartOperation.ts';

const READ = { kind: SnapshotRefreshStatusKind.READ } as const;
const READING = { kind: SnapshotRefreshStatusKind.READING } as const;
const NOT_READ = {
  kind: SnapshotRefreshStatusKind.NOT_READ,
  notReadReason: SnapshotRefreshNotReadReason.PAGE_NOT_READ,
  errorNumber: 'E-RAKUMA-101',
  platformMessage: null,
} as const;
const LEFT_QUEUE = {
  kind: SnapshotRefreshStatusKind.SKIPPED,
  skippedReason: SnapshotRefreshSkippedReason.JOB_LEFT_QUEUE,
  errorNumber: 'E-IMPORT-904',
} as const;

type Statuses = readonly (typeof READ | typeof READING | typeof NOT_READ | typeof LEFT_QUEUE)[];

/** One account on メルカリ, two on ラクマ, with these statuses. */
function factsOf(
  listingSnapshots: readonly ListingSnapshot[],
  statuses: Statuses | null,
  searchKind = SnapshotSearchKind.EVERYTHING,
): ImportScreenFacts {
  return {
    setup: {
      platforms: SAMPLE_PLATFORMS,
      platformAccounts: [
        { platformAccountId: 3, platformCode: 'RAKUMA', displayName: '本店' },
        { platformAccountId: 1, platformCode: 'MERCARI', displayName: null },
        { platformAccountId: 4, platformCode: 'RAKUMA', displayName: '支店' },
      ],
    },
    snapshots: {
      searchKind,
      listingSnapshots,
      similarCandidateCheck: {
        state: SimilarCandidateCheckState.CHECKED,
        errorNumber: null,
        requestedRevision: null,
        indexedThroughListingSnapshotId: null,
      },
    },
    readingStatusByAccountId:
      statuses && new Map(statuses.map((status, index) => [[1, 3, 4][index] ?? 0, status])),
    hostKind: ScreenHostKind.SELVIO_APP,
    reportedLoginByPlatformCode: new Map([['RAKUMA', { loginStatus: LoginStatus.LOGGED_OUT }]]),
  };
}

test('each account tells how far its list has been read', () => {
  const marks = describeImportReadingMarks(factsOf([], [READ, NOT_READ, LEFT_QUEUE]));
  expect(marks.marks.map(({ accessibleName }) => accessibleName)).toEqual([
    'メルカリ: 読みました',
    'ラクマ（本店）: 読み込めませんでした',
    'ラクマ（支店）: 読み込めませんでした',
  ]);
  expect(marks.warnings).toMatchObject([
    { warning: { errorNumber: 'E-RAKUMA-101' }, loginPlatformCode: null },
    { warning: { errorNumber: 'E-IMPORT-904' }, loginPlatformCode: 'RAKUMA' },
  ]);
  const summaries = [
    [READ, READ],
    [READ, READ, READ],
    [READ, READ, NOT_READ],
    [NOT_READ, NOT_READ, NOT_READ],
    null,
  ];
  expect(
    summaries.map((statuses) => describeImportReadingMarks(factsOf([], statuses)).summaryText),
  ).toEqual([
    '読み込み中…（2 / 3）',
    'すべて読みました',
    '2 つ読みました',
    'どのフリマも読めていません',
    'どのフリマも読めていません',
  ]);
  const read = factsOf([], [READ, READ, READ]);
  const [, shops] = SAMPLE_PLATFORMS;
  const setup = { ...read.setup, platformsWithoutAccount: [shops] };
  expect(describeImportReadingMarks({ ...read, setup })).toMatchObject({
    summaryText: '3 つ読みました。メルカリShopsのアカウントを追加してください',
    accountSettingsPath: expect.stringMatching(/#platform-MERCARI_SHOPS$/),
  });
  const onPhone = { ...factsOf([], null), hostKind: ScreenHostKind.WEB_SCREEN };
  expect(describeImportReadingMarks(onPhone)).toMatchObject({
    marks: [],
    summaryText: null,
    warnings: [{ warning: { text: expect.stringMatching(/^フリマの.*前回読んだものです/) } }],
  });
});

test('an empty list says why it is empty', () => {
  const { EVERYTHING, TEXT } = SnapshotSearchKind;
  const imported = sampleListing(1, 'MERCARI', { isImported: true });
  const running = sampleListing(2, 'MERCARI', { isImportInProgress: true });
  const ALL_READ = [READ, READ, READ];
  const cases: readonly [readonly ListingSnapshot[], Statuses, SnapshotSearchKind, string][] = [
    [[imported], ALL_READ, EVERYTHING, 'すべて取り込み済みです'],
    [[running], ALL_READ, EVERYTHING, '取り込み中です。終わると「取り込み済み」に出ます。'],
    [
      [],
      [READ, NOT_READ, READ],
      EVERYTHING,
      '取り込んでいない出品は見つかっていません。最後まで読めていないフリマがあります。',
    ],
    [[imported], [READ, READING, NOT_READ], EVERYTHING, '出品を読み込んでいます…'],
    [[], ALL_READ, TEXT, '見つかりませんでした'],
    [[imported], ALL_READ, TEXT, '取り込んでいない出品は見つかりませんでした'],
  ];
  for (const [listings, statuses, searchKind, text] of cases) {
    const facts = factsOf(listings, statuses, searchKind);
    expect(describeImportListTabEmptiness(facts, ImportListTab.BEFORE_IMPORT)?.text).toBe(text);
  }
  expect(describeSearchNotice(factsOf([], [READ, READ], TEXT)).caveat).toMatch(/前回読んだ一覧/);
});

test('listings that resemble each other stand together', () => {
  const listings = [
    sampleListing(1, 'MERCARI', {
      similarListingSnapshots: [similarListing(4), similarListing(9)],
    }),
    sampleListing(2),
    sampleListing(3, 'MERCARI', { similarListingSnapshots: [similarListing(9)] }),
    sampleListing(4, 'MERCARI', { similarListingSnapshots: [similarListing(1)] }),
  ];
  const sections = importListSectionsOf(listings, new Map());
  expect(sections.map(({ headingText }) => headingText)).toEqual([
    '始める前に確かめる 3 件',
    'そのまま取り込める 1 件',
  ]);
  expect(sections[0]?.listings.map(({ listingSnapshotId }) => listingSnapshotId)).toEqual([
    1, 4, 3,
  ]);
  expect(sections[0]?.joinedWithPreviousIds).toEqual(new Set([4]));
  const noteAfter = (answered: readonly ListingSnapshot[]) =>
    importListSectionsOf(
      listings,
      new Map(answered.map((one) => [listingIdentityTextOf(one), '新しい商品'])),
    )[0]?.noteText;
  expect(noteAfter(listings.slice(0, 3))).toMatch(/同一商品かを確認します/);
  expect(noteAfter(listings)).toBeNull();
});

test('only listings of lists that were read to the end go in many at once', () => {
  const listings = [
    sampleListing(1, 'MERCARI', { similarListingSnapshots: [similarListing(2)] }),
    sampleListing(2, 'MERCARI'),
    sampleListing(3, 'RAKUMA', { listingState: SnapshotListingState.PAUSED }),
  ];
  const operationOf = (
    statuses: Statuses,
    changes: Partial<Parameters<typeof importStartOperationOf>[0]> = {},
  ) =>
    importStartOperationOf({
      isSelecting: false,
      beforeImportListings: listings,
      listingViews: describeSnapshotListings(factsOf(listings, statuses)),
      selectedSnapshotIds: new Set(),
      isSearching: false,
      startability: { isImportStartingConnected: true, isSimilarCandidateCheckDone: true },
      isReadingAnyAccount: false,
      answeredTexts: new Map(),
      ...changes,
    });
  expect(operationOf([READ, NOT_READ, READ])).toMatchObject({
    label: '2 件を取り込む',
    unavailableReason: null,
    noteText:
      '1 件は、押した後に確認します。スキップもできます。 読めていないフリマの出品 1 件は入りません。',
    targetSnapshotIds: [1, 2],
  });
  const answeredTexts = new Map(listings.map((one) => [listingIdentityTextOf(one), '']));
  expect(operationOf([READ], { answeredTexts })?.noteText).not.toContain('押した後に確認します');
  expect(operationOf([READ], { isSelecting: true })).toMatchObject({
    label: '選んだ 0 件を取り込む',
    unavailableReason: '取り込む出品を選んでください。',
  });
  expect(operationOf([READ], { isReadingAnyAccount: true })).toMatchObject({
    label: '取り込む',
    noteText: '読み終わるまで、まとめては取り込めません。',
  });
  const facts = factsOf(listings, [READ, NOT_READ, READ]);
  const [, , view] = describeSnapshotListings(facts);
  const [, , paused] = listings;
  expect(
    view && paused && describeImportListingLine(view, paused, listings, SAMPLE_PLATFORMS).caption,
  ).toBe('ラクマ（本店）・公開停止中・前回の一覧');
});
