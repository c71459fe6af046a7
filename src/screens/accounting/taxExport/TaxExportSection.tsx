import { DownloadIcon } from 'lucide-react';
import { useId } from 'react';
import { taxSoftwareNameOf } from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TaxExportFile } from '#screens/catalogue/accounting/taxExportRequest.ts';
import { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import {
  SummaryOpeningKind,
  SummaryPlacement,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { ChoiceSettingsActionStack } from '#screens/kit/choiceFields/ChoiceSettingsActionStack.tsx';
import { SegmentedChoice } from '#screens/kit/choiceFields/SegmentedChoice.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { PAYOUT_FEE_SETTING_NAME } from '../taxCsv/payoutFeeLine.ts';
import { InfoNote } from './InfoNote.tsx';
import { TaxExportResult } from './TaxExportResult.tsx';
import {
  SHIPPING_FEE_PAID_OUTSIDE_PLATFORM_NOTE_TEXT,
  type TaxExportControls,
} from './taxExportArea.ts';
import type { RefusedJournalLine } from './taxExportRefusal.ts';
import { type TaxExportState, TaxExportStateKind } from './taxExportState.ts';

type OutcomeInputs = {
  readonly taxExportState: TaxExportState;
  readonly onSaveFile: (file: TaxExportFile) => void;
  readonly onOpenDescriptionSetting: () => void;
  readonly onFixRefusedLine: (line: RefusedJournalLine, notice: CustomerNotice) => void;
};

export type TaxExportSectionInputs = OutcomeInputs & {
  readonly exportTargetText: string;
  readonly taxSoftware: TaxSoftware;
  readonly controls: TaxExportControls;
  readonly taxSettingSummary: string;
  readonly taxCsvSettingSummary: string;
  /** Null where there is no such setting. */
  readonly payoutFeeSettingSummary: string | null;
  /** Set when the export was of another period than the one shown. */
  readonly otherExportedPeriodText: string | null;
  /** What of the settings could not be read or saved. */
  readonly notices: readonly (CustomerNotice | null)[];
  readonly onChooseTaxSoftware: (taxSoftware: TaxSoftware) => void;
  readonly onOpenTaxSetting: () => void;
  readonly onOpenTaxCsvSetting: () => void;
  readonly onOpenPayoutFeeSetting: () => void;
  readonly onRereadSettings: () => unknown;
  readonly onExport: () => void;
};

const HEADING = '申告ソフト向けの CSV';

export function TaxExportSection({
  controls: { isExportable, isTaxSoftwareChoosable, settingsWait },
  ...inputs
}: TaxExportSectionInputs) {
  const headingId = useId();
  return (
    <section aria-labelledby={headingId} className={cn(surfaceClass, 'p-4')}>
      <div className="flex max-w-3xl flex-col gap-4">
        <div className="flex flex-col gap-1">
          <div className="flex items-center gap-1">
            <h2 id={headingId} className="text-sm font-semibold">
              {HEADING}
            </h2>
            <InfoHint label={HEADING}>
              弥生・freee・マネーフォワードに取り込める形の CSV
              を出力します。寄付の科目と税区分は「税の設定」、出力する行と勘定科目・摘要は「科目と摘要」で決まります。
            </InfoHint>
          </div>
          <p className="text-sm leading-6 text-ink-soft">{inputs.exportTargetText}</p>
        </div>
        <ChoiceSettingsActionStack
          choice={
            <SegmentedChoice
              label="申告ソフト"
              options={SOFTWARE_OPTIONS}
              chosenValue={inputs.taxSoftware}
              isDisabled={!isTaxSoftwareChoosable}
              onChoose={inputs.onChooseTaxSoftware}
            />
          }
          settings={
            <SummaryLineList listLabel={`${HEADING}の設定`}>
              <SettingLine
                label="税の設定"
                summary={inputs.taxSettingSummary}
                onPress={inputs.onOpenTaxSetting}
              />
              <SettingLine
                label="科目と摘要"
                summary={inputs.taxCsvSettingSummary}
                onPress={inputs.onOpenTaxCsvSetting}
              />
              {inputs.payoutFeeSettingSummary !== null && (
                <SettingLine
                  label={PAYOUT_FEE_SETTING_NAME}
                  summary={inputs.payoutFeeSettingSummary}
                  onPress={inputs.onOpenPayoutFeeSetting}
                />
              )}
            </SummaryLineList>
          }
          action={
            <button
              type="button"
              disabled={!isExportable}
              onClick={inputs.onExport}
              className={cn(buttonPrimaryClass, buttonSizeClass.large)}
            >
              <DownloadIcon aria-hidden="true" />
              CSV を出力する
            </button>
          }
        />
        <InfoNote text={SHIPPING_FEE_PAID_OUTSIDE_PLATFORM_NOTE_TEXT} />
        {settingsWait && (
          <div role="status" className="flex flex-wrap items-center gap-3">
            <InfoNote text={settingsWait.text} />
            {settingsWait.canReread && (
              <OperationButton className={smallButtonClass} onPress={inputs.onRereadSettings}>
                もう一度読み込む
              </OperationButton>
            )}
          </div>
        )}
        {inputs.notices.map(
          (notice, position) =>
            // biome-ignore lint/suspicious/noArrayIndexKey: each notice has its place
            notice && <ScreenNoticeLine key={position} notice={notice} />,
        )}
        {inputs.otherExportedPeriodText && (
          <p className="text-sm font-semibold">{inputs.otherExportedPeriodText}</p>
        )}
        <Outcome {...inputs} />
      </div>
    </section>
  );
}

const smallButtonClass = cn(buttonSecondaryClass, buttonSizeClass.small);

const SOFTWARE_OPTIONS = Object.values(TaxSoftware).map((taxSoftware) => ({
  value: taxSoftware,
  label: taxSoftwareNameOf(taxSoftware),
}));

function SettingLine({
  label,
  summary,
  onPress,
}: {
  readonly label: string;
  readonly summary: string;
  readonly onPress: () => void;
}) {
  return (
    <SummaryLine
      label={label}
      summary={summary}
      summaryPlacement={SummaryPlacement.BESIDE_LABEL_WRAPPING}
      opening={{ kind: SummaryOpeningKind.PRESS, onPress }}
    />
  );
}

function Outcome({
  taxExportState,
  onFixRefusedLine,
  onOpenDescriptionSetting,
  onSaveFile,
}: OutcomeInputs) {
  switch (taxExportState.kind) {
    case TaxExportStateKind.IDLE:
    case TaxExportStateKind.ASKING_OPTION_FEE:
      return null;
    case TaxExportStateKind.RUNNING:
      return (
        <p role="status" className="text-sm text-accent">
          {taxExportState.runningText}
        </p>
      );
    case TaxExportStateKind.DONE:
      return (
        <TaxExportResult
          resultView={taxExportState.resultView}
          unsavedFilesNotice={taxExportState.unsavedFilesNotice}
          onSaveFile={onSaveFile}
          onOpenDescriptionSetting={onOpenDescriptionSetting}
        />
      );
    case TaxExportStateKind.REFUSED: {
      const { lineToFix, notice } = taxExportState.refusalView;
      return (
        <div className="flex flex-col items-start gap-2">
          <ScreenNoticeLine notice={notice} />
          {lineToFix && (
            <button
              type="button"
              className={smallButtonClass}
              onClick={() => onFixRefusedLine(lineToFix, notice)}
            >
              科目と摘要を直す
            </button>
          )}
        </div>
      );
    }
    case TaxExportStateKind.FAILED:
      return <ScreenNoticeLine notice={taxExportState.notice} />;
  }
}
