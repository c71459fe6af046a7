import { expect, test } from 'vitest';
import { PlatformBrandsNotReadReason } from '#executor/requests/platformBrandsRequest.ts';
import { platformBrandListReadingOf, searchedBrandCandidatesOf } from './platformBrandList.ts';

const UNIQLO = {
  externalBrandId: '1',
  brandName: 'ユニクロ',
  brandNameKana: 'ユニクロ',
  brandNameEnglish: 'UNIQLO',
};
const HIRAGANA_ONLY = {
  externalBrandId: '2',
  brandName: 'さくらや',
  brandNameKana: null,
  brandNameEnglish: '',
};

test.each<[string, readonly string[]]>([
  ['ゆにくろ', ['1']],
  ['uniqlo ユニ', ['1']],
  ['さくら', ['2']],
  ['サクラ', ['2']],
  [' ', []],
])('%j finds the brands %o', (searchText, brandIds) => {
  const { candidates } = searchedBrandCandidatesOf([UNIQLO, HIRAGANA_ONLY], searchText, null);
  expect(candidates.map((candidate) => candidate.listingFieldValue)).toEqual(brandIds);
});

test('a brand is named as the marketplace writes it, its other names beside it', () => {
  const search = searchedBrandCandidatesOf([UNIQLO, HIRAGANA_ONLY], 'さくら', '1');
  expect(search).toEqual({
    matchingCount: 1,
    candidates: [{ listingFieldValue: '2', name: 'さくらや', supplementText: null }],
    chosenCandidate: { listingFieldValue: '1', name: 'ユニクロ', supplementText: 'UNIQLO' },
  });
});

test.each<[string, PlatformBrandsNotReadReason, string, string]>([
  [
    'the executor’s own reason',
    PlatformBrandsNotReadReason.PLATFORM_NOT_LOGGED_IN,
    'E-ASSEMBLY-141',
    'このフリマにログインしていないため',
  ],
  [
    'the marketplace’s failure by name',
    PlatformBrandsNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED,
    'E-PLATFORM-001',
    'メルカリShopsからブランドの候補を読み込めませんでした。',
  ],
])('a list that could not be read tells %s', (_, notReadReason, errorNumber, text) => {
  const platformBrands = { isRead: false, notReadReason, errorNumber } as const;
  const result = { isAnswered: true, executorAnswer: { platformBrands } } as const;
  expect(platformBrandListReadingOf(result, 'メルカリShops')).toMatchObject({
    kind: 'NOT_READ',
    failureNotice: { text: expect.stringContaining(text), errorNumber },
  });
});
