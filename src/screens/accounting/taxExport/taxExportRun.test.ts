import { expect, test, vi } from 'vitest';
import { SETTLEMENT_AWAITING_LOGIN_CHECK } from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import {
  JournalLineRole,
  TaxCsvSettingField,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type {
  TaxExportDoneBody,
  TaxExportRefusalDetail,
  TaxExportRequest,
} from '#screens/catalogue/accounting/taxExportRequest.ts';
import {
  OptionFeeHandling,
  SettlementDateKind,
  TaxSoftware,
} from '#screens/catalogue/accountingEnums.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import {
  NOT_REACHED,
  sampleAccountingPorts,
  sampleTaxExportDoneBody,
} from '../sampleAccountingScreen.ts';
import {
  settlementImportUnavailableErrorNumberOf,
  unavailableSettlementImportStatusesOf,
} from '../settlementImport/settlementImportStatuses.ts';
import { SAMPLE_PLATFORMS } from '../taxCsv/sampleTaxCsvSettings.ts';
import { optionFeeDecisionOf } from './optionFeeQuestion.ts';
import { exportTargetTextOf, otherExportedPeriodTextOf } from './taxExportArea.ts';
import { TaxExportRun } from './taxExportRun.ts';
import { TaxExportStateKind } from './taxExportState.ts';

type ExportAnswer = ServerAnswer<TaxExportDoneBody, TaxExportRefusalDetail>;

const request = {
  taxSoftware: TaxSoftware.FREEE,
  dateKind: SettlementDateKind.SALES,
  periodFrom: '2026-03-01',
  periodTo: '2026-03-31',
};

const done = (changes: Partial<TaxExportDoneBody> = {}): ExportAnswer => ({
  kind: ServerAnswerKind.DONE,
  doneBody: sampleTaxExportDoneBody(changes),
});

const refused = (
  refusalReason: string,
  detail: Partial<TaxExportRefusalDetail> = {},
): ExportAnswer => ({
  kind: ServerAnswerKind.REFUSED,
  refusalReason,
  errorNumber: 'E-ACCOUNTING-326',
  optionFeeSettlementCount: 0,
  optionFeeSettlements: [],
  tooLongJournalLineName: null,
  ...detail,
});

const NOT_CHOSEN = refused('OPTION_FEE_HANDLING_NOT_CHOSEN', { optionFeeSettlementCount: 4 });

/** A run whose server gives these answers in turn. */
function startedWith(...answers: readonly (ExportAnswer | Error)[]) {
  const sentRequests: TaxExportRequest[] = [];
  const savedFiles: string[] = [];
  const run = new TaxExportRun();
  const starter = {
    ports: {
      ...sampleAccountingPorts(),
      serverPort: {
        exportForTaxSoftware: async (sent: TaxExportRequest) => {
          const answer = answers[sentRequests.push(sent) - 1];
          if (!answer || answer instanceof Error) throw answer;
          return answer;
        },
      },
      fileSaving: {
        saveTaxExportFile: async (fileName: string, file: string) => {
          savedFiles.push(fileName);
          return file !== 'broken';
        },
      },
    },
    selectedPlatforms: SAMPLE_PLATFORMS,
    importColumns: [{ platformCode: 'RAKUMA' }],
    onImported: vi.fn(),
  };
  return { run, starter, sentRequests, savedFiles };
}

test('the files are saved under names of their period, and one that is lost is told', async () => {
  const { run, savedFiles, starter } = startedWith(done({ csvFilesInBase64: ['broken', 'whole'] }));
  const exporting = run.exportForTaxSoftware(starter, request);
  expect(run.readState().kind).toBe(TaxExportStateKind.RUNNING);
  // Nothing happens for a second press.
  await run.exportForTaxSoftware(starter, request);
  await exporting;
  const [lostFile, savedFile] = savedFiles;
  expect(savedFiles).toEqual([
    'selvio_freee_2026-03-01_2026-03-31_1.csv',
    'selvio_freee_2026-03-01_2026-03-31_2.csv',
  ]);
  const state = run.readState();
  if (state.kind !== TaxExportStateKind.DONE) throw new Error(state.kind);
  expect(state.unsavedFilesNotice?.text).toContain(lostFile);
  expect(state.unsavedFilesNotice?.text).not.toContain(savedFile);
});

