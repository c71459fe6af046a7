import { useState } from 'react';
import { ChoiceLineForm } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import {
  AttentionQuestionKind,
  UncertainListingResolutionChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import {
  ANSWER_SHEET_LEAD_CLASS,
  ANSWER_SHEET_SMALL_LEAD_CLASS,
} from '#screens/kit/answers/AnswerSheet.tsx';
import { AnswerSheetActions } from '#screens/kit/answers/AnswerSheetActions.tsx';
import { ChoiceLineList } from '#screens/kit/choiceLists/ChoiceLineList.tsx';
import { linkTargetUrlIdReadingTextOf } from '#screens/session/executorRequests/linkTargetUrlId.ts';
import {
  ATTENTION_CONFIRMATION_BACK_LABEL,
  attentionChoiceLineOffersOf,
  confirmationTextOfChoice,
  confirmedChoiceLabelOf,
} from './attentionAnswerSheetTexts.ts';
import {
  type AttentionQuestionDescription,
  describeAttentionQuestion,
} from './attentionQuestions.ts';
import { LinkTargets } from './LinkTargets.tsx';
import {
  type ProductNoticeBeforeSending,
  StockReturnAnswerQuestion,
} from './StockReturnAnswerQuestion.tsx';
import { type AttentionAnswering, useAttentionAnswerSending } from './useAttentionAnswerSending.ts';

export function AttentionQuestionView({
  isTitleShown,
  noticeBeforeSending,
  ...answering
}: AttentionAnswering & {
  /** True where one question follows another. */
  readonly isTitleShown: boolean;
  readonly noticeBeforeSending: ProductNoticeBeforeSending;
}) {
  const { question, platformName, ports, product, onSending, onTried } = answering;
  const { cancellationQuestion, warningTexts } = question;
  const description = describeAttentionQuestion(question, platformName);
  const { title, text } = description;
  return (
    <section aria-label={title} className="flex flex-col gap-4">
      {isTitleShown && <h3 className="text-sm font-semibold">{title}</h3>}
      <p className={ANSWER_SHEET_LEAD_CLASS}>{text}</p>
      {warningTexts.length > 0 && (
        <div className="flex flex-col gap-2 rounded-lg border border-line-strong px-3 py-2.5 text-sm leading-6 wrap-anywhere whitespace-pre-line">
          {warningTexts.map((warningText, position) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same text may stand twice
            <p key={position}>{warningText}</p>
          ))}
        </div>
      )}
      {cancellationQuestion ? (
        <StockReturnAnswerQuestion
          question={question}
          cancellationQuestion={cancellationQuestion}
          product={product}
          ports={ports}
          noticeBeforeSending={noticeBeforeSending}
          onSending={onSending}
          onSent={onTried}
        />
      ) : (
        <Choices answering={answering} description={description} />
      )}
    </section>
  );
}

function Choices({
  answering,
  description: { title, choiceOffers },
}: {
  readonly answering: AttentionAnswering;
  readonly description: AttentionQuestionDescription;
}) {
  const sending = useAttentionAnswerSending(answering);
  const { isSending, linkedItemId, sendChoice } = sending;
  const [choiceToConfirm, setChoiceToConfirm] = useState<string | null>(null);
  const offerToConfirm = choiceOffers.find(({ choice }) => choice === choiceToConfirm);
  const isLinkable = answering.question.questionKind === AttentionQuestionKind.UNCERTAIN_LISTING;
  return (
    <>
      {isLinkable && (
        <LinkTargets
          answering={answering}
          chosenItemId={linkedItemId}
          onChoose={sending.chooseLinkTarget}
        />
      )}
      {sending.isReadingUrlId && (
        <p role="status" className={ANSWER_SHEET_SMALL_LEAD_CLASS}>
          {linkTargetUrlIdReadingTextOf(answering.platformName)}
        </p>
      )}
      {offerToConfirm ? (
        <>
          <p className={ANSWER_SHEET_LEAD_CLASS}>{offerToConfirm.confirmationText}</p>
          <AnswerSheetActions
            decidingOperation={{
              label: confirmedChoiceLabelOf(offerToConfirm.label),
              onPress: () => void sendChoice(offerToConfirm.choice, true),
              isSending,
            }}
            onDismiss={() => setChoiceToConfirm(null)}
            dismissLabel={ATTENTION_CONFIRMATION_BACK_LABEL}
          />
        </>
      ) : (
        <ChoiceLineList
          groupLabel={title}
          offers={attentionChoiceLineOffersOf(
            choiceOffers,
            linkedItemId === null ? [UncertainListingResolutionChoice.LINK_LISTING] : [],
          )}
          choosing={{
            form: ChoiceLineForm.DECIDES_ON_PRESS,
            isSending,
            onDecide: (choice) => {
              if (confirmationTextOfChoice(choiceOffers, choice) === null) {
                void sendChoice(choice, false);
              } else {
                setChoiceToConfirm(choice);
              }
            },
          }}
        />
      )}
    </>
  );
}
