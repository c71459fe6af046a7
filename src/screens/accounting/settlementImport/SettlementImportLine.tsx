import {
  ChevronRightIcon,
  CircleCheckIcon,
  type LucideIcon,
  RefreshCwIcon,
  TriangleAlertIcon,
} from 'lucide-react';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  OperationWindow,
  OperationWindowCloseActions,
} from '#screens/kit/windows/OperationWindow.tsx';
import {
  type SettlementImportActions,
  SettlementImportColumnsSection,
} from './SettlementImportColumnsSection.tsx';
import type { SettlementImportColumnsView } from './settlementImportColumns.ts';
import {
  describeSettlementImportSummary,
  SettlementImportSummaryKind,
} from './settlementImportSummary.ts';

/** The line and the band of the screen open the same window. */
export type SettlementImportWindowOpening = {
  readonly isOpen: boolean;
  readonly onOpenChange: (isOpen: boolean) => void;
};

export function SettlementImportLine({
  columnsView,
  windowOpening: { isOpen, onOpenChange },
  ...actions
}: SettlementImportActions & {
  readonly columnsView: SettlementImportColumnsView;
  readonly windowOpening: SettlementImportWindowOpening;
}) {
  const { kind, text } = describeSettlementImportSummary(columnsView);
  const { Icon, iconClass } = MARK_OF_KIND[kind];
  const close = () => onOpenChange(false);
  return (
    <>
      <button
        type="button"
        aria-haspopup="dialog"
        data-settlement-import={kind}
        onClick={() => onOpenChange(true)}
        className={cn(
          buttonQuietClass,
          'whitespace-normal tabular-nums',
          kind === SettlementImportSummaryKind.PROBLEM && 'font-semibold text-warning',
        )}
      >
        <Icon aria-hidden="true" className={iconClass} />
        {text}
        <ChevronRightIcon aria-hidden="true" className="text-mark" />
      </button>
      <OperationWindow
        isOpen={isOpen}
        onClose={close}
        title="明細の取り込み"
        description="会計画面を開いたときと、CSV を出力する前に、前回から今日までの明細を取り込みます。"
      >
        <SettlementImportColumnsSection view={columnsView} {...actions} />
        <OperationWindowCloseActions onClose={close} />
      </OperationWindow>
    </>
  );
}

const MARK_OF_KIND: Readonly<
  Record<SettlementImportSummaryKind, { readonly Icon: LucideIcon; readonly iconClass: string }>
> = {
  [SettlementImportSummaryKind.IMPORTED]: { Icon: CircleCheckIcon, iconClass: 'text-mark' },
  [SettlementImportSummaryKind.IMPORTING]: {
    Icon: RefreshCwIcon,
    iconClass: 'text-accent motion-safe:animate-spin',
  },
  [SettlementImportSummaryKind.PROBLEM]: { Icon: TriangleAlertIcon, iconClass: 'text-warning' },
};
