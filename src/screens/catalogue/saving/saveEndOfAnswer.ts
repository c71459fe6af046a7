import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { SaveEnd } from './savedField.ts';

/** What a server's answer to a save means for the text that was typed. */
export function saveEndOfAnswer(answer: ServerAnswer): SaveEnd {
  switch (answer.kind) {
    case ServerAnswerKind.DONE:
      return SaveEnd.SAVED;
    case ServerAnswerKind.REFUSED:
    case ServerAnswerKind.ABSENT:
    case ServerAnswerKind.MALFORMED:
    case ServerAnswerKind.REQUEST_TOO_LARGE:
      return SaveEnd.REFUSED;
    // An answer that can't be read may stand for a change that was made.
    case ServerAnswerKind.SERVER_MISTAKE:
    case ServerAnswerKind.NOT_REACHED:
    case ServerAnswerKind.TOO_MANY_REQUESTS:
    case ServerAnswerKind.NOT_AUTHENTICATED:
    case ServerAnswerKind.SELLER_NOT_REGISTERED:
      return SaveEnd.NOT_REACHED;
  }
}
