import { useId, useState } from 'react';
import { QUESTION_SETTLED_TEXT } from '#screens/catalogue/attentions/settledQuestion.ts';
import { questionCardPositionOf } from '#screens/catalogue/confirmations/answerSheetPolicy.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { LostAnswers, SettledBy } from '#screens/catalogue/serverAnswers/lostAnswers.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { QuestionCard } from '#screens/kit/answers/QuestionCard.tsx';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { AwaitingImportConfirmation } from '#screens/server/imports/importRecords.ts';
import type { AwaitingConfirmationPorts } from '#screens/server/imports/importStartPorts.ts';
import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import { EMPTY_RESTOCK_INPUT } from '#screens/server/imports/zeroStockQuestions.ts';
import {
  describeAwaitingConfirmation,
  EMPTY_CONFIRMATION_INPUT,
  importConfirmationScreenOperationOf,
  settleConfirmationAnswer,
} from './awaitingConfirmations.ts';
import { ChoiceRadio, RestockQuestion } from './RestockQuestion.tsx';

type CardInputs = {
  readonly ports: AwaitingConfirmationPorts;
  readonly platforms: ImportScreenSetup['platforms'];
  readonly reading: RecordReading<readonly AwaitingImportConfirmation[]>;
};

/** One question at a time. */
export function AwaitingConfirmationCards({
  confirmations,
  ...inputs
}: CardInputs & { readonly confirmations: readonly AwaitingImportConfirmation[] }) {
  const [answeredQuestionIds, setAnsweredQuestionIds] = useState<ReadonlySet<string>>(new Set());
  /** Why the seller's answer doesn't count, though its question has gone. */
  const [settledNotice, setSettledNotice] = useState<CustomerNotice | null>(null);
  const position = questionCardPositionOf({
    questionIds: confirmations.map(({ importRequestId }) => String(importRequestId)),
    answeredQuestionIds,
  });
  const confirmation = confirmations.find(
    ({ importRequestId }) => String(importRequestId) === position.currentQuestionId,
  );
  return (
    <>
      {settledNotice && <ScreenNoticeLine notice={settledNotice} tone="warning" />}
      {confirmation && (
        <ConfirmationCard
          key={confirmation.importRequestId}
          {...inputs}
          position={position}
          confirmation={confirmation}
          onAnswered={() =>
            setAnsweredQuestionIds((ids) => new Set(ids).add(String(confirmation.importRequestId)))
          }
          onSettledOtherwise={setSettledNotice}
        />
      )}
    </>
  );
}

function ConfirmationCard({
  ports: { serverPort, thisDeviceId },
  platforms,
  position,
  confirmation,
  reading,
  onAnswered,
  onSettledOtherwise,
}: CardInputs & {
  readonly position: ReturnType<typeof questionCardPositionOf>;
  readonly confirmation: AwaitingImportConfirmation;
  readonly onAnswered: () => void;
  readonly onSettledOtherwise: (notice: CustomerNotice | null) => void;
}) {
  const [input, setInput] = useState(EMPTY_CONFIRMATION_INPUT);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const [isSending, setIsSending] = useState(false);
  const [lostAnswers] = useState(() => new LostAnswers());
  const groupName = useId();
  const { importRequestId } = confirmation;
  const view = describeAwaitingConfirmation(confirmation, platforms);

  const send = async () => {
    const settlement = settleConfirmationAnswer(confirmation, input);
    if (!settlement.isSettled) {
      setNotice(settlement.notice);
      return;
    }
    setIsSending(true);
    setNotice(null);
    onSettledOtherwise(null);
    // A copied quantity becomes the stock: a piece that was sold since would be on sale once more.
    const changeNotice = await reading.noticeBeforeSending((latest) => {
      const askedNow = latest.find((one) => one.importRequestId === importRequestId);
      // When the question has gone, the server tells why.
      return !askedNow || JSON.stringify(askedNow) === JSON.stringify(confirmation)
        ? null
        : { text: '在庫が変わりました。もう一度ご確認ください。', errorNumber: '' };
    });
    if (changeNotice) {
      // A failed reading is told over the cards already.
      if (!reading.latest().notice) setNotice(changeNotice);
      setIsSending(false);
      return;
    }
    const answer = await serverPort.answerImportConfirmation(
      importRequestId,
      settlement.answer,
      thisDeviceId,
      importConfirmationScreenOperationOf(settlement.answer),
    );
    if (answer.kind === ServerAnswerKind.DONE) onAnswered();
    const settledBy = await lostAnswers.rereadAfter(
      JSON.stringify(settlement.answer),
      answer,
      reading,
      (latest) => !latest.some((one) => one.importRequestId === importRequestId),
    );
    setIsSending(false);
    if (answer.kind === ServerAnswerKind.DONE) return;
    const platformName = platformNameOf(confirmation.platformCode, platforms);
    const failureNotice = noticeOfFailedAnswer(answer, { platformName });
    setNotice(failureNotice);
    if (settledBy === SettledBy.EARLIER_ANSWER || settledBy === SettledBy.SOMEBODY_ELSE) {
      onSettledOtherwise({ ...failureNotice, text: QUESTION_SETTLED_TEXT });
    }
  };

  return (
    <QuestionCard position={position} title={view.title}>
      <form
        noValidate
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          event.preventDefault();
          if (!isSending) void send();
        }}
      >
        <p className="text-sm leading-6 wrap-anywhere">{view.text}</p>
        {view.linkQuantityChoices.length > 0 && (
          <fieldset aria-label={view.title} className="flex min-w-0 flex-col gap-2">
            {view.linkQuantityChoices.map(({ linkQuantityAnswer, label }) => (
              <ChoiceRadio
                key={linkQuantityAnswer}
                groupName={groupName}
                label={label}
                isChecked={input.linkQuantityAnswer === linkQuantityAnswer}
                onChoose={() => setInput({ ...input, linkQuantityAnswer })}
              />
            ))}
          </fieldset>
        )}
        {view.zeroQuantityQuestions.map(({ externalVariationId, label }) => (
          <RestockQuestion
            key={externalVariationId}
            questionText={label}
            stockLabel={`${label}に入れる在庫`}
            input={input.restockInputs.get(externalVariationId) ?? EMPTY_RESTOCK_INPUT}
            onChange={(restockInput) =>
              setInput({
                ...input,
                restockInputs: new Map(input.restockInputs).set(externalVariationId, restockInput),
              })
            }
          />
        ))}
        {notice && <ScreenNoticeLine notice={notice} />}
        <button
          type="submit"
          disabled={isSending}
          aria-busy={isSending}
          className={cn(buttonPrimaryClass, buttonSizeClass.medium, 'self-start')}
        >
          この内容で取り込む
        </button>
      </form>
    </QuestionCard>
  );
}
