import { expect, test } from 'vitest';
import { SAMPLE_PLATFORMS, SAMPLE_TRAITS, sampleListing } from '../sampleImportScreen.ts';
import { defaultSourceListingIdOf, describeBundlePreview, planBundle } from './bundlePlan.ts';

const mercari = sampleListing(5, 'MERCARI');
const rakuma = sampleListing(2, 'RAKUMA');
const shop = sampleListing(1, 'MERCARI_SHOPS');
const otherShop = sampleListing(4, 'MERCARI_SHOPS');
const READ = {
  isRead: true,
  variations: [
    { externalVariationId: 'm', variationName: 'M', quantity: 2 },
    { externalVariationId: 'x', variationName: null, quantity: 1 },
  ],
} as const;
const groupOf = (
  listings: readonly (typeof mercari)[],
  variationSourceVariations: typeof READ | null = null,
) => ({ listings, platforms: SAMPLE_PLATFORMS, traits: SAMPLE_TRAITS, variationSourceVariations });

test('one listing at most brings variations, and the others stand for one of them', () => {
  expect(planBundle(groupOf([mercari, rakuma]))).toMatchObject({
    variationSourceListingId: null,
    assignmentQuestions: [],
  });
  expect(planBundle(groupOf([shop, otherShop], READ))).toMatchObject({
    notice: { errorNumber: 'E-SCREEN-757' },
  });
  expect(planBundle(groupOf([mercari, shop]))).toMatchObject({
    notice: { errorNumber: 'E-SCREEN-753' },
  });
  expect(planBundle(groupOf([mercari, shop, rakuma], READ))).toMatchObject({
    variationSourceListingId: 1,
    assignmentQuestions: [
      { listingSnapshotId: 5, options: [{ label: 'M' }, { label: '名前の無い種類' }] },
      { listingSnapshotId: 2 },
    ],
  });
});

test("the content comes from the listing whose marketplace is first in the seller's order", () => {
  const sourceOf = (...listings: (typeof mercari)[]) =>
    defaultSourceListingIdOf(listings, SAMPLE_PLATFORMS);
  expect(sourceOf(shop, rakuma, mercari)).toBe(5);
  expect(sourceOf(otherShop, shop)).toBe(1);
  expect(sourceOf({ ...mercari, platformCode: 'UNKNOWN' }, rakuma)).toBe(2);
});

test('the seller reads what product comes of it', () => {
  expect(describeBundlePreview(groupOf([mercari, rakuma]), 2)).toBe(
    'この組で作る商品: 種類 1 つ（在庫 1）。タイトル・説明・写真・価格はラクマの出品のもの。在庫は取り込んだ後に変えられます。',
  );
  expect(describeBundlePreview(groupOf([mercari, shop], READ), 5)).toContain(
    '種類 M（在庫 2）・名前の無い種類（在庫 1）（メルカリShopsの出品から）',
  );
});
