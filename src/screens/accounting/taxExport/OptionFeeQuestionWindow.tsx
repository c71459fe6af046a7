import { useState } from 'react';
import { LEDGER_ACCOUNT_NAME_TARGET } from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { OptionFeeHandling } from '#screens/catalogue/accountingEnums.ts';
import { ChoiceLineForm } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { CandidateTextField } from '#screens/kit/choiceFields/CandidateButtons.tsx';
import { ChoiceLineList } from '#screens/kit/choiceLists/ChoiceLineList.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { OperationWindow, OperationWindowActions } from '#screens/kit/windows/OperationWindow.tsx';
import { overLengthTextOf } from '../taxCsv/taxCsvSaveBlock.ts';
import {
  describeOptionFeeQuestion,
  INITIAL_OPTION_FEE_CHOICE,
  type OptionFeeDecision,
  type OptionFeeQuestionView,
  optionFeeDecisionOf,
} from './optionFeeQuestion.ts';
import type { AskingOptionFee } from './taxExportState.ts';

type QuestionInputs = {
  readonly asking: AskingOptionFee;
  readonly ledgerAccountCandidates: readonly string[];
  readonly ledgerAccountMaxLength: number | null;
  readonly selectedPlatforms: readonly NamedPlatform[];
  readonly onAnswer: (decision: OptionFeeDecision) => void;
  readonly onCancel: () => void;
};

/** Stands for as long as the export waits for the answer. */
export function OptionFeeQuestionWindow(inputs: QuestionInputs) {
  return (
    <OperationWindow isOpen onClose={inputs.onCancel} title="オプションの手数料の出力">
      <QuestionForm {...inputs} />
    </OperationWindow>
  );
}

function QuestionForm({
  asking: { isSending, question, refusalNotice, request },
  ledgerAccountCandidates,
  ledgerAccountMaxLength,
  selectedPlatforms,
  onAnswer,
  onCancel,
}: QuestionInputs) {
  const [choice, setChoice] = useState(INITIAL_OPTION_FEE_CHOICE);
  const view = describeOptionFeeQuestion(question, selectedPlatforms);
  const outcome = optionFeeDecisionOf(choice, ledgerAccountMaxLength);
  return (
    <form
      className="flex flex-col gap-4 text-sm"
      onSubmit={(event) => {
        event.preventDefault();
        if (outcome.isDecided) onAnswer(outcome.decision);
      }}
    >
      <p className="leading-6">{wholeCounts(view.leadText)}</p>
      <SettlementLines view={view} />
      <ChoiceLineList
        groupLabel="オプションの手数料の出力"
        offers={HANDLING_OFFERS}
        choosing={{
          form: ChoiceLineForm.CHOSEN_BEFORE_DECIDING,
          chosenChoiceName: choice.optionFeeHandling,
          onChosenChange: (choiceName) => {
            const handling = Object.values(OptionFeeHandling).find((one) => one === choiceName);
            if (handling) setChoice({ ...choice, optionFeeHandling: handling });
          },
          renderChosenLineContent: (choiceName) =>
            choiceName === OptionFeeHandling.OUTPUT_TO_LEDGER_ACCOUNT && (
              <CandidateTextField
                label={null}
                accessibleName="オプションの手数料の勘定科目"
                text={choice.ledgerAccountName}
                onTextChange={(ledgerAccountName) => setChoice({ ...choice, ledgerAccountName })}
                maxLength={ledgerAccountMaxLength}
                overLengthText={(textLength) =>
                  overLengthTextOf(
                    request.taxSoftware,
                    LEDGER_ACCOUNT_NAME_TARGET,
                    ledgerAccountMaxLength ?? textLength,
                    textLength,
                  )
                }
                candidates={ledgerAccountCandidates}
                isDisabled={isSending}
              />
            ),
        }}
      />
      {refusalNotice && <ScreenNoticeLine notice={refusalNotice} />}
      <p className="text-xs text-ink-faint">次回の出力でも、あらためて確認します。</p>
      <OperationWindowActions
        confirmLabel="CSV を出力する"
        isConfirmable={outcome.isDecided}
        unconfirmableReason={outcome.isDecided ? undefined : outcome.unconfirmableReason}
        isSending={isSending}
        onCancel={onCancel}
      />
    </form>
  );
}

const HANDLING_OFFERS = [
  {
    choiceName: OptionFeeHandling.OUTPUT_TO_LEDGER_ACCOUNT,
    label: '勘定科目を入力して出力する',
    description: '摘要は、販売手数料の行と同じ書式で出力します。',
  },
  {
    choiceName: OptionFeeHandling.NOT_OUTPUT,
    label: 'この手数料は出力しない',
    description: '売掛金の金額にも含めません。',
  },
];

function SettlementLines({
  view: { lines, moreSettlementsText },
}: {
  readonly view: OptionFeeQuestionView;
}) {
  return (
    <div className="flex flex-col gap-1">
      <ul
        aria-label="オプションの手数料がある売上"
        className={cn(surfaceClass, 'divide-y divide-line')}
      >
        {lines.map(({ amountText, dateText, platform, productName }, position) => (
          <li
            // biome-ignore lint/suspicious/noArrayIndexKey: the same product may be sold twice a day
            key={position}
            className="flex items-center gap-3 px-4 py-2 tabular-nums"
          >
            <PlatformLogo platform={platform} />
            <span className="shrink-0 text-ink-faint">{dateText}</span>
            <span className="min-w-0 flex-1 truncate">{productName}</span>
            <span className="shrink-0 font-semibold">{amountText}</span>
          </li>
        ))}
      </ul>
      {moreSettlementsText && <p className="text-xs text-ink-faint">{moreSettlementsText}</p>}
    </div>
  );
}
