import { useEffect, useEffectEvent, useState } from 'react';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import type {
  ImportScreenSetup,
  ListingSnapshot,
} from '#screens/server/imports/listingSnapshots.ts';
import { EMPTY_RESTOCK_INPUT } from '#screens/server/imports/zeroStockQuestions.ts';
import type { ImportScreenPorts } from '../importScreenPorts.ts';
import { type ImportStartOrder, ImportStartOrderKind } from '../starting/importStartOrder.ts';
import {
  FollowUpKind,
  followUpOfSameAnswer,
  type LinkReading,
  LinkReadingKind,
  linkReadingOfProduct,
  type ReadyLink,
  type SameAnswerFollowUp,
} from './linkReadiness.ts';
import { readLinkReading } from './linkReadings.ts';
import { questionNotesOf } from './questionNotes.ts';
import {
  afterQuestionAnswered,
  afterQuestionSkipped,
  afterReviewSkippedAll,
  confirmationWhenNoQuestion,
  hasPreviousStep,
  previousStepOf,
  questionOrdinalsOf,
} from './reviewStages.ts';
import {
  type QuestionFollowUp,
  QuestionFollowUpKind,
  SameItemQuestionCard,
} from './SameItemQuestionCard.tsx';
import {
  answerOfQuestion,
  answerStateOf,
  type ReviewAnswer,
  SameItemAnswer,
  type SameItemAnswerState,
  type SameItemQuestion,
  withAnswer,
  withDifferentFromAll,
} from './sameItemAnswers.ts';
import { CounterpartKind, listingIdentityTextOf } from './sameItemReviewPlan.ts';
import { alreadyListedText } from './sameItemWords.ts';
import type { BegunAnswerHolding } from './useBegunAnswer.ts';
import type { ReviewSession, SameItemReviewFlow } from './useSameItemReview.ts';

export type SameItemReviewContext = {
  readonly ports: {
    readonly serverPort: Pick<ImportScreenPorts['serverPort'], 'readLinkTargetProduct'>;
  };
  readonly platforms: ImportScreenSetup['platforms'];
  readonly traits: readonly PlatformTraits[];
};

