import { bulkTaskIdsOf } from '../bulkOperations/startBulkOperation.ts';
import { settleStopOf } from '../notifications/notify.ts';
import { notifyOfListing } from '../notifications/notifyOfListing.ts';
import { skipped } from '../routeAnswer.ts';
import { settleSalesOf } from '../sales/saleIntakes.ts';
import type { ListingPage } from './listing.ts';
import { findPageOfItem, findSwitch } from './listingLookup.ts';
import { dropTasksOfPage } from './listingTasks.ts';
import { hasFirstPage, type ListingSurroundings } from './listSwitches.ts';
import { openPage } from './openPage.ts';

type CreatedListing = {
  readonly external_item_id: string;
  readonly url_id: string | null;
  readonly listed_variations: readonly {
    readonly listing_switch_id: number;
    readonly external_variant_id: string | null;
  }[];
};

/**
 * The listing exists, whatever has become of its task: it gets its page, found by its switches. What the page
 * shows is known only under the task's latest claim. SKIPPED where the page is known already.
 */
export function takeCreatedListing(
  surroundings: ListingSurroundings,
  listing: CreatedListing,
  claimId: string | null,
): ListingPage {
  const { now, seller, state } = surroundings;
  const ids = listing.listed_variations.map((one) => one.listing_switch_id);
  const found = ids.map((id) => findSwitch(seller, id)).find((one) => one !== null);
  if (!found) throw skipped();
  const { product, setting } = found;
  if (findPageOfItem(seller, setting.platformAccountId, listing.external_item_id)) throw skipped();

  const listed = setting.switches.filter((one) => ids.includes(one.listingSwitchId));
  const ownTask = setting.tasks.find(
    ({ claim, listingSwitchIds }) =>
      claim !== null && listingSwitchIds.some((id) => ids.includes(id)),
  );
  setting.tasks = setting.tasks.filter(
    ({ listingTaskId }) => listingTaskId !== ownTask?.listingTaskId,
  );
  // A second page ends again, and leaves what is yet to follow the first one.
  const isSecond = listed.some((one) => hasFirstPage(setting, one));
  const isLatestClaim = claimId !== null && ownTask?.claim?.claimId === claimId;
  const page = openPage(state, product, setting, {
    externalItemId: listing.external_item_id,
    urlId: listing.url_id,
    openedAt: now.toISOString(),
    endingCause: isSecond ? 'DUPLICATE' : null,
    listedVariations: listed.map(({ listingSwitchId, variationId }) => ({
      variationId,
      externalVariantId:
        listing.listed_variations.find((one) => one.listing_switch_id === listingSwitchId)
          ?.external_variant_id ?? null,
    })),
    lastSent: isLatestClaim ? (ownTask?.claimedContent ?? null) : null,
    pricesGivenOut: ownTask?.pricesGivenOut ?? [],
  });
  dropTasksOfPage(setting, page);
  settleStopOf(
    seller,
    { platformAccountId: setting.platformAccountId, productId: product.productId },
    listed.map(({ variationId }) => variationId),
  );
  // A bulk operation tells its result once, and not product by product.
  if (!ownTask || !bulkTaskIdsOf(seller).has(ownTask.listingTaskId)) {
    notifyOfListing(surroundings, {
      productId: product.productId,
      platformCode: setting.platformCode,
      platformAccountId: setting.platformAccountId,
      variationId: listed.length === 1 ? (listed[0]?.variationId ?? null) : null,
    });
  }
  // A buyer may have been quicker than the report.
  settleSalesOf(surroundings, { page, product, setting });
  return page;
}
