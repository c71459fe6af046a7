import {
  type TradeMessageSendingState,
  TradeMessageSendingStateKind,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import { ACCEPTED_SENDING_KEPT_MILLISECONDS } from '#executor/jobs/tradeMessageSendings/acceptedTradeMessageSendingsLog.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import type { OpenedThread } from '#screens/catalogue/trades/messageLines.ts';
import { ReplyStepKind, sendingConfirmationOf } from '#screens/catalogue/trades/replySteps.ts';
import {
  type TradeMessageSendingOutcome,
  TradeMessageSendingOutcomeKind,
} from '../executorPort/executorAnswerReadings.ts';
import type { ExecutorPlatformMessagesScreenPort } from '../executorPort/executorPlatformMessagesScreenPort.ts';
import { SENDING_PORT_THREW_OUTCOME } from './replyAfterSending.ts';
import { replyStepOf, type TradeReplySteps } from './tradeReplySteps.ts';

export type TradeReplyPorts = {
  readonly messagesPort: Pick<ExecutorPlatformMessagesScreenPort, 'sendTradeMessage'>;
  readonly sendingConfirmation: {
    readonly confirmSending: (confirmation: Confirmation) => Promise<boolean>;
  };
  readonly clock: { readonly now: () => Date };
  readonly sendingIds: { readonly issueSendingId: () => string };
  readonly replySteps: TradeReplySteps;
};

type RepliedThread = Pick<
  OpenedThread,
  'lineIdentity' | 'platformAccountId' | 'platform' | 'threadTarget' | 'itemName' | 'lastText'
>;

/** Asks, sends what the reply box of the thread holds, and follows it to its end. Never rejects. */
export async function sendTradeReply(ports: TradeReplyPorts, thread: RepliedThread): Promise<void> {
  const { replySteps } = ports;
  const { lineIdentity, platform, threadTarget, itemName, lastText } = thread;
  const { platformName } = platform;
  try {
    const { draft } = replyStepOf(replySteps.readProgress(), lineIdentity);
    const confirmation = sendingConfirmationOf(
      { platformName, itemName, targetKind: threadTarget.targetKind, lastText },
      draft,
    );
    if (!(await ports.sendingConfirmation.confirmSending(confirmation))) return;
    // A button that was pressed twice asks twice, and both questions may be confirmed.
    const sending = replySteps.startSending(
      lineIdentity,
      draft,
      ports.sendingIds.issueSendingId,
      ports.clock.now(),
    );
    if (!sending) return;
    const outcome = await outcomeOfSending(() =>
      ports.messagesPort.sendTradeMessage(
        thread.platformAccountId,
        threadTarget,
        sending.messageBody,
        sending.sendingId,
      ),
    );
    replySteps.finishSending(lineIdentity, sending, outcome, platformName, ports.clock.now());
  } catch (failure) {
    console.error(
      '[platformMessagesScreen] 取引メッセージを送る前（送る番号・送る前の確かめ）で投げた',
      failure,
    );
  }
}

/**
 * Asks the executor how a reply ended whose end this window did not see, such as one from before a restart.
 * Sends nothing.
 */
export async function followUncertainReply(
  {
    clock,
    messagesPort,
    replySteps,
  }: Pick<TradeReplyPorts, 'clock' | 'replySteps'> & {
    readonly messagesPort: Pick<ExecutorPlatformMessagesScreenPort, 'readUntilFinished'>;
  },
  { lineIdentity, platform }: Pick<RepliedThread, 'lineIdentity' | 'platform'>,
): Promise<void> {
  const uncertainSending = () => {
    const step = replyStepOf(replySteps.readProgress(), lineIdentity);
    return step.kind === ReplyStepKind.UNCERTAIN ? step.uncertainSending : null;
  };
  const sending = uncertainSending();
  if (!sending) return;
  const state = await messagesPort.readUntilFinished(sending.sendingId);
  const age = clock.now().getTime() - Date.parse(sending.firstRequestedAt);
  const sendingState = knownEndOf(state, age);
  // The seller may have sent it again meanwhile.
  if (!sendingState || uncertainSending() !== sending) return;
  const outcome = { kind: TradeMessageSendingOutcomeKind.SENDING_STATE, sendingState } as const;
  // Counts as sent when it was requested: what the buyer has written since stays unread.
  const sentAt = new Date(sending.firstRequestedAt);
  replySteps.finishSending(lineIdentity, sending, outcome, platform.platformName, sentAt);
}

/** Null while the end stays open. */
function knownEndOf(state: TradeMessageSendingState, age: number): TradeMessageSendingState | null {
  switch (state.kind) {
    case TradeMessageSendingStateKind.WAITING:
    case TradeMessageSendingStateKind.UNCERTAIN:
      return null;
    case TradeMessageSendingStateKind.UNKNOWN_SENDING:
      // As long as the executor remembers its sendings, an unknown one was not sent.
      return age < ACCEPTED_SENDING_KEPT_MILLISECONDS
        ? { ...state, kind: TradeMessageSendingStateKind.NOT_SENT }
        : null;
    default:
      return state;
  }
}

async function outcomeOfSending(
  send: () => Promise<TradeMessageSendingOutcome>,
): Promise<TradeMessageSendingOutcome> {
  try {
    return await send();
  } catch (failure) {
    console.error('[platformMessagesScreen] 取引メッセージを送る口が投げた', failure);
    return SENDING_PORT_THREW_OUTCOME;
  }
}
