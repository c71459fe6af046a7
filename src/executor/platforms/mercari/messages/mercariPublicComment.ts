import {
  type CommentedPage,
  type PublicComment,
  type PublicCommentPort,
  type PublicCommentSendingOutcome,
  PublicCommentSendingOutcomeKind,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { MercariCommentErrorNumber } from '#executor/platforms/mercari/errors/mercariCommentErrorNumber.ts';
import {
  isCancelledMercariItem,
  readMercariItem,
} from '#executor/platforms/mercari/readings/mercariItemReading.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MERCARI_TIMEOUT_MILLISECONDS,
  MercariEndpoint,
  mercariFormRequest,
  mercariItemDetailRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  codePointCountOf,
  isDeletableMercariCommentId,
  isMercariCommentBodySendable,
  readDeletedMercariCommentId,
  readMercariPageComments,
  readSentMercariCommentId,
} from './mercariCommentRecords.ts';

export class MercariPublicComment implements PublicCommentPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async sendPublicComment({
    body,
    isStillToSend,
    page,
  }: Parameters<PublicCommentPort['sendPublicComment']>[0]): Promise<PublicCommentSendingOutcome> {
    if (!isMercariCommentBodySendable(body)) {
      throw new CallerMistakeError(MercariCommentErrorNumber.COMMENT_BODY_NOT_SENDABLE, {
        codePointCount: codePointCountOf(body),
      });
    }
    const request = mercariFormRequest(
      MercariEndpoint.COMMENT_ADD,
      [
        { fieldName: 'item_id', fieldText: page.externalItemId },
        { fieldName: 'message', fieldText: body },
      ],
      MERCARI_TIMEOUT_MILLISECONDS.READING,
    );
    const sent = await callMercari(
      this.#session,
      { ...request, isStillToSend },
      readSentMercariCommentId,
    );
    return sent.isSucceeded
      ? {
          kind: PublicCommentSendingOutcomeKind.COMMENT_SENT,
          externalCommentId: sent.succeededValue,
        }
      : {
          kind: PublicCommentSendingOutcomeKind.SENDING_REQUEST_NOT_SUCCEEDED,
          responseTriage: sent.triage,
        };
  }

  /** A cancelled item is left unread, so that the triage table names it as gone. */
  async readPublicComments({
    externalItemId,
  }: CommentedPage): Promise<PlatformCallOutcome<readonly PublicComment[]>> {
    return callMercari(this.#session, mercariItemDetailRequest(externalItemId), (body) => {
      const item = readMercariItem(body);
      return item && isCancelledMercariItem(item) ? null : readMercariPageComments(body);
    });
  }

  async deletePublicComment({
    externalCommentId,
  }: Parameters<PublicCommentPort['deletePublicComment']>[0]): Promise<
    PlatformCallOutcome<string>
  > {
    if (!isDeletableMercariCommentId(externalCommentId)) {
      throw new CallerMistakeError(MercariCommentErrorNumber.COMMENT_ID_NOT_DELETABLE, {
        externalCommentId,
      });
    }
    const request = mercariFormRequest(
      MercariEndpoint.COMMENT_SELLER_DELETE,
      [{ fieldName: 'comment_id', fieldText: externalCommentId }],
      MERCARI_TIMEOUT_MILLISECONDS.READING,
    );
    return callMercari(this.#session, request, readDeletedMercariCommentId);
  }
}
