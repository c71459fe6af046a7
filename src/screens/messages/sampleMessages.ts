import {
  MessageThreadTargetKind,
  PlatformMessagesNotReadReason,
  TradeMessageSendingStateKind,
  TradeMessageThreadAvailability,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { EMPTY_READ_MARKS } from '#screens/catalogue/trades/readMarks.ts';
import { TradeMessageSendingOutcomeKind } from './executorPort/executorAnswerReadings.ts';
import type { PlatformMessagesScreenPorts } from './platformMessagesScreenPorts.ts';
import { type OpenSending, TradeReplySteps } from './reply/tradeReplySteps.ts';
import type { ReadThread } from './thread/useThreadReading.ts';

type InboxView = Extract<RelayedInbox['inboxViewReading'], { readonly isRead: true }>['read'];
type Arrival = InboxView['tradeMessageArrivals'][number];
type Notice = InboxView['platformNotices'][number];
export type SampleMessage = ReadThread['messages'][number];

export const SAMPLE_NOW = new Date('2026-03-07T03:00:00.000Z');

export function sampleArrival(itemId: string, changes: Partial<Arrival> = {}): Arrival {
  return {
    externalArrivalId: `arrival-${itemId}`,
    threadTarget: {
      targetKind: MessageThreadTargetKind.TRADE,
      trade: {
        externalItemId: itemId,
        urlId: itemId,
        externalVariantId: itemId,
        externalSaleId: null,
      },
    },
    isTradeEnded: false,
    itemName: 'フィルムカメラ 動作確認済み',
    arrivalText: '発送はいつごろになりますか？',
    arrivedAt: '2026-03-07T02:15:00.000Z',
    pageUrl: 'https://jp.mercari.com/transaction/m1',
    productPhotoUrl: null,
    partnerName: null,
    soldPrice: 12_800,
    ...changes,
  };
}

export function sampleNotice(noticeId: string, changes: Partial<Notice> = {}): Notice {
  return {
    externalNoticeId: noticeId,
    title: 'メンテナンスのお知らせ',
    bodyText: '3月10日 2:00〜5:00 は、ご利用いただけません。\nご不便をおかけします。',
    arrivedAt: '2026-03-06T09:00:00.000Z',
    isActionAskedOnPlatform: false,
    pageUrl: null,
    ...changes,
  };
}

export function sampleInbox(
  platformAccountId: number,
  platformCode: string,
  read: Partial<InboxView> | null,
): RelayedInbox {
  const { SHOP_INQUIRY, TRADE } = MessageThreadTargetKind;
  return {
    platformAccountId,
    platformCode,
    readableTargetKinds: [TRADE, SHOP_INQUIRY],
    replyableTargetKinds: [TRADE, SHOP_INQUIRY],
    hasProductPhotoInThreadReading: false,
    hasProductPhotoInShopInquiryThreadReading: false,
    inboxViewReading: read
      ? {
          isRead: true,
          read: { tradeMessageArrivals: [], platformNotices: [], nextPagePosition: null, ...read },
        }
      : {
          isRead: false,
          notReadReason: PlatformMessagesNotReadReason.LOGIN_REQUIRED,
          errorNumber: 'E-INBOX-102',
          platformMessage: null,
        },
  };
}

export const SAMPLE_MESSAGES: readonly SampleMessage[] = [
  sampleMessage('1', '購入しました。よろしくお願いいたします。', '2026-03-06T11:40:00.000Z'),
  {
    ...sampleMessage('2', 'ご購入ありがとうございます。', '2026-03-06T12:05:00.000Z'),
    isSentBySeller: true,
  },
  sampleMessage('3', '発送はいつごろになりますか？', '2026-03-07T02:15:00.000Z'),
];

function sampleMessage(externalMessageId: string, body: string, sentAt: string): SampleMessage {
  return { externalMessageId, body, sentAt, isSentBySeller: false, senderName: '佐藤' };
}

/** Ports over marketplaces that take every reply. All threads hold the same messages. */
export function sampleMessagesPorts(
  inboxes: readonly RelayedInbox[],
  changes: Partial<PlatformMessagesScreenPorts> = {},
): PlatformMessagesScreenPorts {
  let readMarks = EMPTY_READ_MARKS;
  let openSendings: readonly OpenSending[] = [];
  let messages = SAMPLE_MESSAGES;
  return {
    inboxReading: new RecordReading(async () => ({ isRead: true, record: inboxes })),
    messagesPort: {
      readPlatformInboxPage: async (platformAccountId) => ({
        isRead: true,
        inboxPage: sampleInbox(platformAccountId, 'MERCARI', {}),
      }),
      readTradeMessageThread: async () => ({
        isRead: true,
        availability: TradeMessageThreadAvailability.SHOWN,
        messages,
        productPhotoUrl: null,
        partnerName: '佐藤',
        productName: null,
        soldPrice: null,
      }),
      readUntilFinished: async () => ({
        kind: TradeMessageSendingStateKind.UNCERTAIN,
        errorNumber: 'E-INBOX-059',
        platformMessage: null,
      }),
      sendTradeMessage: async (_account, _target, body, sendingId) => {
        const sentAt = SAMPLE_NOW.toISOString();
        const sent = { ...sampleMessage(sendingId, body, sentAt), isSentBySeller: true };
        messages = [...messages, sent];
        return {
          kind: TradeMessageSendingOutcomeKind.SENDING_STATE,
          sendingState: { kind: TradeMessageSendingStateKind.SENT },
        };
      },
    },
    readMarks: {
      readReadMarks: () => readMarks,
      keepReadMarks: (marks) => {
        readMarks = marks;
      },
      listenForReadMarks: () => () => {},
    },
    sendingConfirmation: { confirmSending: async () => true },
    clock: { now: () => SAMPLE_NOW },
    sendingIds: { issueSendingId: () => crypto.randomUUID() },
    replySteps: new TradeReplySteps({
      readOpenSendings: () => openSendings,
      keepOpenSendings: (sendings) => {
        openSendings = sendings;
        return true;
      },
      readDrafts: () => ({}),
      keepDraftOf: () => {},
      keepPartnerOf: () => true,
    }),
    ...changes,
  };
}
