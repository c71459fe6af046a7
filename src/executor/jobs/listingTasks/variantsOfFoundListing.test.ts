import { expect, test } from 'vitest';
import { triageOfStatus } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import type { ListingTaskInSending } from './listingCreationRequest.ts';
import { withVariantsOnPlatform } from './variantsOfFoundListing.ts';

const found = { externalItemId: 'product-1', urlId: null };

test.each([
  ['told by their names', ['M', 'S'], ['v-1', 'v-0']],
  ['not told by a name that two have', ['S', 'S'], null],
  ['not told when one is missing', ['S'], null],
  ['not told when the page sells another one too', ['S', 'M', 'L'], null],
])('the variants of a found listing are %s', async (_, namesOnPlatform, externalVariantIds) => {
  const task = {
    claimed: {
      contentToSend: {
        variants: [
          { variationId: '1', variationName: 'S' },
          { variationId: '2', variationName: 'M' },
        ],
      },
    },
    target: {
      adapter: {
        listingVariationsReading: {
          readListingVariations: async () => ({
            isSucceeded: true,
            succeededValue: namesOnPlatform.map((variationName, index) => ({
              externalVariationId: `v-${index}`,
              variationName,
            })),
          }),
        },
      },
    },
  } as unknown as ListingTaskInSending; // what a found listing asks for
  expect(await withVariantsOnPlatform(task, found)).toEqual({
    isSucceeded: true,
    succeededValue: externalVariantIds && {
      ...found,
      listedVariantsOnPlatform: externalVariantIds.map((externalVariantId, index) => ({
        variationId: String(index + 1),
        externalVariantId,
      })),
    },
  });
});

test.each([
  ['that is read again later', 429, { isSucceeded: false }],
  ['that stays unreadable', 404, { isSucceeded: true, succeededValue: null }],
])('a found page %s', async (_, httpStatus, outcome) => {
  const reading = { isSucceeded: false, triage: triageOfStatus(httpStatus) };
  const task = {
    claimed: { contentToSend: { variants: [{ variationId: '1', variationName: null }] } },
    target: {
      adapter: { listingVariationsReading: { readListingVariations: async () => reading } },
    },
  } as unknown as ListingTaskInSending; // what a found listing asks for
  expect(await withVariantsOnPlatform(task, found)).toMatchObject(outcome);
});
