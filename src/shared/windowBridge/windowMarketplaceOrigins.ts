import { type MarketplaceOrigins, marketplaceOriginsOf } from '#shared/marketplaceOrigins.ts';
import { windowBridge } from './windowBridge.ts';

/** The marketplaces' addresses in this window. Asked where an address is made, never kept. */
export function marketplaceOrigins(): MarketplaceOrigins {
  return marketplaceOriginsOf(windowBridge().marketplaceOrigins);
}
