/*
 * Writes settlements as comma-separated text in Shift_JIS, with the Furima rows before the auction
 * rows. Each settlement is dated in Japan time, kept if it falls in the wanted month, and joined
 * to its trade and listing for the item id and title.
 */
import { shiftJisBytesOf } from '#local/shiftJis.ts';
import type { SellerRecords } from '../marketplaceRecords.ts';

/**
 * The order must match the cells built in rowsOf; the two fee columns are filled by feeCellsOf.
 */
const HEADINGS = [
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
];

const JAPAN_AHEAD_MILLISECONDS = 9 * 3_600_000;

/** The settlements of one month of Japan, such as "202501", of both marketplaces that share the login. */
export function receiveDetailFileOf(
  month: string,
  { auctions, furima }: { readonly auctions: SellerRecords; readonly furima: SellerRecords },
): Uint8Array {
  const rows = [
    HEADINGS,
    ...rowsOf(furima, month, 'Yahoo!フリマ', (fee) => ['', fee]),
    ...rowsOf(auctions, month, 'Yahoo!オークション', (fee) => [fee, '']),
  ];
  return shiftJisBytesOf(rows.map((row) => `${row.map(cellOf).join(',')}\r\n`).join(''));
}

function rowsOf(
  { listings, settlements, trades }: SellerRecords,
  month: string,
  marketplaceName: string,
  feeCellsOf: (fee: string) => readonly string[],
): readonly (readonly string[])[] {
  return settlements.flatMap(({ externalSaleId, externalSettlementId, settledAt, ...amounts }) => {
    // Shifted by nine hours, the UTC text reads as Japan time: 2025-01-31T15:30Z becomes
    // 2025-02-01 and counts for "202502".
    const japanTime = new Date(settledAt.getTime() + JAPAN_AHEAD_MILLISECONDS);
    const [year = '', monthOfYear = '', day = ''] = japanTime.toISOString().slice(0, 10).split('-');
    if (year + monthOfYear !== month) return [];
    // A settlement knows only its sale, so the trade leads to the item. If either is not found,
    // the row stays with blank cells.
    const itemId = trades.find((trade) => trade.externalSaleId === externalSaleId)?.externalItemId;
    const listing = listings.find(({ externalItemId }) => externalItemId === itemId);
    const { fee, gross, shipping } = amounts;
    return [
      [
        `${year}年${monthOfYear}月${day}日`,
        externalSettlementId,
        marketplaceName,
        itemId ?? '',
        listing?.title ?? '',
        '売上',
        amountOf(gross - fee - shipping),
        amountOf(gross),
        ...feeCellsOf(amountOf(fee)),
        amountOf(shipping),
        '受取済み',
      ],
    ];
  });
}

/**
 * Amounts are grouped, so 1200 becomes 1,200, and cellOf then has to quote it.
 */
const amountOf = (yen: number): string => yen.toLocaleString('ja-JP');

/**
 * Quotes inside a quoted cell are doubled: 白"1" becomes "白""1""".
 */
const cellOf = (text: string): string =>
  /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
