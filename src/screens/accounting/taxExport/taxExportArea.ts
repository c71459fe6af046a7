import { TaxCsvSettingsReading } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import { isSamePeriod, type PeriodQuery } from '../periodFigures.ts';
import { periodRangeTextOf, settlementDateKindLabelOf } from '../periods/accountingPeriod.ts';
import {
  isSettlementImportLeftToMainPc,
  type SettlementImportStatuses,
} from '../settlementImport/settlementImportStatuses.ts';
import { type TaxExportState, TaxExportStateKind } from './taxExportState.ts';

export const SHIPPING_FEE_PAID_OUTSIDE_PLATFORM_NOTE_TEXT =
  'フリマの外でお支払いになった送料（ご自身で手配した発送など）は含まれません。';

/** What the seller can do now, and what has to be waited for. */
export type TaxExportControls = {
  readonly isTaxSoftwareChoosable: boolean;
  readonly isExportable: boolean;
  readonly settingsWait: { readonly text: string; readonly canReread: boolean } | null;
};

export function exportTargetTextOf(
  query: PeriodQuery,
  /** Null while nobody has told of the imports. */
  importStatuses: SettlementImportStatuses | null,
): string {
  const unavailableNumber = importStatuses?.historyReadingErrorNumber;
  const importText =
    unavailableNumber && isSettlementImportLeftToMainPc(unavailableNumber)
      ? '明細の取り込みはメイン PC の Selvio で行います。'
      : '出力の前に、明細を取り込みます。';
  return `${periodTextOf(query)}の明細を出力します。${importText}`;
}

/** What an export came to stays while the seller looks at another period. Then it says which one it is of. */
export function otherExportedPeriodTextOf(
  state: TaxExportState,
  shown: PeriodQuery,
): string | null {
  const { ASKING_OPTION_FEE, IDLE } = TaxExportStateKind;
  return state.kind === IDLE ||
    state.kind === ASKING_OPTION_FEE ||
    isSamePeriod(state.request, shown)
    ? null
    : `${periodTextOf(state.request)}の出力`;
}

export function taxExportControlsOf({
  isExportRunning,
  isSavingSoftware,
  settingsReading,
}: {
  readonly settingsReading: TaxCsvSettingsReading;
  readonly isSavingSoftware: boolean;
  readonly isExportRunning: boolean;
}): TaxExportControls {
  switch (settingsReading) {
    case TaxCsvSettingsReading.READ:
      return {
        isTaxSoftwareChoosable: !isSavingSoftware,
        // Until the choice is saved, nobody knows for which software the files would be.
        isExportable: !isExportRunning && !isSavingSoftware,
        settingsWait: null,
      };
    case TaxCsvSettingsReading.READING:
      return waitingControls(
        '科目と摘要の設定を読み込んでいます。読み込みが終わると出力できます。',
        false,
      );
    case TaxCsvSettingsReading.NOT_READ:
      return waitingControls('科目と摘要の設定を読み込めなかったため、出力できません。', true);
  }
}

function periodTextOf(query: PeriodQuery): string {
  return `${periodRangeTextOf(query, null)}（基準日: ${settlementDateKindLabelOf(query.dateKind)}）`;
}

function waitingControls(text: string, canReread: boolean): TaxExportControls {
  return { isTaxSoftwareChoosable: false, isExportable: false, settingsWait: { text, canReread } };
}
