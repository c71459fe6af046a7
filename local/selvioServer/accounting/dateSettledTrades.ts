import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { findTrade } from '../sales/tradeLookup.ts';
import { settled } from '../settled.ts';
import { newSettlementMatching } from './settlementMatches.ts';
import { settlementsOf } from './settlements.ts';
import { japanDateOf } from './sourceSettlement.ts';

/**
 * Where the PC was off, a sale was seen days late. The marketplace's own date, which the books use, holds
 * everywhere. It has no time: midnight stands for that.
 */
export function dateSettledTrades(surroundings: Pick<ListingSurroundings, 'seller'>): void {
  const seller = settled(surroundings.seller);
  const matchOf = newSettlementMatching(seller);
  for (const settlement of settlementsOf(seller).settlements) {
    const { ordered } = settlement.dates;
    if (settlement.kind !== 'SALE' || ordered === null) continue;
    const [only, ...others] = matchOf(settlement).trades;
    if (!only || others.length > 0) continue;
    if (japanDateOf(Date.parse(only.soldAt) / 1000) <= ordered) continue;
    const place = findTrade(surroundings.seller, only.saleId);
    if (place) place.trade.soldAt = new Date(`${ordered}T00:00:00+09:00`).toISOString();
  }
}
