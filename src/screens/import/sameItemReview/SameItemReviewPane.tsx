import { XIcon } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { YenAmount } from '#screens/kit/fields/YenAmount.tsx';
import {
  REVIEW_LISTING_COLUMN_CLASS,
  REVIEW_QUESTION_LAYOUT_CLASS,
} from '#screens/kit/photos/sameItemReviewClasses.ts';
import {
  SnapshotListingLine,
  SnapshotRemarkTone,
} from '#screens/kit/tradesAndListings/SnapshotListingLine.tsx';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { WINDOW_CLOSE_LABEL, WindowHeight } from '#screens/kit/windows/windowLooks.ts';
import type {
  ImportScreenSetup,
  ListingSnapshot,
} from '#screens/server/imports/listingSnapshots.ts';
import type { ImportStartOrder } from '../starting/importStartOrder.ts';
import { NearCertainPairsStep } from './NearCertainPairsStep.tsx';
import { currentQuestionOf, ReviewStage } from './reviewStages.ts';
import { SameItemConfirmationStep } from './SameItemConfirmationStep.tsx';
import { SameItemQuestionStep, type SameItemReviewContext } from './SameItemQuestionStep.tsx';
import type { SameItemAnswerState, SameItemQuestion } from './sameItemAnswers.ts';
import { counterpartIdentityTextOf, listingIdentityTextOf } from './sameItemReviewPlan.ts';
import { SAME_ITEM_WORDS } from './sameItemWords.ts';
import { type BegunAnswerHolding, useBegunAnswer } from './useBegunAnswer.ts';
import type { ReviewSession, SameItemReviewFlow } from './useSameItemReview.ts';

type PaneInputs = SameItemReviewContext & {
  readonly review: SameItemReviewFlow;
  readonly onImportOneByOne: (order: ImportStartOrder) => void;
};

/** The place of the review; shows nothing while there is none. */
export function SameItemReviewPane(inputs: PaneInputs) {
  const { review } = inputs;
  const { answerStateOfSession: state, session } = review;
  const { pageIndex, stage } = session?.progress ?? {};
  const question =
    session && state && stage === ReviewStage.ONE_BY_ONE
      ? currentQuestionOf(session.reviewPlan, state, session.progress)
      : null;
  const stepName = question ? questionNameOf(question) : `${stage} ${pageIndex}`;
  const begunAnswer = useBegunAnswer(stepName);
  return (
    <>
      {session && stage !== ReviewStage.CONFIRMATION && (
        <ReviewPlace session={session} onClose={review.close}>
          {stage === ReviewStage.PAIR_PAGE && (
            <NearCertainPairsStep
              key={stepName}
              review={review}
              session={session}
              begunAnswer={begunAnswer}
              platforms={inputs.platforms}
            />
          )}
          {state && question && (
            <Question
              {...inputs}
              session={session}
              state={state}
              question={question}
              begunAnswer={begunAnswer}
            />
          )}
        </ReviewPlace>
      )}
      <SameItemConfirmationStep review={review} />
    </>
  );
}

function ReviewPlace({
  session: {
    progress: { stage, visitedSteps },
  },
  onClose,
  children,
}: {
  readonly session: ReviewSession;
  readonly onClose: () => void;
  readonly children: ReactNode;
}) {
  const isPhoneWidth = useIsPhoneWidth();
  if (!isPhoneWidth) {
    return (
      <ReviewPanel stepNumber={visitedSteps.length} onClose={onClose}>
        {children}
      </ReviewPanel>
    );
  }
  return (
    <OperationWindow
      isOpen
      title={
        stage === ReviewStage.PAIR_PAGE
          ? SAME_ITEM_WORDS.pairPageTitle
          : SAME_ITEM_WORDS.questionTitle
      }
      windowHeight={WindowHeight.FIXED_TALL}
      onClose={onClose}
    >
      <div className="-mx-4 -mt-4">{children}</div>
    </OperationWindow>
  );
}

