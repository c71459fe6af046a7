import { TriangleAlertIcon } from 'lucide-react';
import type { TaxExportFile } from '#screens/catalogue/accounting/taxExportRequest.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { noticeTextWithPlatformNameOf } from '../settlementImport/settlementImportSummary.ts';
import { InfoNote } from './InfoNote.tsx';
import type { TaxExportImportProblem, TaxExportResultView } from './taxExportResult.ts';

export function TaxExportResult({
  resultView,
  unsavedFilesNotice,
  onSaveFile,
  onOpenDescriptionSetting,
}: {
  readonly resultView: TaxExportResultView;
  readonly unsavedFilesNotice: CustomerNotice | null;
  readonly onSaveFile: (file: TaxExportFile) => void;
  readonly onOpenDescriptionSetting: () => void;
}) {
  const { files, omittedDescriptionWarning } = resultView;
  return (
    <div className="flex flex-col items-start gap-2 text-sm">
      {resultView.summaryLines.map((line) => (
        <p key={line}>{line}</p>
      ))}
      {files.map((file) => (
        <button
          key={file.fileName}
          type="button"
          onClick={() => onSaveFile(file)}
          className={cn(
            buttonLinkClass,
            '-ml-2 text-left font-mono text-xs wrap-anywhere whitespace-normal',
          )}
        >
          {file.fileName}
        </button>
      ))}
      {/* A browser may hold back all files but the first, and tells nobody. */}
      {files.length > 1 && !unsavedFilesNotice && (
        <InfoNote text="保存されていないファイルは、名前を押すと保存します。" />
      )}
      {resultView.overlapWarnings.map((warning) => (
        <p key={warning} className="text-warning">
          {warning}
        </p>
      ))}
      {resultView.importProblems.map((problem) => (
        <ImportProblem key={`${problem.platformName} ${problem.text}`} problem={problem} />
      ))}
      <Note text={resultView.shortenedDescriptionNote} />
      {omittedDescriptionWarning && (
        <div
          role="status"
          className="flex w-full flex-col items-start gap-1 rounded-lg border border-warning-line bg-warning-ground px-3 py-2 text-warning"
        >
          <p className="flex items-start gap-1.5 font-medium">
            <TriangleAlertIcon aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
            {omittedDescriptionWarning.headline}
          </p>
          {omittedDescriptionWarning.fieldLines.map((line) => (
            <p key={line} className="text-xs">
              {line}
            </p>
          ))}
          <button
            type="button"
            onClick={onOpenDescriptionSetting}
            className={cn(buttonLinkClass, '-ml-2')}
          >
            摘要の書式を変更する
          </button>
        </div>
      )}
      <Note text={resultView.removedCharacterNote} />
      <Note text={resultView.optionFeeNote} />
      <Note text={resultView.orderedDateShortfallNote} />
      {unsavedFilesNotice && <ScreenNoticeLine notice={unsavedFilesNotice} textSize="reading" />}
    </div>
  );
}

function Note({ text }: { readonly text: string | null }) {
  return text !== null && <InfoNote text={text} />;
}

function ImportProblem({
  problem: { errorNumber, platformName, text },
}: {
  readonly problem: TaxExportImportProblem;
}) {
  const namedText = noticeTextWithPlatformNameOf(platformName, text);
  return errorNumber === null ? (
    <p className="text-warning">{namedText}</p>
  ) : (
    <ScreenNoticeLine notice={{ text: namedText, errorNumber }} tone="warning" />
  );
}
