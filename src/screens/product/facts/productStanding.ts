import {
  type ListingStandingBadge,
  listingStateBadgeOf,
  listingTaskBadgeOf,
  OUT_OF_STOCK_BADGE,
} from '#screens/catalogue/product/listingStandings.ts';
import { ListingState, ListingTaskState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingTask, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { hasStock } from './listingStart.ts';

type StandingProduct = Pick<
  ProductDetail,
  'listingState' | 'listingSettings' | 'platformListingStates' | 'variations'
>;

/** How the product stands as a whole. What sells already says more than what is still to be listed. */
export function productStandingBadgeOf(
  product: StandingProduct,
  now: Date,
): ListingStandingBadge | null {
  const { listingState } = product;
  const nextTask = SELLING_STATES.has(listingState) ? null : nextListingTaskOf(product);
  if (nextTask) return listingTaskBadgeOf(nextTask, now);
  if (listingState !== ListingState.ON_SALE && !hasStock(product)) return OUT_OF_STOCK_BADGE;
  return (
    listingState &&
    listingStateBadgeOf(listingState, { isWithdrawalAwaited: isLeavingAllPlatforms(product) })
  );
}

const SELLING_STATES: ReadonlySet<ListingState | null> = new Set([
  ListingState.ON_SALE,
  ListingState.PAUSED,
]);

/** What goes on by itself comes before what waits for the seller. */
const TASK_STATES_IN_ORDER: readonly ListingTaskState[] = [
  ListingTaskState.IN_FLIGHT,
  ListingTaskState.WAITING,
  ListingTaskState.UNCERTAIN,
  ListingTaskState.WARNING_HELD,
  ListingTaskState.FAILED,
];

function nextListingTaskOf({ listingSettings }: StandingProduct): ListingTask | null {
  const tasks = listingSettings
    .filter(({ releaseCause }) => releaseCause === null)
    .flatMap(({ listingSwitches }) => listingSwitches.flatMap((one) => one.listingTask ?? []));
  const [next = null] = tasks.toSorted(
    (one, other) =>
      TASK_STATES_IN_ORDER.indexOf(one.state) - TASK_STATES_IN_ORDER.indexOf(other.state) ||
      one.scheduledAt.getTime() - other.scheduledAt.getTime(),
  );
  return next;
}

function isLeavingAllPlatforms({ platformListingStates }: StandingProduct): boolean {
  const onSale = platformListingStates.filter((one) => one.listingState === ListingState.ON_SALE);
  return onSale.length > 0 && onSale.every((one) => one.isWithdrawalAwaited);
}
