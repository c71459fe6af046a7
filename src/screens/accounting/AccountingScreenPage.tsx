import { useState } from 'react';
import { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { ReadingCard } from '#screens/kit/layouts/ReadingCard.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { AccountingDashboardBand } from './AccountingDashboardBand.tsx';
import { describeAccountingPage } from './accountingPaging.ts';
import {
  type AccountingScreenPorts,
  createAccountingScreenPorts,
} from './accountingScreenPorts.ts';
import { AccountingPeriodButton } from './periods/AccountingPeriodButton.tsx';
import { AccountingPeriodWindow } from './periods/AccountingPeriodWindow.tsx';
import { SalesTrendSection } from './salesTrend/SalesTrendSection.tsx';
import { SettlementImportLine } from './settlementImport/SettlementImportLine.tsx';
import { SettlementImportProblemBand } from './settlementImport/SettlementImportProblemBand.tsx';
import { describeSettlementImportColumns } from './settlementImport/settlementImportColumns.ts';
import { PeriodTotalCardsSection } from './settlements/PeriodTotalCardsSection.tsx';
import { SettlementListSection } from './settlements/SettlementListSection.tsx';
import { describeAccountingSettlements } from './settlements/settlementsView.ts';
import { TaxExportArea } from './taxExport/TaxExportArea.tsx';
import { useAccountingScreen } from './useAccountingScreen.ts';

/** What the seller earned, by period and marketplace. */
export function AccountingScreenPage({ ports }: { readonly ports?: AccountingScreenPorts }) {
  return (
    <ScreenWithPorts ports={ports} createPorts={createAccountingScreenPorts}>
      {(usedPorts) => <AccountingScreen ports={usedPorts} />}
    </ScreenWithPorts>
  );
}

type ScreenState = ReturnType<typeof useAccountingScreen>;

function AccountingScreen({ ports }: { readonly ports: AccountingScreenPorts }) {
  const screen = useAccountingScreen(ports);
  const [isImportWindowOpen, setIsImportWindowOpen] = useState(false);
  const { page, platformsForNaming } = screen;
  const notice = page.notice ?? screen.selectedPlatformsNotice;
  const now = ports.clock.now();
  const importView = page.latestFigures && {
    columnsView: describeSettlementImportColumns(
      page.latestFigures.body.settlementImportColumns,
      screen.importStatuses,
      platformsForNaming,
      now,
    ),
    windowOpening: { isOpen: isImportWindowOpen, onOpenChange: setIsImportWindowOpen },
  };
  return (
    <div className="mx-auto flex w-full max-w-[85rem] flex-col gap-4 px-4 py-3">
      <AccountingDashboardBand periodChoice={<PeriodChoice screen={screen} now={now} />}>
        {importView && (
          <SettlementImportLine
            {...importView}
            onImportAgain={() => screen.requestImport(SettlementImportTrigger.IMPORT_AGAIN_PRESSED)}
            onRestartSourcePreparation={() =>
              screen.requestImport(SettlementImportTrigger.SOURCE_PREPARATION_RESTART_PRESSED)
            }
          />
        )}
      </AccountingDashboardBand>
      {importView && <SettlementImportProblemBand {...importView} />}
      {notice && <ReadingFailure notice={notice} onReread={screen.reread} />}
      {page.figures || !page.notice ? <Dashboard ports={ports} screen={screen} /> : null}
    </div>
  );
}

function PeriodChoice({
  screen: { choosePeriod, period, query },
  now,
}: {
  readonly screen: ScreenState;
  readonly now: Date;
}) {
  const [isOpen, setIsOpen] = useState(false);
  const shown = { period, dateKind: query.dateKind, now };
  return (
    <>
      <AccountingPeriodButton {...shown} onPress={() => setIsOpen(true)} />
      <AccountingPeriodWindow
        {...shown}
        isOpen={isOpen}
        onChoose={choosePeriod}
        onClose={() => setIsOpen(false)}
      />
    </>
  );
}

function Dashboard({
  ports,
  screen: {
    importStatuses,
    page,
    platformsForNaming,
    query,
    reread,
    salesTrend,
    setImportStatuses,
    turnToOffset,
  },
}: {
  readonly ports: AccountingScreenPorts;
  readonly screen: ScreenState;
}) {
  const { figures, latestFigures } = page;
  if (!latestFigures) return <ReadingCard text="明細を読み込み中…" />;
  const view = figures && describeAccountingSettlements(figures.body, platformsForNaming);
  return (
    <>
      {view ? (
        <PeriodTotalCardsSection settlementsView={view} />
      ) : (
        // As tall as the totals, so that the chart below stays where it is.
        <p
          role="status"
          className={cn(
            surfaceClass,
            'flex h-52.5 items-center justify-center text-sm text-ink-faint @min-[44rem]/screen:h-34.5',
          )}
        >
          読み込み中…
        </p>
      )}
      <SalesTrendSection salesTrend={salesTrend} platformsForNaming={platformsForNaming} />
      <TaxExportArea
        ports={ports}
        query={query}
        importStatuses={importStatuses}
        selectedPlatforms={platformsForNaming}
        importColumns={latestFigures.body.settlementImportColumns}
        onImported={(statuses) => {
          setImportStatuses(statuses);
          void reread();
        }}
      />
      {view && (
        <SettlementListSection
          settlementLines={view.settlementLines}
          page={describeAccountingPage(figures.query, figures.body.totalCount)}
          onPageChange={turnToOffset}
        />
      )}
    </>
  );
}
