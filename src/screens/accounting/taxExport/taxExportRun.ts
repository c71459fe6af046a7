import type { SettlementImportColumn } from '#screens/catalogue/accounting/accountingScreenBody.ts';
import type {
  TaxExportFile,
  TaxExportRequest,
} from '#screens/catalogue/accounting/taxExportRequest.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SelvioAccountingScreenServer } from '#screens/server/accounting/accountingScreenServer.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import type { PeriodQuery } from '../periodFigures.ts';
import {
  importAllBeforeTaxExport,
  type SettlementImportPorts,
} from '../settlementImport/settlementImportScreenPort.ts';
import {
  type SettlementImportStatuses,
  statusesOfColumns,
} from '../settlementImport/settlementImportStatuses.ts';
import {
  type OptionFeeDecision,
  type OptionFeeQuestion,
  optionFeeQuestionOf,
  optionFeeRefusalNoticeOf,
} from './optionFeeQuestion.ts';
import type { TaxExportFileSaving } from './taxExportFileSaving.ts';
import { describeTaxExportRefusal } from './taxExportRefusal.ts';
import { describeTaxExportDone, noticeOfUnsavedTaxExportFiles } from './taxExportResult.ts';
import {
  type AskingOptionFee,
  isTaxExportRunning,
  TAX_EXPORT_NOT_RUNNING,
  type TaxExportState,
  TaxExportStateKind,
  taxExportRunningTextOf,
} from './taxExportState.ts';

export type TaxExportPorts = SettlementImportPorts & {
  readonly serverPort: Pick<SelvioAccountingScreenServer, 'exportForTaxSoftware'>;
  readonly fileSaving: TaxExportFileSaving;
};

/** The screen from which an export is started. It may close meanwhile. */
export type TaxExportStarter = {
  readonly ports: TaxExportPorts;
  readonly selectedPlatforms: readonly NamedPlatform[];
  /** One for each marketplace that the seller uses. */
  readonly importColumns: readonly Pick<SettlementImportColumn, 'platformCode'>[];
  /** What was imported counts, whatever becomes of the export. */
  readonly onImported: (statuses: SettlementImportStatuses) => void;
};

/** One export at a time. It goes on while the seller looks at other screens. */
export class TaxExportRun {
  readonly #listeners = new ChangeListeners('[taxExport] 購読者の失敗');
  #state = TAX_EXPORT_NOT_RUNNING;

  readonly readState = (): TaxExportState => this.#state;

  readonly subscribe = (listener: () => void): Removal => this.#listeners.add(listener);

  readonly exportForTaxSoftware = (
    starter: TaxExportStarter,
    request: Omit<TaxExportRequest, keyof OptionFeeDecision>,
  ): Promise<void> =>
    this.#run(runningStateOf(request, null), async () => {
      const importStatuses = await importAllBeforeTaxExport(starter.ports, (statuses) =>
        this.#replaceState(runningStateOf(request, statuses)),
      );
      this.#replaceState(runningStateOf(request, null));
      starter.onImported(importStatuses);
      const undecided = { optionFeeHandling: null, optionFeeLedgerAccountName: null };
      return stateAfterSending(starter, { ...request, ...undecided }, importStatuses, null);
    });

  readonly answerOptionFee = (
    starter: TaxExportStarter,
    asking: AskingOptionFee,
    decision: OptionFeeDecision,
  ): Promise<void> =>
    this.#run({ ...asking, isSending: true }, () =>
      stateAfterSending(
        starter,
        { ...asking.request, ...decision },
        asking.importStatuses,
        asking.question,
      ),
    );

  readonly cancelAsking = (): void => {
    if (!isTaxExportRunning(this.#state)) this.#replaceState(TAX_EXPORT_NOT_RUNNING);
  };

  /** Nothing happens while another export runs. */
  async #run(
    runningState: Extract<TaxExportState, { readonly request: unknown }>,
    work: () => Promise<TaxExportState>,
  ): Promise<void> {
    if (isTaxExportRunning(this.#state)) return;
    this.#replaceState(runningState);
    try {
      this.#replaceState(await work());
    } catch (failure) {
      console.error('[accountingScreen] 出力の口が投げた（約束は投げない）', failure);
      const notice = noticeOfFailedAnswer({ kind: ServerAnswerKind.NOT_REACHED });
      const { request } = runningState;
      this.#replaceState({ kind: TaxExportStateKind.FAILED, request, notice });
    }
  }

  #replaceState(state: TaxExportState): void {
    this.#state = state;
    this.#listeners.tellAll();
  }
}

function runningStateOf(request: PeriodQuery, statuses: SettlementImportStatuses | null) {
  const runningText = taxExportRunningTextOf(statuses);
  return { kind: TaxExportStateKind.RUNNING, request, runningText } as const;
}

async function stateAfterSending(
  { importColumns, ports: { fileSaving, serverPort }, selectedPlatforms }: TaxExportStarter,
  request: TaxExportRequest,
  importStatuses: SettlementImportStatuses,
  earlierQuestion: OptionFeeQuestion | null,
): Promise<TaxExportState> {
  const answer = await serverPort.exportForTaxSoftware(request);
  switch (answer.kind) {
    case ServerAnswerKind.DONE: {
      const resultView = describeTaxExportDone(
        answer.doneBody,
        request,
        statusesOfColumns(importStatuses, importColumns),
        selectedPlatforms,
      );
      const unsavedFileNames = await saveFiles(fileSaving, resultView.files);
      return {
        kind: TaxExportStateKind.DONE,
        request,
        resultView,
        unsavedFilesNotice: noticeOfUnsavedTaxExportFiles(unsavedFileNames),
      };
    }
    case ServerAnswerKind.REFUSED: {
      const refusalNotice = optionFeeRefusalNoticeOf(answer);
      const question = optionFeeQuestionOf(answer) ?? (refusalNotice && earlierQuestion);
      return question
        ? {
            kind: TaxExportStateKind.ASKING_OPTION_FEE,
            question,
            request,
            importStatuses,
            refusalNotice,
            isSending: false,
          }
        : {
            kind: TaxExportStateKind.REFUSED,
            request,
            refusalView: describeTaxExportRefusal(answer, request.taxSoftware),
          };
    }
    default:
      return { kind: TaxExportStateKind.FAILED, request, notice: noticeOfFailedAnswer(answer) };
  }
}

/** Gives the names of the files that could not be saved. */
async function saveFiles(
  { saveTaxExportFile }: TaxExportFileSaving,
  files: readonly TaxExportFile[],
): Promise<readonly string[]> {
  const unsavedFileNames: string[] = [];
  for (const { fileInBase64, fileName } of files) {
    if (!(await saveTaxExportFile(fileName, fileInBase64))) unsavedFileNames.push(fileName);
  }
  return unsavedFileNames;
}
