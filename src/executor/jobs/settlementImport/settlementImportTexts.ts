import { SettlementImportGuidance } from './settlementImportStatus.ts';

export const SETTLEMENT_IMPORT_BEING_FIXED_TEXT = 'Selvio 側で対応中です';

/** Null where the error's own text says it. */
export function settlementImportGuidanceTextOf(
  guidance: SettlementImportGuidance,
  platformName: string,
): string | null {
  switch (guidance) {
    case SettlementImportGuidance.IMPORT_AGAIN:
      return 'もう一度取り込む';
    case SettlementImportGuidance.LOG_IN_AGAIN:
      return `${platformName}に再ログインすると取り込みます`;
    case SettlementImportGuidance.BEING_FIXED:
      return SETTLEMENT_IMPORT_BEING_FIXED_TEXT;
    case SettlementImportGuidance.NOT_AVAILABLE:
      return 'このフリマの売上の明細は取れません';
    case SettlementImportGuidance.SOURCE_BEING_PREPARED:
      return `${platformName}の売上レポートを作成中です。作成には数十分かかる場合があります。時間をおいてから「もう一度取り込む」を押してください。`;
    case SettlementImportGuidance.REFUSED_BY_SERVER:
      return null;
  }
}

/** Takes a Japan date, "YYYY-MM-DD". */
export function unreachablePeriodTextOf(japanDate: string): string {
  return `${japanDate.slice(0, 4)}年${Number(japanDate.slice(5, 7))}月より前の分はもう取れません`;
}
