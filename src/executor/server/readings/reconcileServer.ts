import * as z from 'zod/mini';
import {
  PageState,
  type PagesOfAccount,
} from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import type { ReconcileServer } from '#executor/jobs/reconcile/reconcileSteps.ts';
import {
  type ReconcileAssignment,
  type ReconcileListKind,
  type ReconcileObservationReport,
  ReconcileServerAnswerKind,
} from '#executor/jobs/shared/reconcileRecords.ts';
import { type ServerAnswer, ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import {
  fieldOf,
  idText,
  listOf,
  nullAsAbsent,
  openChoice,
  type Read,
  readableOnesOf,
  record,
  time,
} from '#shared/serverClient/serverRecords.ts';
import { checkNotDelivered, ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';
import { reconcileObservationBodyOf } from './reconcileObservationBody.ts';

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
      reconcileListKinds.map((listKind) => ['reconcile_list_kinds', listKind]),
    );
    const answer = await this.get(
      `api/platform-accounts/${accountId}/pages-to-reconcile/?${query}`,
    );
    if (answer.kind === ServerAnswerKind.DONE) {
      return {
        kind: ReconcileServerAnswerKind.ANSWERED,
        pagesOfAccount: readDoneBody(operationId, answer, pagesOfAccount),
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
      ? ANSWER_KIND_BY_RECEIPT[readDoneBody(operationId, answer, receipt)]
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

/** The fields that name one reading of one list. */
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
    list_kind: reconcileListKind,
    read_started_at: readStartedAt,
  };
}

function answerKindOf(operationId: string, answer: ServerAnswer): ReconcileServerAnswerKind {
  if (answer.kind === ServerAnswerKind.SKIPPED) return ReconcileServerAnswerKind.SKIPPED;
  if (answer.kind === ServerAnswerKind.REFUSED) return ReconcileServerAnswerKind.REFUSED;
  checkNotDelivered(operationId, answer);
  return ReconcileServerAnswerKind.NOT_DELIVERED;
}

const receipt = fieldOf('receipt', z.enum(['ACCEPTED', 'READ_STARTED_AT_MISMATCH']));

const pageToReconcile = record({
  externalItemId: z.string(),
  urlId: z.nullable(z.string()),
  state: openChoice(PageState),
  lastObservedAt: time,
  needsCrossListingCheck: z.boolean(),
  needsSentShippingLookup: z.boolean(),
  latestUncancelledSoldAt: nullAsAbsent(time),
  tradesToWatch: listOf(record({ externalSaleId: z.string() })),
});

const pagesOfAccount: Read<PagesOfAccount> = record(
  {
    /** All or nothing: a listing whose page is missing here may be taken for a new one. */
    pagesToReconcile: listOf(pageToReconcile),
    uncertainListingTasks: readableOnesOf(
      record({ listingTaskId: idText, claimedAt: time, sentTitle: z.nullable(z.string()) }),
    ),
    endedListingCleanupCandidates: readableOnesOf(
      record({ externalItemId: z.string(), endedAt: time }),
    ),
    maxLookupsPerReconcile: z.int(),
    awaitingListingLookupsReservedPerReconcile: z.int(),
    canMarkPriceSetBySeller: z._default(z.boolean(), false),
    bundleCandidateItemIdsToLookUp: readableOnesOf(fieldOf('external_item_id', z.string())),
    awaitingUrlIdsToLookUp: readableOnesOf(fieldOf('url_id', z.string())),
  },
  {
    bundleCandidateItemIdsToLookUp: 'bundle_candidate_listings_to_look_up',
    awaitingUrlIdsToLookUp: 'listings_awaiting_item_id_to_look_up',
  },
);
