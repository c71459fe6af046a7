import { useState } from 'react';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import type {
  ProductsPlan,
  TargetProducts,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import {
  canStartBulkOperation,
  startGuardOf,
} from '#screens/catalogue/bulkOperations/bulkStart.ts';
import { promisedProductIdsOf } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useInputSavingBeforeBulkListing } from '#screens/productFields/savingBeforeListing.ts';
import { promisedTargetsOf } from '../bulkOperationRequests.ts';
import type { BulkPlanStarting } from './BulkPlanWindow.tsx';
import { BulkPlanReadingKind, useBulkPlanPreview } from './useBulkPlanPreview.ts';
import { type BulkStartInputs, isCountedEachTime, useBulkStart } from './useBulkStart.ts';

/** The way from what the seller has filled in over the server's preview to the start. */
export function useBulkOrder<Targets extends TargetProducts, Plan extends ProductsPlan, Told>({
  chosenPlatformCodes,
  inputNotice = null,
  inputNoticeNow = () => null,
  isInputStarted,
  isFieldEmpty = false,
  targets: filledInTargets,
  uncheckedProductIds,
  readPlan,
  objectionTo,
  ...startInputs
}: BulkStartInputs<Targets, Plan, Told> & {
  /** Undefined where no marketplace is to be chosen. */
  readonly chosenPlatformCodes?: readonly string[] | undefined;
  /** Why there are no targets. */
  readonly inputNotice?: CustomerNotice | null;
  /** `inputNotice` as it is at the press: a time that the seller chose may have passed since. */
  readonly inputNoticeNow?: () => CustomerNotice | null;
  readonly isInputStarted: boolean;
  /** Nothing wrong was entered: the notice only says what is missing. */
  readonly isFieldEmpty?: boolean | undefined;
  /** Null while the form can't be read. */
  readonly targets: Targets | null;
  /** Left out by the seller, once the preview has shown them. */
  readonly uncheckedProductIds?: readonly number[] | undefined;
  readonly readPlan: (targets: Targets) => Promise<ServerAnswer<Plan | null>>;
  /** Asked at the press: why the order can't be sent as it is. */
  readonly objectionTo?: (order: Targets) => Promise<CustomerNotice | null>;
}): BulkPlanStarting<Plan> {
  const { choice, planOf } = startInputs;
  const saveInputBeforeListing = useInputSavingBeforeBulkListing();
  const [isChecking, setIsChecking] = useState(false);
  const { isSending: isStarting, start } = useBulkStart(startInputs);
  const isSending = isChecking || isStarting;
  const targets = chosenPlatformCodes?.length === 0 ? null : filledInTargets;
  const { reading, startNotice, takeFailedStart } = useBulkPlanPreview(
    targets,
    readPlan,
    !isCountedEachTime(choice),
  );
  const plan = targets && reading.kind === BulkPlanReadingKind.READ ? reading.plan : null;
  const applicableCount = plan && promisedProductIdsOf(plan, uncheckedProductIds).length;
  const { canStart, notice } = canStartBulkOperation({
    isPlatformChoiceRequired: chosenPlatformCodes !== undefined,
    chosenPlatformCount: chosenPlatformCodes?.length ?? 0,
    itemsPlan: applicableCount === null ? null : { applicableItemCount: applicableCount },
  });
  return {
    isInputStarted,
    preview: targets && reading,
    applicableCount,
    canStart,
    startGuard: startGuardOf({
      choice,
      inputNotice: inputNotice ?? notice,
      isInputStarted: isInputStarted && !isFieldEmpty,
      isPreviewReading: targets !== null && reading.kind === BulkPlanReadingKind.READING,
      applicableCount,
    }),
    startNotice,
    isSending,
    start: async () => {
      if (!targets || !plan || !canStart || isSending) return;
      const noticeNow = inputNoticeNow();
      takeFailedStart(noticeNow);
      if (noticeNow) return;
      setIsChecking(true);
      const objection =
        (await saveInputBeforeListing(BulkOperationKind[choice], plan)) ||
        (await objectionTo?.(promisedTargetsOf(targets, plan, uncheckedProductIds)));
      setIsChecking(false);
      if (objection) {
        takeFailedStart(objection);
        return;
      }
      const notStarted = await start(targets, plan, uncheckedProductIds);
      if (notStarted) {
        const planNow = notStarted.refusal && planOf(notStarted.refusal);
        // An empty plan tells itself why nothing is left to change. The notice would ask to try again later,
        // and then all could be changed twice.
        const isToldByPlan = planNow && promisedProductIdsOf(planNow).length === 0;
        takeFailedStart(isToldByPlan ? null : notStarted.notice, planNow);
      }
    },
  };
}
