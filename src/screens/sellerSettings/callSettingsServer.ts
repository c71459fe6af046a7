import { answerOfPortCall } from '#screens/catalogue/serverAnswers/answerOfPortCall.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** The answer never rejects. */
export function callSettingsServer<DoneBody, RefusalDetails = unknown>(
  callName: string,
  call: () => Promise<ServerAnswer<DoneBody, RefusalDetails>>,
): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
  return answerOfPortCall('settingsScreen', callName, call);
}
