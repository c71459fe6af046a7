import type { MessageThread } from '#executor/jobs/adapterPorts/messagePorts.ts';

export enum PurchaseGreetingSendingOutcome {
  SENT = 'SENT',
  NOT_SENT = 'NOT_SENT',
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
