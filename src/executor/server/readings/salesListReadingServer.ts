import * as z from 'zod/mini';
import type { SalesListOfAccount } from '#executor/jobs/intervalJobs/salesListReadingPlan.ts';
import {
  type SalesListPageAcceptance,
  StopReason,
} from '#executor/jobs/marketplaceLists/salesListPageDecision.ts';
import { type SoldListing, TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { SalesListReadingServer } from '#executor/jobs/salesLists/salesListReadingLoop.ts';
import type { Wait } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { ServerAnswerKind, shouldResendLater } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import {
  ServerPortErrorNumber,
  ServerReportUndeliveredError,
} from '#shared/serverClient/serverPortErrorNumber.ts';
import { type Read, record, timeText } from '#shared/serverClient/serverRecords.ts';
import {
  ExecutorServerPort,
  type ExecutorServerPortParts,
  readDoneBody,
} from '../executorServerPort.ts';

type Arguments<Operation extends keyof SalesListReadingServer> = Parameters<
  SalesListReadingServer[Operation]
>;

type ReadEnd = {
  readonly operationId: string;
  readonly path: string;
  readonly endKind: '終わり' | '失敗';
  readonly salesList: SalesListOfAccount;
  readonly fields: object;
};

const ACCEPT_PAGE = 'accept_sales_list_page';
const END_ATTEMPT_LIMIT = 3;
const FIRST_RESENDING_WAIT_MILLISECONDS = 2000;

export class SelvioSalesListReadingServer
  extends ExecutorServerPort
  implements SalesListReadingServer
{
  readonly #wait: Wait;

  constructor(parts: ExecutorServerPortParts & { readonly wait: Wait }) {
    super(parts);
    this.#wait = parts.wait;
  }

  /** A page is offered once: the next reading finds its sales again. */
  async acceptSalesListPage({
    nextPagePosition,
    pageContent,
    readStartedAt,
    salesList,
  }: Arguments<'acceptSalesListPage'>[0]): ReturnType<
    SalesListReadingServer['acceptSalesListPage']
  > {
    const answer = await this.post('api/sales-list-read-progresses/accept-page/', {
      ...listFieldsOf(ACCEPT_PAGE, salesList),
      read_started_at: readStartedAt,
      next_page_position: nextPagePosition,
      sold_listings: pageContent.soldListings.map(soldListingBodyOf),
      empty_message_shown: pageContent.emptyMessageShown,
    });
    if (answer.kind === ServerAnswerKind.SKIPPED) return { isDelivered: true, isSkipped: true };
    if (answer.kind !== ServerAnswerKind.DONE) return { isDelivered: false };
    const acceptance = readDoneBody(ACCEPT_PAGE, answer, pageAcceptance);
    return { isDelivered: true, isSkipped: false, acceptance };
  }

  finishSalesListRead(
    ...[salesList, { readStartedAt, stopReason }]: Arguments<'finishSalesListRead'>
  ): Promise<void> {
    return this.#sendEnd({
      operationId: 'finish_sales_list_read',
      path: 'api/sales-list-read-progresses/finish-read/',
      endKind: '終わり',
      salesList,
      fields: { read_started_at: readStartedAt, stop_reason: stopReason },
    });
  }

  reportFailedSalesListRead(
    ...[salesList, { failureKind, readStartedAt }]: Arguments<'reportFailedSalesListRead'>
  ): Promise<void> {
    return this.#sendEnd({
      operationId: 'register_sales_list_read_failure',
      path: 'api/sales-list-read-progresses/register-failure/',
      endKind: '失敗',
      salesList,
      fields: { failure_kind: failureKind, read_started_at: readStartedAt },
    });
  }

  async #sendEnd({ endKind, fields, operationId, path, salesList }: ReadEnd): Promise<void> {
    const body = { ...listFieldsOf(operationId, salesList), ...fields };
    for (let attempt = 1; ; attempt++) {
      const answer = await this.post(path, body);
      const isDelivered =
        answer.kind === ServerAnswerKind.DONE ||
        answer.kind === ServerAnswerKind.SKIPPED ||
        answer.kind === ServerAnswerKind.REFUSED;
      if (isDelivered) return;
      if (!shouldResendLater(answer) || attempt === END_ATTEMPT_LIMIT) {
        throw new ServerReportUndeliveredError(
          ServerPortErrorNumber.SALES_LIST_READ_END_NOT_DELIVERED,
          {
            operationId,
            endKind,
            platformAccountId: salesList.platformAccountId,
            listKind: salesList.salesListSpec.listKind,
            attemptCount: attempt,
            lastAnswer: JSON.stringify(answer),
          },
        );
      }
      await this.#wait.waitMilliseconds(FIRST_RESENDING_WAIT_MILLISECONDS * 2 ** (attempt - 1));
    }
  }
}

const pageAcceptance: Read<SalesListPageAcceptance> = record({
  shouldStopReading: z.boolean(),
  stopReason: z.nullable(z.enum(StopReason)),
  readStartedAt: z.nullable(timeText),
});

function listFieldsOf(
  operationId: string,
  { platformAccountId, salesListSpec }: SalesListOfAccount,
): object {
  return {
    platform_account_id: serverIdOf(operationId, 'platformAccountId', platformAccountId),
    list_kind: salesListSpec.listKind,
  };
}

function soldListingBodyOf(soldListing: SoldListing): object {
  const { tradeState, updateMarker } = soldListing;
  if (!Object.hasOwn(TradeState, tradeState)) {
    throw new ServerReportUndeliveredError(ServerPortErrorNumber.REPORT_NOT_ACCEPTED_BY_ENDPOINT, {
      operationId: ACCEPT_PAGE,
      reportShape: `売れた出品の取引の状態 tradeState=${tradeState}`,
    });
  }
  return {
    id_in_sales_list: soldListing.idInSalesList,
    update_marker: updateMarker && {
      timestamp: updateMarker.timestamp.toISOString(),
      order_status: updateMarker.orderStatus,
    },
    external_sale_ids: soldListing.externalSaleIds,
    external_item_id: soldListing.externalItemId,
    external_variant_id: soldListing.externalVariantId,
    quantity: soldListing.quantity,
    sold_price: soldListing.soldPrice,
    trade_state: tradeState,
    url_id: soldListing.urlId,
    listed_at: soldListing.listedAt?.toISOString() ?? null,
  };
}
