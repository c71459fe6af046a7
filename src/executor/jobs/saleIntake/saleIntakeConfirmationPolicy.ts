import { type SaleLookupOutcome, SaleReadingKind } from '#executor/jobs/adapterPorts/salePorts.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { SaleIntakeErrorNumber } from './saleIntakeErrorNumber.ts';

/** How the server learnt of the sale. */
export enum SaleDetectionRoute {
  SALES_LIST = 'SALES_LIST',
  RECONCILE = 'RECONCILE',
  WITHDRAWAL = 'WITHDRAWAL',
  MIGRATED = 'MIGRATED',
}

/** Where the marketplace gives the id of the trade. */
export enum ExternalSaleIdSource {
  SOLD_LISTING = 'SOLD_LISTING',
  ITEM_LOOKUP = 'ITEM_LOOKUP',
  NONE = 'NONE',
}

export enum SaleIntakeConfirmationReportKind {
  SOLD = 'SOLD',
  NOT_SOLD = 'NOT_SOLD',
  LOGGED_OUT = 'LOGGED_OUT',
  UNDETERMINED = 'UNDETERMINED',
}

/** What the server did with a confirmation. */
export enum SalesWriteOutcomeKind {
  WRITTEN = 'WRITTEN',
  /** The sale has moved on meanwhile. */
  NOT_IN_REQUIRED_STATE = 'NOT_IN_REQUIRED_STATE',
  NOT_OWN_CLAIM = 'NOT_OWN_CLAIM',
}

export type ClaimedSaleIntake = {
  readonly saleIntakeId: number;
  readonly claimId: string;
  readonly platformAccountId: string;
  readonly externalItemId: string;
  readonly urlId: string;
  readonly detectedVia: SaleDetectionRoute;
  readonly platformHasVariants: boolean;
  readonly platformExternalSaleIdSource: ExternalSaleIdSource;
};

export type SaleIntakeConfirmationReport =
  | {
      readonly kind: SaleIntakeConfirmationReportKind.SOLD;
      readonly externalSaleId: string | null;
      readonly isTradeCancelled: boolean;
    }
  | {
      readonly kind: SaleIntakeConfirmationReportKind.NOT_SOLD;
      readonly isListingOpen: boolean;
    }
  | { readonly kind: SaleIntakeConfirmationReportKind.LOGGED_OUT }
  | {
      readonly kind: SaleIntakeConfirmationReportKind.UNDETERMINED;
      readonly lastFailure: {
        readonly errorNumber: string;
        readonly platformMessage: string | null;
      };
    };

export function decideSaleIntakeConfirmationReport(
  intake: ClaimedSaleIntake,
  lookup: SaleLookupOutcome,
): SaleIntakeConfirmationReport {
  const { detectedVia, platformHasVariants, saleIntakeId } = intake;
  if (platformHasVariants || detectedVia !== SaleDetectionRoute.SALES_LIST) {
    throw new CallerMistakeError(SaleIntakeErrorNumber.SALE_INTAKE_NOT_NEEDING_CONFIRMATION, {
      saleIntakeId,
      detectedVia,
      platformHasVariants,
    });
  }
  if (!lookup.isRead) {
    const { errorNumber, meaning, platformMessage } = lookup.triage;
    return meaning === PlatformResponseMeaning.AUTHENTICATION
      ? { kind: SaleIntakeConfirmationReportKind.LOGGED_OUT }
      : undeterminedFor(errorNumber, platformMessage);
  }
  const { saleReading } = lookup;
  switch (saleReading.kind) {
    case SaleReadingKind.SOLD: {
      const { externalSaleId, isTradeCancelled } = saleReading;
      if (externalSaleId === '') {
        throw new CallerMistakeError(SaleIntakeErrorNumber.EXTERNAL_SALE_ID_EMPTY_IN_SALE_READING, {
          saleIntakeId,
        });
      }
      const isIdTaken = intake.platformExternalSaleIdSource === ExternalSaleIdSource.ITEM_LOOKUP;
      return {
        kind: SaleIntakeConfirmationReportKind.SOLD,
        externalSaleId: isIdTaken ? externalSaleId : null,
        isTradeCancelled,
      };
    }
    case SaleReadingKind.NOT_SOLD: {
      const { isListingOpen } = saleReading;
      return { kind: SaleIntakeConfirmationReportKind.NOT_SOLD, isListingOpen };
    }
    case SaleReadingKind.UNDETERMINED:
      return undeterminedFor(SaleIntakeErrorNumber.SALE_READING_UNDETERMINED.number, null);
  }
}

function undeterminedFor(
  errorNumber: string,
  platformMessage: string | null,
): SaleIntakeConfirmationReport {
  return {
    kind: SaleIntakeConfirmationReportKind.UNDETERMINED,
    lastFailure: { errorNumber, platformMessage },
  };
}
