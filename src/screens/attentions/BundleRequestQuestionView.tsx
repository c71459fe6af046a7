import { useState } from 'react';
import type { BundleRequestQuestion } from '#screens/catalogue/attentions/bundleRequestQuestion.ts';
import { BUNDLE_DECLINE_SCREEN_OPERATIONS } from '#screens/catalogue/operations/productScreenOperations.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ANSWER_SHEET_LEAD_CLASS } from '#screens/kit/answers/AnswerSheet.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { windowSecondaryButtonClass } from '#screens/kit/windows/windowLooks.ts';
import { useWindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import type { BundleRequestAnswerServerPort } from '#screens/server/attentions/bundleRequestAnswerServer.ts';
import type { BundleListingReadingPort } from '#screens/session/executorRequests/executorBundleListingReadingPort.ts';
import { confirmedChoiceLabelOf } from './attentionAnswerSheetTexts.ts';
import { BundleListingConfirmationStep } from './BundleListingConfirmationStep.tsx';
import { BundleStepActions } from './BundleStepActions.tsx';
import { bundleAnswerOutcomeOf } from './bundleAnswerOutcome.ts';
import {
  BundleRequestAnswerChoice,
  type BundleRequestChoiceOffer,
  type BundleRequestOpening,
  describeBundleRequestQuestion,
} from './bundleRequestQuestions.ts';
import type { TriedAnswer } from './useQuestionsInTurn.ts';

export type BundleAnswerPorts = {
  readonly bundleRequestAnswerServerPort: BundleRequestAnswerServerPort;
  /** Missing where the screen can't ask the executor. */
  readonly bundleListingReadingPort?: BundleListingReadingPort;
};

type QuestionInputs = {
  readonly opening: BundleRequestOpening;
  readonly platformName: string;
  readonly ports: BundleAnswerPorts;
  /** The seller's answer is on its way. */
  readonly onSending: () => void;
  readonly onTried: (answer: TriedAnswer) => void;
};

export function BundleRequestQuestionView(inputs: QuestionInputs) {
  const { bundleRequestAnswerServerPort: serverPort } = inputs.ports;
  const { bundleRequestId } = inputs.opening;
  const [reading] = useState(() =>
    newServerReading(() => serverPort.readBundleRequestQuestion(bundleRequestId)),
  );
  const { record: question, notice } = useRecordReading(reading);
  if (!question) {
    return notice ? (
      <ReadingFailure notice={notice} onReread={reading.reread} />
    ) : (
      <p role="status" className={ANSWER_SHEET_LEAD_CLASS}>
        まとめ依頼を読んでいます…
      </p>
    );
  }
  return <QuestionBody question={question} onRefused={reading.reread} {...inputs} />;
}

function QuestionBody({
  question,
  opening: { questionKind },
  platformName,
  ports,
  onSending,
  onTried,
  onRefused,
}: QuestionInputs & {
  readonly question: BundleRequestQuestion;
  readonly onRefused: () => Promise<void>;
}) {
  const { bundleRequestAnswerServerPort: serverPort, bundleListingReadingPort } = ports;
  const { bundleRequestId } = question;
  const [isSending, setIsSending] = useState(false);
  /** The choice that needs more than a press. */
  const [openedOffer, setOpenedOffer] = useState<BundleRequestChoiceOffer | null>(null);
  useWindowClosingHold(isSending);
  const { texts, choiceOffers } = describeBundleRequestQuestion(
    questionKind,
    question,
    platformName,
  );

  const send = async (choice: BundleRequestAnswerChoice, call: () => Promise<ServerAnswer>) => {
    setIsSending(true);
    onSending();
    const answer = await call();
    // The request has changed since it was read, and tells what is in the way.
    if (answer.kind === ServerAnswerKind.REFUSED) await onRefused();
    const { resultText, ...outcome } = bundleAnswerOutcomeOf(choice, answer);
    setIsSending(false);
    onTried({
      sentAnswer: choice,
      outcome,
      resultTexts: resultText === null ? [] : [resultText],
    });
  };
  const accept = () =>
    send(BundleRequestAnswerChoice.ACCEPT, () => serverPort.acceptBundleRequest(bundleRequestId));
  const decline = () =>
    send(BundleRequestAnswerChoice.DECLINE, () =>
      serverPort.declineBundleRequest(
        bundleRequestId,
        BUNDLE_DECLINE_SCREEN_OPERATIONS[questionKind],
      ),
    );

  const drawChoosing = () => {
    const goBack = () => setOpenedOffer(null);
    switch (openedOffer?.choice) {
      case BundleRequestAnswerChoice.CONFIRM_BUNDLE_LISTING:
        return (
          <BundleListingConfirmationStep
            question={question}
            readingPort={bundleListingReadingPort}
            isSending={isSending}
            onConfirm={(confirmation) =>
              void send(BundleRequestAnswerChoice.CONFIRM_BUNDLE_LISTING, () =>
                serverPort.confirmBundleListing(bundleRequestId, confirmation),
              )
            }
            onBack={goBack}
          />
        );
      case BundleRequestAnswerChoice.DECLINE:
        return (
          <>
            <p className={ANSWER_SHEET_LEAD_CLASS}>{openedOffer.confirmationText}</p>
            <BundleStepActions
              confirmLabel={confirmedChoiceLabelOf(openedOffer.label)}
              isSending={isSending}
              onConfirm={() => void decline()}
              onBack={goBack}
            />
          </>
        );
      default:
        return (
          <div className="flex flex-wrap gap-2 empty:hidden">
            {choiceOffers.map((offer) => (
              <button
                key={offer.choice}
                type="button"
                disabled={isSending}
                onClick={() => {
                  if (offer.choice === BundleRequestAnswerChoice.ACCEPT) void accept();
                  else setOpenedOffer(offer);
                }}
                className={windowSecondaryButtonClass}
              >
                {offer.label}
              </button>
            ))}
          </div>
        );
    }
  };

  return (
    <>
      <div className={ANSWER_SHEET_LEAD_CLASS}>
        {texts.map((text, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two listings may have the same name
          <p key={position}>{text}</p>
        ))}
      </div>
      {drawChoosing()}
    </>
  );
}
