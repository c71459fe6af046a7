import { useState } from 'react';
import { questionCardPositionOf } from '#screens/catalogue/confirmations/answerSheetPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { LostAnswers, SettledBy } from '#screens/catalogue/serverAnswers/lostAnswers.ts';
import { ATTENTION_ANSWER_SENT_TEXT } from './attentionAnswerSheetTexts.ts';
import type { AnswerOutcome } from './attentionAnswers.ts';

/** What a question hands back when the seller's answer was tried. */
export type TriedAnswer = {
  /** Tells one answer from another: the same answer always has the same text. */
  readonly sentAnswer: string;
  readonly outcome: AnswerOutcome;
  readonly resultTexts: readonly string[];
};

const NOTHING_ANSWERED = {
  answeredQuestionIds: new Set<string>() as ReadonlySet<string>,
  notice: null as CustomerNotice | null,
  /** Empty while the server has taken no answer. */
  doneTexts: [] as readonly string[],
};

/** Goes through the questions of one window, until none is left. */
export function useQuestionsInTurn<Question extends { readonly questionIdentity: string }>(
  /** May change with every reading of the product. */
  questions: readonly Question[],
  onAnswered: () => unknown,
) {
  const [{ answeredQuestionIds, notice, doneTexts }, setAnswered] = useState(NOTHING_ANSWERED);
  const [lostAnswersByQuestion] = useState(() => new Map<string, LostAnswers>());
  const [sentQuestion, setSentQuestion] = useState<Question | null>(null);
  // The product may stop asking a question before the answer to it is there.
  const isListed = questions.some(
    ({ questionIdentity }) => questionIdentity === sentQuestion?.questionIdentity,
  );
  const askedQuestions = sentQuestion && !isListed ? [sentQuestion, ...questions] : questions;
  const position = questionCardPositionOf({
    questionIds: askedQuestions.map(({ questionIdentity }) => questionIdentity),
    answeredQuestionIds,
  });

  const takeAnswer = (
    { questionIdentity }: Question,
    { outcome, resultTexts, sentAnswer }: TriedAnswer,
  ) => {
    const { isAnswered, isEndOpen = false, notice: nextNotice, shouldReread } = outcome;
    const lostAnswers = lostAnswersByQuestion.get(questionIdentity) ?? new LostAnswers();
    lostAnswersByQuestion.set(questionIdentity, lostAnswers);
    const settledBy = lostAnswers.settledBy(sentAnswer, {
      // With a notice, the server found the question settled.
      isDone: isAnswered && nextNotice === null,
      isEndOpen,
      isSettled: isAnswered,
    });
    const isOwnAnswer = settledBy === SettledBy.THIS_ANSWER;
    setAnswered((earlier) => ({
      answeredQuestionIds: isAnswered
        ? new Set(earlier.answeredQuestionIds).add(questionIdentity)
        : earlier.answeredQuestionIds,
      notice: isOwnAnswer ? null : nextNotice,
      doneTexts: isOwnAnswer
        ? [ATTENTION_ANSWER_SENT_TEXT, ...earlier.doneTexts.slice(1), ...resultTexts]
        : earlier.doneTexts,
    }));
    if (!isAnswered && !isEndOpen) setSentQuestion(null);
    if (shouldReread) onAnswered();
  };

  return {
    askedQuestions,
    position,
    question:
      askedQuestions.find((one) => one.questionIdentity === position.currentQuestionId) ?? null,
    notice,
    doneTexts,
    /** Keeps a question in view while an answer to it is on its way. */
    keepQuestion: setSentQuestion,
    takeAnswer,
  };
}
