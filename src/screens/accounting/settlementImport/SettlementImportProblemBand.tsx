import {
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { isErrorNumberAppended } from '#screens/catalogue/notices/noticeTextPolicy.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import type { SettlementImportWindowOpening } from './SettlementImportLine.tsx';
import type { SettlementImportColumnsView } from './settlementImportColumns.ts';
import { isSettlementImportLeftToMainPc } from './settlementImportStatuses.ts';
import { describeSettlementImportSummary } from './settlementImportSummary.ts';

export function SettlementImportProblemBand({
  columnsView,
  windowOpening,
}: {
  readonly columnsView: SettlementImportColumnsView;
  readonly windowOpening: SettlementImportWindowOpening;
}) {
  const { bandNotice } = describeSettlementImportSummary(columnsView);
  if (!bandNotice) return null;
  const errorNumber = isErrorNumberAppended(bandNotice) ? bandNotice.errorNumber : undefined;
  return (
    <NoticeBand
      // That the main PC imports instead of this one is no fault.
      {...(isSettlementImportLeftToMainPc(bandNotice.errorNumber)
        ? { tone: NoticeBandTone.PLAIN }
        : { tone: NoticeBandTone.ATTENTION, errorNumber })}
      text={bandNotice.text}
      pressing={{
        kind: NoticeBandPressingKind.OPENS_DETAIL,
        label: 'くわしく',
        onOpen: () => windowOpening.onOpenChange(true),
      }}
    />
  );
}
