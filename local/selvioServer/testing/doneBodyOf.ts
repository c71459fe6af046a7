import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** For a test that goes on with what the server has answered. */
export function doneBodyOf<DoneBody>(answer: ServerAnswer<DoneBody>): DoneBody {
  if (answer.kind === ServerAnswerKind.DONE) return answer.doneBody;
  throw new Error(`The server has not done it: ${JSON.stringify(answer)}`);
}
