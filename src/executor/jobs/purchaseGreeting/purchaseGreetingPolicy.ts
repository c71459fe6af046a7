import type { MessageThread } from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { ClaimedTask } from '#executor/jobs/claimedTasks/claimedTaskPolicy.ts';

export enum PurchaseGreetingSendingOutcome {
  SENT = 'SENT',
  NOT_SENT = 'NOT_SENT',
}

/** The lease of a greeting can't be renewed, so what is left of it must cover the whole wait. */
export function isLeaseLongEnoughToWait(
  now: Date,
  {
    leaseDurationSeconds,
    leaseRequestSentAt,
  }: Pick<ClaimedTask, 'leaseDurationSeconds' | 'leaseRequestSentAt'>,
  waitMilliseconds: number,
): boolean {
  const elapsed = now.getTime() - leaseRequestSentAt.getTime();
  return elapsed >= 0 && leaseDurationSeconds * 1000 - elapsed >= waitMilliseconds;
}

/** Marketplaces may change line ends and blanks. */
export function isGreetingInThread(
  { messages }: Pick<MessageThread, 'messages'>,
  purchaseGreeting: string,
): boolean {
  const wordsOf = (text: string) => text.trim().split(/\s+/).join(' ');
  return messages.some(
    ({ body, isSentBySeller }) => isSentBySeller && wordsOf(body) === wordsOf(purchaseGreeting),
  );
}
