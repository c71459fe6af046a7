import { csvRowsOf } from '#executor/platforms/answerValues/csvRows.ts';
import type { YearAndMonth } from '#shared/japanDay.ts';

export const RECEIVE_DETAIL_CSV_HEADING_NAMES = [
  '取扱日',
  '決済ID',
  '出品',
  '商品ID',
  '商品名',
  '決済種別',
  '受取金額',
  '落札者/購入者の支払金額',
  'Yahoo!オークション 落札システム利用料',
  'Yahoo!フリマ 販売手数料',
  '送料',
  '状態',
] as const;

type SourceSettlement = Readonly<Record<string, string>>;

/** Null for a file of another form, and for one with a row of another month. */
export function readReceiveDetailCsv(
  csvText: string,
  { month, year }: YearAndMonth,
): readonly SourceSettlement[] | null {
  const [headings, ...rows] = csvRowsOf(csvText) ?? [];
  const columnCount = RECEIVE_DETAIL_CSV_HEADING_NAMES.length;
  const isKnownForm =
    headings?.length === columnCount &&
    RECEIVE_DETAIL_CSV_HEADING_NAMES.every((name) => headings.includes(name));
  if (!isKnownForm) return null;

  const monthText = `${String(year).padStart(4, '0')}年${String(month).padStart(2, '0')}月`;
  const settlements = rows.map((cells) =>
    Object.fromEntries(headings.map((heading, index) => [heading, cells[index] ?? ''])),
  );
  const isWhole =
    rows.every(({ length }) => length === columnCount) &&
    settlements.every((settlement) => settlement.取扱日?.startsWith(monthText));
  return isWhole ? settlements : null;
}
