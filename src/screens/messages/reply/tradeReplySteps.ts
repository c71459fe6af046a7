import { InboxErrorNumber } from '#executor/jobs/errors/inboxErrorNumber.ts';
import { TradeMessageSendingRefusal } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { hasSameWords } from '#executor/jobs/shared/sentTexts.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import {
  EDITING_REPLY,
  type ReplySending,
  type ReplyStep,
  ReplyStepKind,
  type SentReply,
  sentReplyOfNextSending,
} from '#screens/catalogue/trades/replySteps.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import {
  type ThreadReadingOnScreen,
  type TradeMessageSendingOutcome,
  TradeMessageSendingOutcomeKind,
} from '../executorPort/executorAnswerReadings.ts';
import {
  replyAfterSendingOf,
  SENDING_PORT_THREW_OUTCOME,
  sentMessageArrivalIdOf,
} from './replyAfterSending.ts';

/** By line identity. A change makes a new record. */
export type ReplyProgress = {
  readonly stepsByLine: ReadonlyMap<string, ReplyStep>;
  /** How many sendings have ended, whatever their end. */
  readonly endedCountsByLine: ReadonlyMap<string, number>;
  /** Those whose threads are still to be marked as read. The earlier sent, the earlier listed. */
  readonly sentReplies: readonly SentReplyToMark[];
};

type SentReplyToMark = {
  readonly lineIdentity: string;
  readonly sentAt: string;
  /** The inbox line that the reply brings, where the marketplace tells it. */
  readonly arrivalId: string | null;
  /** How many messages of the buyer the seller has seen. */
  readonly seenCount: number;
};

type ReadMessages = Extract<ThreadReadingOnScreen, { readonly isRead: true }>['messages'];

export type OpenSending = ReplySending & { readonly lineIdentity: string };

/** Keeps, on this PC, what a restart must not lose. */
export type ReplyMemory = {
  /** Sendings whose end isn't known: the earlier requested, the earlier listed. */
  readonly readOpenSendings: () => readonly OpenSending[];
  /** Gives whether they are kept. */
  readonly keepOpenSendings: (openSendings: readonly OpenSending[]) => boolean;
  /** By line identity. */
  readonly readDrafts: () => Readonly<Record<string, string>>;
  readonly keepDraftOf: (lineIdentity: string, draft: string) => void;
  /** Gives whether the line had no other partner before. */
  readonly keepPartnerOf: (lineIdentity: string, partnerId: string) => boolean;
};

export function replyStepOf({ stepsByLine }: ReplyProgress, lineIdentity: string): ReplyStep {
  return stepsByLine.get(lineIdentity) ?? EDITING_REPLY;
}

export function endedCountOf({ endedCountsByLine }: ReplyProgress, lineIdentity: string): number {
  return endedCountsByLine.get(lineIdentity) ?? 0;
}

/**
 * The replies of all threads, from the first letter to the end of their sending. Outlives the screen.
 * Every sending is kept on this PC from before its request until its end is known, so that the same text
 * goes out under the same id: also after another text, after a restart and from another window.
 */
export class TradeReplySteps {
  readonly #memory: ReplyMemory;
  readonly #listeners = new ChangeListeners('[platformMessagesScreen] 購読者の失敗');
  readonly #readMessages = new Map<string, ReadMessages>();
  /**
   * How often a thread showed the words of a sending before it. Marketplaces may tell no more than the
   * minute of a message, and give it no id that lasts.
   */
  readonly #earlierCounts = new Map<string, number>();
  #progress: ReplyProgress;

