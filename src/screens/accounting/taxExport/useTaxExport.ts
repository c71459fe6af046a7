import { useSyncExternalStore } from 'react';
import type { TaxExportRequest } from '#screens/catalogue/accounting/taxExportRequest.ts';
import type { PeriodQuery } from '../periodFigures.ts';
import type { OptionFeeDecision } from './optionFeeQuestion.ts';
import type { TaxExportRun, TaxExportStarter } from './taxExportRun.ts';
import type { AskingOptionFee } from './taxExportState.ts';

/** An export goes on without the screen, and shows again when the screen opens next. */
export function useTaxExport(
  run: TaxExportRun,
  starter: TaxExportStarter,
  { dateKind, periodFrom, periodTo }: PeriodQuery,
) {
  return {
    taxExportState: useSyncExternalStore(run.subscribe, run.readState),
    exportForTaxSoftware: (taxSoftware: TaxExportRequest['taxSoftware']) =>
      run.exportForTaxSoftware(starter, { taxSoftware, dateKind, periodFrom, periodTo }),
    answerOptionFee: (asking: AskingOptionFee, decision: OptionFeeDecision) =>
      run.answerOptionFee(starter, asking, decision),
    cancelOptionFee: run.cancelAsking,
  };
}
