import type { AccountingScreenQuery } from '#screens/catalogue/accounting/accountingScreenBody.ts';
import {
  INITIAL_ACCOUNTING_PERIOD_PRESET,
  INITIAL_SETTLEMENT_DATE_KIND,
  periodDatesOfPreset,
} from './periods/accountingPeriod.ts';

export const ACCOUNTING_SCREEN_PAGE_SIZE = 50;

export type AccountingPageView = {
  readonly rangeText: string;
  /** Null on the first page. */
  readonly previousOffset: number | null;
  /** Null on the last page. */
  readonly nextOffset: number | null;
};

export function initialAccountingScreenQuery(now: Date): AccountingScreenQuery {
  return {
    dateKind: INITIAL_SETTLEMENT_DATE_KIND,
    ...periodDatesOfPreset(INITIAL_ACCOUNTING_PERIOD_PRESET, now),
    offset: 0,
    limit: ACCOUNTING_SCREEN_PAGE_SIZE,
  };
}

export function describeAccountingPage(
  { limit, offset }: Pick<AccountingScreenQuery, 'limit' | 'offset'>,
  totalCount: number,
): AccountingPageView {
  if (totalCount === 0) {
    return { rangeText: 'この期間の明細はありません', previousOffset: null, nextOffset: null };
  }
  const end = Math.min(offset + limit, totalCount);
  return {
    rangeText: `${offset + 1}〜${end} 件目 / 全 ${totalCount} 件`,
    previousOffset: offset === 0 ? null : Math.max(offset - limit, 0),
    nextOffset: end < totalCount ? end : null,
  };
}
