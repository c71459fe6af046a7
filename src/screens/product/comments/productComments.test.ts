import { expect, test } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { PlatformAccountReleaseCause } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import type { ProductComment, ProductCommentsReading } from '../ports/productCommentOutcomes.ts';
import {
  commentsOnScreenOf,
  type ProductCommentPage,
  productCommentPagesOf,
  replyBodyCheckOf,
  replyConfirmationOf,
  replyLimitOf,
} from './productCommentPages.ts';
import {
  commentsFoldSummaryOf,
  commentsInPostedOrderOf,
  foldStartsOpenOf,
} from './productCommentsFold.ts';

const DECLARED = [
  { platformCode: 'MERCARI', platformName: 'メルカリ', maxPublicCommentLength: 1000 },
  { platformCode: 'RAKUMA', platformName: 'ラクマ', maxPublicCommentLength: 150 },
  { platformCode: 'AUCTION', platformName: 'オークション' },
];

function settingOf(
  platformCode: string,
  states: readonly PageState[],
  releaseCause: PlatformAccountReleaseCause | null = null,
) {
  return {
    platformCode,
    platformAccountId: 1,
    releaseCause,
    listingPages: states.map((state, index) => ({
      listingPageId: index + 1,
      externalItemId: `m${index}`,
      state,
    })),
  } as unknown as ListingSetting; // no more is read
}

function pageOf(listingPageId: number, platformName: string, maxCommentLength = 1000) {
  return { listingPageId, platformName, maxCommentLength } as ProductCommentPage; // no more is read
}

const PAGES = [pageOf(1, 'メルカリ'), pageOf(2, 'メルカリ', 150), pageOf(3, 'ラクマ')];

function comment(postedAt: string, facts: Partial<ProductComment> = {}): ProductComment {
  return {
    externalCommentId: '1',
    body: 'はい',
    isWrittenBySeller: false,
    postedAt,
    writerName: null,
    isDeletedBySeller: false,
    ...facts,
  };
}

const QUESTION = comment('2026-01-02T00:00:00Z');
const ANSWER = comment('2026-01-03T00:00:00Z', { isWrittenBySeller: true });
const NOT_READ: ProductCommentsReading = {
  isRead: false,
  failureNotice: { text: '', errorNumber: 'E-SCREEN-862' },
};
const read = (...comments: readonly ProductComment[]) => ({ isRead: true, comments }) as const;

test('only open pages with public comments on accounts of the seller take part', () => {
  const pages = productCommentPagesOf(
    [
      settingOf('MERCARI', [PageState.OPEN, PageState.PAUSED, PageState.ENDED]),
      settingOf('AUCTION', [PageState.OPEN]),
      settingOf('RAKUMA', [PageState.OPEN], Object.values(PlatformAccountReleaseCause)[0]),
    ],
    DECLARED,
  );
  expect(pages).toEqual([expect.objectContaining({ platformName: 'メルカリ', listingPageId: 1 })]);
});

test('where each size has a page of its own, its comments say which size they are about', () => {
  const setting = settingOf('MERCARI', [PageState.OPEN, PageState.OPEN]);
  const listingPages = setting.listingPages.map((page, index) => ({
    ...page,
    listedVariations: [{ variationName: index === 0 ? 'M' : 'L', isRemoved: false }],
  }));
  const pages = productCommentPagesOf(
    [{ ...setting, listingPages } as unknown as ListingSetting], // no more is read
    DECLARED,
  );
  expect(pages.map(({ placeName }) => placeName)).toEqual(['メルカリ（M）', 'メルカリ（L）']);
});

test.each([
  { readings: [read(), read()], summary: '読み込み中…', isOpen: null },
  { readings: [read(), read(), read()], summary: 'コメントなし', isOpen: false },
  {
    readings: [read(QUESTION, ANSWER), read(ANSWER), read()],
    summary: 'メルカリ 3 件',
    isOpen: false,
  },
  { readings: [read(ANSWER, QUESTION), read(), read()], summary: 'メルカリ 2 件', isOpen: false },
  { readings: [read(), read(), read(QUESTION)], summary: 'ラクマ 1 件', isOpen: true },
  {
    readings: [read(), read(), read({ ...QUESTION, isDeletedBySeller: true })],
    summary: 'ラクマ 1 件',
    isOpen: false,
  },
  {
    readings: [read(ANSWER), NOT_READ, read(ANSWER)],
    summary: 'メルカリ 読み込めませんでした・ラクマ 1 件',
    isOpen: true,
  },
])('the fold says "$summary" and starts open: $isOpen', ({ readings, summary, isOpen }) => {
  const readingByPageId = new Map(readings.map((reading, index) => [index + 1, reading]));
  expect(commentsFoldSummaryOf(PAGES, readingByPageId)).toBe(summary);
  expect(foldStartsOpenOf(PAGES, readingByPageId)).toBe(isOpen);
});

test('comments stand in the order of posting, with who wrote them', () => {
  const deleted = comment('2026-01-01T00:00:00Z', {
    isWrittenBySeller: true,
    isDeletedBySeller: true,
  });
  const named = comment('2026-01-04T00:00:00Z', { writerName: '紅茶' });
  const shown = commentsOnScreenOf(
    commentsInPostedOrderOf([named, ANSWER, QUESTION, deleted]),
    new Date('2026-01-04T01:00:00Z'),
  );
  expect(shown.map(({ writerText, tone, canDelete }) => [writerText, tone, canDelete])).toEqual([
    ['削除したコメント', 'DELETED', false],
    ['購入検討者', 'OTHERS', true],
    ['自分', 'SELLER', true],
    ['紅茶', 'OTHERS', true],
  ]);
});

test('a reply fits the marketplace that takes the least, and names where it goes', () => {
  const limit = replyLimitOf(PAGES);
  const canSend = (body: string) => replyBodyCheckOf(body, limit).canSend;
  expect([canSend('😀'.repeat(150)), canSend('a'.repeat(151)), canSend(' 　\n')]).toEqual([
    true,
    false,
    false,
  ]);
  expect(replyConfirmationOf('はい', PAGES).sections[1]?.lines).toEqual([
    'メルカリ（出品 2 件）・ラクマ',
  ]);
});
