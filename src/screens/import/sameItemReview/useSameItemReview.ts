import { useEffect, useMemo, useRef, useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  IMPORT_ALREADY_STARTED_TEXT,
  noticeOfDeclinedImportItem,
} from '#screens/listingLinks/bulkImportItems.ts';
import type { StartedImport } from '#screens/listingLinks/ImportStartForm.tsx';
import { WindowOrders } from '#screens/server/bulkOperations/windowOrders.ts';
import { importOrderOf } from '#screens/server/imports/importItems.ts';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import type { ImportScreenPorts } from '../importScreenPorts.ts';
import { resolveLinkReadings } from './linkReadings.ts';
import {
  type ReviewConfirmation,
  type ReviewDecisions,
  readReviewConfirmation,
} from './reviewConfirmation.ts';
import { type ReviewProgress, ReviewStage, startSameItemReview } from './reviewStages.ts';
import { answerStateOf, type SameItemAnswerState } from './sameItemAnswers.ts';
import {
  listingIdentityTextOf,
  planSameItemReview,
  type SameItemReviewPlan,
} from './sameItemReviewPlan.ts';
import { importStartedText } from './sameItemWords.ts';
import {
  type ReviewAnswers,
  type ReviewAnswersFacts,
  useReviewAnswers,
} from './useReviewAnswers.ts';

export type ReviewSession = {
  readonly reviewPlan: SameItemReviewPlan;
  readonly progress: ReviewProgress;
  /** Opened for one listing, and closed by skipping it. */
  readonly isSingleListing: boolean;
};

export type SameItemReviewFlow = Omit<ReviewAnswers, 'setReadinessByListing'> & {
  readonly session: ReviewSession | null;
  readonly answerStateOfSession: SameItemAnswerState | null;
  readonly confirmation: ReviewConfirmation | null;
  readonly openReview: (
    targets: readonly ListingSnapshot[],
    isSingleListing: boolean,
  ) => Promise<void>;
  /** Decisions that are given replace the earlier ones about the session's listings. */
  readonly moveTo: (session: ReviewSession, decisions?: ReviewDecisions) => Promise<void>;
  /** Reads the listings again first. */
  readonly openConfirmation: (session: ReviewSession) => Promise<void>;
  /** Does nothing while the import is being started. */
  readonly close: () => void;
  readonly startImport: () => Promise<void>;
};