  constructor(memory: ReplyMemory) {
    this.#memory = memory;
    const stepsByLine = new Map<string, ReplyStep>(
      memory
        .readOpenSendings()
        .map(({ lineIdentity, ...sending }) => [lineIdentity, stepOfFoundSending(sending)]),
    );
    for (const [lineIdentity, draft] of Object.entries(memory.readDrafts())) {
      stepsByLine.set(lineIdentity, { ...(stepsByLine.get(lineIdentity) ?? EDITING_REPLY), draft });
    }
    this.#progress = {
      stepsByLine,
      endedCountsByLine: new Map(),
      sentReplies: [],
    };
  }

  readonly readProgress = (): ReplyProgress => this.#progress;

  readonly listenForChange = (listener: () => void): Removal => this.#listeners.add(listener);

  readonly changeDraftOf = (lineIdentity: string, draft: string): void => {
    const step = replyStepOf(this.#progress, lineIdentity);
    if (step.kind !== ReplyStepKind.SENDING) this.#keepStep(lineIdentity, { ...step, draft });
  };

  /** Null when there is nothing to send: the line is sending already, or holds another text by now. */
  readonly startSending = (
    lineIdentity: string,
    messageBody: string,
    issueSendingId: () => string,
    now: Date,
  ): SentReply | null => {
    const step = replyStepOf(this.#progress, lineIdentity);
    if (step.kind === ReplyStepKind.SENDING || step.draft !== messageBody) return null;
    const openSendings = this.#memory
      .readOpenSendings()
      .filter(
        ({ firstRequestedAt }) =>
          now.getTime() - Date.parse(firstRequestedAt) < OPEN_SENDING_KEPT_MILLISECONDS,
      );
    const openSendingsOfLine = [
      // Another window may have forgotten this sending, but the seller was promised no second one.
      ...(step.kind === ReplyStepKind.UNCERTAIN ? [step.uncertainSending] : []),
      ...openSendings.filter((openSending) => openSending.lineIdentity === lineIdentity),
    ];
    const sending = sentReplyOfNextSending(messageBody, openSendingsOfLine, issueSendingId, now);
    const { isResendOfUncertainSending, ...kept } = sending;
    if (
      !isResendOfUncertainSending &&
      !this.#memory.keepOpenSendings([...openSendings, { lineIdentity, ...kept }])
    ) {
      this.#keepStep(
        lineIdentity,
        replyAfterSendingOf(SENDING_NOT_KEPT_OUTCOME, sending, PLATFORM_FALLBACK_NAME),
      );
      return null;
    }
    const readMessages = this.#readMessages.get(lineIdentity);
    if (readMessages && !isResendOfUncertainSending) {
      const earlierCount = sellersMessagesOf(readMessages, messageBody).length;
      this.#earlierCounts.set(sending.sendingId, earlierCount);
    }
    this.#keepStep(lineIdentity, { kind: ReplyStepKind.SENDING, draft: messageBody });
    return sending;
  };

  readonly finishSending = (
    lineIdentity: string,
    sending: SentReply,
    outcome: TradeMessageSendingOutcome,
    platformName: string,
    endedAt: Date,
  ): void => {
    const { draft } = replyStepOf(this.#progress, lineIdentity);
    const endedStep = replyAfterSendingOf(outcome, sending, platformName);
    // While the end was open, the seller may have begun another text, which stays.
    const step = draft === sending.messageBody ? endedStep : { ...endedStep, draft };
    if (step.kind !== ReplyStepKind.UNCERTAIN) {
      this.#forgetSending(lineIdentity, sending, step.kind === ReplyStepKind.EDITING);
    }
    const seenCount = partnersMessageCountOf(this.#readMessages.get(lineIdentity) ?? []);
    // Counted from messages without this reply, the next one with the same words would seem to have arrived.
    this.#readMessages.delete(lineIdentity);
    const { endedCountsByLine, sentReplies } = this.#progress;
    const sentReply = {
      lineIdentity,
      sentAt: endedAt.toISOString(),
      arrivalId: sentMessageArrivalIdOf(outcome),
      seenCount,
    };
    this.#progress = {
      ...this.#progress,
      endedCountsByLine: new Map(endedCountsByLine).set(
        lineIdentity,
        endedCountOf(this.#progress, lineIdentity) + 1,
      ),
      sentReplies: step.kind === ReplyStepKind.EDITING ? [...sentReplies, sentReply] : sentReplies,
    };
    this.#keepStep(lineIdentity, step);
  };

  readonly removeSentReply = (reply: SentReplyToMark): void => {
    const sentReplies = this.#progress.sentReplies.filter((one) => one !== reply);
    this.#progress = { ...this.#progress, sentReplies };
  };

  /**
   * An item may be bought again after a cancelled purchase, and its line then leads to another buyer, for whom
   * nothing was meant that was written before. A buyer may change the name, so only an id tells them apart.
   */
  readonly meetPartner = (lineIdentity: string, partnerId: string): void => {
    if (this.#memory.keepPartnerOf(lineIdentity, partnerId)) return;
    this.#memory.keepOpenSendings(
      this.#memory.readOpenSendings().filter((one) => one.lineIdentity !== lineIdentity),
    );
    // A reply that is on its way was written for the new buyer.
    const { kind } = replyStepOf(this.#progress, lineIdentity);
    if (kind !== ReplyStepKind.SENDING) this.#keepStep(lineIdentity, EDITING_REPLY);
  };

  /** A reply that the thread shows has arrived, though its sending ended without an answer. */
  readonly settleSeenSending = (lineIdentity: string, messages: ReadMessages): void => {
    this.#readMessages.set(lineIdentity, messages);
    const step = replyStepOf(this.#progress, lineIdentity);
    if (step.kind !== ReplyStepKind.UNCERTAIN) return;
    const { uncertainSending } = step;
    if (!this.#isSeenIn(messages, uncertainSending)) return;
    this.#forgetSending(lineIdentity, uncertainSending, true);
    const isSameText = step.draft === uncertainSending.messageBody;
    this.#keepStep(
      lineIdentity,
      isSameText ? EDITING_REPLY : { ...EDITING_REPLY, draft: step.draft },
    );
  };

  /** Counts the messages with these words: the seller may have written the same before. */
  #isSeenIn(
    messages: ReadMessages,
    { firstRequestedAt, messageBody, sendingId }: ReplySending,
  ): boolean {
    const sameMessages = sellersMessagesOf(messages, messageBody);
    const earlierCount = this.#earlierCounts.get(sendingId);
    return earlierCount === undefined
      ? sameMessages.some(({ sentAt }) => Date.parse(sentAt) >= Date.parse(firstRequestedAt))
      : sameMessages.length > earlierCount;
  }

  #keepStep(lineIdentity: string, step: ReplyStep): void {
    const stepsByLine = new Map(this.#progress.stepsByLine).set(lineIdentity, step);
    this.#progress = { ...this.#progress, stepsByLine };
    this.#memory.keepDraftOf(lineIdentity, unsentDraftOf(step));
    this.#listeners.tellAll();
  }

  /** After a reply that was surely sent, also forgets the earlier ones: their texts are then new replies. */
  #forgetSending(lineIdentity: string, { sendingId }: SentReply, isSent: boolean): void {
    const openSendings = this.#memory.readOpenSendings();
    const position = openSendings.findIndex((openSending) => openSending.sendingId === sendingId);
    this.#memory.keepOpenSendings(
      openSendings.filter((openSending, index) =>
        isSent && openSending.lineIdentity === lineIdentity
          ? index > position
          : openSending.sendingId !== sendingId,
      ),
    );
  }
}

/** What the buyer may have got is no draft: after a restart it would stand there without its warning. */
function unsentDraftOf(step: ReplyStep): string {
  switch (step.kind) {
    case ReplyStepKind.EDITING:
    case ReplyStepKind.NOT_SENT:
      return step.draft;
    case ReplyStepKind.UNCERTAIN:
      return step.draft === step.uncertainSending.messageBody ? '' : step.draft;
    case ReplyStepKind.SENDING:
    case ReplyStepKind.UNCERTAIN_UNGUARDED:
      return '';
  }
}

/** A PC may be off over a long weekend. */
const OPEN_SENDING_KEPT_MILLISECONDS = 7 * 24 * 60 * 60 * 1000;

const SENDING_NOT_KEPT_OUTCOME: TradeMessageSendingOutcome = {
  kind: TradeMessageSendingOutcomeKind.REFUSED,
  refusal: TradeMessageSendingRefusal.ACCEPTANCE_NOT_KEPT,
  errorNumber: InboxErrorNumber.TRADE_MESSAGE_SENDING_NOT_KEPT.number,
};

export function partnersMessageCountOf(messages: ReadMessages): number {
  return messages.filter(({ isSentBySeller }) => !isSentBySeller).length;
}

function sellersMessagesOf(messages: ReadMessages, messageBody: string): ReadMessages {
  return messages.filter(
    ({ body, isSentBySeller }) => isSentBySeller && hasSameWords(body, messageBody),
  );
}

function stepOfFoundSending(sending: ReplySending): ReplyStep {
  return replyAfterSendingOf(
    SENDING_PORT_THREW_OUTCOME,
    { ...sending, isResendOfUncertainSending: false },
    PLATFORM_FALLBACK_NAME,
  );
}
