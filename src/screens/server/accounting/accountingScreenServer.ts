import {
  type AccountingScreenQuery,
  accountingScreenBody,
} from '#screens/catalogue/accounting/accountingScreenBody.ts';
import type { SalesTrendQuery } from '#screens/catalogue/accounting/salesTrend.ts';
import {
  type TaxExportRequest,
  taxExportDoneBody,
  taxExportRefusalDetail,
} from '#screens/catalogue/accounting/taxExportRequest.ts';
import { OptionFeeHandling } from '#screens/catalogue/accountingEnums.ts';
import { salesTrend } from '#screens/catalogue/salesTrend/salesTrendChart.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';

/** What the marketplaces paid out, and the files for the seller's tax software. */
export class SelvioAccountingScreenServer extends ScreenServerPort {
  readonly readAccountingScreen = (query: AccountingScreenQuery) =>
    this.ask({
      operationId: 'read_accounting_screen',
      get: 'api/accounting-screen/',
      query: { ...periodOf(query), offset: query.offset, limit: query.limit },
      readDoneBody: bodyAs(accountingScreenBody),
    });

  readonly readSalesTrend = (query: SalesTrendQuery) =>
    this.ask({
      operationId: 'read_sales_trend',
      get: 'api/sales-trend/',
      query: { ...periodOf(query), trend_interval: query.trendInterval },
      readDoneBody: bodyAs(salesTrend),
    });

  readonly exportForTaxSoftware = (request: TaxExportRequest) =>
    this.ask({
      operationId: 'export_for_tax_software',
      post: 'api/tax-exports/export/',
      body: {
        software: request.taxSoftware,
        ...periodOf(request),
        ...optionFeeBodyOf(request),
      },
      readDoneBody: bodyAs(taxExportDoneBody),
      readRefusalDetails: bodyAs(taxExportRefusalDetail),
    });
}

function periodOf({
  dateKind,
  periodFrom,
  periodTo,
}: Pick<AccountingScreenQuery, 'dateKind' | 'periodFrom' | 'periodTo'>) {
  return { date_kind: dateKind, period_from: periodFrom, period_to: periodTo };
}

/** Empty until the seller has chosen: the server then refuses if there are option fees to decide about. */
function optionFeeBodyOf({
  optionFeeHandling,
  optionFeeLedgerAccountName,
}: TaxExportRequest): object {
  switch (optionFeeHandling) {
    case null:
      return {};
    case OptionFeeHandling.NOT_OUTPUT:
      return { option_fee_handling: optionFeeHandling };
    case OptionFeeHandling.OUTPUT_TO_LEDGER_ACCOUNT:
      return {
        option_fee_handling: optionFeeHandling,
        option_fee_ledger_account_name: optionFeeLedgerAccountName ?? '',
      };
  }
}