function ReviewPanel({
  stepNumber,
  onClose,
  children,
}: {
  readonly stepNumber: number;
  readonly onClose: () => void;
  readonly children: ReactNode;
}) {
  const panel = useRef<HTMLDivElement>(null);
  const latestOnClose = useLatestValue(onClose);
  useEffect(() => {
    const closeAtEscape = (event: KeyboardEvent) => {
      // A hint or a composition takes the key for itself.
      if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
      latestOnClose.current();
    };
    addEventListener('keydown', closeAtEscape);
    return () => removeEventListener('keydown', closeAtEscape);
  }, [latestOnClose]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each step the pressed button goes
  useEffect(() => {
    if (document.activeElement === document.body) panel.current?.focus({ preventScroll: true });
  }, [stepNumber]);
  return (
    <div
      ref={panel}
      tabIndex={-1}
      className={cn(surfaceClass, 'relative overflow-clip outline-hidden')}
    >
      {children}
      <button
        type="button"
        aria-label={WINDOW_CLOSE_LABEL}
        onClick={onClose}
        className={cn(buttonQuietClass, 'absolute top-5 right-4 size-9 rounded-full p-0')}
      >
        <XIcon aria-hidden="true" />
      </button>
    </div>
  );
}

function Question({
  review,
  session,
  state,
  question,
  begunAnswer,
  onImportOneByOne,
  ...context
}: PaneInputs & {
  readonly session: ReviewSession;
  readonly state: SameItemAnswerState;
  readonly question: SameItemQuestion;
  readonly begunAnswer: BegunAnswerHolding;
}) {
  return (
    <div className={REVIEW_QUESTION_LAYOUT_CLASS}>
      <ReviewListings
        question={question}
        listings={session.reviewPlan.reviewListings}
        platforms={context.platforms}
        answeredTexts={review.answeredTexts}
      />
      <SameItemQuestionStep
        key={questionNameOf(question)}
        review={review}
        session={session}
        state={state}
        question={question}
        begunAnswer={begunAnswer}
        context={context}
        onImportOneByOne={onImportOneByOne}
      />
    </div>
  );
}

const questionNameOf = ({ counterpart, listing }: SameItemQuestion) =>
  `${listingIdentityTextOf(listing)} ${counterpartIdentityTextOf(counterpart)}`;

function ReviewListings({
  question,
  listings,
  platforms,
  answeredTexts,
}: {
  readonly question: SameItemQuestion;
  readonly listings: readonly ListingSnapshot[];
  readonly platforms: ImportScreenSetup['platforms'];
  readonly answeredTexts: ReadonlyMap<string, string>;
}) {
  const column = useRef<HTMLUListElement>(null);
  const currentId = question.listing.listingSnapshotId;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each listing has another place
  useEffect(() => {
    const line = column.current?.querySelector<HTMLElement>('[aria-current]');
    if (column.current && line) column.current.scrollTop = line.offsetTop - line.offsetHeight;
  }, [currentId]);
  return (
    <ul
      ref={column}
      aria-label={SAME_ITEM_WORDS.checkSectionHeading}
      className={cn(REVIEW_LISTING_COLUMN_CLASS, 'relative')}
    >
      {listings.map((listing) => {
        const { firstImageUrl, listingSnapshotId, platformCode, price, title } = listing;
        const answeredText = answeredTexts.get(listingIdentityTextOf(listing));
        const platformName = platformNameOf(platformCode, platforms);
        return (
          <SnapshotListingLine
            key={listingSnapshotId}
            title={title}
            imageUrl={firstImageUrl}
            priceElement={<YenAmount amount={price} />}
            platform={{ platformCode, platformName }}
            caption={platformName}
            remarkTexts={answeredText === undefined ? [] : [answeredText]}
            remarkTone={SnapshotRemarkTone.ANSWERED}
            isCurrent={listingSnapshotId === currentId}
          />
        );
      })}
    </ul>
  );
}
