import { SettlementImportStatusKind } from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import type { TaxExportRequest } from '#screens/catalogue/accounting/taxExportRequest.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { PeriodQuery } from '../periodFigures.ts';
import type { SettlementImportStatuses } from '../settlementImport/settlementImportStatuses.ts';
import type { OptionFeeQuestion } from './optionFeeQuestion.ts';
import type { TaxExportRefusalView } from './taxExportRefusal.ts';
import type { TaxExportResultView } from './taxExportResult.ts';

export enum TaxExportStateKind {
  IDLE = 'IDLE',
  RUNNING = 'RUNNING',
  /** Only the seller can say where the fees of marketplace options belong. */
  ASKING_OPTION_FEE = 'ASKING_OPTION_FEE',
  DONE = 'DONE',
  REFUSED = 'REFUSED',
  FAILED = 'FAILED',
}

export type AskingOptionFee = {
  readonly kind: TaxExportStateKind.ASKING_OPTION_FEE;
  readonly question: OptionFeeQuestion;
  /** The refused request, to be sent again with the seller's answer. */
  readonly request: TaxExportRequest;
  readonly importStatuses: SettlementImportStatuses;
  /** Why the last answer can't be used. */
  readonly refusalNotice: CustomerNotice | null;
  readonly isSending: boolean;
};

/** How far the export of a period is, or what became of the last one. */
export type TaxExportState =
  | { readonly kind: TaxExportStateKind.IDLE }
  | AskingOptionFee
  | ({
      /** The exported period. The seller may look at another one by now. */
      readonly request: PeriodQuery;
    } & (
      | { readonly kind: TaxExportStateKind.RUNNING; readonly runningText: string }
      | {
          readonly kind: TaxExportStateKind.DONE;
          readonly resultView: TaxExportResultView;
          readonly unsavedFilesNotice: CustomerNotice | null;
        }
      | { readonly kind: TaxExportStateKind.REFUSED; readonly refusalView: TaxExportRefusalView }
      | { readonly kind: TaxExportStateKind.FAILED; readonly notice: CustomerNotice }
    ));

export const TAX_EXPORT_NOT_RUNNING: TaxExportState = { kind: TaxExportStateKind.IDLE };

export function isTaxExportRunning(state: TaxExportState): boolean {
  return (
    state.kind === TaxExportStateKind.RUNNING ||
    (state.kind === TaxExportStateKind.ASKING_OPTION_FEE && state.isSending)
  );
}

/** The marketplaces tell the days of purchase one by one, which takes long. */
export function taxExportRunningTextOf(statuses: SettlementImportStatuses | null): string {
  const leftCounts = [...(statuses?.statusesByPlatform.values() ?? [])].flatMap((status) =>
    status.kind === SettlementImportStatusKind.IMPORTING
      ? (status.orderedDatesLeftCount ?? [])
      : [],
  );
  if (leftCounts.length === 0) return '明細を取り込んでから出力しています…';
  const leftCount = leftCounts.reduce((sum, count) => sum + count, 0);
  return `購入日を読んでいます（残り ${leftCount} 件）。読み終わると出力します。`;
}
