import {
  type SettlementImportStatus,
  SettlementImportStatusKind,
} from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import {
  descriptionFieldNameOf,
  nameBeforeParticleOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import {
  type TaxExportDoneBody,
  type TaxExportFile,
  type TaxExportRequest,
  taxExportFilesOf,
} from '#screens/catalogue/accounting/taxExportRequest.ts';
import { OptionFeeHandling } from '#screens/catalogue/accountingEnums.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { AccountingScreenErrorNumber } from '../accountingScreenErrorNumber.ts';
import { noticeOfNotImportedStatus } from '../settlementImport/settlementImportColumns.ts';
import {
  isSettlementImportLeftToMainPc,
  type SettlementImportStatuses,
} from '../settlementImport/settlementImportStatuses.ts';

/** Why the files may lack settlements. */
export type TaxExportImportProblem = {
  /** Empty when it concerns all marketplaces. */
  readonly platformName: string;
  readonly text: string;
  readonly errorNumber: string | null;
};

export type TaxExportResultView = {
  readonly files: readonly TaxExportFile[];
  readonly summaryLines: readonly string[];
  readonly overlapWarnings: readonly string[];
  readonly importProblems: readonly TaxExportImportProblem[];
  readonly shortenedDescriptionNote: string | null;
  readonly omittedDescriptionWarning: {
    readonly headline: string;
    readonly fieldLines: readonly string[];
  } | null;
  readonly removedCharacterNote: string | null;
  readonly optionFeeNote: string | null;
  readonly orderedDateShortfallNote: string | null;
};

type Platforms = readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[];

export function describeTaxExportDone(
  body: TaxExportDoneBody,
  request: TaxExportRequest,
  importStatuses: SettlementImportStatuses,
  platforms: Platforms,
): TaxExportResultView {
  return {
    files: taxExportFilesOf(request, body.csvFilesInBase64),
    summaryLines: summaryLinesOf(body),
    overlapWarnings: overlapWarningsOf(body),
    importProblems: importProblemsOf(importStatuses, platforms),
    shortenedDescriptionNote:
      body.descriptionMaxLength === null
        ? null
        : noteOfCount(
            body.shortenedDescriptionSettlementCount,
            (count) =>
              `摘要を ${body.descriptionMaxLength} 字に収めるため、商品名などを短縮した明細が ${count} 件あります。`,
          ),
    omittedDescriptionWarning: omittedDescriptionWarningOf(body, platforms),
    removedCharacterNote: noteOfCount(
      body.removedUnencodableCharacterSettlementCount,
      (count) => `申告ソフトで読み込めない文字を取り除いた明細が ${count} 件あります。`,
    ),
    optionFeeNote: noteOfCount(body.optionFeeSettlementCount, (count) =>
      body.optionFeeHandling === OptionFeeHandling.OUTPUT_TO_LEDGER_ACCOUNT
        ? `オプションの手数料 ${count} 件を「${body.optionFeeLedgerAccountName ?? ''}」で出力しました。`
        : `オプションの手数料 ${count} 件は出力していません（売掛金の金額にも含めていません）。`,
    ),
    orderedDateShortfallNote: noteOfCount(
      body.salesSettlementCountWithoutOrderedDate,
      (count) =>
        `購入日を読めなかった売上の明細が ${count} 件あります。CSV では購入日が空欄になります。`,
    ),
  };
}

export function noticeOfUnsavedTaxExportFiles(fileNames: readonly string[]): CustomerNotice | null {
  if (fileNames.length === 0) return null;
  const { customerGuide, number } = AccountingScreenErrorNumber.TAX_EXPORT_FILE_NOT_SAVED;
  return { text: `${customerGuide}（${fileNames.join('・')}）`, errorNumber: number };
}

function noteOfCount(count: number, noteOf: (count: number) => string): string | null {
  return count === 0 ? null : noteOf(count);
}

function summaryLinesOf({
  includedSettlementCount,
  settlementCountWithoutSelectedDateKind,
  settlementIdsWithoutJournal,
}: TaxExportDoneBody): readonly string[] {
  return [
    `明細 ${includedSettlementCount} 件を出力しました。`,
    noteOfCount(
      settlementCountWithoutSelectedDateKind,
      (count) => `選んだ日付が無い明細 ${count} 件は出力に入っていません。`,
    ),
    noteOfCount(
      settlementIdsWithoutJournal.length,
      (count) => `金額が全部 0 の明細 ${count} 件は仕訳にしていません。`,
    ),
  ].filter((line) => line !== null);
}

/** One warning for each period, however often it was exported. */
function overlapWarningsOf({ overlappingTaxExports }: TaxExportDoneBody): readonly string[] {
  const periods = overlappingTaxExports.map(({ periodFrom, periodTo }) =>
    `${periodFrom}〜${periodTo}`.replaceAll('-', '/'),
  );
  return [...new Set(periods)].map(
    (period) =>
      `${period} の出力と期間が重なっています。申告ソフトで同じ売上を二重に取り込まないでください。`,
  );
}

function omittedDescriptionWarningOf(
  { omittedDescriptionFields, omittedDescriptionFieldSettlementCount }: TaxExportDoneBody,
  platforms: Platforms,
): TaxExportResultView['omittedDescriptionWarning'] {
  if (omittedDescriptionFieldSettlementCount === 0) return null;
  return {
    headline: `摘要に入りきらない項目があった明細が ${omittedDescriptionFieldSettlementCount} 件あります。`,
    fieldLines: omittedDescriptionFields.map(
      ({ examplePlatformCode, exampleProductName, fieldCode, settlementCount }) => {
        const field = nameBeforeParticleOf(descriptionFieldNameOf(fieldCode) ?? '一部の項目');
        const line = `${field}が入らなかった明細 ${settlementCount} 件`;
        if (examplePlatformCode === null) return line;
        const product = exampleProductName === null ? '' : `「${exampleProductName}」`;
        return `${line}（例: ${platformNameOf(examplePlatformCode, platforms)}${product}）`;
      },
    ),
  };
}

function importProblemsOf(
  { historyReadingErrorNumber: errorNumber, statusesByPlatform }: SettlementImportStatuses,
  platforms: Platforms,
): readonly TaxExportImportProblem[] {
  if (errorNumber !== null) {
    const reason = isSettlementImportLeftToMainPc(errorNumber)
      ? '明細の取り込みはメイン PC の Selvio で行います。'
      : '明細の取り込みを始められませんでした。';
    const text = `${reason}取り込み済みの明細で出力しました。`;
    return [{ platformName: '', text, errorNumber }];
  }
  return [...statusesByPlatform].flatMap(([platformCode, status]) => {
    const platformName = platformNameOf(platformCode, platforms);
    const problem = importProblemOf(status, platformName);
    return problem ? [{ platformName, ...problem }] : [];
  });
}

function importProblemOf(
  status: SettlementImportStatus,
  platformName: string,
): Omit<TaxExportImportProblem, 'platformName'> | null {
  switch (status.kind) {
    case SettlementImportStatusKind.NOT_IMPORTED:
      return noticeOfNotImportedStatus(status, platformName);
    case SettlementImportStatusKind.AWAITING_LOGIN_CHECK:
      return {
        text: `${platformName}のログインを確かめていたため、取り込み済みの明細で出力しました`,
        errorNumber: null,
      };
    case SettlementImportStatusKind.IMPORTED: {
      const count = status.tally?.conflictingSettlementCount ?? 0;
      return count === 0
        ? null
        : { text: `食い違い ${count} 件は出力に入っていません`, errorNumber: null };
    }
    case SettlementImportStatusKind.IMPORTING:
      return null;
  }
}
