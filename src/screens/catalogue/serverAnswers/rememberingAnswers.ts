import { type ServerAnswer, ServerAnswerKind } from './serverAnswer.ts';

/** Reads once for all who ask for the same, also at the same time. A failure is read again. */
export function rememberingAnswers<Question extends readonly string[], DoneBody>(
  read: (...question: Question) => Promise<ServerAnswer<DoneBody>>,
): typeof read {
  const answers = new Map<string, Promise<ServerAnswer<DoneBody>>>();
  return (...question) => {
    const key = JSON.stringify(question);
    const known = answers.get(key);
    if (known) return known;
    const forget = () => answers.delete(key);
    const answer = read(...question);
    answers.set(key, answer);
    answer.then(({ kind }) => kind === ServerAnswerKind.DONE || forget(), forget);
    return answer;
  };
}
