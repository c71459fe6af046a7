import type { Shop } from './shop.ts';

/** What a buyer or the seller does. Gives what happened, or null where there was no occasion. */
export type Deed = (shop: Shop) => string | null;
