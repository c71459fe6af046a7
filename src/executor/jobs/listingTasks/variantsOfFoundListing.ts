import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { CreatedListing } from '../shared/listingTaskRecords.ts';
import { isPassingFailure } from '../shared/passingFailures.ts';
import type { ListingTaskInSending } from './listingCreationRequest.ts';

/**
 * A search finds a listing, but not which of its variants is which variation; without that, no sale
 * elsewhere would ever lower their stock. Null when the page or the names on it can't be read, or when it
 * sells more: an earlier claim may have listed a variation that is sold out by now.
 */
export async function withVariantsOnPlatform(
  { claimed, target }: Pick<ListingTaskInSending, 'claimed' | 'target'>,
  listing: CreatedListing,
): Promise<PlatformCallOutcome<CreatedListing | null>> {
  const { variants } = claimed.contentToSend;
  const { listingVariationsReading } = target.adapter;
  const isTold = listing.listedVariantsOnPlatform?.length === variants.length;
  if (isTold || !listingVariationsReading) {
    return { isSucceeded: true, succeededValue: listing };
  }
  const read = await listingVariationsReading.readListingVariations(listing);
  if (!read.isSucceeded) {
    return isPassingFailure(read.triage) ? read : { isSucceeded: true, succeededValue: null };
  }
  const onPage = read.succeededValue;
  const isOnlyOne = variants.length === 1 && onPage.length === 1;
  const listedVariantsOnPlatform = variants.flatMap(({ variationId, variationName }) => {
    const [variant, ...others] = onPage.filter(
      (one) => isOnlyOne || (one.variationName ?? '') === (variationName ?? ''),
    );
    return variant && others.length === 0
      ? [{ variationId, externalVariantId: variant.externalVariationId }]
      : [];
  });
  const variantIds = new Set(
    listedVariantsOnPlatform.map(({ externalVariantId }) => externalVariantId),
  );
  const isWholePage = variantIds.size === variants.length && onPage.length === variants.length;
  return {
    isSucceeded: true,
    succeededValue: isWholePage ? { ...listing, listedVariantsOnPlatform } : null,
  };
}