/** One question, and what "the same item" needs before it counts. Drawn anew for each question. */
export function SameItemQuestionStep({
  review,
  session,
  state,
  question,
  begunAnswer,
  context: { ports, platforms, traits },
  onImportOneByOne,
}: {
  readonly review: SameItemReviewFlow;
  readonly session: ReviewSession;
  readonly state: SameItemAnswerState;
  readonly question: SameItemQuestion;
  readonly begunAnswer: BegunAnswerHolding;
  readonly context: SameItemReviewContext;
  /** Leaves the review for a window that asks what it can't. */
  readonly onImportOneByOne: (order: ImportStartOrder) => void;
}) {
  const { isSingleListing, progress, reviewPlan } = session;
  const { answers, readinessByListing } = review;
  const { counterpart, listing } = question;
  const { linkReading, restockInputs } = begunAnswer;
  const [isReading, setIsReading] = useState(false);
  const isShown = useIsShown();
  const sameAnswerFollowUp = followUpOfSameAnswer(question, traits, state);

  const isPerhapsListed =
    counterpart.kind === CounterpartKind.PRODUCT &&
    counterpart.product.listedPlatformCodes?.includes(listing.platformCode) === true;
  // "The same item" isn't offered for a product that is listed there already.
  const findListed = useEffectEvent(async () => {
    if (sameAnswerFollowUp.kind !== FollowUpKind.READ_LINK_TARGET || linkReading) return;
    const reading = await readLinkReading(ports, listing, sameAnswerFollowUp.productId, traits);
    if (isShown.current && reading.kind === LinkReadingKind.ALREADY_LISTED) {
      begunAnswer.change({ linkReading: reading });
    }
  });
  useEffect(() => {
    if (isPerhapsListed) void findListed();
  }, [isPerhapsListed]);

  const importAsSame = () =>
    onImportOneByOne(orderOfSameItem(question, sameAnswerFollowUp, reviewPlan.facts.shownListings));

  const record = (newAnswers: readonly ReviewAnswer[], readyLink?: ReadyLink) => {
    const newReadiness = new Map(readinessByListing);
    if (readyLink) newReadiness.set(listingIdentityTextOf(listing), readyLink);
    const answered = afterQuestionAnswered(progress, question);
    const newState = answerStateOf(reviewPlan, newAnswers);
    return review.moveTo(
      { ...session, progress: confirmationWhenNoQuestion(reviewPlan, newState, answered) },
      { answers: newAnswers, readinessByListing: newReadiness },
    );
  };

  const answer = (given: SameItemAnswer, readyLink?: ReadyLink) =>
    record(withAnswer(reviewPlan, answers, question, given), readyLink);

  const takeLinkReading = (reading: LinkReading) => {
    if (reading.kind === LinkReadingKind.READY) {
      return answer(SameItemAnswer.SAME_ITEM, reading.readiness);
    }
    begunAnswer.change({ linkReading: reading });
    return;
  };

  const answerSame = async () => {
    switch (sameAnswerFollowUp.kind) {
      case FollowUpKind.NEEDS_ONE_BY_ONE:
        return importAsSame();
      case FollowUpKind.NONE:
        return answer(SameItemAnswer.SAME_ITEM);
      case FollowUpKind.READ_LINK_TARGET: {
        setIsReading(true);
        const { productId } = sameAnswerFollowUp;
        const reading = await readLinkReading(ports, listing, productId, traits);
        // The seller may have gone on without waiting.
        if (isShown.current) {
          setIsReading(false);
          await takeLinkReading(reading);
        }
      }
    }
  };

  const followUpOf = (): QuestionFollowUp => {
    if (isReading) return { kind: QuestionFollowUpKind.READING };
    switch (linkReading?.kind) {
      case undefined:
      case LinkReadingKind.READY:
        return { kind: QuestionFollowUpKind.NONE };
      case LinkReadingKind.BLOCKED:
        return {
          kind: QuestionFollowUpKind.BLOCKED,
          notice: linkReading.notice,
          onImportOneByOne: linkReading.offersOneByOne ? importAsSame : null,
        };
      case LinkReadingKind.ALREADY_LISTED:
        return {
          kind: QuestionFollowUpKind.BLOCKED,
          notice: {
            text: alreadyListedText(platformNameOf(listing.platformCode, platforms)),
            errorNumber: '',
          },
          listedProductId: linkReading.productId,
          onImportOneByOne: null,
        };
      case LinkReadingKind.ZERO_STOCK: {
        const { notice, product, questions } = linkReading;
        return {
          kind: QuestionFollowUpKind.ZERO_STOCK,
          questions,
          restockInputs,
          notice,
          onChange: (variationId, input) =>
            begunAnswer.change({ restockInputs: new Map(restockInputs).set(variationId, input) }),
          onSubmit: () => {
            // Fields that the seller hasn't touched count as missing, too.
            const inputs = new Map(
              questions.map(({ variationId }) => [
                variationId,
                restockInputs.get(variationId) ?? EMPTY_RESTOCK_INPUT,
              ]),
            );
            return takeLinkReading(linkReadingOfProduct(listing, product, traits, inputs));
          },
        };
      }
    }
  };

  return (
    <SameItemQuestionCard
      question={question}
      ordinals={questionOrdinalsOf(state, question)}
      platforms={platforms}
      previousAnswer={answerOfQuestion(state, question)}
      notes={questionNotesOf(state, question, sameAnswerFollowUp)}
      followUp={followUpOf()}
      onAnswer={(given) => (given === SameItemAnswer.SAME_ITEM ? answerSame() : answer(given))}
      onDifferentFromAll={() => record(withDifferentFromAll(reviewPlan, answers, listing))}
      onSkip={() =>
        isSingleListing
          ? review.close()
          : review.moveTo({
              ...session,
              progress: confirmationWhenNoQuestion(
                reviewPlan,
                state,
                afterQuestionSkipped(progress, question),
              ),
            })
      }
      onPrevious={
        hasPreviousStep(progress)
          ? () => review.moveTo({ ...session, progress: previousStepOf(progress) })
          : null
      }
      onSkipAll={
        isSingleListing
          ? null
          : () => review.moveTo({ ...session, progress: afterReviewSkippedAll(progress) })
      }
    />
  );
}

/** The seller has said already that it is the same: nothing else is asked about that. */
function orderOfSameItem(
  { counterpart, listing }: SameItemQuestion,
  followUp: SameAnswerFollowUp,
  shownListings: readonly ListingSnapshot[],
): ImportStartOrder {
  if (followUp.kind === FollowUpKind.READ_LINK_TARGET) {
    return { kind: ImportStartOrderKind.LINK, listing, productId: followUp.productId };
  }
  const others = shownListings.filter(
    (one) =>
      counterpart.kind === CounterpartKind.LISTING &&
      one.listingSnapshotId === counterpart.listing.listingSnapshotId,
  );
  return { kind: ImportStartOrderKind.BUNDLE, listings: [listing, ...others] };
}
