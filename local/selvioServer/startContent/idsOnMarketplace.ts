import { createHash } from 'node:crypto';
import type { PlatformCode } from '../listings/listing.ts';
import { newId, type ServerState } from '../sellerState.ts';

const ITEM_IDS: Readonly<Record<PlatformCode, readonly [prefix: string, digitCount: number]>> = {
  MERCARI: ['m', 11],
  MERCARI_SHOPS: ['', 12],
  RAKUMA: ['', 9],
  YAHOO_AUCTION: ['x', 10],
  YAHOO_FURIMA: ['z', 9],
};

/** Those of a listing, of the form that the marketplace gives them. */
export function newItemIdsOn(
  platformCode: PlatformCode,
  state: ServerState,
): { readonly externalItemId: string; readonly urlId: string | null } {
  const [prefix, digitCount] = ITEM_IDS[platformCode];
  const externalItemId = prefix + digitsOf(newId(state), digitCount);
  const urlId = createHash('sha256').update(externalItemId).digest('hex').slice(0, 32);
  return { externalItemId, urlId: platformCode === 'RAKUMA' ? urlId : null };
}

/** Gives other digits for each id. */
export function digitsOf(id: number, digitCount: number): string {
  return `3${String(id).padStart(digitCount - 1, '0')}`;
}
