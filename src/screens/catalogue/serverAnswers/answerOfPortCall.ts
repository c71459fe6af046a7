import { type ServerAnswer, ServerAnswerKind } from './serverAnswer.ts';

/**
 * Ports answer with a value whatever happens. One that throws all the same counts as a server that was
 * not reached, so that nothing on the screen waits for ever.
 */
export async function answerOfPortCall<DoneBody, RefusalDetails>(
  screenName: string,
  callName: string,
  call: () => Promise<ServerAnswer<DoneBody, RefusalDetails>>,
): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
  try {
    return await call();
  } catch (failure) {
    console.error(
      `[${screenName}] ${callName}: サーバの口が投げた（約束は投げない。NOT_REACHED として出す）`,
      failure,
    );
    return { kind: ServerAnswerKind.NOT_REACHED };
  }
}
