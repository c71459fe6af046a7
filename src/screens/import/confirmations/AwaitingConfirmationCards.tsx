import { useId, useState } from 'react';
import { questionCardPositionOf } from '#screens/catalogue/confirmations/answerSheetPolicy.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { QuestionCard } from '#screens/kit/answers/QuestionCard.tsx';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ChoiceRadio, RestockQuestion } from '#screens/listingLinks/RestockQuestion.tsx';
import type { AwaitingImportConfirmation } from '#screens/server/imports/importRecords.ts';
import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import { EMPTY_RESTOCK_INPUT } from '#screens/server/imports/zeroStockQuestions.ts';
import type { ImportScreenPorts } from '../importScreenPorts.ts';
import {
  describeAwaitingConfirmation,
  EMPTY_CONFIRMATION_INPUT,
  importConfirmationScreenOperationOf,
  settleConfirmationAnswer,
} from './awaitingConfirmations.ts';

type CardInputs = {
  readonly ports: Pick<ImportScreenPorts, 'thisDeviceId'> & {
    readonly serverPort: Pick<ImportScreenPorts['serverPort'], 'answerImportConfirmation'>;
  };
  readonly platforms: ImportScreenSetup['platforms'];
  readonly onReread: () => void;
};

/** One question at a time. */
export function AwaitingConfirmationCards({
  confirmations,
  ...inputs
}: CardInputs & { readonly confirmations: readonly AwaitingImportConfirmation[] }) {
  const [answeredQuestionIds, setAnsweredQuestionIds] = useState<ReadonlySet<string>>(new Set());
  const position = questionCardPositionOf({
    questionIds: confirmations.map(({ importRequestId }) => String(importRequestId)),
    answeredQuestionIds,
  });
  const confirmation = confirmations.find(
    ({ importRequestId }) => String(importRequestId) === position.currentQuestionId,
  );
  if (!confirmation) return null;
  const { importRequestId } = confirmation;
  return (
    <ConfirmationCard
      key={importRequestId}
      {...inputs}
      position={position}
      confirmation={confirmation}
      onAnswered={() => setAnsweredQuestionIds((ids) => new Set(ids).add(String(importRequestId)))}
    />
  );
}

function ConfirmationCard({
  ports: { serverPort, thisDeviceId },
  platforms,
  position,
  confirmation,
  onAnswered,
  onReread,
}: CardInputs & {
  readonly position: ReturnType<typeof questionCardPositionOf>;
  readonly confirmation: AwaitingImportConfirmation;
  readonly onAnswered: () => void;
}) {
  const [input, setInput] = useState(EMPTY_CONFIRMATION_INPUT);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const [isSending, setIsSending] = useState(false);
  const groupName = useId();
  const view = describeAwaitingConfirmation(confirmation, platforms);

  const send = async () => {
    const settlement = settleConfirmationAnswer(confirmation, input);
    if (!settlement.isSettled) {
      setNotice(settlement.notice);
      return;
    }
    setIsSending(true);
    setNotice(null);
    const answer = await serverPort.answerImportConfirmation(
      confirmation.importRequestId,
      settlement.answer,
      thisDeviceId,
      importConfirmationScreenOperationOf(settlement.answer),
    );
    setIsSending(false);
    // Also one that got lost may have been taken, and another window may have answered.
    onReread();
    if (answer.kind === ServerAnswerKind.DONE) {
      onAnswered();
      return;
    }
    const platformName = platformNameOf(confirmation.platformCode, platforms);
    setNotice(noticeOfFailedAnswer(answer, { platformName }));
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
