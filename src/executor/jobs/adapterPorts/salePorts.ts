import type {
  SalesListPageContent,
  SalesListSpec,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import type { PlatformCallOutcome } from './platformCallOutcome.ts';

export type SalesListPageReadingPort = {
  readonly readSalesListPage: (
    salesList: { readonly salesListSpec: SalesListSpec },
    /** Null for the first page. */
    pagePosition: string | null,
  ) => Promise<
    PlatformCallOutcome<{
      readonly pageContent: SalesListPageContent;
      readonly nextPagePosition: string | null;
    }>
  >;
};

export enum SaleReadingKind {
  SOLD = 'SOLD',
  NOT_SOLD = 'NOT_SOLD',
  UNDETERMINED = 'UNDETERMINED',
}

export type SaleReading =
  | {
      readonly kind: SaleReadingKind.SOLD;
      readonly externalSaleId: string | null;
      readonly isTradeCancelled: boolean;
    }
  | { readonly kind: SaleReadingKind.NOT_SOLD; readonly isListingOpen: boolean }
  | { readonly kind: SaleReadingKind.UNDETERMINED };

export type SaleLookupOutcome =
  | { readonly isRead: true; readonly saleReading: SaleReading }
  | { readonly isRead: false; readonly triage: PlatformTriage };

export type SaleConfirmationLookupPort = {
  readonly lookUpSale: (sale: {
    readonly externalItemId: string;
    readonly urlId: string;
  }) => Promise<SaleLookupOutcome>;
};
