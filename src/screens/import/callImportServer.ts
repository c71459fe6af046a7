import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** Gives a call that throws the answer of a server that was not reached. */
export async function callImportServer<DoneBody, RefusalDetails = unknown>(
  operationName: string,
  call: () => Promise<ServerAnswer<DoneBody, RefusalDetails>>,
): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
  try {
    return await call();
  } catch (failure) {
    console.error(
      `[importScreen] ${operationName}: サーバの口が投げた（約束は投げない。NOT_REACHED として出す）`,
      failure,
    );
    return { kind: ServerAnswerKind.NOT_REACHED };
  }
}
