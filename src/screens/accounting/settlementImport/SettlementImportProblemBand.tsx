import {
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { isErrorNumberAppended } from '#screens/catalogue/notices/noticeTextPolicy.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import type { SettlementImportWindowOpening } from './SettlementImportLine.tsx';
import type { SettlementImportColumnsView } from './settlementImportColumns.ts';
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
  return (
    <NoticeBand
      tone={NoticeBandTone.ATTENTION}
      text={bandNotice.text}
      {...(isErrorNumberAppended(bandNotice) && { errorNumber: bandNotice.errorNumber })}
      pressing={{
        kind: NoticeBandPressingKind.OPENS_DETAIL,
        label: '詳しく',
        onOpen: () => windowOpening.onOpenChange(true),
      }}
    />
  );
}
