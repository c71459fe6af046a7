import { useCallback, useEffect, useState } from 'react';
import type { ProductsPlan } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useRereadOnBulkOperationEnd } from '#screens/navigation/frameBandsHandedDown.tsx';

export enum BulkPlanReadingKind {
  READING = 'READING',
  READ = 'READ',
  FAILED = 'FAILED',
}

export type BulkPlanPreviewReading<Plan> =
  | { readonly kind: BulkPlanReadingKind.READING }
  /** Null: there is nothing to change. */
  | { readonly kind: BulkPlanReadingKind.READ; readonly plan: Plan | null }
  | { readonly kind: BulkPlanReadingKind.FAILED; readonly notice: CustomerNotice };

type SaidOfTargets<Plan> = {
  readonly targetsText: string;
  readonly reading: BulkPlanPreviewReading<Plan>;
  readonly startNotice: CustomerNotice | null;
};

/** What the server says of the targets: what it would do with them, and why it has not started. */
export function useBulkPlanPreview<Targets, Plan extends ProductsPlan>(
  /** Null while there is nothing to ask about. */
  targets: Targets | null,
  readPlan: (targets: Targets) => Promise<ServerAnswer<Plan | null>>,
  /** False where a second change would add to one whose result the seller hasn't seen yet. */
  takesInWhatHasWaited: boolean,
): {
  readonly reading: BulkPlanPreviewReading<Plan>;
  readonly startNotice: CustomerNotice | null;
  /** A refusal may bring a newer plan. */
  readonly takeFailedStart: (notice: CustomerNotice | null, plan?: Plan | null) => void;
} {
  const targetsText = JSON.stringify(targets);
  const [said, setSaid] = useState<SaidOfTargets<Plan>>(() => nothingSaidOf(targetsText));
  if (said.targetsText !== targetsText) setSaid(nothingSaidOf(targetsText));

  const [countingNumber, setCountingNumber] = useState(0);
  const { reading } = said;
  const isAnyAwaited = useLatestValue(
    takesInWhatHasWaited &&
      reading.kind === BulkPlanReadingKind.READ &&
      (reading.plan?.productsWaitingInOtherBulkOperation.length ?? 0) > 0,
  );
  const countAgainWhereAnyIsAwaited = useCallback(() => {
    if (isAnyAwaited.current) setCountingNumber((before) => before + 1);
  }, [isAnyAwaited]);
  useRereadOnBulkOperationEnd(countAgainWhereAnyIsAwaited);

  const latest = useLatestValue({ readPlan, targets });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text stands for the targets, and another number counts them anew
  useEffect(() => {
    const asked = latest.current;
    const { targets: askedTargets } = asked;
    if (!askedTargets) return;
    let isWanted = true;
    asked.readPlan(askedTargets).then((answer) => {
      if (isWanted) setSaid((before) => ({ ...before, reading: readingOf(answer) }));
    });
    return () => {
      isWanted = false;
    };
  }, [latest, targetsText, countingNumber]);

  return {
    reading,
    startNotice: said.startNotice,
    takeFailedStart: (startNotice, plan) =>
      setSaid((before) => ({
        ...before,
        startNotice,
        reading: plan ? { kind: BulkPlanReadingKind.READ, plan } : before.reading,
      })),
  };
}

function nothingSaidOf<Plan>(targetsText: string): SaidOfTargets<Plan> {
  return { targetsText, reading: { kind: BulkPlanReadingKind.READING }, startNotice: null };
}

function readingOf<Plan>(answer: ServerAnswer<Plan | null>): BulkPlanPreviewReading<Plan> {
  return answer.kind === ServerAnswerKind.DONE
    ? { kind: BulkPlanReadingKind.READ, plan: answer.doneBody }
    : { kind: BulkPlanReadingKind.FAILED, notice: noticeOfFailedAnswer(answer) };
}
