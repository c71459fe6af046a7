import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { CreatedListing } from '../shared/listingTaskRecords.ts';
import type { ListingTaskInSending } from './listingCreationRequest.ts';

/**
 * A search finds a listing, but not which of its variants is which variation; without that, no sale
 * elsewhere would ever lower their stock. Null when their names don't tell.
 */
export async function withVariantsOnPlatform(
  { claimed, target }: Pick<ListingTaskInSending, 'claimed' | 'target'>,
  listing: CreatedListing,
): Promise<PlatformCallOutcome<CreatedListing | null>> {
  const { variants } = claimed.contentToSend;
  const { listingVariationsReading } = target.adapter;
  const isTold = listing.listedVariantsOnPlatform?.length === variants.length;
  if (isTold || variants.length === 1 || !listingVariationsReading) {
    return { isSucceeded: true, succeededValue: listing };
  }
  const read = await listingVariationsReading.readListingVariations(listing);
  if (!read.isSucceeded) return read;
  const listedVariantsOnPlatform = variants.flatMap(({ variationId, variationName }) => {
    const [variant, ...others] = read.succeededValue.filter(
      (one) => (one.variationName ?? '') === (variationName ?? ''),
    );
    return variant && others.length === 0
      ? [{ variationId, externalVariantId: variant.externalVariationId }]
      : [];
  });
  const variantIds = new Set(
    listedVariantsOnPlatform.map(({ externalVariantId }) => externalVariantId),
  );
  return {
    isSucceeded: true,
    succeededValue:
      variantIds.size === variants.length ? { ...listing, listedVariantsOnPlatform } : null,
  };
}
