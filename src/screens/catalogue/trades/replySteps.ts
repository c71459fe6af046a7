import {
  isMessageBodySendable,
  MessageThreadTargetKind,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

export enum ReplyStepKind {
  EDITING = 'EDITING',
  SENDING = 'SENDING',
  /** The text was certainly not sent. */
  NOT_SENT = 'NOT_SENT',
  /** The partner may have the text; sending it again can't deliver it twice. */
  UNCERTAIN = 'UNCERTAIN',
  /** The partner may have the text, and sending it again may deliver it twice. */
  UNCERTAIN_UNGUARDED = 'UNCERTAIN_UNGUARDED',
}

/** How far the reply of one thread has come. The draft is the text as typed. */
export type ReplyStep =
  | { readonly kind: ReplyStepKind.EDITING | ReplyStepKind.SENDING; readonly draft: string }
  | {
      readonly kind: ReplyStepKind.NOT_SENT | ReplyStepKind.UNCERTAIN_UNGUARDED;
      readonly draft: string;
      readonly notice: CustomerNotice;
    }
  | {
      readonly kind: ReplyStepKind.UNCERTAIN;
      readonly draft: string;
      readonly notice: CustomerNotice;
      readonly uncertainSending: SentReply;
    };

export type ReplySending = {
  readonly messageBody: string;
  /** The executor sends a text only once per id. */
  readonly sendingId: string;
  /** ISO 8601 in UTC. */
  readonly firstRequestedAt: string;
};

export type SentReply = ReplySending & { readonly isResendOfUncertainSending: boolean };

export const EDITING_REPLY: ReplyStep = { kind: ReplyStepKind.EDITING, draft: '' };

/** For this long after its first request, a sending id still guards against sending twice. */
export const UNCERTAIN_SENDING_REUSE_MILLISECONDS = 24 * 60 * 60 * 1000;

export const UNGUARDED_SENDING_TEXT =
  '送信できたか確認できませんでした。フリマの取引の画面で届いたかをご確認のうえ、届いていないときだけ、再度送信してください（届いているときに送信すると、相手に同じ文が 2 回届きます）。';

/** The step as it reads now: an uncertain sending loses its guard after a day. */
export function replyStepAt(step: ReplyStep, now: Date): ReplyStep {
  if (step.kind !== ReplyStepKind.UNCERTAIN || isGuarding(step.uncertainSending, now)) return step;
  return {
    kind: ReplyStepKind.UNCERTAIN_UNGUARDED,
    draft: step.draft,
    notice: { text: UNGUARDED_SENDING_TEXT, errorNumber: step.notice.errorNumber },
  };
}

/** A text with a sending whose end is open repeats that sending; any other text is a new one. */
export function sentReplyOfNextSending(
  messageBody: string,
  openSendings: readonly ReplySending[],
  issueSendingId: () => string,
  now: Date,
): SentReply {
  const openSending = openSendings.findLast(
    (sending) => sending.messageBody === messageBody && isGuarding(sending, now),
  );
  if (openSending) return { ...openSending, isResendOfUncertainSending: true };
  return {
    messageBody,
    sendingId: issueSendingId(),
    firstRequestedAt: now.toISOString(),
    isResendOfUncertainSending: false,
  };
}

export function sendingConfirmationOf(
  thread: {
    readonly platformName: string;
    readonly itemName: string;
    readonly targetKind: MessageThreadTargetKind;
    readonly lastText: string | null;
  },
  messageBody: string,
): Confirmation {
  return {
    title: '取引メッセージを送りますか？',
    description: `${thread.platformName}の${partnerWordsOf(thread)}の相手に届きます。送信した後は取り消せません。`,
    sections: [{ heading: '送る文', lines: [messageBody] }],
    confirmLabel: '送る',
    cancelLabel: '戻る',
  };
}

export type ReplyBoxView = {
  readonly isInputDisabled: boolean;
  readonly isSendEnabled: boolean;
  readonly sendButtonLabel: string;
  readonly notice: CustomerNotice | null;
  readonly noticeTone: 'warning' | 'danger';
};

export function replyBoxViewOf(step: ReplyStep): ReplyBoxView {
  const isSending = step.kind === ReplyStepKind.SENDING;
  const isUncertain =
    step.kind === ReplyStepKind.UNCERTAIN || step.kind === ReplyStepKind.UNCERTAIN_UNGUARDED;
  return {
    isInputDisabled: isSending,
    isSendEnabled: !isSending && isMessageBodySendable(step.draft),
    sendButtonLabel: isSending ? '送っています…' : '送る',
    notice: 'notice' in step ? step.notice : null,
    noticeTone: isUncertain ? 'warning' : 'danger',
  };
}

function isGuarding({ firstRequestedAt }: ReplySending, now: Date): boolean {
  return now.getTime() - Date.parse(firstRequestedAt) < UNCERTAIN_SENDING_REUSE_MILLISECONDS;
}

/** In UTF-16 code units. */
const SHOWN_LAST_TEXT_LENGTH = 20;

function partnerWordsOf({
  targetKind,
  itemName,
  lastText,
}: {
  readonly targetKind: MessageThreadTargetKind;
  readonly itemName: string;
  readonly lastText: string | null;
}): string {
  if (targetKind === MessageThreadTargetKind.TRADE) return `「${itemName}」の取引`;
  return lastText ? `問い合わせ「${headOfLastText(lastText)}」` : '問い合わせ';
}

function headOfLastText(lastText: string): string {
  if (lastText.length <= SHOWN_LAST_TEXT_LENGTH) return lastText;
  // The cut may fall into an emoji, whose first half alone shows as a broken character.
  return `${lastText.slice(0, SHOWN_LAST_TEXT_LENGTH).replace(/[\uD800-\uDBFF]$/, '')}…`;
}
