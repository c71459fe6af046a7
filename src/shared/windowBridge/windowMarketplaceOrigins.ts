import {
  type MarketplaceOrigins,
  marketplaceOriginsOf,
  originOf,
} from '#shared/marketplaceOrigins.ts';
import { windowBridge } from './windowBridge.ts';

/** The marketplaces' addresses in this window. Asked where an address is made, never kept. */
export function marketplaceOrigins(): MarketplaceOrigins {
  return marketplaceOriginsOf(windowBridge().marketplaceOrigins);
}

/**
 * Photos that a marketplace names are fetched outside its page, and shown beside the seller's own.
 * Marketplaces on the developer's own machine may do without certificates.
 */
export function isMarketplacePhotoUrl(value: unknown): value is string {
  const origin = originOf(value);
  if (origin === null) return false;
  return origin.startsWith('https:') || Object.values(marketplaceOrigins()).includes(origin);
}
