import { useState } from 'react';
import { AttentionQuestionKind } from '#screens/catalogue/product/productAnswerEnums.ts';
import { stockReturnQuestionTextOf } from '#screens/catalogue/product/stockReturnQuestion.ts';
import {
  ANSWER_SHEET_LEAD_CLASS,
  AnswerSheetDoneTexts,
  AnswerSheetRecordedLine,
} from '#screens/kit/answers/AnswerSheet.tsx';
import { AnswerSheetCloseActions } from '#screens/kit/answers/AnswerSheetActions.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { NoticeInView } from '#screens/kit/windows/NoticeInView.tsx';
import { ATTENTION_ANSWER_SENT_TEXT } from './attentionAnswerSheetTexts.ts';
import {
  attentionQuestionsOfOpening,
  NOTIFICATION_QUESTION_SETTLED_NOTICE,
} from './notificationAnswerOpening.ts';
import type { NotificationAnswerPorts } from './notificationScreenPorts.ts';
import { StockReturnAnswerQuestion } from './StockReturnAnswerQuestion.tsx';
import type { StockReturnFollowUpOpening } from './saleCancellationRegistration.ts';
import { useProductReading } from './useProductReading.ts';
import type { TriedAnswer } from './useQuestionsInTurn.ts';

/** Goes on from a recorded cancellation to its stock, inside the same answer sheet. */
export function StockReturnFollowUp({
  opening: { productId, recordedText, saleCancellationId },
  fallbackText,
  ports,
  onClose,
}: {
  readonly opening: StockReturnFollowUpOpening;
  /** Stands alone when there is no question about the stock. */
  readonly fallbackText: string;
  readonly ports: NotificationAnswerPorts;
  readonly onClose: () => void;
}) {
  const reading = useProductReading(ports.productReadingPort, productId);
  const [triedAnswer, setTriedAnswer] = useState<TriedAnswer | null>(null);
  const { record: product, notice: readingNotice } = reading;
  const [question] = attentionQuestionsOfOpening(
    {
      questionKind: AttentionQuestionKind.SALE_CANCELLATION,
      subjectId: saleCancellationId,
      platformCode: null,
    },
    product?.attentions,
  );
  const recordedLine = <AnswerSheetRecordedLine text={recordedText} />;
  const closeActions = <AnswerSheetCloseActions onClose={onClose} />;

  if (triedAnswer?.outcome.isAnswered) {
    const { outcome, resultTexts } = triedAnswer;
    return (
      <>
        {/* With a notice, somebody else settled the question. */}
        {outcome.notice ? (
          <ScreenNoticeLine notice={outcome.notice} />
        ) : (
          <AnswerSheetDoneTexts texts={[ATTENTION_ANSWER_SENT_TEXT, ...resultTexts]} />
        )}
        {closeActions}
      </>
    );
  }
  if (product && question?.cancellationQuestion) {
    return (
      <>
        {recordedLine}
        <NoticeInView notice={triedAnswer?.outcome.notice} />
        <p className={ANSWER_SHEET_LEAD_CLASS}>
          {stockReturnQuestionTextOf(question.cancellationQuestion)}
        </p>
        <StockReturnAnswerQuestion
          question={question}
          cancellationQuestion={question.cancellationQuestion}
          product={product}
          ports={{ ...ports.attentionAnswerPorts, productReadingPort: ports.productReadingPort }}
          noticeBeforeSending={reading.noticeBeforeSending}
          onSent={(answer) => {
            setTriedAnswer(answer);
            // An answer that got lost may have been taken all the same.
            if (!answer.outcome.isAnswered) void reading.reread();
          }}
        />
      </>
    );
  }
  if (triedAnswer) {
    return (
      <>
        {recordedLine}
        <ScreenNoticeLine notice={NOTIFICATION_QUESTION_SETTLED_NOTICE} />
        {closeActions}
      </>
    );
  }
  if (!product && !readingNotice) {
    return (
      <>
        {recordedLine}
        <p className={ANSWER_SHEET_LEAD_CLASS}>商品を読んでいます…</p>
        {closeActions}
      </>
    );
  }
  return (
    <>
      <AnswerSheetDoneTexts texts={[fallbackText]} />
      {readingNotice && <ScreenNoticeLine notice={readingNotice} />}
      {closeActions}
    </>
  );
}
