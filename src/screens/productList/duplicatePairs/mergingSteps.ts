import type {
  ListingPageToMove,
  MergeDirection,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type {
  ListingPageRelinking,
  RelinkingRefusalDetails,
} from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import type { MergingPorts } from './duplicateProductPairsPorts.ts';
import {
  firstMergeBlockerNoticeOf,
  MergeStopStage,
  mergeStopNoticeOf,
  UNEXPECTED_MERGING_ANSWER_NOTICE,
} from './mergeNotices.ts';

export enum MergingStepKind {
  /** Moves one item to the product that remains. */
  RELINK = 'RELINK',
  TRASH = 'TRASH',
  STOPPED = 'STOPPED',
  DONE = 'DONE',
}

export type MergingStep =
  | {
      readonly kind: MergingStepKind.RELINK;
      readonly listingPageId: number;
      readonly relinking: ListingPageRelinking;
    }
  | {
      readonly kind: MergingStepKind.TRASH;
      readonly productId: number;
      readonly isPageEndingConfirmed: boolean;
      readonly mergedIntoProductId: number;
    }
  | MergeOutcome;

export type MergeOutcome =
  | { readonly kind: MergingStepKind.STOPPED; readonly notice: CustomerNotice }
  | {
      readonly kind: MergingStepKind.DONE;
      /** The other product was in the trash before. */
      readonly wasAlreadyMerged: boolean;
    };

type MergingAnswer = ServerAnswer<unknown, Partial<RelinkingRefusalDetails>>;

/**
 * The product goes to the trash only after all of its items have moved. `answersSoFar` are those of the
 * steps that this function gave, in their order.
 */
export function nextMergingStepOf(
  direction: MergeDirection,
  answersSoFar: readonly MergingAnswer[],
  deviceId: string | null,
): MergingStep {
  const { absorbedProductId, keptProductId, listingPagesToMove } = direction;
  const blockerNotice = firstMergeBlockerNoticeOf(direction);
  if (blockerNotice) return stopped(blockerNotice);
  const relinkingAnswers = answersSoFar.slice(0, listingPagesToMove.length);
  const [trashingAnswer, ...unexpectedAnswers] = answersSoFar.slice(listingPagesToMove.length);
  if (unexpectedAnswers.length > 0) return stopped(UNEXPECTED_MERGING_ANSWER_NOTICE);
  for (const answer of relinkingAnswers) {
    if (answer.kind !== ServerAnswerKind.DONE) {
      return stopped(mergeStopNoticeOf(answer, MergeStopStage.RELINK));
    }
  }
  const nextPage = listingPagesToMove[answersSoFar.length];
  if (nextPage) {
    return {
      kind: MergingStepKind.RELINK,
      listingPageId: nextPage.listingPageId,
      relinking: relinkingOf(nextPage, keptProductId, deviceId),
    };
  }
  if (!trashingAnswer) {
    return {
      kind: MergingStepKind.TRASH,
      productId: absorbedProductId,
      isPageEndingConfirmed: false,
      mergedIntoProductId: keptProductId,
    };
  }
  if (trashingAnswer.kind === ServerAnswerKind.DONE) {
    return { kind: MergingStepKind.DONE, wasAlreadyMerged: false };
  }
  return trashingAnswer.kind === ServerAnswerKind.REFUSED &&
    trashingAnswer.refusalReason === 'PRODUCT_ALREADY_TRASHED'
    ? { kind: MergingStepKind.DONE, wasAlreadyMerged: true }
    : stopped(mergeStopNoticeOf(trashingAnswer, MergeStopStage.TRASH));
}

/** Takes one step after the other. A port that throws rejects the promise. */
export async function mergeDuplicateProducts(
  direction: MergeDirection,
  { relinkListingPage, trashProduct }: MergingPorts,
  deviceId: string | null,
): Promise<MergeOutcome> {
  const answers: MergingAnswer[] = [];
  for (;;) {
    const step = nextMergingStepOf(direction, answers, deviceId);
    switch (step.kind) {
      case MergingStepKind.RELINK:
        answers.push(await relinkListingPage(step.listingPageId, step.relinking));
        break;
      case MergingStepKind.TRASH:
        answers.push(
          await trashProduct(step.productId, step.isPageEndingConfirmed, step.mergedIntoProductId),
        );
        break;
      default:
        return step;
    }
  }
}

/** Null for a merge that did not end well. */
export function mergeResultTextOf(outcome: MergeOutcome): string | null {
  if (outcome.kind !== MergingStepKind.DONE) return null;
  return outcome.wasAlreadyMerged ? 'もう 1 つになっていました' : '1 つにしました';
}

function stopped(notice: CustomerNotice): MergeOutcome {
  return { kind: MergingStepKind.STOPPED, notice };
}

/** The server finds the variation itself; where there would be a choice, it blocks the merge. */
function relinkingOf(
  { listedVariations }: ListingPageToMove,
  linkTargetProductId: number,
  deviceId: string | null,
): ListingPageRelinking {
  return {
    linkTargetProductId,
    linkTargets: listedVariations.map(({ listedVariationId, variationId }) => ({
      listedVariationId,
      seenVariationId: variationId,
      variationId: null,
    })),
    zeroStockChoices: [],
    isPageEndingConfirmed: false,
    shouldTurnOffSourceListingSwitches: true,
    isDuplicateProductMerge: true,
    deviceId,
  };
}
