import * as z from 'zod/mini';
import type { ListingVariationsReading } from '#screens/session/executorRequests/executorRequestResult.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import type { LinkVariation } from './linkVariationPlan.ts';
import type { ListingSnapshot } from './listingSnapshots.ts';
import type { ZeroStockLinkAnswer } from './zeroStockQuestions.ts';

type ListingReference = Pick<ListingSnapshot, 'platformAccountId' | 'externalItemId'>;

export type ImportItemRequest = ListingReference & {
  /** Null unless the listing is linked to a product that exists. */
  readonly linkTargetProductId: number | null;
  readonly linkVariations: readonly LinkVariation[];
  /** Which variation of the bundle's variation source this listing stands for. */
  readonly assignedExternalVariantId: string | null;
};

/** Becomes one product, or one link to a product. */
export type ImportItem = {
  readonly importRequests: readonly ImportItemRequest[];
  /** Gives a bundle its title, description, photos and price. */
  readonly sourceListing: ListingReference | null;
  /** A new product although similar ones exist. */
  readonly isNewProductConfirmed: boolean;
  readonly zeroStockLinkAnswers: readonly ZeroStockLinkAnswer[];
  readonly isPreviouslyLinkedListingConfirmed?: boolean;
};

/** Asks which titles the listings of a bundle would get. */
export type LinkedGroupTitlesRequest = {
  readonly importRequests: readonly Pick<
    ImportItemRequest,
    'platformAccountId' | 'externalItemId' | 'assignedExternalVariantId'
  >[];
  readonly sourceListing: ListingReference;
  readonly variationSourceVariations: readonly {
    readonly externalVariationId: string;
    readonly variationName: string | null;
  }[];
};

export const bundledTitle = record({
  platformAccountId: z.int(),
  externalItemId: z.string(),
  title: z.string(),
  isTitleShortened: z.boolean(),
});

/** Every window makes the same order text of the same items. */
export function importOrderOf(importItems: readonly ImportItem[]): { readonly orderText: string } {
  return { orderText: JSON.stringify({ importItems }) };
}

export function singleImportItemOf(
  listing: ListingReference,
  isNewProductConfirmed: boolean,
): ImportItem {
  return { ...PLAIN_ITEM, importRequests: [requestOf(listing)], isNewProductConfirmed };
}

export function linkImportItemOf(
  listing: ListingReference,
  linkTargetProductId: number,
  linkVariations: readonly LinkVariation[],
  zeroStockLinkAnswers: readonly ZeroStockLinkAnswer[],
): ImportItem {
  return {
    ...PLAIN_ITEM,
    importRequests: [{ ...requestOf(listing), linkTargetProductId, linkVariations }],
    zeroStockLinkAnswers,
  };
}

export function bundleImportItemOf({
  assignedExternalVariantIds,
  listings,
  sourceListingId,
  variationSourceListingId,
}: {
  readonly listings: readonly (ListingReference & Pick<ListingSnapshot, 'listingSnapshotId'>)[];
  readonly sourceListingId: number;
  readonly variationSourceListingId: number | null;
  readonly assignedExternalVariantIds: ReadonlyMap<number, string>;
}): ImportItem {
  const source = listings.find(({ listingSnapshotId }) => listingSnapshotId === sourceListingId);
  return {
    ...PLAIN_ITEM,
    importRequests: listings.map((listing) => {
      const { listingSnapshotId } = listing;
      const isAssigned =
        variationSourceListingId !== null && listingSnapshotId !== variationSourceListingId;
      return {
        ...requestOf(listing),
        assignedExternalVariantId: isAssigned
          ? (assignedExternalVariantIds.get(listingSnapshotId) ?? null)
          : null,
      };
    }),
    sourceListing: source ? referenceOf(source) : null,
  };
}

export function bundledTitlesRequestOf(
  { importRequests, sourceListing }: ImportItem,
  variationSourceReading: ListingVariationsReading | null,
): LinkedGroupTitlesRequest | null {
  if (!sourceListing) return null;
  const variations = variationSourceReading?.isRead ? variationSourceReading.variations : [];
  return {
    importRequests: importRequests.map((request) => ({
      ...referenceOf(request),
      assignedExternalVariantId: request.assignedExternalVariantId,
    })),
    sourceListing,
    variationSourceVariations: variations.map(({ externalVariationId, variationName }) => ({
      externalVariationId,
      variationName,
    })),
  };
}

const PLAIN_ITEM = {
  sourceListing: null,
  isNewProductConfirmed: false,
  zeroStockLinkAnswers: [],
} as const;

const referenceOf = ({ externalItemId, platformAccountId }: ListingReference) => ({
  platformAccountId,
  externalItemId,
});

const requestOf = (listing: ListingReference): ImportItemRequest => ({
  ...referenceOf(listing),
  linkTargetProductId: null,
  linkVariations: [],
  assignedExternalVariantId: null,
});
