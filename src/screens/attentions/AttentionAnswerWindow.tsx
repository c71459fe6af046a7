import { AnswerSheet, AnswerSheetDoneTexts } from '#screens/kit/answers/AnswerSheet.tsx';
import { AnswerSheetCloseActions } from '#screens/kit/answers/AnswerSheetActions.tsx';
import { NoticeInView } from '#screens/kit/windows/NoticeInView.tsx';
import { AttentionQuestionView } from './AttentionQuestionView.tsx';
import {
  answerSheetTitleOf,
  attentionAnswerSubjectOf,
  questionCountTextOf,
} from './attentionAnswerSheetTexts.ts';
import type { AttentionQuestion } from './attentionQuestions.ts';
import type { ProductNoticeBeforeSending } from './StockReturnAnswerQuestion.tsx';
import type { AnsweredProduct, AttentionAnswerPorts } from './useAttentionAnswerSending.ts';
import { useQuestionsInTurn } from './useQuestionsInTurn.ts';

type AttentionAnswerWindowInputs = {
  readonly isOpen: boolean;
  readonly product: AnsweredProduct;
  /** In the order in which they are asked. */
  readonly questions: readonly AttentionQuestion[];
  readonly platformName: string;
  readonly ports: AttentionAnswerPorts;
  /** Something may have changed on the server. */
  readonly onAnswered: () => unknown;
  readonly noticeBeforeSending: ProductNoticeBeforeSending;
  readonly onClose: () => void;
};

/** Where the seller answers what waits on a product, one question after the other. */
export function AttentionAnswerWindow({
  isOpen,
  product,
  questions,
  platformName,
  ports,
  onAnswered,
  noticeBeforeSending,
  onClose,
}: AttentionAnswerWindowInputs) {
  const { askedQuestions, position, question, notice, doneTexts, keepQuestion, takeAnswer } =
    useQuestionsInTurn(questions, onAnswered);
  const hasSeveral = questions.length > 1;
  return (
    <AnswerSheet
      isOpen={isOpen}
      onClose={onClose}
      title={answerSheetTitleOf(askedQuestions)}
      stepText={question && hasSeveral ? questionCountTextOf(position) : null}
      subject={question && attentionAnswerSubjectOf(product.name, question, platformName)}
      subjectPhotoUrl={product.images[0]?.signedUrl ?? null}
    >
      <NoticeInView notice={notice} />
      {question ? (
        <AttentionQuestionView
          key={question.questionIdentity}
          question={question}
          product={product}
          platformName={platformName}
          ports={ports}
          isTitleShown={hasSeveral}
          noticeBeforeSending={noticeBeforeSending}
          onSending={() => keepQuestion(question)}
          onTried={(answer) => takeAnswer(question, answer)}
        />
      ) : (
        <>
          <AnswerSheetDoneTexts texts={doneTexts} />
          <AnswerSheetCloseActions onClose={onClose} />
        </>
      )}
    </AnswerSheet>
  );
}
