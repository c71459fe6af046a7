import type { Confirmation } from './confirmation.ts';
import {
  confirmationDialogContentOf,
  type PlatformDisplayName,
} from './confirmationDialogContent.ts';
import {
  hasPagesToConfirm,
  type RequestedConfirmation,
  type RequestedCountConfirmation,
} from './requestedConfirmation.ts';

export enum ConfirmedSendingEnd {
  ANSWERED = 'ANSWERED',
  /** The seller declined: the change was not made, which is no failure. */
  DECLINED = 'DECLINED',
}

export type SendingOutcome<Answer> = {
  readonly end: ConfirmedSendingEnd;
  /** The last one; after a decline, the one whose question was declined. */
  readonly answer: Answer;
};

type AskingUser = (confirmation: Confirmation) => Promise<boolean>;

/** Sends a change, and once more when the seller agrees to what it does to the listing pages. */
export async function sendWithConfirmation<Answer>({
  send,
  requestedConfirmationOf,
  askUser,
  platformNames,
}: {
  readonly send: (isConfirmed: boolean) => Promise<Answer>;
  readonly requestedConfirmationOf: (answer: Answer) => RequestedConfirmation | null;
  readonly askUser: AskingUser;
  readonly platformNames: readonly PlatformDisplayName[];
}): Promise<SendingOutcome<Answer>> {
  const answer = await send(false);
  const confirmation = requestedConfirmationOf(answer);
  if (confirmation === null || !hasPagesToConfirm(confirmation)) {
    return { end: ConfirmedSendingEnd.ANSWERED, answer };
  }
  if (!(await askUser(confirmationDialogContentOf(confirmation, platformNames)))) {
    return { end: ConfirmedSendingEnd.DECLINED, answer };
  }
  return { end: ConfirmedSendingEnd.ANSWERED, answer: await send(true) };
}

const MAX_COUNT_CONFIRMATIONS = 2;

/** The count may change between question and sending; then the seller is asked once more. */
export async function sendWithCountConfirmation<Answer>({
  send,
  requestedCountConfirmationOf,
  confirmationContentOf,
  askUser,
}: {
  readonly send: (confirmedCount: number | null) => Promise<Answer>;
  readonly requestedCountConfirmationOf: (answer: Answer) => RequestedCountConfirmation | null;
  /** Null when the count needs no question. */
  readonly confirmationContentOf: (request: RequestedCountConfirmation) => Confirmation | null;
  readonly askUser: AskingUser;
}): Promise<SendingOutcome<Answer>> {
  let answer = await send(null);
  for (let resendings = 0; resendings < MAX_COUNT_CONFIRMATIONS; resendings += 1) {
    const request = requestedCountConfirmationOf(answer);
    if (request === null) break;
    const content = confirmationContentOf(request);
    if (content !== null && !(await askUser(content))) {
      return { end: ConfirmedSendingEnd.DECLINED, answer };
    }
    answer = await send(request.count);
  }
  return { end: ConfirmedSendingEnd.ANSWERED, answer };
}
