import type { SettlementSourceRead } from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { bytesOfBase64 } from '#executor/platformSessions/requests/base64Bytes.ts';
import { shiftJisTextOf } from '#executor/platforms/answerValues/answerTexts.ts';
import { csvRowsOf } from '#executor/platforms/answerValues/csvRows.ts';

const REQUIRED_HEADINGS = [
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
] as const;

export function salesReportBytesOf(base64: string): Uint8Array | null {
  try {
    return bytesOfBase64(base64);
  } catch {
    return null;
  }
}

/** All or nothing: a row that was left out would be money that is missing in the accounts. */
export function sourceSettlementsOfSalesReport(
  reportBytes: Uint8Array,
): SettlementSourceRead['sourceSettlements'] | null {
  const [headings, ...rows] = csvRowsOf(shiftJisTextOf(reportBytes)) ?? [];
  if (!headings || !REQUIRED_HEADINGS.every((heading) => headings.includes(heading))) return null;
  if (rows.some(({ length }) => length !== headings.length)) return null;
  return rows.map((values) =>
    Object.fromEntries(headings.map((heading, index) => [heading, values[index]])),
  );
}
