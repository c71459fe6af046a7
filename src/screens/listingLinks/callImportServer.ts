import { answerOfPortCall } from '#screens/catalogue/serverAnswers/answerOfPortCall.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** The answer never rejects. */
export function callImportServer<DoneBody, RefusalDetails = unknown>(
  operationName: string,
  call: () => Promise<ServerAnswer<DoneBody, RefusalDetails>>,
): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
  return answerOfPortCall('importScreen', operationName, call);
}
