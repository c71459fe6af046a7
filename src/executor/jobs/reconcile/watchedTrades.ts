import type { PageToReconcile } from '../ownListingSearch/pageLookupSelection.ts';
import type { ReconcilePageObservation, WatchedTradeState } from '../shared/reconcileRecords.ts';

export type TradeStateByExternalSaleId = ReadonlyMap<string, WatchedTradeState>;

export function externalSaleIdsToWatchOf(
  pages: readonly Pick<PageToReconcile, 'tradesToWatch'>[],
): readonly string[] {
  return [
    ...new Set(
      pages.flatMap(({ tradesToWatch }) =>
        tradesToWatch.map(({ externalSaleId }) => externalSaleId),
      ),
    ),
  ];
}

/** Those that the list of trades in progress doesn't tell. */
export function tradesToReadOneByOneOf(
  externalSaleIds: readonly string[],
  statesAlreadyRead: TradeStateByExternalSaleId,
  maxOneByOneReads: number,
): readonly string[] {
  return externalSaleIds.filter((id) => !statesAlreadyRead.has(id)).slice(0, maxOneByOneReads);
}

export function observedTradeStatesOf(
  tradesToWatch: PageToReconcile['tradesToWatch'],
  tradeStateByExternalSaleId: TradeStateByExternalSaleId,
): ReconcilePageObservation['observedTradeStates'] {
  return externalSaleIdsToWatchOf([{ tradesToWatch }]).flatMap((externalSaleId) => {
    const tradeState = tradeStateByExternalSaleId.get(externalSaleId);
    return tradeState ? [{ externalSaleId, tradeState }] : [];
  });
}
