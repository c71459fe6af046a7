import { shiftJisBytesOf } from '#local/shiftJis.ts';
import type { JournalEntry } from './journalEntries.ts';
import type { NameKind } from './taxCsvSettings.ts';

const NAME_COLUMNS: readonly (readonly [NameKind, string])[] = [
  ['DEPARTMENT', '部門'],
  ['TAG', 'タグ'],
  ['ITEM', '品目'],
  ['MEMO_TAG', 'メモタグ'],
];

const COLUMNS = [
  '取引日',
  '借方勘定科目',
  '借方補助科目',
  '借方税区分',
  '借方金額',
  '貸方勘定科目',
  '貸方補助科目',
  '貸方税区分',
  '貸方金額',
  '摘要',
  '購入日',
  ...NAME_COLUMNS.map(([, title]) => title),
];

/** A line of titles, and one for each journal entry. */
export function taxCsvFileOf(entries: readonly JournalEntry[]): Uint8Array {
  const rows = entries.map(({ amount, credit, date, debit, description, names, orderedDate }) => [
    date.replaceAll('-', '/'),
    ...[debit, credit].flatMap((account) => [
      account.ledgerAccountName,
      account.subAccountName,
      account.taxCategory,
      String(amount),
    ]),
    description.text,
    orderedDate,
    ...NAME_COLUMNS.map(([kind]) => names.get(kind) ?? ''),
  ]);
  const lines = [COLUMNS, ...rows].map((cells) => `${cells.map(cellOf).join(',')}\r\n`);
  return shiftJisBytesOf(lines.join(''));
}

function cellOf(text: string): string {
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
