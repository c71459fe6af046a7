import {
  SettlementImportGuidance,
  type SettlementImportStatus,
  SettlementImportStatusKind,
} from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import type {
  AccountingScreenBody,
  AccountingSettlement,
  SettlementAmounts,
} from '#screens/catalogue/accounting/accountingScreenBody.ts';
import type { TaxExportDoneBody } from '#screens/catalogue/accounting/taxExportRequest.ts';
import {
  ProductMatchState,
  SaleMatchState,
  SettlementDateKind,
  SettlementKind,
  TrendInterval,
} from '#screens/catalogue/accountingEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { BusinessEntityKind } from '#screens/catalogue/settingValues/settingValues.ts';
import type { AccountingScreenPorts } from './accountingScreenPorts.ts';
import {
  createSampleTaxCsvPort,
  SAMPLE_PLATFORMS,
  sampleTaxCsvSettings,
} from './taxCsv/sampleTaxCsvSettings.ts';
import { TaxExportRun } from './taxExport/taxExportRun.ts';

export const SAMPLE_NOW = new Date('2026-03-15T03:30:00Z');

export const done = async <DoneBody>(doneBody: DoneBody) =>
  ({ kind: ServerAnswerKind.DONE, doneBody }) as const;

export const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

const NO_AMOUNTS: SettlementAmounts = {
  grossAmount: 0,
  feeAmount: 0,
  sellerShippingAmount: 0,
  optionFeeAmount: 0,
  donationAmount: 0,
  netAmount: 0,
};

export function sampleSettlement(
  settlementId: number,
  changes: Partial<AccountingSettlement> = {},
): AccountingSettlement {
  return {
    ...NO_AMOUNTS,
    settlementId,
    platformCode: 'MERCARI',
    settlementKind: SettlementKind.SALE,
    productName: 'デニムジャケット',
    quantity: 1,
    occurredAt: new Date('2026-03-12T03:00:00Z'),
    reversedSettlementId: null,
    reversalSettlementIds: [],
    isReversalWithoutOriginalSale: false,
    grossAmount: 12_800,
    feeAmount: 1280,
    sellerShippingAmount: 750,
    netAmount: 10_770,
    saleMatch: {
      saleMatchState: SaleMatchState.MATCHED,
      sales: [{ saleId: 1, soldAt: new Date('2026-03-08T03:00:00Z') }],
    },
    productMatch: { productMatchState: ProductMatchState.NOT_MATCHED, products: [] },
    ...changes,
  };
}

const importColumn = (platformCode: string, importedUntilAt: Date | null = SAMPLE_NOW) => ({
  platformCode,
  hasSettlementSourceSpec: true,
  importedUntilAt,
  isShapeChangeBeingFixed: false,
});

export const EMPTY_ACCOUNTING_BODY: AccountingScreenBody = {
  settlements: [],
  totalCount: 0,
  settlementsWithoutDateKindCount: 0,
  settlementsWithoutSalesDate: [],
  platformTotals: [],
  currencyTotals: [],
  settlementImportColumns: [importColumn('MERCARI', null), importColumn('RAKUMA', null)],
};

const rakumaAmounts = { grossAmount: 4800, feeAmount: 288, netAmount: 4512 };
const totalAmounts = {
  grossAmount: 17_600,
  feeAmount: 1568,
  sellerShippingAmount: 750,
  netAmount: 15_282,
};

export const TYPICAL_ACCOUNTING_BODY: AccountingScreenBody = {
  ...EMPTY_ACCOUNTING_BODY,
  settlements: [
    sampleSettlement(2),
    sampleSettlement(1, {
      ...NO_AMOUNTS,
      ...rakumaAmounts,
      platformCode: 'RAKUMA',
      productName: 'マグカップ 2 個セット',
      quantity: 2,
      occurredAt: new Date('2026-03-05T03:00:00Z'),
      saleMatch: { saleMatchState: SaleMatchState.SALE_NOT_RECORDED, sales: [] },
    }),
  ],
  totalCount: 2,
  platformTotals: [
    {
      ...NO_AMOUNTS,
      platformCode: 'MERCARI',
      currency: 'JPY',
      settlementCount: 1,
      grossAmount: 12_800,
      feeAmount: 1280,
      sellerShippingAmount: 750,
      netAmount: 10_770,
    },
    {
      ...NO_AMOUNTS,
      ...rakumaAmounts,
      platformCode: 'RAKUMA',
      currency: 'JPY',
      settlementCount: 1,
    },
  ],
  currencyTotals: [{ ...NO_AMOUNTS, ...totalAmounts, currency: 'JPY', settlementCount: 2 }],
  settlementImportColumns: [importColumn('MERCARI'), importColumn('RAKUMA')],
};

const LONG_NAME = 'とても長い名前の商品'.repeat(8);

