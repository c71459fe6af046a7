import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import type { PlatformDisplayName } from '#screens/catalogue/confirmations/confirmationDialogContent.ts';
import {
  ConfirmedSendingEnd,
  type SendingOutcome,
  sendWithConfirmation,
  sendWithCountConfirmation,
} from '#screens/catalogue/confirmations/confirmedSending.ts';
import type { RequestedCountConfirmation } from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import type { TextValues } from '#screens/catalogue/guides/textValues.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { saveEndOfAnswer } from '#screens/catalogue/saving/saveEndOfAnswer.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  requestedConfirmationOfAnswer,
  requestedCountConfirmationOfAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';

/** Also fits as what a field's `save` answers. */
export type ConfirmedSendingOutcome<DoneBody> =
  | { readonly end: SaveEnd.SAVED; readonly notice: null; readonly doneBody: DoneBody }
  | {
      readonly end: Exclude<SaveEnd, SaveEnd.SAVED>;
      /** Null when the seller declined: nothing was done, and nothing is told. */
      readonly notice: CustomerNotice | null;
    };

// The server says what a change would do to the listings. Questions that several changes ask at the same
// time wait for each other.

export async function sendWithRequestedConfirmation<DoneBody>(
  send: (isConfirmed: boolean) => Promise<ServerAnswer<DoneBody>>,
  platformNames: readonly PlatformDisplayName[],
): Promise<ConfirmedSendingOutcome<DoneBody>> {
  return outcomeOfSending(await sendAskingSeller(send, platformNames));
}

/** For changes whose answer tells more than whether they were made. */
export function sendAskingSeller<Answer extends ServerAnswer>(
  send: (isConfirmed: boolean) => Promise<Answer>,
  platformNames: readonly PlatformDisplayName[],
): Promise<SendingOutcome<Answer>> {
  return sendWithConfirmation({
    send,
    requestedConfirmationOf: requestedConfirmationOfAnswer,
    askUser: askConfirmation,
    platformNames,
  });
}

export async function sendWithRequestedCountConfirmation<DoneBody>(
  /** Takes null until the server has asked for a count. */
  send: (confirmedCount: number | null) => Promise<ServerAnswer<DoneBody>>,
  /** Null when the count needs no question. */
  confirmationContentOf: (request: RequestedCountConfirmation) => Confirmation | null,
  textValues: TextValues = {},
): Promise<ConfirmedSendingOutcome<DoneBody>> {
  return outcomeOfSending(
    await sendWithCountConfirmation({
      send,
      requestedCountConfirmationOf: requestedCountConfirmationOfAnswer,
      confirmationContentOf,
      askUser: askConfirmation,
    }),
    textValues,
  );
}

export function outcomeOfAnswer<DoneBody>(
  answer: ServerAnswer<DoneBody>,
  textValues: TextValues = {},
): ConfirmedSendingOutcome<DoneBody> {
  if (answer.kind === ServerAnswerKind.DONE) {
    return { end: SaveEnd.SAVED, notice: null, doneBody: answer.doneBody };
  }
  const end = saveEndOfAnswer(answer) === SaveEnd.REFUSED ? SaveEnd.REFUSED : SaveEnd.NOT_REACHED;
  return { end, notice: noticeOfFailedAnswer(answer, textValues) };
}

function outcomeOfSending<DoneBody>(
  { end, answer }: SendingOutcome<ServerAnswer<DoneBody>>,
  textValues?: TextValues,
): ConfirmedSendingOutcome<DoneBody> {
  return end === ConfirmedSendingEnd.DECLINED
    ? { end: SaveEnd.DECLINED, notice: null }
    : outcomeOfAnswer(answer, textValues);
}
