import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { notify } from '../notifications/notify.ts';
import type { Product } from '../products/product.ts';
import type { Trade } from './trade.ts';

/** What the marketplace says has become of a sale. No stock comes back before the seller has said so. */
export function takeTradeState(
  surroundings: ListingSurroundings,
  product: Product,
  trade: Trade,
  tradeState: Trade['tradeState'],
): void {
  if (trade.tradeState === tradeState) return;
  trade.tradeState = tradeState;
  if (tradeState !== 'CANCELLED') return;
  notify(surroundings, {
    kind: 'SALE_CANCELLED',
    title: '取引がキャンセルされました',
    productId: product.productId,
    saleId: trade.saleId,
  });
}
