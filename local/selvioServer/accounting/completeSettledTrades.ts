import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { takeTradeState } from '../sales/takeTradeState.ts';
import { findTrade } from '../sales/tradeLookup.ts';
import { settled } from '../settled.ts';
import { newSettlementMatching } from './settlementMatches.ts';
import { settlementsOf } from './settlements.ts';

/** Where a marketplace's lists never say that a trade is done, the money does. */
export function completeSettledTrades(surroundings: ListingSurroundings): void {
  const seller = settled(surroundings.seller);
  const matchOf = newSettlementMatching(seller);
  for (const settlement of settlementsOf(seller).settlements) {
    if (settlement.kind !== 'SALE' || settlement.dates.completed === null) continue;
    const { isProductCertain, trades } = matchOf(settlement);
    if (!isProductCertain) continue;
    const running = trades.find(({ tradeState }) => tradeState === 'IN_PROGRESS');
    const place = running && findTrade(surroundings.seller, running.saleId);
    if (place) takeTradeState(surroundings, place, 'COMPLETED');
  }
}
