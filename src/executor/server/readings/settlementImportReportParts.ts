export type SettlementImportReportPartLimits = {
  readonly maxSettlementCount: number;
  /** The part's settlements, counted as one JSON array. */
  readonly maxSettlementsBytes: number;
};

export const SETTLEMENT_IMPORT_REPORT_PART_LIMITS: SettlementImportReportPartLimits = {
  maxSettlementCount: 5000,
  maxSettlementsBytes: 4 * 1024 * 1024,
};

const BRACKETS_BYTES = 2;
const COMMA_BYTES = 1;

/** One settlement beyond the limit makes a part alone. No settlements make one empty part. */
export function settlementImportReportPartsOf<Settlement>(
  settlements: readonly Settlement[],
  limits = SETTLEMENT_IMPORT_REPORT_PART_LIMITS,
): readonly (readonly Settlement[])[] {
  const encoder = new TextEncoder();
  let part: Settlement[] = [];
  let partBytes = BRACKETS_BYTES;
  const parts = [part];
  for (const settlement of settlements) {
    const settlementBytes = encoder.encode(JSON.stringify(settlement)).length;
    const isFull =
      part.length >= limits.maxSettlementCount ||
      partBytes + COMMA_BYTES + settlementBytes > limits.maxSettlementsBytes;
    if (part.length > 0 && isFull) {
      part = [];
      parts.push(part);
      partBytes = BRACKETS_BYTES;
    }
    partBytes += settlementBytes + (part.length > 0 ? COMMA_BYTES : 0);
    part.push(settlement);
  }
  return parts;
}
