import { z } from 'zod';
import type { PlatformCode } from '../listings/listing.ts';
import type { newSettlement } from './settlements.ts';

type SettlementRead = Omit<
  Parameters<typeof newSettlement>[0],
  'settlementId' | 'platformAccountId'
>;

/** What a row tells: nothing where it is no sale, or one that is not confirmed yet. */
export type SourceSettlementReading = {
  readonly settlements: readonly SettlementRead[];
  /** From this day on the row is to be read again: something of it is yet to come. */
  readonly awaitingDate: string | null;
};

type Row = Readonly<Record<string, unknown>>;

/** Rows are JSON from some marketplaces, texts of a table from others. Null for one that can't be read. */
export function readSourceSettlement(
  representative: PlatformCode,
  row: Row,
): SourceSettlementReading | null {
  const read = READERS[representative];
  if (!read) return null;
  try {
    return read(row);
  } catch (failure) {
    if (failure instanceof z.ZodError) return null;
    throw failure;
  }
}

const settled = (settlement: SettlementRead): SourceSettlementReading => ({
  settlements: [settlement],
  awaitingDate: null,
});

const READERS: Readonly<Partial<Record<PlatformCode, (row: Row) => SourceSettlementReading>>> = {
  MERCARI: readMercariRow,
  MERCARI_SHOPS: readShopsRow,
  RAKUMA: readRakumaRow,
  YAHOO_FURIMA: readYahooRow,
};

/** "¥1,234" and "-120" too. */
const yenText = z.string().regex(/^[-−]?[¥￥]?[-−]?[\d,]*円?$/);
const yenOf = (text: string): number => Number(text.replaceAll(/\D/g, ''));

/** An empty cell costs nothing. */
const yen = yenText.default('').transform(yenOf);
const someYen = yenText.regex(/\d/).transform(yenOf);

/** "2026年4月1日" and "2026/04/01" too. */
const japanDate = z
  .string()
  .regex(/^\d{4}\D\d{1,2}\D\d{1,2}/)
  .transform((text) => {
    const [year, month = '', day = ''] = text.split(/\D+/);
    return `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
  })
  .pipe(z.iso.date());

const dateIfAny = z.union([z.literal('').transform(() => null), japanDate]).default(null);

const mercariRow = z.object({
  item: z.object({ item_id: z.string(), name: z.string().nullish(), price: z.int() }),
  sales_fee: z.int().default(0),
  shipping_fee: z.int().default(0),
  transaction_finished_at: z.int(),
});

function readMercariRow(row: Row): SourceSettlementReading {
  const { item, sales_fee, shipping_fee, transaction_finished_at } = mercariRow.parse(row);
  return settled({
    platformCode: 'MERCARI',
    externalSettlementId: item.item_id,
    saleReferenceId: item.item_id,
    productName: item.name ?? null,
    quantity: 1,
    grossAmount: item.price,
    feeAmount: sales_fee,
    sellerShippingAmount: shipping_fee,
    dates: { completed: japanDateOf(transaction_finished_at) },
  });
}

const shopsRow = z.object({
  明細番号: z.string().min(1),
  注文番号: z.string(),
  '売上（税込）': someYen,
  '販売手数料（税込）': yen,
  'メルカリ便送料（税込）': yen,
  購入日: dateIfAny,
  支払日: dateIfAny,
  発送日: dateIfAny,
  売上移転日: dateIfAny,
  キャンセル日: dateIfAny,
  数量: z.coerce.number().int(),
});

/** A cancelled order keeps its row: its sale, and what takes it back. */
function readShopsRow(source: Row): SourceSettlementReading {
  const row = shopsRow.parse(source);
  const sale = {
    platformCode: 'MERCARI_SHOPS',
    externalSettlementId: row.明細番号,
    saleReferenceId: row.注文番号,
    productName: null,
    quantity: row.数量,
    grossAmount: row['売上（税込）'],
    feeAmount: row['販売手数料（税込）'],
    sellerShippingAmount: row['メルカリ便送料（税込）'],
    dates: {
      ordered: row.購入日,
      paid: row.支払日,
      shipped: row.発送日,
      transferred: row.売上移転日,
    },
  } as const;
  if (row.キャンセル日 === null) {
    return {
      settlements: [sale],
      awaitingDate: row.売上移転日 === null ? (row.購入日 ?? row.支払日) : null,
    };
  }
  const dates = { ...sale.dates, cancelled: row.キャンセル日 };
  return { settlements: [sale, { ...sale, kind: 'REVERSAL', dates }], awaitingDate: null };
}

const rakumaRow = z.object({
  取引日: dateIfAny,
  商品名: z.string().nullable().default(null),
  オーダーID: z.string().min(1),
  商品代金: someYen,
  販売手数料: yen,
  かんたんラクマパック利用料: yen,
});

function readRakumaRow(source: Row): SourceSettlementReading {
  const row = rakumaRow.parse(source);
  return settled({
    platformCode: 'RAKUMA',
    externalSettlementId: row.オーダーID,
    saleReferenceId: row.オーダーID,
    productName: row.商品名,
    quantity: 1,
    grossAmount: row.商品代金,
    feeAmount: row.販売手数料,
    sellerShippingAmount: row.かんたんラクマパック利用料,
    dates: { completed: row.取引日 },
  });
}

const payoutRow = z.object({ 振込の日付: japanDate, 振込金額: someYen, 振込手数料: yen });

/** Null for a row of another shape. */
export function readSourcePayout(
  source: Row,
): { readonly date: string; readonly amount: number; readonly feeAmount: number } | null {
  const { data, success } = payoutRow.safeParse(source);
  return success
    ? { date: data.振込の日付, amount: data.振込金額, feeAmount: data.振込手数料 }
    : null;
}

const yahooRow = z.object({
  取扱日: japanDate,
  決済ID: z.string().min(1),
  出品: z.string(),
  商品ID: z.string(),
  商品名: z.string(),
  決済種別: z.string(),
  '落札者/購入者の支払金額': yen,
  'Yahoo!オークション 落札システム利用料': yen,
  'Yahoo!フリマ 販売手数料': yen,
  送料: yen,
  状態: z.string(),
});

function readYahooRow(source: Row): SourceSettlementReading {
  const row = yahooRow.parse(source);
  if (row.決済種別 !== '売上') return { settlements: [], awaitingDate: null };
  if (row.状態 !== '受取済み') return { settlements: [], awaitingDate: row.取扱日 };
  return settled({
    platformCode: row.出品 === 'Yahoo!フリマ' ? 'YAHOO_FURIMA' : 'YAHOO_AUCTION',
    externalSettlementId: row.決済ID,
    saleReferenceId: row.商品ID,
    productName: row.商品名,
    quantity: 1,
    grossAmount: row['落札者/購入者の支払金額'],
    feeAmount: row['Yahoo!オークション 落札システム利用料'] + row['Yahoo!フリマ 販売手数料'],
    sellerShippingAmount: row.送料,
    dates: { completed: row.取扱日 },
  });
}

const orderedDateValue = z.union([z.int().positive().transform(japanDateOf), japanDate]);

/** Some marketplaces give the date in seconds, others as a day in words. */
export const orderedDateOf = (value: unknown): string | null =>
  orderedDateValue.safeParse(value).data ?? null;

const JAPAN_AHEAD_SECONDS = 9 * 3600;

export function japanDateOf(unixSeconds: number): string {
  return new Date((unixSeconds + JAPAN_AHEAD_SECONDS) * 1000).toISOString().slice(0, 10);
}
