import { afterEach, beforeEach, expect, test } from 'vitest';
import { newSettlement, settlementsOf } from '#local/selvioServer/accounting/settlements.ts';
import { accountInUseOf } from '#local/selvioServer/seller/platformAccounts.ts';
import { newId, sellerOf } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { sellOn } from '#local/selvioServer/startContent/putProduct.ts';
import { doneBodyOf } from '#local/selvioServer/testing/doneBodyOf.ts';
import { portPartsAnswering } from '#local/selvioServer/testing/portPartsAnswering.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import type { JournalLineSetting } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import { JournalLineRole, TaxCsvNameKind } from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TaxExportRequest } from '#screens/catalogue/accounting/taxExportRequest.ts';
import {
  OptionFeeHandling,
  SettlementDateKind,
  TaxSoftware,
  TrendInterval,
} from '#screens/catalogue/accountingEnums.ts';
import { SelvioAccountingScreenServer } from './accountingScreenServer.ts';
import { SelvioTaxCsvSettingServer } from './taxCsvSettingServer.ts';

let server: SelvioServer;

beforeEach(async () => {
  server = await startSelvioServer();
});

afterEach(() => server.close());

const period = {
  dateKind: SettlementDateKind.SALES,
  periodFrom: '2026-01-01',
  periodTo: '2026-01-31',
};
const exportRequest: TaxExportRequest = {
  ...period,
  taxSoftware: TaxSoftware.FREEE,
  optionFeeHandling: null,
  optionFeeLedgerAccountName: null,
};
const department = { nameKind: TaxCsvNameKind.DEPARTMENT, name: '古着' };

test('the settlements of a month are shown, drawn and exported', async () => {
  server.change((state) => {
    sellOn(state, 'MERCARI');
    const seller = sellerOf(state);
    const dates = { ordered: '2026-01-10', completed: '2026-01-12' };
    settlementsOf(seller).settlements.push(
      newSettlement({
        settlementId: newId(state),
        platformAccountId: accountInUseOf(seller, 'MERCARI')?.platformAccountId ?? 0,
        platformCode: 'MERCARI',
        externalSettlementId: 's-1',
        saleReferenceId: 'm1',
        productName: 'コート',
        grossAmount: 1000,
        feeAmount: 100,
        sellerShippingAmount: 210,
        dates,
      }),
    );
  });
  const port = new SelvioAccountingScreenServer(portPartsOf(server));
  const page = await port.readAccountingScreen({ ...period, offset: 0, limit: 50 });
  expect(doneBodyOf(page)).toMatchObject({
    totalCount: 1,
    settlements: [
      { productName: 'コート', netAmount: 690, saleMatch: { saleMatchState: 'SALE_NOT_RECORDED' } },
    ],
    platformTotals: [{ platformCode: 'MERCARI', settlementCount: 1, grossAmount: 1000 }],
  });
  const trend = await port.readSalesTrend({ ...period, trendInterval: TrendInterval.MONTH });
  expect(doneBodyOf(trend)).toMatchObject({
    trendSpans: [{ startsOn: '2026-01-01', endsOn: '2026-01-31' }],
    currencySeries: [{ currency: 'JPY', points: [{ netAmount: 690 }] }],
  });
  expect(doneBodyOf(await port.exportForTaxSoftware(exportRequest))).toMatchObject({
    csvFilesInBase64: [expect.any(String)],
    includedSettlementCount: 1,
  });
});

test('the seller decides how the journals are written', async () => {
  const port = new SelvioTaxCsvSettingServer(portPartsOf(server));
  doneBodyOf(await port.editTaxCsvSoftware(TaxSoftware.FREEE));
  doneBodyOf(await port.registerTaxCsvName(TaxSoftware.FREEE, department));
  const settings = doneBodyOf(await port.readTaxCsvSettings());
  expect(settings).toMatchObject({
    taxSoftware: TaxSoftware.FREEE,
    isCustomized: false,
    registeredNames: [department],
  });
  const payoutFeeLine = settings.payoutFeeLine?.line ?? null;
  doneBodyOf(await port.editTaxCsvLineSettings({ ...settings, payoutFeeLine }));
  expect(doneBodyOf(await port.readTaxCsvSettings()).isCustomized).toBe(true);
  const [sales] = settings.lines;
  const templates = [sales?.descriptionTemplate ?? ''];
  expect(
    doneBodyOf(await port.previewTaxCsvDescriptions(TaxSoftware.FREEE, templates)),
  ).toMatchObject({ samplesByTemplate: [expect.any(Array)] });
  doneBodyOf(await port.resetTaxCsvLineSettings());
  doneBodyOf(await port.deleteTaxCsvRegisteredName(TaxSoftware.FREEE, department));
});

