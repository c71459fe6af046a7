import { useState } from 'react';
import type { TaxCsvFieldRefusal } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  JournalLineRole,
  LEDGER_ACCOUNT_NAME_TARGET,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { taxSettingSummaryOf } from '#screens/catalogue/settings/taxSetting.ts';
import type { TaxCsvSettingPort } from '#screens/server/accounting/taxCsvSettingServer.ts';
import type { PeriodQuery } from '../periodFigures.ts';
import type { SettlementImportStatuses } from '../settlementImport/settlementImportStatuses.ts';
import { describePayoutFeeWindow, payoutFeeSettingSummaryOf } from '../taxCsv/payoutFeeLine.ts';
import { TaxCsvSettingWindow } from '../taxCsv/TaxCsvSettingWindow.tsx';
import {
  descriptionLineToChangeOf,
  outputLinesSummaryOf,
  SETTING_LINE_READING_SUMMARY,
  SETTING_LINE_UNREAD_SUMMARY,
} from '../taxCsv/taxCsvSettingTexts.ts';
import { useTaxCsvSettings } from '../taxCsv/useTaxCsvSettings.ts';
import { OptionFeeQuestionWindow } from './OptionFeeQuestionWindow.tsx';
import { PayoutFeeWindow } from './PayoutFeeWindow.tsx';
import { TaxExportSection } from './TaxExportSection.tsx';
import { TaxSettingWindow } from './TaxSettingWindow.tsx';
import { TaxSoftwareSwitchWindow } from './TaxSoftwareSwitchWindow.tsx';
import {
  exportTargetTextOf,
  otherExportedPeriodTextOf,
  taxExportControlsOf,
} from './taxExportArea.ts';
import type { TaxExportPorts, TaxExportRun, TaxExportStarter } from './taxExportRun.ts';
import { TaxExportStateKind } from './taxExportState.ts';
import { type BookSettingsPort, sellerTaxSettingOf, useBookSettings } from './useBookSettings.ts';
import { useTaxExport } from './useTaxExport.ts';

export type TaxExportAreaPorts = TaxExportPorts & {
  readonly taxExportRun: TaxExportRun;
  readonly taxCsvSettingPort: TaxCsvSettingPort;
  readonly bookSettingsPort: BookSettingsPort;
};

type CsvWindowOpening = {
  readonly openingJournalLineRole: JournalLineRole | null;
  readonly openingFieldRefusal?: TaxCsvFieldRefusal;
};

