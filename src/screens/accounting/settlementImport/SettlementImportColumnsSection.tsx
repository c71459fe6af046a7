import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';
import { PlatformChip } from '#screens/kit/platforms/PlatformLogo.tsx';
import { platformLoginButtonOf } from '#screens/session/platformLogin/platformLogin.ts';
import { useLoginWindowOpening } from '#screens/session/platformLogin/useLoginWindowOpening.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  type SettlementImportColumnsView,
  type SettlementImportColumnView,
  SOURCE_PREPARATION_RESTART_BUTTON_TEXT,
} from './settlementImportColumns.ts';

export type SettlementImportActions = {
  readonly onImportAgain: () => unknown;
  /** Has the marketplace write its sales report anew. */
  readonly onRestartSourcePreparation: () => unknown;
};

const buttonClass = cn(buttonSecondaryClass, buttonSizeClass.medium);

export function SettlementImportColumnsSection({
  view: { columns, historyNotice, isImportAgainShown },
  onImportAgain,
  onRestartSourcePreparation,
}: SettlementImportActions & { readonly view: SettlementImportColumnsView }) {
  return (
    <div className="flex flex-col items-start gap-3">
      {historyNotice && <ScreenNoticeLine notice={historyNotice} />}
      <ul className={cn(surfaceClass, 'w-full divide-y divide-line')}>
        {columns.map((column) => (
          <ColumnLine key={column.platformCode} column={column} />
        ))}
      </ul>
      {(isImportAgainShown || columns.some((column) => column.isImportAgainShown)) && (
        <OperationButton className={buttonClass} onPress={onImportAgain}>
          もう一度取り込む
        </OperationButton>
      )}
      {columns.some((column) => column.isSourcePreparationRestartShown) && (
        <OperationButton className={buttonClass} onPress={onRestartSourcePreparation}>
          {SOURCE_PREPARATION_RESTART_BUTTON_TEXT}
        </OperationButton>
      )}
    </div>
  );
}

function ColumnLine({ column }: { readonly column: SettlementImportColumnView }) {
  return (
    <li className="flex flex-col items-start gap-1.5 px-4 py-3 text-sm">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <PlatformChip platform={column} />
        <span className="tabular-nums">{column.stateText}</span>
        {column.beingFixedText && (
          <span className="font-medium text-warning">{column.beingFixedText}</span>
        )}
      </div>
      {column.notice && (
        <ScreenNoticeLine
          notice={column.notice}
          tone={column.isLoginShown ? 'warning' : 'danger'}
        />
      )}
      {column.isLoginShown && <LoginButton platformCode={column.platformCode} />}
      {column.tallyText && (
        <p className="text-xs text-ink-faint tabular-nums">{column.tallyText}</p>
      )}
      {column.unreachablePeriodText && (
        <p className="text-warning">{column.unreachablePeriodText}</p>
      )}
    </li>
  );
}

function LoginButton({ platformCode }: { readonly platformCode: string }) {
  const { platformLoginPort } = useScreenHost();
  const { isOpening, notice, openLogin } = useLoginWindowOpening(platformLoginPort, platformCode);
  if (!platformLoginPort) return null;
  const { isDisabled, label } = platformLoginButtonOf(isOpening);
  return (
    <>
      <button type="button" disabled={isDisabled} onClick={openLogin} className={buttonClass}>
        {label}
      </button>
      {notice && <ScreenNoticeLine notice={notice} />}
    </>
  );
}
