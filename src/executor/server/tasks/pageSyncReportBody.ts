import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { type PageSyncReport, PageSyncReportKind } from '#executor/jobs/shared/pageSyncReport.ts';
import { failureFieldsOf } from './taskServerPort.ts';

/** What is undefined is left out of the body. */
export function pageSyncReportBodyOf(
  report: PageSyncReport,
  variationIdOf: (terminalId: string) => number,
): object {
  switch (report.kind) {
    case PageSyncReportKind.FINISHED:
      return finishedReportBodyOf(report, variationIdOf);
    case PageSyncReportKind.RELEASED: {
      const { kind, lastFailure, releaseReason, sentPageOperation } = report;
      return {
        kind,
        release_reason: releaseReason,
        last_failure: lastFailure && {
          failure_kind: lastFailure.failureKind,
          ...failureFieldsOf(lastFailure),
        },
        sent_page_operation: sentPageOperation,
      };
    }
    case PageSyncReportKind.PAGE_OBSERVED: {
      const { kind, observationKind } = report;
      if (observationKind !== PageObservationKind.HELD_FOR_BUNDLE) {
        return { kind, observation_kind: observationKind };
      }
      const { bundleListingExternalItemId, isBundleListingSold } = report.bundleHold;
      return {
        kind,
        observation_kind: observationKind,
        bundle_hold: {
          bundle_listing_external_item_id: bundleListingExternalItemId,
          is_bundle_listing_sold: isBundleListingSold,
        },
      };
    }
  }
}

function finishedReportBodyOf(
  report: Extract<PageSyncReport, { readonly kind: PageSyncReportKind.FINISHED }>,
  variationIdOf: (terminalId: string) => number,
): object {
  const { contentIssue } = report;
  return {
    kind: report.kind,
    should_send_again: report.shouldSendAgain,
    sent_page_operation: report.sentPageOperation,
    sent_quantities: report.sentQuantities.map(({ quantity, variationId }) => ({
      variation_id: variationIdOf(variationId),
      quantity,
    })),
    is_content_sent: report.isContentSent,
    content_issue: contentIssue && {
      state: contentIssue.state,
      error_number: contentIssue.errorNumber,
      platform_error_code: contentIssue.platformErrorCode,
      platform_message: contentIssue.platformMessage,
    },
    prices_read_before_sending: report.pricesReadBeforeSending?.map(({ price, variationId }) => ({
      variation_id: variationIdOf(variationId),
      price,
    })),
    added_variations: report.addedVariations.map(({ externalVariantId, variationId }) => ({
      variation_id: variationIdOf(variationId),
      external_variant_id: externalVariantId,
    })),
    removed_variation_ids: report.removedVariationIds.map(variationIdOf),
    listing_fields_read_before_sending: report.listingFieldsReadBeforeSending ?? undefined,
  };
}
