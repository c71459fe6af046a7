import {
  type MessageThread,
  PublicCommentSendingOutcomeKind,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { TradeMessageThreadAvailability } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import {
  type MarketplaceAnswer,
  type MarketplaceRequest,
  MarketplaceRequestKind,
  type MessageTaskKind,
} from './executorPorts.ts';

type MessagePorts = Pick<
  PlatformAdapter,
  'bundleAccept' | 'publicComment' | 'tradeMessage' | 'tradeMessageThreadReading'
>;

const TIMEOUT_MILLISECONDS = 20_000;

/** What an adapter does with comments, trade messages and buyers' requests. */
export function messagePortsOf(
  ask: (
    request: MarketplaceRequest,
    isStillToSend?: () => Promise<boolean>,
  ) => Promise<PlatformCallOutcome<MarketplaceAnswer>>,
): MessagePorts {
  const send = (taskKind: MessageTaskKind, text: string, isStillToSend?: () => Promise<boolean>) =>
    ask({ kind: MarketplaceRequestKind.SEND_MESSAGE, taskKind, text }, isStillToSend);
  const readMessages = async () => {
    const answer = await ask({ kind: MarketplaceRequestKind.READ_MESSAGES });
    if (!answer.isSucceeded) return answer;
    return { isSucceeded: true, succeededValue: answer.succeededValue.messages ?? [] } as const;
  };
  return {
    publicComment: {
      sendPublicComment: async ({ body, isStillToSend }) => {
        const sent = await send(TaskKind.COMMENT_TASK, body, isStillToSend);
        return sent.isSucceeded
          ? { kind: PublicCommentSendingOutcomeKind.COMMENT_SENT, externalCommentId: body }
          : {
              kind: PublicCommentSendingOutcomeKind.SENDING_REQUEST_NOT_SUCCEEDED,
              responseTriage: sent.triage,
            };
      },
      readPublicComments: async () => {
        const messages = await readMessages();
        if (!messages.isSucceeded) return messages;
        const comments = messages.succeededValue.map(({ sentAt, text }) => ({
          externalCommentId: text,
          body: text,
          isWrittenBySeller: true,
          postedAt: new Date(sentAt),
          writerName: null,
          isDeletedBySeller: false,
        }));
        return { isSucceeded: true, succeededValue: comments };
      },
      deletePublicComment: async ({ externalCommentId }) => ({
        isSucceeded: true,
        succeededValue: externalCommentId,
      }),
    },
    tradeMessage: {
      formOpeningTimeoutMilliseconds: TIMEOUT_MILLISECONDS,
      sendingTimeoutMilliseconds: TIMEOUT_MILLISECONDS,
      openTradeMessageForm: async (trade) => {
        const opened = await readMessages();
        return opened.isSucceeded
          ? { isSucceeded: true, succeededValue: { trade, formFieldTexts: {} } }
          : opened;
      },
      sendTradeMessage: async (_form, text, isStillToSend) => {
        const sent = await send(TaskKind.PURCHASE_GREETING_TASK, text, isStillToSend);
        return sent.isSucceeded
          ? { isSucceeded: true, succeededValue: { externalMessageId: text } }
          : sent;
      },
    },
    tradeMessageThreadReading: {
      hasProductPhotoInThread: false,
      readTradeMessageThread: async () => {
        const messages = await readMessages();
        if (!messages.isSucceeded) return messages;
        const thread: MessageThread = {
          availability: TradeMessageThreadAvailability.SHOWN,
          messages: messages.succeededValue.map(({ sentAt, text }) => ({
            externalMessageId: text,
            body: text,
            sentAt: new Date(sentAt),
            isSentBySeller: true,
            senderName: null,
          })),
          platformNoticeText: null,
          productPhotoUrl: null,
          partnerName: null,
          productName: null,
          soldPrice: null,
        };
        return { isSucceeded: true, succeededValue: thread };
      },
    },
    bundleAccept: {
      acceptBundleRequest: async ({ externalBundleRequestId, price }) => {
        const accepted = await send(TaskKind.BUNDLE_ACCEPT_TASK, externalBundleRequestId);
        if (!accepted.isSucceeded) return accepted;
        const listing = {
          externalItemId: externalBundleRequestId,
          title: externalBundleRequestId,
          description: '',
          price,
          condition: null,
          listingFields: {},
        };
        return { isSucceeded: true, succeededValue: listing };
      },
    },
  };
}
