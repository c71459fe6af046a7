import {
  type SalesListPageReading,
  salesListPageReadingOf,
} from '../adapterPorts/adapterPortHelpers.ts';
import type { SalesListOfAccount } from '../intervalJobs/salesListReadingPlan.ts';
import { SalesListReadFailureKind } from '../marketplaceLists/salesListPageDecision.ts';
import type { SoldListing } from '../marketplaceLists/salesListRecords.ts';
import type { JobPorts } from '../ports/jobPorts.ts';
import { adapterOfAccount, reportAuthenticationEvidence } from '../ports/platformCallReporting.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';

export type SalesListPageReaderPorts = Pick<
  JobPorts,
  'accounts' | 'loginEvidence' | 'platformAdapters'
>;

/** Reads what a marketplace says has sold, one page at a time. */
export class SalesListPageReader {
  readonly #ports: SalesListPageReaderPorts;

  constructor(ports: SalesListPageReaderPorts) {
    this.#ports = ports;
  }

  readonly readSalesListPage = async (
    salesList: SalesListOfAccount,
    pagePosition: string | null,
  ): Promise<SalesListPageReading> => {
    const { loginEvidence } = this.#ports;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      salesList.platformAccountId,
      'SalesListPageReader',
    );
    const outcome = await adapter.salesListPageReading.readSalesListPage(salesList, pagePosition);
    if (!outcome.isSucceeded) {
      const processing = LoginEvidenceProcessing.READING;
      reportAuthenticationEvidence(loginEvidence, platformCode, outcome.triage, processing);
    }
    return withoutUnidentifiedSales(platformCode, salesListPageReadingOf(outcome));
  };
}

/** The server refuses a whole page for one sale without an id, and would hear of none of them. */
function withoutUnidentifiedSales(
  platformCode: string,
  reading: SalesListPageReading,
): SalesListPageReading {
  if (!reading.isRead) return reading;
  const { pageContent } = reading;
  const soldListings = pageContent.soldListings.filter(isIdentified);
  const leftOutCount = pageContent.soldListings.length - soldListings.length;
  if (leftOutCount === 0) return reading;
  console.warn(
    `[executor] ${platformCode} の売れた一覧に、ID の無い出品が ${leftOutCount} 件あった`,
  );
  return soldListings.length === 0
    ? { isRead: false, failureKind: SalesListReadFailureKind.RESPONSE_CHANGED }
    : { ...reading, pageContent: { ...pageContent, soldListings } };
}

function isIdentified({ externalItemId, externalVariantId, idInSalesList }: SoldListing): boolean {
  return idInSalesList !== null && externalItemId !== null && externalVariantId !== null;
}
