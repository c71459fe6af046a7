import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { dropPurchaseGreeting } from '../messages/purchaseGreetingTasks.ts';
import { cancelSale } from './saleCancellations.ts';
import type { Trade } from './trade.ts';
import type { TradePlace } from './tradeLookup.ts';

/** What the marketplace says has become of a sale. The seller may have told of its end before. */
export function takeTradeState(
  surroundings: ListingSurroundings,
  { product, trade }: TradePlace,
  tradeState: Trade['tradeState'],
): void {
  // A trade begins so, and some lists say it for ever.
  if (tradeState === 'IN_PROGRESS' || trade.tradeState === tradeState) return;
  trade.tradeState = tradeState;
  // The PC may have been off from the purchase until the goods had arrived.
  dropPurchaseGreeting(surroundings.seller, trade.saleId);
  const isVoided = tradeState === 'CANCELLED' || tradeState === 'EXPIRED';
  if (isVoided && !trade.cancellation) cancelSale(surroundings, { product, trade }, tradeState);
}