/** The period as files for the seller's tax software, and all that shapes them. */
export function TaxExportArea({
  query,
  importStatuses,
  ...starter
}: Omit<TaxExportStarter, 'ports'> & {
  readonly ports: TaxExportAreaPorts;
  readonly query: PeriodQuery;
  readonly importStatuses: SettlementImportStatuses | null;
}) {
  const { ports, selectedPlatforms } = starter;
  const { bookSettingsPort, taxCsvSettingPort } = ports;
  const taxExport = useTaxExport(ports.taxExportRun, starter, query);
  const csv = useTaxCsvSettings(taxCsvSettingPort);
  const books = useBookSettings(bookSettingsPort);
  const [isTaxSettingOpen, setIsTaxSettingOpen] = useState(false);
  const [isPayoutFeeOpen, setIsPayoutFeeOpen] = useState(false);
  const [csvWindowOpening, setCsvWindowOpening] = useState<CsvWindowOpening | null>(null);
  const { taxExportState } = taxExport;
  const taxSetting = sellerTaxSettingOf(books.shown.settings);
  const { includesPayoutFeesInAccounting = null } = books.shown.settings;
  // Another software may have been chosen during the export. Its accounts and limits don't fit the question.
  const askedSettings =
    taxExportState.kind === TaxExportStateKind.ASKING_OPTION_FEE &&
    taxExportState.request.taxSoftware === csv.settings?.taxSoftware
      ? csv.settings
      : null;
  const unreadSummaryOf = (notice: CustomerNotice | null) =>
    notice ? SETTING_LINE_UNREAD_SUMMARY : SETTING_LINE_READING_SUMMARY;
  const openCsvWindow = (openingJournalLineRole: JournalLineRole | null) =>
    setCsvWindowOpening({ openingJournalLineRole });
  return (
    <>
      <TaxExportSection
        exportTargetText={exportTargetTextOf(query, importStatuses)}
        taxSoftware={csv.taxSoftware}
        controls={taxExportControlsOf({
          settingsReading: csv.settingsReading,
          isSavingSoftware: csv.isSavingSoftware,
          isExportRunning: taxExportState.kind === TaxExportStateKind.RUNNING,
        })}
        taxSettingSummary={
          taxSetting ? taxSettingSummaryOf(taxSetting) : unreadSummaryOf(books.notice)
        }
        taxCsvSettingSummary={
          csv.settings ? outputLinesSummaryOf(csv.settings) : unreadSummaryOf(csv.settingsNotice)
        }
        payoutFeeSettingSummary={payoutFeeSettingSummaryOf(
          books.isRead ? books.shown.settings : null,
          books.notice !== null,
        )}
        notices={[csv.softwareNotice, books.notice, csv.settingsNotice]}
        taxExportState={taxExportState}
        otherExportedPeriodText={otherExportedPeriodTextOf(taxExportState, query)}
        onChooseTaxSoftware={csv.chooseTaxSoftware}
        onOpenTaxSetting={() => setIsTaxSettingOpen(true)}
        onOpenTaxCsvSetting={() => openCsvWindow(null)}
        onOpenPayoutFeeSetting={() => setIsPayoutFeeOpen(includesPayoutFeesInAccounting !== null)}
        onOpenDescriptionSetting={() =>
          openCsvWindow(csv.settings && descriptionLineToChangeOf(csv.settings))
        }
        onRereadSettings={() => Promise.all([csv.rereadSettings(), books.reread()])}
        onSaveFile={({ fileInBase64, fileName }) =>
          void ports.fileSaving.saveTaxExportFile(fileName, fileInBase64)
        }
        onExport={() => void taxExport.exportForTaxSoftware(csv.taxSoftware)}
        onFixRefusedLine={({ journalLineRole, settingField }, notice) =>
          setCsvWindowOpening({
            openingJournalLineRole: journalLineRole,
            openingFieldRefusal: { journalLineRole, settingField, nameKind: null, notice },
          })
        }
      />
      {taxExportState.kind === TaxExportStateKind.ASKING_OPTION_FEE && (
        <OptionFeeQuestionWindow
          asking={taxExportState}
          ledgerAccountCandidates={
            askedSettings?.ledgerAccountCandidates.get(JournalLineRole.OPTION_FEE) ?? []
          }
          ledgerAccountMaxLength={
            askedSettings?.nameMaxLengths.get(LEDGER_ACCOUNT_NAME_TARGET) ?? null
          }
          selectedPlatforms={selectedPlatforms}
          onAnswer={(decision) => void taxExport.answerOptionFee(taxExportState, decision)}
          onCancel={taxExport.cancelOptionFee}
        />
      )}
      <TaxSoftwareSwitchWindow
        confirmation={csv.pendingSwitch?.confirmation ?? null}
        onConfirm={() => void csv.confirmSwitch()}
        onCancel={csv.cancelSwitch}
      />
      <TaxSettingWindow
        isOpen={isTaxSettingOpen}
        shown={books.shown}
        readingNotice={books.notice}
        editSellerTaxSetting={bookSettingsPort.editSellerTaxSetting}
        onClose={() => setIsTaxSettingOpen(false)}
      />
      <PayoutFeeWindow
        isOpen={isPayoutFeeOpen}
        view={describePayoutFeeWindow(
          selectedPlatforms,
          csv.settings?.payoutFeeLine?.line.ledgerAccountName ?? null,
        )}
        shown={books.shown}
        editAccountingInclusion={bookSettingsPort.editAccountingInclusion}
        onClose={() => setIsPayoutFeeOpen(false)}
      />
      {csvWindowOpening && (
        <TaxCsvSettingWindow
          {...csvWindowOpening}
          server={taxCsvSettingPort}
          reading={csv.reading}
          selectedPlatforms={selectedPlatforms}
          includesPayoutFeesInAccounting={includesPayoutFeesInAccounting}
          onClose={() => setCsvWindowOpening(null)}
        />
      )}
    </>
  );
}
