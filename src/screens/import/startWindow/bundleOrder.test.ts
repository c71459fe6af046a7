import { expect, test } from 'vitest';
import { SAMPLE_PLATFORMS, SAMPLE_TRAITS, sampleListing } from '../sampleImportScreen.ts';
import { bundleOrderQuestionsOf } from './bundleOrder.ts';

test.each([
  [['a'], ['a', null]],
  [['a', 'b'], null],
])('a listing stands for the only variation unasked: %j', (variationIds, assignedIds) => {
  const { result } = bundleOrderQuestionsOf(
    {
      listings: [sampleListing(1, 'MERCARI'), sampleListing(2, 'MERCARI_SHOPS')],
      platforms: SAMPLE_PLATFORMS,
      traits: SAMPLE_TRAITS,
      variationSourceVariations: {
        isRead: true,
        variations: variationIds.map((externalVariationId) => ({
          externalVariationId,
          variationName: null,
          quantity: 1,
        })),
      },
    },
    {
      excludedListingIds: new Set(),
      chosenSourceListingId: null,
      chosenVariationIds: new Map(),
    },
  );
  const requests = result.item?.importRequests.map((one) => one.assignedExternalVariantId);
  expect(requests ?? null).toEqual(assignedIds);
});
