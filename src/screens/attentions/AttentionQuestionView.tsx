import { useState } from 'react';
import { ChoiceLineForm } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  AttentionQuestionKind,
  UncertainListingResolutionChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  ANSWER_SHEET_LEAD_CLASS,
  ANSWER_SHEET_SMALL_LEAD_CLASS,
  AnswerSheetSection,
} from '#screens/kit/answers/AnswerSheet.tsx';
import { AnswerSheetActions } from '#screens/kit/answers/AnswerSheetActions.tsx';
import { ChoiceLineList } from '#screens/kit/choiceLists/ChoiceLineList.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { linkTargetUrlIdReadingTextOf } from '#screens/session/executorRequests/linkTargetUrlId.ts';
import {
  ATTENTION_CONFIRMATION_BACK_LABEL,
  attentionChoiceLineOffersOf,
  confirmationTextOfChoice,
  confirmedChoiceLabelOf,
} from './attentionAnswerSheetTexts.ts';
import { linkTargetsOf } from './attentionAnswers.ts';
import {
  type AttentionQuestionDescription,
  describeAttentionQuestion,
} from './attentionQuestions.ts';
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
  /** Where one question follows another. */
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
      {isLinkable && <LinkTargets answering={answering} sending={sending} />}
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

/** The listings of which one may be the uncertain one. */
function LinkTargets({
  answering: { question, product, ports },
  sending: { linkedItemId, chooseLinkTarget },
}: {
  readonly answering: AttentionAnswering;
  readonly sending: ReturnType<typeof useAttentionAnswerSending>;
}) {
  const [reading] = useState(() =>
    newServerReading(
      async () =>
        (await ports.importScreenPorts?.serverPort.readLinkCandidates(
          product.productId,
          '',
          ScreenOperation.READ_UNCERTAIN_LINK_CANDIDATES,
        )) ?? { kind: ServerAnswerKind.DONE, doneBody: { linkCandidates: [] } },
    ),
  );
  const { record, notice } = useRecordReading(reading);
  if (!record) {
    return notice ? (
      <ReadingFailure notice={notice} onReread={reading.reread} />
    ) : (
      <p role="status" className={ANSWER_SHEET_SMALL_LEAD_CLASS}>
        紐付けられる出品を読んでいます…
      </p>
    );
  }
  const linkTargets = linkTargetsOf(record.linkCandidates, question.platformAccountId);
  if (linkTargets.length === 0) {
    return (
      <p className={ANSWER_SHEET_SMALL_LEAD_CLASS}>
        紐付けられる出品が見つかりません（「この出品と紐付ける」は、ID
        紐付けの候補にある出品から選びます）。
      </p>
    );
  }
  return (
    <AnswerSheetSection heading="紐付ける出品">
      <ChoiceLineList
        groupLabel="紐付ける出品"
        offers={linkTargets.map(({ externalItemId, title }) => ({
          choiceName: externalItemId,
          label: `${title}（${externalItemId}）`,
        }))}
        choosing={{
          form: ChoiceLineForm.CHOSEN_BEFORE_DECIDING,
          chosenChoiceName: linkedItemId,
          onChosenChange: chooseLinkTarget,
        }}
      />
    </AnswerSheetSection>
  );
}