/** Asks which listings are the same item before they are imported. */
export function useSameItemReview({
  ports,
  onStarted,
  onListOutdated,
  ...facts
}: ReviewAnswersFacts & {
  readonly ports: Pick<ImportScreenPorts, 'serverPort' | 'thisDeviceId' | 'reviewDraftMemory'>;
  /** The confirmation is busy until this has ended. */
  readonly onStarted: (started: StartedImport, priceDifferingNames: readonly string[]) => unknown;
  /** Another PC may have imported some listings, or an import may run whose answer was lost. */
  readonly onListOutdated?: () => void;
}): SameItemReviewFlow {
  const { setReadinessByListing, ...reviewAnswers } = useReviewAnswers({
    ...facts,
    memory: ports.reviewDraftMemory,
  });
  const { answers, readinessByListing, replaceAnswers } = reviewAnswers;
  const [session, setSession] = useState<ReviewSession | null>(null);
  const [confirmation, setConfirmation] = useState<ReviewConfirmation | null>(null);
  const beginStep = useLatestStep();
  const [{ orderOnce }] = useState(() => new WindowOrders());

  /** Listings that the plan doesn't ask about keep their answers. */
  const keepDecisions = (
    { facts: { targets } }: SameItemReviewPlan,
    decisions: ReviewDecisions,
  ) => {
    const targetTexts = new Set(targets.map(listingIdentityTextOf));
    const others = answers.filter((one) => !targetTexts.has(listingIdentityTextOf(one.listing)));
    replaceAnswers([...decisions.answers, ...others]);
    setReadinessByListing(decisions.readinessByListing);
  };

  const confirm = async (
    { reviewPlan }: ReviewSession,
    decisions: ReviewDecisions,
  ): Promise<void> => {
    const isLatestStep = beginStep();
    const reading = await readReviewConfirmation(ports, reviewPlan, decisions);
    if (!isLatestStep()) return;
    keepDecisions(reviewPlan, reading.decisions);
    setConfirmation(reading.confirmation);
    const { targets } = reading.confirmation.reviewPlan.facts;
    if (targets.length < reviewPlan.facts.targets.length) onListOutdated?.();
  };

  const moveTo: SameItemReviewFlow['moveTo'] = async (nextSession, decisions) => {
    beginStep();
    if (decisions) keepDecisions(nextSession.reviewPlan, decisions);
    setSession(nextSession);
    setConfirmation(null);
    if (nextSession.progress.stage === ReviewStage.CONFIRMATION) {
      await confirm(nextSession, decisions ?? { answers, readinessByListing });
    }
  };

  return {
    ...reviewAnswers,
    replaceAnswers: (newAnswers) => {
      beginStep();
      replaceAnswers(newAnswers);
    },
    session,
    answerStateOfSession: useMemo(
      () => session && answerStateOf(session.reviewPlan, answers),
      [session, answers],
    ),
    confirmation,
    openReview: async (targets, isSingleListing) => {
      const { listings, platforms, traits } = facts;
      if (!listings) return;
      const isLatestStep = beginStep();
      const reviewPlan = planSameItemReview({
        targets,
        shownListings: listings,
        platforms,
        traits,
      });
      const decisions = await resolveLinkReadings(ports, reviewPlan, answers, {
        readinessByListing,
        traits,
      });
      if (!isLatestStep()) return;
      const progress = startSameItemReview(reviewPlan, decisions.answers);
      await moveTo({ reviewPlan, progress, isSingleListing }, decisions);
    },
    moveTo,
    openConfirmation: (ofSession) => confirm(ofSession, { answers, readinessByListing }),
    close: () => {
      if (confirmation?.isSending) return;
      beginStep();
      setSession(null);
      setConfirmation(null);
    },
    startImport: async () => {
      if (!confirmation || confirmation.isSending) return;
      const { reviewPlan, settlement } = confirmation;
      const { deferredListingIdentityTexts, importItems, priceDifferingNames } = settlement;
      setConfirmation({ ...confirmation, isSending: true, failureNotice: null });
      const { answer } = await orderOnce(importOrderOf(importItems), (creatingRequestId) =>
        ports.serverPort.startImport(
          { creatingRequestId, importItems, deviceId: ports.thisDeviceId },
          ScreenOperation.IMPORT_CHOSEN_LISTINGS,
        ),
      );
      if (answer.kind !== ServerAnswerKind.DONE) {
        setConfirmation({ ...confirmation, failureNotice: noticeOfFailedAnswer(answer) });
        onListOutdated?.();
        return;
      }
      const deferredTexts = new Set(deferredListingIdentityTexts);
      keepDecisions(reviewPlan, {
        answers: answers.filter((one) => deferredTexts.has(listingIdentityTextOf(one.listing))),
        // The import changes the stock of the products that they were read from.
        readinessByListing: new Map(),
      });
      const { bulkOperationId, declinedItems, isAlreadyStarted } = answer.doneBody;
      const declinedPositions = new Set(declinedItems.map(({ itemPosition }) => itemPosition));
      const startedItems = importItems.filter((_, position) => !declinedPositions.has(position));
      const startedListings = startedItems.flatMap(({ importRequests }) => importRequests);
      const startedText = isAlreadyStarted
        ? IMPORT_ALREADY_STARTED_TEXT
        : importStartedText(startedListings.length);
      const declineNotices = declinedItems.map(noticeOfDeclinedImportItem);
      const names = startedItems.flatMap((item) => priceDifferingNames.get(item) ?? []);
      await onStarted(
        {
          startedText: startedListings.length > 0 ? startedText : null,
          declineNotices,
          bulkOperationId,
        },
        [...new Set(names)],
      );
      setSession(null);
      setConfirmation(null);
    },
  };
}

/**
 * Gives a function that begins a step of the seller. That one returns another, which tells later whether the
 * step is still the latest.
 */
function useLatestStep(): () => () => boolean {
  const latestStep = useRef(0);
  useEffect(
    () => () => {
      latestStep.current += 1;
    },
    [],
  );
  return () => {
    latestStep.current += 1;
    const step = latestStep.current;
    return () => latestStep.current === step;
  };
}
