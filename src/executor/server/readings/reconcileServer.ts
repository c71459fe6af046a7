import {
  PageState,
  type PagesOfAccount,
} from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import type { ReconcileServer } from '#executor/jobs/reconcile/reconcileSteps.ts';
import {
  type ReconcileAssignment,
  ReconcileListKind,
  type ReconcileObservationReport,
  ReconcileServerAnswerKind,
} from '#executor/jobs/shared/reconcileRecords.ts';
import { type ServerAnswer, ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf, terminalIdOf } from '#shared/serverClient/serverIds.ts';
import { checkNotDelivered, ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';
import { reconcileObservationBodyOf } from './reconcileObservationBody.ts';

export const SERVER_RECONCILE_LIST_KIND_BY_LIST_KIND = {
  [ReconcileListKind.SELLING]: 'SELLING',
  [ReconcileListKind.DRAFTS]: 'DRAFTS',
  [ReconcileListKind.CLOSED_UNSOLD]: 'CLOSED_UNSOLD',
} as const;

export const RECONCILE_LIST_KIND_BY_SERVER_VALUE = {
  SELLING: ReconcileListKind.SELLING,
  DRAFTS: ReconcileListKind.DRAFTS,
  CLOSED_UNSOLD: ReconcileListKind.CLOSED_UNSOLD,
} as const;

const ACCOUNT_ABSENT_ERROR_NUMBER = 'E-RECONCILE-101';

const ANSWER_KIND_BY_RECEIPT = {
  ACCEPTED: ReconcileServerAnswerKind.ANSWERED,
  /** The server has begun another reading of the list since. */
  READ_STARTED_AT_MISMATCH: ReconcileServerAnswerKind.SKIPPED,
} as const;

export class SelvioReconcileServer extends ExecutorServerPort implements ReconcileServer {
  async readPagesToReconcile(
    platformAccountId: string,
    reconcileListKinds: readonly ReconcileListKind[],
  ): ReturnType<ReconcileServer['readPagesToReconcile']> {
    const operationId = 'read_pages_to_reconcile';
    const accountId = serverIdOf(operationId, 'platformAccountId', platformAccountId);
    const query = new URLSearchParams(
      reconcileListKinds.map((listKind) => [
        'reconcile_list_kinds',
        SERVER_RECONCILE_LIST_KIND_BY_LIST_KIND[listKind],
      ]),
    );
    const answer = await this.get(
      `api/platform-accounts/${accountId}/pages-to-reconcile/?${query}`,
    );
    if (answer.kind === ServerAnswerKind.DONE) {
      return {
        kind: ReconcileServerAnswerKind.ANSWERED,
        pagesOfAccount: readDoneBody(operationId, answer, 'PagesToReconcile', pagesOfAccountOf),
      };
    }
    const isAccountAbsent =
      answer.kind === ServerAnswerKind.NOT_ACCEPTED &&
      answer.httpStatus === 404 &&
      answer.errorNumber === ACCOUNT_ABSENT_ERROR_NUMBER;
    if (isAccountAbsent) return { kind: ReconcileServerAnswerKind.REFUSED };
    checkNotDelivered(operationId, answer);
    return { kind: ReconcileServerAnswerKind.NOT_DELIVERED };
  }

  async sendReconcileObservations(
    report: ReconcileObservationReport,
  ): Promise<ReconcileServerAnswerKind> {
    const operationId = 'register_reconcile_observation';
    const answer = await this.post('api/reconcile-read-positions/register-observation/', {
      ...readFieldsOf(operationId, report),
      ...reconcileObservationBodyOf(operationId, report),
    });
    return answer.kind === ServerAnswerKind.DONE
      ? readDoneBody(operationId, answer, 'ReconcileObservationDone', (body, reading) =>
          reading.choiceOf(body, 'receipt', ANSWER_KIND_BY_RECEIPT),
        )
      : answerKindOf(operationId, answer);
  }

  async finishReconcileRead(
    read: Pick<ReconcileAssignment, 'platformAccountId' | 'reconcileListKind' | 'readStartedAt'>,
  ): Promise<ReconcileServerAnswerKind> {
    const operationId = 'finish_reconcile_read';
    const path = 'api/reconcile-read-positions/finish-read/';
    const answer = await this.post(path, readFieldsOf(operationId, read));
    return answer.kind === ServerAnswerKind.DONE
      ? ReconcileServerAnswerKind.ANSWERED
      : answerKindOf(operationId, answer);
  }
}

/** They name one reading of one list. */
function readFieldsOf(
  operationId: string,
  {
    platformAccountId,
    readStartedAt,
    reconcileListKind,
  }: Pick<ReconcileAssignment, 'platformAccountId' | 'reconcileListKind' | 'readStartedAt'>,
): object {
  return {
    platform_account_id: serverIdOf(operationId, 'platformAccountId', platformAccountId),
    list_kind: SERVER_RECONCILE_LIST_KIND_BY_LIST_KIND[reconcileListKind],
    read_started_at: readStartedAt,
  };
}

function answerKindOf(operationId: string, answer: ServerAnswer): ReconcileServerAnswerKind {
  if (answer.kind === ServerAnswerKind.SKIPPED) return ReconcileServerAnswerKind.SKIPPED;
  if (answer.kind === ServerAnswerKind.REFUSED) return ReconcileServerAnswerKind.REFUSED;
  checkNotDelivered(operationId, answer);
  return ReconcileServerAnswerKind.NOT_DELIVERED;
}

function pagesOfAccountOf(body: BodyObject, reading: ServerBodyReading): PagesOfAccount {
  const listOf = (name: string) => objectsOf(reading, body, name);
  return {
    pagesToReconcile: listOf('pages_to_reconcile').map((page) => ({
      pageId: terminalIdOf(reading.integerOf(page, 'listing_page_id')),
      externalItemId: reading.textOf(page, 'external_item_id'),
      urlId: reading.nullableTextOf(page, 'url_id'),
      state: reading.choiceOf(page, 'state', PageState),
      lastObservedAt: reading.timeOf(page, 'last_observed_at'),
      needsCrossListingCheck: reading.booleanOf(page, 'needs_cross_listing_check'),
      needsSentShippingLookup: reading.booleanOf(page, 'needs_sent_shipping_lookup'),
      latestUncancelledSoldAt:
        reading.nullableTimeOf(page, 'latest_uncancelled_sold_at') ?? undefined,
      tradesToWatch: objectsOf(reading, page, 'trades_to_watch').map((trade) => ({
        externalSaleId: reading.textOf(trade, 'external_sale_id'),
      })),
    })),
    uncertainListingTasks: listOf('uncertain_listing_tasks').map((task) => ({
      listingTaskId: terminalIdOf(reading.integerOf(task, 'listing_task_id')),
      claimedAt: reading.timeOf(task, 'claimed_at'),
      sentTitle: reading.nullableTextOf(task, 'sent_title'),
    })),
    endedListingCleanupCandidates: listOf('ended_listing_cleanup_candidates').map((listing) => ({
      externalItemId: reading.textOf(listing, 'external_item_id'),
      endedAt: reading.timeOf(listing, 'ended_at'),
    })),
    maxLookupsPerReconcile: reading.integerOf(body, 'max_lookups_per_reconcile'),
    awaitingListingLookupsReservedPerReconcile: reading.integerOf(
      body,
      'awaiting_listing_lookups_reserved_per_reconcile',
    ),
    canMarkPriceSetBySeller:
      reading.ifPresent(body, 'can_mark_price_set_by_seller', reading.booleanOf) ?? false,
    bundleCandidateItemIdsToLookUp: listOf('bundle_candidate_listings_to_look_up').map((listing) =>
      reading.textOf(listing, 'external_item_id'),
    ),
    awaitingUrlIdsToLookUp: listOf('listings_awaiting_item_id_to_look_up').map((listing) =>
      reading.textOf(listing, 'url_id'),
    ),
  };
}
