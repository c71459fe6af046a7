import type { MessageThread } from '#executor/jobs/adapterPorts/messagePorts.ts';
import { hasSameWords } from '../shared/sentTexts.ts';

export enum PurchaseGreetingSendingOutcome {
  SENT = 'SENT',
  NOT_SENT = 'NOT_SENT',
}

export function isGreetingInThread(
  { messages }: Pick<MessageThread, 'messages'>,
  purchaseGreeting: string,
): boolean {
  return messages.some(
    ({ body, isSentBySeller }) => isSentBySeller && hasSameWords(body, purchaseGreeting),
  );
}
