import type { TaxExportDoneBody } from '#screens/catalogue/accounting/taxExportRequest.ts';
import {
  OptionFeeHandling,
  SettlementDateKind,
  TaxSoftware,
} from '#screens/catalogue/accountingEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  done,
  EMPTY_ACCOUNTING_BODY,
  FAILED_IMPORT_STATUSES,
  NOT_REACHED,
  sampleAccountingPorts,
  sampleTaxExportDoneBody,
} from '../sampleAccountingScreen.ts';
import { SAMPLE_PLATFORMS } from '../taxCsv/sampleTaxCsvSettings.ts';
import { TaxExportArea, type TaxExportAreaPorts } from './TaxExportArea.tsx';

const query = {
  dateKind: SettlementDateKind.SALES,
  periodFrom: '2026-03-01',
  periodTo: '2026-03-31',
};

const DONE_WITH_ALL_NOTES: Partial<TaxExportDoneBody> = {
  csvFilesInBase64: ['', ''],
  settlementCountWithoutSelectedDateKind: 3,
  settlementIdsWithoutJournal: [4],
  overlappingTaxExports: [{ periodFrom: '2026-02-15', periodTo: '2026-03-15' }],
  descriptionMaxLength: 64,
  shortenedDescriptionSettlementCount: 5,
  omittedDescriptionFieldSettlementCount: 2,
  omittedDescriptionFields: [
    {
      fieldCode: 'sku_code',
      settlementCount: 2,
      examplePlatformCode: 'RAKUMA',
      exampleProductName: 'とても長い名前の商品'.repeat(4),
    },
  ],
  removedUnencodableCharacterSettlementCount: 1,
  optionFeeSettlementCount: 1,
  optionFeeHandling: OptionFeeHandling.NOT_OUTPUT,
  salesSettlementCountWithoutOrderedDate: 1,
};

const REFUSED_FOR_OPTION_FEE = {
  kind: ServerAnswerKind.REFUSED,
  refusalReason: 'OPTION_FEE_HANDLING_NOT_CHOSEN',
  errorNumber: 'E-ACCOUNTING-321',
  optionFeeSettlementCount: 4,
  optionFeeSettlements: [
    {
      platformCode: 'MERCARI',
      occurredOn: '2026-03-07',
      productName: '折りたたみの椅子',
      optionFeeAmount: 500,
    },
  ],
  tooLongJournalLineName: null,
} as const;

function areaWith(changes: Partial<TaxExportAreaPorts>, isExported = false) {
  const ports = { ...sampleAccountingPorts(), ...changes };
  const starter = {
    ports,
    selectedPlatforms: SAMPLE_PLATFORMS,
    importColumns: EMPTY_ACCOUNTING_BODY.settlementImportColumns,
    onImported: () => {},
  };
  if (isExported) {
    void ports.taxExportRun.exportForTaxSoftware(starter, {
      ...query,
      taxSoftware: TaxSoftware.YAYOI,
    });
  }
  return <TaxExportArea {...starter} query={query} importStatuses={null} />;
}

const { importPort, serverPort, taxCsvSettingPort } = sampleAccountingPorts();

export const samples = declareScreenSamples('tax-export', '申告ソフト向けの CSV', [
  sampleScene(StandardSampleScene.EMPTY, '設定を読み込めない', () =>
    areaWith({
      taxCsvSettingPort: { ...taxCsvSettingPort, readTaxCsvSettings: async () => NOT_REACHED },
    }),
  ),
  sampleScene(StandardSampleScene.TYPICAL, '出力する前', () => areaWith({})),
  sampleScene(StandardSampleScene.EDGE, '出力した後の注意がすべてある', () =>
    areaWith(
      {
        importPort: {
          ...importPort,
          readSettlementImportStatuses: async () => FAILED_IMPORT_STATUSES,
        },
        fileSaving: { saveTaxExportFile: async () => false },
        serverPort: {
          ...serverPort,
          exportForTaxSoftware: () => done(sampleTaxExportDoneBody(DONE_WITH_ALL_NOTES)),
        },
      },
      true,
    ),
  ),
  sampleScene('option-fee', 'オプションの手数料の確認', () =>
    areaWith(
      { serverPort: { ...serverPort, exportForTaxSoftware: async () => REFUSED_FOR_OPTION_FEE } },
      true,
    ),
  ),
]);
