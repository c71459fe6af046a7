import type {
  SettlementPeriod,
  SettlementSourceRead,
} from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { MercariSettlementReadingErrorNumber } from '#executor/platforms/errors/settlementReadingErrorNumber.ts';
import { dateOfUnixSeconds } from '#executor/platforms/mercari/readings/mercariListPositions.ts';
import { fieldOf, integerOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { isCalendarDay } from '#shared/japanDay.ts';

type SoldHistory = {
  /** As received: the server does the accounting on it. */
  readonly sourceSettlement: SettlementSourceRead['sourceSettlements'][number];
  readonly finishedTime: Date;
};

export type MercariSoldHistoriesPage = {
  readonly soldHistories: readonly SoldHistory[];
  readonly totalCount: number;
};

export function readMercariSoldHistoriesPage(body: unknown): MercariSoldHistoriesPage | null {
  const histories = fieldOf(body, ['data', 'sold_histories']);
  const totalCount = integerOf(fieldOf(body, ['data', 'total_count']));
  if (!Array.isArray(histories) || totalCount === null) return null;
  const soldHistories = histories.map(soldHistoryOf).filter((history) => history !== null);
  return soldHistories.length === histories.length ? { soldHistories, totalCount } : null;
}

/** From the first second of the first day in Japan to the last one of the last day. */
export function mercariSettlementPeriodBoundsOf({ periodFrom, periodTo }: SettlementPeriod): {
  readonly startsAt: Date;
  readonly endsAt: Date;
} {
  if (!isCalendarDay(periodFrom) || !isCalendarDay(periodTo) || periodFrom > periodTo) {
    throw new CallerMistakeError(MercariSettlementReadingErrorNumber.READING_PERIOD_MALFORMED, {
      periodFrom,
      periodTo,
    });
  }
  return {
    startsAt: new Date(`${periodFrom}T00:00:00+09:00`),
    endsAt: new Date(`${periodTo}T23:59:59+09:00`),
  };
}

function soldHistoryOf(history: unknown): SoldHistory | null {
  const finishedTime = dateOfUnixSeconds(fieldOf(history, ['transaction_finished_at']));
  const itemId = nonEmptyTextOf(fieldOf(history, ['item', 'item_id']));
  if (!finishedTime || itemId === null) return null;
  return {
    sourceSettlement: history as SoldHistory['sourceSettlement'], // it has fields, as just read
    finishedTime,
  };
}
