import { useEffect, useState } from 'react';
import type { ListingVariationsPort } from '#screens/server/imports/importStartPorts.ts';
import { LISTING_VARIATIONS_NOT_READ } from '#screens/server/imports/linkVariationPlan.ts';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import type { ListingVariationsReading } from '#screens/session/executorRequests/executorRequestResult.ts';

/** Undefined while the variations are being read; null where there is nothing to read, or nobody to ask. */
export function useListingVariationsReading(
  port: ListingVariationsPort | null,
  listing: Pick<ListingSnapshot, 'platformAccountId' | 'externalItemId'> | null,
): ListingVariationsReading | null | undefined {
  const { platformAccountId = null, externalItemId = null } = listing ?? {};
  const [answered, setAnswered] = useState<{
    readonly platformAccountId: number;
    readonly externalItemId: string;
    readonly reading: ListingVariationsReading;
  } | null>(null);
  useEffect(() => {
    if (!port || platformAccountId === null || externalItemId === null) return;
    let isNeeded = true;
    port
      .readListingVariations(platformAccountId, externalItemId)
      .catch(() => LISTING_VARIATIONS_NOT_READ)
      .then((reading) => {
        if (isNeeded) setAnswered({ platformAccountId, externalItemId, reading });
      });
    return () => {
      isNeeded = false;
    };
  }, [port, platformAccountId, externalItemId]);

  if (!port || !listing) return null;
  const isOfListing =
    answered?.platformAccountId === platformAccountId && answered.externalItemId === externalItemId;
  return isOfListing ? answered.reading : undefined;
}
