import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { WatchedTradeReadingPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import { WatchedTradeNotReadError } from '#executor/jobs/errors/jobErrors.ts';
import { ReconcileErrorNumber } from '#executor/jobs/errors/reconcileErrorNumber.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import type { WatchedTradeState } from '../shared/reconcileRecords.ts';
import { type TradeStateByExternalSaleId, tradesToReadOneByOneOf } from './watchedTrades.ts';

export type WatchedTradesReadingPorts = Pick<JobPorts, 'jobFailures'> & {
  readonly watchedTradeReading: WatchedTradeReadingPort;
  /** Asked once for each failure, which it also counts as login evidence. */
  readonly isAuthenticationFailure: (triage: PlatformTriage) => boolean;
};

export type WatchedTradesReading =
  | { readonly isStoppedByAuthentication: true }
  | {
      readonly isStoppedByAuthentication: false;
      readonly tradeStateByExternalSaleId: TradeStateByExternalSaleId;
    };

/** A trade that can't be read now stays watched, and the next round reads it again. */
export async function readWatchedTrades(
  { isAuthenticationFailure, jobFailures, watchedTradeReading }: WatchedTradesReadingPorts,
  {
    externalSaleIds,
    maxOneByOneReads,
    platformAccountId,
  }: {
    readonly platformAccountId: string;
    readonly externalSaleIds: readonly string[];
    readonly maxOneByOneReads: number;
  },
): Promise<WatchedTradesReading> {
  const list = await watchedTradeReading.readTradesInProgress();
  if (!list.isSucceeded) {
    if (isAuthenticationFailure(list.triage)) return { isStoppedByAuthentication: true };
    jobFailures.reportUnexpectedJobFailure(
      new WatchedTradeNotReadError(ReconcileErrorNumber.TRADES_IN_PROGRESS_LIST_NOT_READ, {
        platformAccountId,
        causeErrorNumber: list.triage.errorNumber,
      }),
    );
  }
  const states = new Map(list.isSucceeded ? list.succeededValue : []);
  for (const externalSaleId of tradesToReadOneByOneOf(externalSaleIds, states, maxOneByOneReads)) {
    const trade: PlatformCallOutcome<WatchedTradeState> =
      await watchedTradeReading.readTradeState(externalSaleId);
    if (trade.isSucceeded) {
      states.set(externalSaleId, trade.succeededValue);
      continue;
    }
    if (isAuthenticationFailure(trade.triage)) return { isStoppedByAuthentication: true };
    jobFailures.reportUnexpectedJobFailure(
      new WatchedTradeNotReadError(ReconcileErrorNumber.WATCHED_TRADE_NOT_READ, {
        platformAccountId,
        externalSaleId,
        causeErrorNumber: trade.triage.errorNumber,
      }),
    );
  }
  return { isStoppedByAuthentication: false, tradeStateByExternalSaleId: states };
}
