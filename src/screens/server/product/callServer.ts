import { answerOfPortCall } from '#screens/catalogue/serverAnswers/answerOfPortCall.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** Never rejects. The call is named after the port's operation. */
export function callServer<DoneBody, RefusalDetails>(
  callName: string,
  call: () => Promise<ServerAnswer<DoneBody, RefusalDetails>>,
): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
  return answerOfPortCall('listingScreen', callName, call);
}
