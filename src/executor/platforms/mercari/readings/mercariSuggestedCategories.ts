import { candidatesWithoutBrandIdsOf } from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import type { CategoryCandidates } from '#executor/jobs/adapterPorts/researchPorts.ts';
import { fieldOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';

const UNSET_METADATA = {
  source: 'SOURCE_USER_FILLED',
  isLastModified: false,
  suggestionSourceId: '',
} as const;

const UNSET_VALUE = { value: null, metadata: UNSET_METADATA } as const;

/** As if the seller had only put in a photo so far. */
export function mercariCategorySuggestionRequestBody(
  uploadedPhotoPath: string,
  listingSessionId: string,
): Readonly<Record<string, unknown>> {
  return {
    suggestionInput: {
      itemName: UNSET_VALUE,
      description: UNSET_VALUE,
      photos: {
        values: [{ uri: uploadedPhotoPath, thumbnailUri: uploadedPhotoPath }],
        metadata: { ...UNSET_METADATA, isLastModified: true },
      },
      categoryId: UNSET_VALUE,
      brandId: UNSET_VALUE,
      conditionId: UNSET_VALUE,
      sizeId: UNSET_VALUE,
      price: UNSET_VALUE,
      skuId: UNSET_VALUE,
      attributes: {},
    },
    listingSessionId,
  };
}

/** Each id once, the likeliest first. */
export function readMercariSuggestedCategoryIds(body: unknown): readonly string[] | null {
  const values = fieldOf(body, ['suggestionOutput', 'categoryId', 'values']);
  if (!Array.isArray(values)) return null;
  const categoryIds = values.map(categoryIdOf).filter((categoryId) => categoryId !== null);
  return categoryIds.length === values.length ? [...new Set(categoryIds)] : null;
}

export function readMercariCategoryInferenceCandidates(body: unknown): CategoryCandidates | null {
  return candidatesWithoutBrandIdsOf(readMercariSuggestedCategoryIds(body));
}

function categoryIdOf(value: unknown): string | null {
  const text = Number.isSafeInteger(value) ? String(value) : value;
  return typeof text === 'string' && /^[1-9]\d*$/.test(text) ? text : null;
}
