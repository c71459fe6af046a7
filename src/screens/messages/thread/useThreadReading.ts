import { useEffect, useState, useSyncExternalStore } from 'react';
import { type ReadRecord, RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { OpenedThread } from '#screens/catalogue/trades/messageLines.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import type { ThreadReadingOnScreen } from '../executorPort/executorAnswerReadings.ts';
import { factsOfThreadReadingOf, type ThreadFacts } from '../nameTags/threadFacts.ts';
import type { PlatformMessagesScreenPorts } from '../platformMessagesScreenPorts.ts';
import { followUncertainReply } from '../reply/tradeReplySending.ts';
import { endedCountOf } from '../reply/tradeReplySteps.ts';

export type ReadThread = Extract<ThreadReadingOnScreen, { readonly isRead: true }>;

export type ThreadReadingTiming = {
  /** While held, the thread isn't read. */
  readonly isHeld: boolean;
  /** Another number has the thread read again. */
  readonly occasion: number;
  /** After a failed reading, another opening has the thread read again. */
  readonly opening: unknown;
  readonly onThreadFactsRead: (lineIdentity: string, facts: ThreadFacts) => void;
  readonly onMessagesRead: (lineIdentity: string, messages: ReadThread['messages']) => void;
};

/**
 * The messages of one thread, read again after every reply, whatever its end: one that seemed lost may
 * stand there. They stay while they are read again, also when that fails.
 */
export function useThreadReading(
  ports: Pick<PlatformMessagesScreenPorts, 'clock' | 'messagesPort' | 'replySteps'>,
  thread: OpenedThread,
  { isHeld, occasion, opening, onMessagesRead, onThreadFactsRead }: ThreadReadingTiming,
): ReadRecord<ReadThread> {
  const { messagesPort, replySteps } = ports;
  const readLatest = useLatestValue(async () => {
    const { lineIdentity, platformAccountId, platform, threadTarget } = thread;
    const answer = await messagesPort.readTradeMessageThread(
      platformAccountId,
      threadTarget,
      platform.platformName,
    );
    onThreadFactsRead(lineIdentity, factsOfThreadReadingOf(answer));
    if (answer.isRead) {
      if (answer.partnerId) replySteps.meetPartner(lineIdentity, answer.partnerId);
      replySteps.settleSeenSending(lineIdentity, answer.messages);
      onMessagesRead(lineIdentity, answer.messages);
      void followUncertainReply(ports, thread);
    }
    return answer;
  });
  const [reading] = useState(
    () =>
      new RecordReading<ReadThread & { readonly endedSendingCount: number }>(async () => {
        const endedSendingCount = endedCountOf(replySteps.readProgress(), thread.lineIdentity);
        const answer = await readLatest.current();
        return answer.isRead
          ? { isRead: true, record: { ...answer, endedSendingCount } }
          : { isRead: false, notice: answer.failureNotice };
      }),
  );
  const endedSendingCount = useSyncExternalStore(replySteps.listenForChange, () =>
    endedCountOf(replySteps.readProgress(), thread.lineIdentity),
  );
  const isRead = thread.canRead && !isHeld;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the last two are occasions to read again
  useEffect(() => {
    if (isRead) void reading.reread();
  }, [reading, isRead, occasion, endedSendingCount]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the last one is the press that the notice asks for
  useEffect(() => {
    if (isRead && reading.latest().notice) void reading.reread();
  }, [reading, isRead, opening]);
  const latest = useSyncExternalStore(reading.listenForChange, reading.latest);
  const { record } = latest;
  // The seller has just written the first message.
  const isEmptyNoMore =
    record?.messages.length === 0 && record.endedSendingCount !== endedSendingCount;
  return isEmptyNoMore ? { ...latest, record: null } : latest;
}