/** Two currencies, a reversal, unsure matches, dates still to come and many pages. */
export const EDGE_ACCOUNTING_BODY: AccountingScreenBody = {
  ...TYPICAL_ACCOUNTING_BODY,
  settlements: [
    sampleSettlement(130, {
      settlementKind: SettlementKind.REVERSAL,
      productName: LONG_NAME,
      reversedSettlementId: 121,
      grossAmount: -9_999_999,
      netAmount: -9_999_999,
      saleMatch: {
        saleMatchState: SaleMatchState.MULTIPLE_CANDIDATES,
        sales: [{ saleId: 1, soldAt: new Date('2026-03-08T03:00:00Z') }],
      },
      productMatch: { productMatchState: ProductMatchState.CANDIDATES, products: [] },
    }),
    sampleSettlement(121, { productName: null, reversalSettlementIds: [130, 131] }),
  ],
  totalCount: 123,
  settlementsWithoutDateKindCount: 5,
  settlementsWithoutSalesDate: [
    { platformCode: 'RAKUMA', salesDateKind: SettlementDateKind.COMPLETED, settlementCount: 3 },
  ],
  currencyTotals: [
    ...TYPICAL_ACCOUNTING_BODY.currencyTotals,
    { ...NO_AMOUNTS, ...totalAmounts, currency: 'USD', settlementCount: 1234 },
  ],
};

const IMPORT_FAILED: SettlementImportStatus = {
  kind: SettlementImportStatusKind.NOT_IMPORTED,
  guidance: SettlementImportGuidance.LOG_IN_AGAIN,
  errorNumber: 'E-ACCOUNTING-207',
  platformMessage: null,
  importedUntil: null,
  tally: {
    savedCount: 3,
    alreadySavedCount: 12,
    excludedCount: 0,
    rejectedCount: 0,
    conflictingSettlementCount: 0,
  },
};

export const FAILED_IMPORT_STATUSES = {
  historyReadingErrorNumber: null,
  statusesByPlatform: new Map([['RAKUMA', IMPORT_FAILED]]),
};

export function sampleTaxExportDoneBody(
  changes: Partial<TaxExportDoneBody> = {},
): TaxExportDoneBody {
  return {
    csvFilesInBase64: [btoa('csv')],
    includedSettlementCount: 2,
    settlementCountWithoutSelectedDateKind: 0,
    settlementIdsWithoutJournal: [],
    overlappingTaxExports: [],
    descriptionMaxLength: null,
    shortenedDescriptionSettlementCount: 0,
    omittedDescriptionFieldSettlementCount: 0,
    omittedDescriptionFields: [],
    removedUnencodableCharacterSettlementCount: 0,
    optionFeeSettlementCount: 0,
    optionFeeHandling: null,
    optionFeeLedgerAccountName: null,
    salesSettlementCountWithoutOrderedDate: 0,
    ...changes,
  };
}

/** A server with the same figures for every period. */
export function sampleAccountingPorts(
  body: AccountingScreenBody = TYPICAL_ACCOUNTING_BODY,
  changes: Partial<AccountingScreenPorts> = {},
): AccountingScreenPorts {
  const points = (share: number) =>
    [4, 0, 7, 2, 5].map((part) => ({
      ...NO_AMOUNTS,
      settlementCount: part,
      grossAmount: Math.round(part * share * 1000),
      netAmount: Math.round(part * share * 800),
    }));
  return {
    serverPort: {
      exportForTaxSoftware: () => done(sampleTaxExportDoneBody()),
      readAccountingScreen: () => done(body),
      readSalesTrend: () =>
        done({
          trendInterval: TrendInterval.DAY,
          trendSpans: ['01', '02', '03', '04', '05'].map((day) => ({
            startsOn: `2026-03-${day}`,
            endsOn: `2026-03-${day}`,
          })),
          currencySeries: body.currencyTotals.map(({ currency }) => ({
            currency,
            points: points(1),
          })),
          platformSeries: body.platformTotals.map(({ currency, platformCode }, index) => ({
            platformCode,
            currency,
            points: points(index === 0 ? 0.7 : 0.3),
          })),
        }),
    },
    selectedPlatformsPort: {
      readSelectedPlatformsInSettings: () => done(SAMPLE_PLATFORMS),
    },
    taxExportRun: new TaxExportRun(),
    fileSaving: { saveTaxExportFile: async () => true },
    bookSettingsPort: {
      readSellerSettings: () =>
        done({
          businessEntityKind: BusinessEntityKind.SOLE_PROPRIETOR,
          isTaxableBusiness: false,
          includesPayoutFeesInAccounting: false,
        }),
      editSellerTaxSetting: () => done(null),
      editAccountingInclusion: () => done(null),
    },
    taxCsvSettingPort: createSampleTaxCsvPort(sampleTaxCsvSettings()),
    importPort: {
      requestSettlementImportNow: async () => {},
      readSettlementImportStatuses: async () => ({
        historyReadingErrorNumber: null,
        statusesByPlatform: new Map(),
      }),
    },
    statusRereading: { waitBeforeRereading: async () => {} },
    clock: { now: () => SAMPLE_NOW },
    ...changes,
  };
}
