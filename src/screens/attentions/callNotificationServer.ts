import { answerOfPortCall } from '#screens/catalogue/serverAnswers/answerOfPortCall.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** The answer never rejects. */
export function callNotificationServer<DoneBody>(
  operationName: string,
  call: () => Promise<ServerAnswer<DoneBody>>,
): Promise<ServerAnswer<DoneBody>> {
  return answerOfPortCall('notificationScreen', operationName, call);
}
