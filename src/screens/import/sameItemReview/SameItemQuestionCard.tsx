import { useState } from 'react';
import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  buttonPrimaryClass,
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';
import { REVIEW_QUESTION_PADDING_CLASS } from '#screens/kit/photos/sameItemReviewClasses.ts';
import { RestockQuestion } from '#screens/listingLinks/RestockQuestion.tsx';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import {
  EMPTY_RESTOCK_INPUT,
  type RestockInput,
  type ZeroStockQuestion,
} from '#screens/server/imports/zeroStockQuestions.ts';
import type { QuestionNotes } from './questionNotes.ts';
import { ReviewStepHead } from './ReviewStepHead.tsx';
import { type questionOrdinalsOf, ReviewStage } from './reviewStages.ts';
import { SameItemQuestionSides } from './SameItemQuestionSides.tsx';
import { SameItemAnswer, type SameItemQuestion } from './sameItemAnswers.ts';
import { questionProgressText, SAME_ITEM_WORDS } from './sameItemWords.ts';

export enum QuestionFollowUpKind {
  NONE = 'NONE',
  READING = 'READING',
  BLOCKED = 'BLOCKED',
  ZERO_STOCK = 'ZERO_STOCK',
}

/** What the answer "the same item" still needs before it counts. */
export type QuestionFollowUp =
  | { readonly kind: QuestionFollowUpKind.NONE | QuestionFollowUpKind.READING }
  | {
      readonly kind: QuestionFollowUpKind.BLOCKED;
      readonly notice: CustomerNotice;
      /** The product whose listing is in the way. */
      readonly listedProductId?: number;
      readonly onImportOneByOne: (() => void) | null;
    }
  | {
      readonly kind: QuestionFollowUpKind.ZERO_STOCK;
      readonly questions: readonly ZeroStockQuestion[];
      readonly restockInputs: ReadonlyMap<number, RestockInput>;
      readonly notice: CustomerNotice | null;
      readonly onChange: (variationId: number, input: RestockInput) => void;
      readonly onSubmit: () => unknown;
    };

/** In this time after the question has appeared, a press may still mean the one before. */
const PRESS_OF_LAST_QUESTION_MS = 200;

export function SameItemQuestionCard({
  question,
  ordinals: { listingOrdinal, listingCount, counterpart },
  platforms,
  previousAnswer,
  notes,
  followUp,
  onAnswer,
  onDifferentFromAll,
  onSkip,
  onPrevious,
  onSkipAll,
}: {
  readonly question: SameItemQuestion;
  readonly ordinals: ReturnType<typeof questionOrdinalsOf>;
  readonly platforms: ImportScreenSetup['platforms'];
  readonly previousAnswer: SameItemAnswer | null;
  readonly notes: QuestionNotes;
  readonly followUp: QuestionFollowUp;
  readonly onAnswer: (answer: SameItemAnswer) => unknown;
  readonly onDifferentFromAll: () => unknown;
  readonly onSkip: () => unknown;
  readonly onPrevious: (() => unknown) | null;
  readonly onSkipAll: (() => unknown) | null;
}) {
  const [shownAt] = useState(() => performance.now());
  const answerButtonOf = (answer: SameItemAnswer, isDisabled: boolean) => (
    <OperationButton
      aria-pressed={previousAnswer === answer}
      disabled={isDisabled}
      onPress={() =>
        performance.now() - shownAt < PRESS_OF_LAST_QUESTION_MS ? undefined : onAnswer(answer)
      }
      className={cn(
        buttonSecondaryClass,
        buttonSizeClass.large,
        'w-full font-semibold aria-pressed:border-accent aria-pressed:bg-accent-ground',
      )}
    >
      {ANSWER_LABELS[answer]}
    </OperationButton>
  );
  return (
    <section
      data-review-stage={ReviewStage.ONE_BY_ONE}
      aria-label={SAME_ITEM_WORDS.questionTitle}
      className={cn(REVIEW_QUESTION_PADDING_CLASS, 'flex min-w-0 flex-col gap-4')}
    >
      <ReviewStepHead
        title={SAME_ITEM_WORDS.questionTitle}
        progressText={questionProgressText(listingOrdinal, listingCount, counterpart)}
        onSkipAll={onSkipAll}
      />
      <SameItemQuestionSides {...question} platforms={platforms} />
      <div className="grid grid-cols-2 gap-3">
        <div className="flex flex-col gap-1.5">
          {answerButtonOf(SameItemAnswer.SAME_ITEM, followUp.kind !== QuestionFollowUpKind.NONE)}
          <Note text={notes.same} />
        </div>
        <div className="flex flex-col gap-1.5">
          {answerButtonOf(
            SameItemAnswer.DIFFERENT_ITEM,
            followUp.kind === QuestionFollowUpKind.READING,
          )}
          <Note text={notes.different} />
        </div>
      </div>
      <FollowUp followUp={followUp} />
      <div className="flex flex-wrap items-center gap-2 border-t border-line pt-3">
        {onPrevious && (
          <OperationButton onPress={onPrevious} className={buttonQuietClass}>
            {SAME_ITEM_WORDS.previousQuestion}
          </OperationButton>
        )}
        <div className="ml-auto flex flex-wrap justify-end gap-2">
          {notes.differentFromAll !== null && (
            <OperationButton
              onPress={onDifferentFromAll}
              title={notes.differentFromAll}
              className={buttonQuietClass}
            >
              {SAME_ITEM_WORDS.differentFromAll}
            </OperationButton>
          )}
          <OperationButton onPress={onSkip} className={buttonQuietClass}>
            {SAME_ITEM_WORDS.skip}
          </OperationButton>
        </div>
      </div>
      {notes.differentFromAll !== null && <Note text={notes.differentFromAll} />}
    </section>
  );
}

