import { shiftJisBytesOf } from '#local/shiftJis.ts';
import { type SellerRecords, TradeProgress } from '../marketplaceRecords.ts';
import { displayIdOf } from './mercariShopsAnswers.ts';

const HEADINGS = [
  '明細番号',
  '注文番号',
  '明細種別',
  '売上（税込）',
  '販売手数料（税込）',
  'メルカリ便送料（税込）',
  '送料（税込）',
  '販売利益',
  '購入日',
  '支払日',
  '発送日',
  '売上移転日',
  'キャンセル日',
  '数量',
];

/** Days of Japan, such as "20250131", both included. */
export type SalesReportPeriod = { readonly fromDate: string; readonly toDate: string };

/** A Shift_JIS table of what was paid out in the period. */
export function salesReportOf(
  { settlements, trades }: SellerRecords,
  { fromDate, toDate }: SalesReportPeriod,
): Uint8Array {
  const rows = settlements.flatMap(({ externalSaleId, fee, gross, settledAt, ...settlement }) => {
    const trade = trades.find((one) => one.externalSaleId === externalSaleId);
    const settledDay = dayOf(settledAt);
    const comparedDay = settledDay.replaceAll('/', '');
    if (!trade || comparedDay < fromDate || comparedDay > toDate) return [];
    const { externalSettlementId, shipping } = settlement;
    const orderedDay = dayOf(trade.orderedAt);
    const isCancelled = trade.progress === TradeProgress.CANCELLED;
    return [
      [
        ...[externalSettlementId, displayIdOf(trade), '売上'],
        ...[gross, fee, shipping, 0, gross - fee - shipping],
        ...[orderedDay, orderedDay, settledDay, settledDay],
        isCancelled ? dayOf(trade.updatedAt) : '',
        trade.quantity,
      ],
    ];
  });
  return shiftJisBytesOf([HEADINGS, ...rows].map((row) => `${row.join(',')}\r\n`).join(''));
}

const JAPAN_AHEAD_MILLISECONDS = 9 * 3_600_000;

function dayOf(time: Date): string {
  const japanTime = new Date(time.getTime() + JAPAN_AHEAD_MILLISECONDS);
  return japanTime.toISOString().slice(0, 10).replaceAll('-', '/');
}
