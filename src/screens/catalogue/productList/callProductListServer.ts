import { answerOfPortCall } from '../serverAnswers/answerOfPortCall.ts';
import type { ServerAnswer } from '../serverAnswers/serverAnswer.ts';

/** Never rejects. The call is named after the port's operation. */
export function callProductListServer<DoneBody, RefusalDetails>(
  callName: string,
  call: () => Promise<ServerAnswer<DoneBody, RefusalDetails>>,
): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
  return answerOfPortCall('productListScreen', callName, call);
}