const ANSWER_LABELS: Readonly<Record<SameItemAnswer, string>> = {
  [SameItemAnswer.SAME_ITEM]: SAME_ITEM_WORDS.sameItem,
  [SameItemAnswer.DIFFERENT_ITEM]: SAME_ITEM_WORDS.differentItem,
};

function Note({ text }: { readonly text: string }) {
  return <p className="text-xs text-ink-faint">{wholeCounts(text)}</p>;
}

function FollowUp({ followUp }: { readonly followUp: QuestionFollowUp }) {
  switch (followUp.kind) {
    case QuestionFollowUpKind.NONE:
      return null;
    case QuestionFollowUpKind.READING:
      return (
        <p role="status" className="text-sm text-ink-faint">
          {SAME_ITEM_WORDS.followUpReading}
        </p>
      );
    case QuestionFollowUpKind.BLOCKED:
      return (
        <div className="flex flex-col items-start gap-2">
          <ScreenNoticeLine
            notice={followUp.notice}
            tone="warning"
            followUps={
              followUp.listedProductId === undefined
                ? []
                : [
                    {
                      kind: NoticeFollowUpKind.SCREEN_LINK,
                      label: '商品を開く',
                      screenPath: productScreenPathOf(followUp.listedProductId),
                    },
                  ]
            }
          />
          {followUp.onImportOneByOne && (
            <button
              type="button"
              onClick={followUp.onImportOneByOne}
              className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
            >
              {SAME_ITEM_WORDS.importOneByOne}
            </button>
          )}
        </div>
      );
    case QuestionFollowUpKind.ZERO_STOCK:
      return (
        <form
          noValidate
          className="flex flex-col gap-3"
          onSubmit={(event) => {
            event.preventDefault();
            followUp.onSubmit();
          }}
        >
          {followUp.questions.map(({ text, variationId }) => (
            <RestockQuestion
              key={variationId}
              questionText={text}
              input={followUp.restockInputs.get(variationId) ?? EMPTY_RESTOCK_INPUT}
              onChange={(input) => followUp.onChange(variationId, input)}
            />
          ))}
          {followUp.notice && <ScreenNoticeLine notice={followUp.notice} tone="warning" />}
          <button
            type="submit"
            className={cn(buttonPrimaryClass, buttonSizeClass.medium, 'self-start')}
          >
            {SAME_ITEM_WORDS.sameItem}
          </button>
        </form>
      );
  }
}
