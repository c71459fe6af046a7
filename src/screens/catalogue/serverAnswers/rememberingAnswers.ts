import { type ServerAnswer, ServerAnswerKind } from './serverAnswer.ts';

/** Answers have to be read anew at times, since the window stays open for weeks. */
const KEPT_MILLISECONDS = 3_600_000;

/** Reads once an hour for all who ask for the same, also at the same time. A failure is read again. */
export function rememberingAnswers<Question extends readonly string[], DoneBody>(
  read: (...question: Question) => Promise<ServerAnswer<DoneBody>>,
): typeof read {
  const answers = new Map<
    string,
    { readonly answer: Promise<ServerAnswer<DoneBody>>; readonly askedAt: number }
  >();
  return (...question) => {
    const key = JSON.stringify(question);
    const known = answers.get(key);
    if (known && Date.now() - known.askedAt < KEPT_MILLISECONDS) return known.answer;
    const forget = () => answers.delete(key);
    const answer = read(...question);
    answers.set(key, { answer, askedAt: Date.now() });
    answer.then(({ kind }) => kind === ServerAnswerKind.DONE || forget(), forget);
    return answer;
  };
}
