import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  NO_SETTLEMENT_SOURCE_TEXT,
  SETTLEMENT_IMPORTING_TEXT,
  type SettlementImportColumnsView,
} from './settlementImportColumns.ts';
import { isSettlementImportLeftToMainPc } from './settlementImportStatuses.ts';

export enum SettlementImportSummaryKind {
  IMPORTED = 'imported',
  IMPORTING = 'importing',
  PROBLEM = 'problem',
}

export type SettlementImportSummary = {
  readonly kind: SettlementImportSummaryKind;
  readonly text: string;
  /** What the seller should know without opening the window. */
  readonly bandNotice: CustomerNotice | null;
};

/** All marketplaces in one line. */
export function describeSettlementImportSummary({
  columns,
  historyNotice,
}: SettlementImportColumnsView): SettlementImportSummary {
  const { IMPORTED, IMPORTING, PROBLEM } = SettlementImportSummaryKind;
  if (historyNotice && !isSettlementImportLeftToMainPc(historyNotice.errorNumber)) {
    return { kind: PROBLEM, text: '明細を取り込めていません', bandNotice: historyNotice };
  }
  for (const { notice, platformName } of columns) {
    if (!notice) continue;
    const text = noticeTextWithPlatformNameOf(platformName, notice.text);
    return {
      kind: PROBLEM,
      text: '取り込めなかったフリマがあります',
      bandNotice: { ...notice, text },
    };
  }
  const stateTexts = new Set(columns.map(({ stateText }) => stateText));
  if (stateTexts.has(SETTLEMENT_IMPORTING_TEXT)) {
    return { kind: IMPORTING, text: '明細を取り込み中…', bandNotice: null };
  }
  stateTexts.delete(NO_SETTLEMENT_SOURCE_TEXT);
  const [onlyText, ...otherTexts] = stateTexts;
  const text =
    onlyText === undefined || otherTexts.length > 0 ? 'フリマごとの取り込みの状況' : onlyText;
  // On another PC, the text tells how far the main PC has come, and the notice that only that one imports.
  return { kind: IMPORTED, text, bandNotice: historyNotice };
}

export function noticeTextWithPlatformNameOf(platformName: string, text: string): string {
  return text.includes(platformName) ? text : `${platformName}: ${text}`;
}
