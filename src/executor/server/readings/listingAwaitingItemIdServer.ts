import * as z from 'zod/mini';
import {
  type AwaitingUrlIdsReading,
  AwaitingUrlIdsReadingKind,
  type ItemIdMatchingAnswer,
  ItemIdMatchingAnswerKind,
} from '#executor/jobs/itemIdMatching/itemIdMatchingPolicy.ts';
import type { ListingAwaitingItemIdServer } from '#executor/jobs/itemIdMatching/itemIdMatchingRun.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { fieldOf, listOf } from '#shared/serverClient/serverRecords.ts';
import { checkNotDelivered, ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

export class SelvioListingAwaitingItemIdServer
  extends ExecutorServerPort
  implements ListingAwaitingItemIdServer
{
  async readAwaitingUrlIds(platformAccountId: string): Promise<AwaitingUrlIdsReading> {
    const operationId = 'read_listings_awaiting_item_id';
    const accountId = serverIdOf(operationId, 'platformAccountId', platformAccountId);
    const answer = await this.get(
      `api/listings-awaiting-item-id/?platform_account_id=${accountId}`,
    );
    if (answer.kind === ServerAnswerKind.DONE) {
      return {
        kind: AwaitingUrlIdsReadingKind.READ,
        urlIds: readDoneBody(operationId, answer, awaitingUrlIds),
      };
    }
    if (answer.kind === ServerAnswerKind.NOT_ACCEPTED && answer.httpStatus === 404) {
      return { kind: AwaitingUrlIdsReadingKind.ACCOUNT_NOT_IN_USE };
    }
    checkNotDelivered(operationId, answer);
    return { kind: AwaitingUrlIdsReadingKind.NOT_DELIVERED };
  }

  async reportListingIdentifiers({
    listingIdentifiers,
    platformAccountId,
  }: Parameters<
    ListingAwaitingItemIdServer['reportListingIdentifiers']
  >[0]): Promise<ItemIdMatchingAnswer> {
    const operationId = 'match_item_ids';
    const answer = await this.post('api/listings-awaiting-item-id/match/', {
      platform_account_id: serverIdOf(operationId, 'platformAccountId', platformAccountId),
      listing_identifiers: listingIdentifiers.map(({ externalItemId, urlId }) => ({
        url_id: urlId,
        external_item_id: externalItemId,
      })),
    });
    if (answer.kind === ServerAnswerKind.DONE) {
      return { kind: ItemIdMatchingAnswerKind.MATCHED };
    }
    if (answer.kind === ServerAnswerKind.REFUSED) {
      return { kind: ItemIdMatchingAnswerKind.REFUSED, errorNumber: answer.errorNumber };
    }
    checkNotDelivered(operationId, answer);
    return { kind: ItemIdMatchingAnswerKind.NOT_DELIVERED };
  }
}

const awaitingUrlIds = fieldOf('listings_awaiting_item_id', listOf(fieldOf('url_id', z.string())));
