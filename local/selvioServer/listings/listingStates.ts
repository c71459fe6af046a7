import { z } from 'zod';
import { type Product, totalStockOf } from '../products/product.ts';
import { isLeased } from '../taskClaim.ts';
import type { ListingSetting } from './listing.ts';

/** What counts most for the seller stands first. */
export const listingState = z.enum([
  'ON_SALE',
  'PAUSED',
  'LISTING_CANDIDATE',
  'AWAITING_STOCK',
  'WITHDRAWN',
  'SOLD_OUT',
]);

export type ListingState = z.infer<typeof listingState>;

export function listingStateOf(
  product: Product,
  { pages, switches }: ListingSetting,
): ListingState {
  if (pages.some(({ state }) => state === 'OPEN')) return 'ON_SALE';
  if (pages.some(({ state }) => state === 'PAUSED')) return 'PAUSED';
  const stopCause = pages.at(-1)?.stopCause;
  if (stopCause === 'SOLD') return 'SOLD_OUT';
  if (totalStockOf(product) === 0) return 'AWAITING_STOCK';
  // Nobody has withdrawn an auction that has run out.
  const isWithdrawn = stopCause !== 'EXPIRED' || !switches.some(({ isOn }) => isOn);
  return stopCause && isWithdrawn ? 'WITHDRAWN' : 'LISTING_CANDIDATE';
}

/** The time of a listing that the seller has planned for later. */
export function reservedAtOf(setting: ListingSetting, now: Date): string | null {
  const times = setting.tasks
    .filter((task) => task.state === 'WAITING' && !isLeased(task, now))
    .map(({ scheduledAt }) => scheduledAt);
  return times.sort().find((time) => new Date(time) > now) ?? null;
}