test.each([
  [{}, {}],
  [
    { optionFeeHandling: OptionFeeHandling.NOT_OUTPUT, optionFeeLedgerAccountName: '雑費' },
    { option_fee_handling: 'NOT_OUTPUT' },
  ],
  [
    { optionFeeHandling: OptionFeeHandling.OUTPUT_TO_LEDGER_ACCOUNT },
    {
      option_fee_handling: 'OUTPUT_TO_LEDGER_ACCOUNT',
      option_fee_ledger_account_name: '',
    },
  ],
])('an export says of the option fees what the seller has chosen: %j', async (choice, sent) => {
  const { parts, sentBodies } = portPartsAnswering({});
  await new SelvioAccountingScreenServer(parts).exportForTaxSoftware({
    ...exportRequest,
    ...choice,
  });
  const dates = { date_kind: 'SALES', period_from: '2026-01-01', period_to: '2026-01-31' };
  expect(sentBodies).toEqual([{ software: 'FREEE', ...dates, ...sent }]);
});

const account = { ledger_account_name: '売上高', sub_account_template: '' };
const settingsBody = {
  software: 'FREEE',
  is_customized: true,
  has_receivable_line: false,
  lines: [],
  receivable_line: account,
  ledger_account_candidates: [
    { journal_line_role: 'PAYOUT_FEE', ledger_account_names: ['an earlier one'] },
  ],
  name_kinds: ['DEPARTMENT', 'TAG'],
  registered_names: ['DEPARTMENT', 'TAG'].map((name_kind) => ({
    name_kind,
    name: '古着',
    journal_line_roles_in_use: ['SALES'],
  })),
  name_max_lengths: [{ name_target: 'LEDGER_ACCOUNT', max_length: null }],
  description_max_length: null,
  description_fields: [],
  sub_account_fields: [],
  has_payout_fee_line: true,
};

test('the payout fee line counts only when it is there, and then uses names like the others', async () => {
  const read = async (more: object) => {
    const { parts } = portPartsAnswering({ ...settingsBody, ...more });
    return doneBodyOf(await new SelvioTaxCsvSettingServer(parts).readTaxCsvSettings());
  };
  expect(await read({})).toMatchObject({ hasPayoutFeeLine: false, payoutFeeLine: null });
  const settings = await read({
    payout_fee_line: {
      ...account,
      description_template: '',
      name_choices: [{ name_kind: 'DEPARTMENT', name: '古着' }],
      description_fields: [],
      candidate_ledger_account_names: ['支払手数料'],
    },
  });
  expect(settings).toMatchObject({
    hasPayoutFeeLine: true,
    payoutFeeLine: { line: { journalLineRole: 'PAYOUT_FEE', isOutput: true } },
    registeredNames: [
      { journalLineRolesInUse: ['SALES', 'PAYOUT_FEE'] },
      { journalLineRolesInUse: ['SALES'] },
    ],
  });
  expect(settings.ledgerAccountCandidates.get(JournalLineRole.PAYOUT_FEE)).toEqual(['支払手数料']);
});

const line: JournalLineSetting = {
  journalLineRole: JournalLineRole.FEE,
  isOutput: true,
  ledgerAccountName: '支払手数料',
  descriptionTemplate: '',
  subAccountTemplate: '',
  nameChoices: [],
};
const subAccount = { nameKind: TaxCsvNameKind.SUB_ACCOUNT, name: 'メルカリ' };

test.each([
  [{ journalLineRole: JournalLineRole.RECEIVABLE }, { nameKind: 'なし' }],
  [{ nameChoices: [subAccount] }, { journalLineRole: 'FEE', nameKind: 'SUB_ACCOUNT' }],
])('a line that has no place in the request is our own fault: %j', async (wrong, messageValues) => {
  const { parts, sentBodies } = portPartsAnswering({});
  const saving = new SelvioTaxCsvSettingServer(parts).editTaxCsvLineSettings({
    taxSoftware: TaxSoftware.FREEE,
    lines: [{ ...line, ...wrong }],
    receivableLine: line,
    payoutFeeLine: null,
  });
  await expect(saving).rejects.toMatchObject({ errorNumber: 'E-SERVERPORT-837', messageValues });
  expect(sentBodies).toEqual([]);
});
