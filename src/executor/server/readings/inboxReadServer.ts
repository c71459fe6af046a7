import * as z from 'zod/mini';
import { InboxListKind } from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { InboxReadServer } from '#executor/jobs/inboxReading/inboxBundleRequestReading.ts';
import {
  type InboxReadReportAnswer,
  InboxReadReportAnswerKind,
} from '#executor/jobs/inboxReading/inboxListReadingPolicy.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { listOf, record, time } from '#shared/serverClient/serverRecords.ts';
import { checkNotDelivered, ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

const ACCOUNT_NOT_IN_USE_ERROR_NUMBER = 'E-BUNDLE-851';

type InboxRead = Parameters<InboxReadServer['reportInboxRead']>[0];

export class SelvioInboxReadServer extends ExecutorServerPort implements InboxReadServer {
  async readInboxReadPositions(
    platformAccountId: string,
  ): ReturnType<InboxReadServer['readInboxReadPositions']> {
    const operationId = 'read_inbox_read_positions';
    const accountId = serverIdOf(operationId, 'platformAccountId', platformAccountId);
    const answer = await this.get(`api/platform-accounts/${accountId}/inbox-read-positions/`);
    if (answer.kind === ServerAnswerKind.DONE) {
      return { isRead: true, ...readDoneBody(operationId, answer, inboxReadPositions) };
    }
    const isAccountNotInUse =
      answer.kind === ServerAnswerKind.NOT_ACCEPTED &&
      answer.httpStatus === 404 &&
      answer.errorNumber === ACCOUNT_NOT_IN_USE_ERROR_NUMBER;
    if (!isAccountNotInUse) checkNotDelivered(operationId, answer);
    return { isRead: false };
  }

  async reportInboxRead(inboxRead: InboxRead): Promise<InboxReadReportAnswer> {
    checkReadPositions(inboxRead);
    const operationId = 'accept_inbox_read';
    const { bundleRequests, platformAccountId, readPositions } = inboxRead;
    const answer = await this.post('api/inbox-read-positions/accept-read/', {
      platform_account_id: serverIdOf(operationId, 'platformAccountId', platformAccountId),
      bundle_requests: bundleRequests.map((request) => ({
        external_bundle_request_id: request.externalBundleRequestId,
        suggested_price: request.suggestedPrice,
        requested_at: request.requestedAt.toISOString(),
        valid_until: request.validUntil.toISOString(),
        requested_external_item_ids: request.requestedExternalItemIds,
      })),
      read_positions: readPositions.map(({ listKind, readUpToAt }) => ({
        list_kind: listKind,
        read_up_to_at: readUpToAt.toISOString(),
      })),
    });
    if (answer.kind === ServerAnswerKind.DONE) return { kind: InboxReadReportAnswerKind.ACCEPTED };
    if (answer.kind === ServerAnswerKind.REFUSED) {
      return { kind: InboxReadReportAnswerKind.REFUSED, errorNumber: answer.errorNumber };
    }
    checkNotDelivered(operationId, answer);
    return { kind: InboxReadReportAnswerKind.NOT_DELIVERED };
  }
}

const inboxReadPositions = record({
  readPositions: listOf(record({ listKind: z.enum(InboxListKind), readUpToAt: time })),
});

function checkReadPositions({ platformAccountId, readPositions }: InboxRead): void {
  if (readPositions.length === 0) {
    throw new CallerMistakeError(ServerPortErrorNumber.INBOX_READ_POSITIONS_EMPTY, {
      platformAccountId,
    });
  }
  const listKinds = readPositions.map(({ listKind }) => listKind);
  const repeatedKind = listKinds.find((listKind, index) => listKinds.indexOf(listKind) < index);
  if (repeatedKind) {
    throw new CallerMistakeError(ServerPortErrorNumber.INBOX_READ_POSITION_LIST_KIND_REPEATED, {
      platformAccountId,
      listKind: repeatedKind,
    });
  }
}
