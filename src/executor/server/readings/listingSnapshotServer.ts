import {
  type ListingSnapshotReplacementAnswer,
  ListingSnapshotReplacementAnswerKind,
} from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import type { ListingSnapshotServer } from '#executor/jobs/snapshotRefresh/snapshotRefreshRun.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { checkNotDelivered, ExecutorServerPort } from '../executorServerPort.ts';

export class SelvioListingSnapshotServer
  extends ExecutorServerPort
  implements ListingSnapshotServer
{
  async replaceListingSnapshots({
    listingsSeen,
    platformAccountId,
    snapshotRefreshId,
  }: Parameters<
    ListingSnapshotServer['replaceListingSnapshots']
  >[0]): Promise<ListingSnapshotReplacementAnswer> {
    const operationId = 'replace_listing_snapshots';
    const answer = await this.post('api/listing-snapshots/replace/', {
      platform_account_id: serverIdOf(operationId, 'platformAccountId', platformAccountId),
      snapshot_refresh_id: snapshotRefreshId,
      listing_snapshots: listingsSeen.map((listing) => ({
        external_item_id: listing.externalItemId,
        title: listing.title,
        price: listing.price,
        first_image_url: listing.firstImageUrl,
        platform_listed_at: listing.platformListedAt?.toISOString() ?? null,
        listing_state: listing.listingState,
      })),
    });
    switch (answer.kind) {
      case ServerAnswerKind.DONE:
        return { kind: ListingSnapshotReplacementAnswerKind.REPLACED };
      case ServerAnswerKind.REFUSED: {
        const { errorNumber } = answer;
        return { kind: ListingSnapshotReplacementAnswerKind.REFUSED, errorNumber };
      }
      default:
        if (answer.kind === ServerAnswerKind.NOT_ACCEPTED && answer.httpStatus === 413) {
          return { kind: ListingSnapshotReplacementAnswerKind.BODY_TOO_LARGE };
        }
        checkNotDelivered(operationId, answer);
        return { kind: ListingSnapshotReplacementAnswerKind.NOT_DELIVERED };
    }
  }
}