test('a login that can’t be checked holds no export for ever, and is told', async () => {
  const earlier = { periodFrom: '2026-03-01', periodTo: '2026-03-31' };
  const { run, starter } = startedWith(done({ overlappingTaxExports: [earlier, earlier] }));
  // The seller doesn't use Mercari.
  const statusesByPlatform = new Map(
    ['RAKUMA', 'MERCARI'].map((code) => [code, SETTLEMENT_AWAITING_LOGIN_CHECK]),
  );
  const importPort = {
    ...starter.ports.importPort,
    readSettlementImportStatuses: async () => ({
      historyReadingErrorNumber: null,
      statusesByPlatform,
    }),
  };
  await run.exportForTaxSoftware({ ...starter, ports: { ...starter.ports, importPort } }, request);
  const state = run.readState();
  expect(state).toMatchObject({
    resultView: {
      overlapWarnings: [expect.stringContaining('2026/03/01〜2026/03/31 の出力と')],
      importProblems: [
        { text: 'ラクマのログインを確かめていたため、取り込み済みの明細で出力しました' },
      ],
    },
  });
  expect(otherExportedPeriodTextOf(state, request)).toBeNull();
  expect(otherExportedPeriodTextOf(state, { ...request, periodTo: '2026-04-30' })).toBe(
    '2026/3/1〜3/31（基準日: 売上の日）の出力',
  );
});

test.each([
  [null, '出力の前に、明細を取り込みます。'],
  [ScreenHostKind.WEB_SCREEN, '明細の取り込みはメイン PC の Selvio で行います。'],
])('who is to import before an export is told: %s', (hostKind, text) => {
  const statuses =
    hostKind &&
    unavailableSettlementImportStatusesOf(settlementImportUnavailableErrorNumberOf(hostKind));
  expect(exportTargetTextOf(request, statuses)).toContain(text);
});

test('option fees are asked about until the answer can be used', async () => {
  const unusable = refused('OPTION_FEE_LEDGER_ACCOUNT_NAME_UNUSABLE');
  const { run, sentRequests, starter } = startedWith(NOT_CHOSEN, unusable, done());
  await run.exportForTaxSoftware(starter, request);
  for (const name of ['😀', '雑費']) {
    const asking = run.readState();
    if (asking.kind !== TaxExportStateKind.ASKING_OPTION_FEE) throw new Error(asking.kind);
    expect(asking.question.settlementCount).toBe(4);
    expect(asking.refusalNotice !== null).toBe(name === '雑費');
    await run.answerOptionFee(starter, asking, {
      optionFeeHandling: OptionFeeHandling.OUTPUT_TO_LEDGER_ACCOUNT,
      optionFeeLedgerAccountName: name,
    });
  }
  expect(sentRequests.map((sent) => sent.optionFeeLedgerAccountName)).toEqual([null, '😀', '雑費']);
  expect(run.readState().kind).toBe(TaxExportStateKind.DONE);
  expect(starter.onImported).toHaveBeenCalledOnce();
});

test('a name that is too long leads to its setting', async () => {
  const line = {
    journalLineRole: JournalLineRole.FEE,
    settingField: TaxCsvSettingField.LEDGER_ACCOUNT_NAME,
  } as const;
  const tooLongJournalLineName = { ...line, maxLength: 24 };
  const { run, starter } = startedWith(refused('NAME_TOO_LONG', { tooLongJournalLineName }));
  await run.exportForTaxSoftware(starter, request);
  expect(run.readState()).toMatchObject({
    kind: TaxExportStateKind.REFUSED,
    refusalView: {
      lineToFix: line,
      notice: {
        text: expect.stringContaining('販売手数料の行の勘定科目は、freeeでは 24 字までです。'),
      },
    },
  });
});

test.each([
  ['a server out of reach', NOT_REACHED],
  ['a port that throws', new Error('broken')],
])('%s ends the run as failed, and the next one can start', async (_, answer) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { run, starter } = startedWith(answer, done());
  await run.exportForTaxSoftware(starter, request);
  expect(run.readState().kind).toBe(TaxExportStateKind.FAILED);
  // What was imported before the failure changes the figures all the same.
  expect(starter.onImported).toHaveBeenCalledOnce();
  await run.exportForTaxSoftware(starter, request);
  expect(run.readState().kind).toBe(TaxExportStateKind.DONE);
});

test.each([
  ['  ', 24, '勘定科目を入力してください。'],
  ['長'.repeat(25), 24, '勘定科目が 24 字を超えているため、出力できません。'],
  ['😀'.repeat(24), 24, null],
  ['長'.repeat(25), null, null],
])('the account "%s" with at most %s characters: %s', (ledgerAccountName, maxLength, reason) => {
  const optionFeeHandling = OptionFeeHandling.OUTPUT_TO_LEDGER_ACCOUNT;
  const outcome = optionFeeDecisionOf({ optionFeeHandling, ledgerAccountName }, maxLength);
  expect(outcome.isDecided ? null : outcome.unconfirmableReason).toBe(reason);
});
