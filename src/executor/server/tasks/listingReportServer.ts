import type { ListingReportServer } from '#executor/jobs/listingReports/listingReportDelivery.ts';
import {
  type ListingSuccessReport,
  type ServerReportResponse,
  ServerReportResponseKind,
} from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { readServerAnswer, ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';

/** Tells of created listings. What an answer means for the report, its outbox decides. */
export class SelvioListingReportServer implements ListingReportServer {
  readonly #serverClient: Pick<SelvioServerClient, 'send'>;

  constructor({ serverClient }: { readonly serverClient: Pick<SelvioServerClient, 'send'> }) {
    this.#serverClient = serverClient;
  }

  async sendListingSuccessReport(report: ListingSuccessReport): Promise<ServerReportResponse> {
    const exchange = await this.#serverClient.send('POST', 'api/listing-pages/', {
      claim_id: report.claimId,
      claimed_at: report.claimedAt,
      external_item_id: report.externalItemId,
      url_id: report.urlId,
      listed_variations: report.listedVariations.map(({ externalVariantId, listingSwitchId }) => ({
        listing_switch_id: listingSwitchId,
        external_variant_id: externalVariantId,
      })),
      cross_listing_check: report.crossListingCheck,
    });
    if (!exchange.isReached) return { kind: ServerReportResponseKind.NOT_REACHED };
    const { answerBody, httpStatus } = exchange;
    // The server says why it refuses a report. A gateway's page must not end the only note of the listing.
    if (answerBody === null && httpStatus >= 400 && httpStatus < 500) {
      return { kind: ServerReportResponseKind.TURNED_AWAY, httpStatus };
    }
    return {
      kind: ServerReportResponseKind.ANSWERED,
      httpStatus,
      isSkippedByServer: readServerAnswer(exchange).kind === ServerAnswerKind.SKIPPED,
    };
  }
}
