/** What asked for an import of settlements. */
export enum SettlementImportTrigger {
  ACCOUNTING_SCREEN_OPENED = 'ACCOUNTING_SCREEN_OPENED',
  BEFORE_TAX_EXPORT = 'BEFORE_TAX_EXPORT',
  IMPORT_AGAIN_PRESSED = 'IMPORT_AGAIN_PRESSED',
  SOURCE_PREPARATION_RESTART_PRESSED = 'SOURCE_PREPARATION_RESTART_PRESSED',
}

export function isSettlementImportTrigger(value: unknown): value is SettlementImportTrigger {
  return Object.values<unknown>(SettlementImportTrigger).includes(value);
}
