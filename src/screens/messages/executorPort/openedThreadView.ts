import { TradeMessageThreadAvailability } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { type ThreadReadingOnScreen, threadOnPlatformTextOf } from './executorAnswerReadings.ts';

export enum OpenedThreadBodyKind {
  /** Threads of this kind are read on the marketplace only. */
  READ_ON_PLATFORM = 'READ_ON_PLATFORM',
  LOADING = 'LOADING',
  MESSAGES = 'MESSAGES',
  /** One quiet line in place of messages. */
  QUIET_LINE = 'QUIET_LINE',
  FAILURE_NOTICE = 'FAILURE_NOTICE',
}

export enum ReplyAreaKind {
  REPLY_BOX = 'REPLY_BOX',
  /** A line that sends the seller to the marketplace. */
  REPLY_ON_PLATFORM = 'REPLY_ON_PLATFORM',
  NONE = 'NONE',
}

export type OpenedThreadView = {
  readonly bodyKind: OpenedThreadBodyKind;
  readonly quietText: string | null;
  readonly replyAreaKind: ReplyAreaKind;
  readonly isOpenOnPlatformShown: boolean;
};

/** The reading is null while the thread is being read. */
export function openedThreadViewOf(
  thread: { readonly platformName: string; readonly canRead: boolean; readonly canReply: boolean },
  reading: ThreadReadingOnScreen | null,
): OpenedThreadView {
  const { platformName, canRead, canReply } = thread;
  const view = {
    quietText: null,
    replyAreaKind: canReply ? ReplyAreaKind.REPLY_BOX : ReplyAreaKind.REPLY_ON_PLATFORM,
    isOpenOnPlatformShown: true,
  };
  if (!canRead) {
    return {
      ...view,
      bodyKind: OpenedThreadBodyKind.READ_ON_PLATFORM,
      quietText: threadOnPlatformTextOf(platformName),
      replyAreaKind: canReply ? ReplyAreaKind.REPLY_BOX : ReplyAreaKind.NONE,
    };
  }
  if (!reading) return { ...view, bodyKind: OpenedThreadBodyKind.LOADING };
  if (!reading.isRead) return { ...view, bodyKind: OpenedThreadBodyKind.FAILURE_NOTICE };
  const bodyKind = OpenedThreadBodyKind.QUIET_LINE;
  switch (reading.availability) {
    case TradeMessageThreadAvailability.SHOWN:
      return reading.messages.length > 0
        ? { ...view, bodyKind: OpenedThreadBodyKind.MESSAGES }
        : { ...view, bodyKind, quietText: 'まだメッセージはありません' };
    case TradeMessageThreadAvailability.HIDDEN_BY_PLATFORM:
      return {
        bodyKind,
        quietText: `${platformName}が、この取引の取引メッセージを非公開にしています。`,
        replyAreaKind: ReplyAreaKind.NONE,
        isOpenOnPlatformShown: true,
      };
    case TradeMessageThreadAvailability.TRADE_PAGE_ABSENT:
      return {
        bodyKind,
        quietText: `この取引の画面は、${platformName}で見つかりませんでした。取引がキャンセルされた場合などに表示されます。`,
        replyAreaKind: ReplyAreaKind.NONE,
        isOpenOnPlatformShown: false,
      };
  }
}
