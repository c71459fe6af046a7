import { useId, useState } from 'react';
import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import {
  BulkOperationStartingOutcomeKind,
  startGuardOf,
} from '#screens/catalogue/bulkOperations/bulkStart.ts';
import { setAsideGroupsOf } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import {
  canStartRelisting,
  confirmationOfRelistingPlan,
  outcomeOfRelistingStartingAnswer,
  RELISTING_DESCRIPTION,
  type RelistingPlan,
} from '#screens/catalogue/bulkOperations/relisting.ts';
import {
  ConfirmationCountSummary,
  NoticeWithTargetNames,
} from '#screens/kit/notices/ConfirmationCountSummary.tsx';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';
import { sendBulkOrder } from '#screens/server/bulkOperations/sendBulkOrder.ts';
import { targetProductsOf } from '../bulkOperationRequests.ts';
import { initialPlatformCodesOf } from '../bulkPlatformChoice.ts';
import { PlatformChecks } from '../forms/PlatformChecks.tsx';
import { BULK_OPERATION_STARTED_TEXTS } from '../texts/bulkOperationTexts.ts';
import type { BulkWindowInputs } from './BulkOperationWindow.tsx';
import { BulkPlanWindow } from './BulkPlanWindow.tsx';
import { BulkPlanReadingKind, useBulkPlanPreview } from './useBulkPlanPreview.ts';
import { useUnnumberedReasonRecord } from './useUnnumberedReasonRecord.ts';

const CHOICE = BulkOperationChoice.RELIST;

/** Ends the listings of the selected products, and lists them again. */
export function RelistingWindow({
  context,
  ports: { serverPort },
  selection,
  onClose,
  onStarted,
  onUncertain,
}: BulkWindowInputs) {
  const { productListQuery, selectedPlatforms } = context;
  const [initialCodes] = useState(() =>
    initialPlatformCodesOf(
      CHOICE,
      productListQuery.conditions.platformConditions,
      selectedPlatforms,
    ),
  );
  const [platformCodes, setPlatformCodes] = useState(initialCodes);
  const [isSending, setIsSending] = useState(false);
  const targets =
    platformCodes.length > 0
      ? { ...targetProductsOf(productListQuery, selection), platformCodes }
      : null;
  const preview = useBulkPlanPreview(targets, serverPort.previewRelisting);
  const { reading, startNotice, takeFailedStart } = preview;
  const plan = targets && reading.kind === BulkPlanReadingKind.READ ? reading.plan : null;
  const applicableCount = plan?.applicableItemCount ?? null;
  const { canStart, notice } = canStartRelisting({
    chosenPlatformCount: platformCodes.length,
    relistingPlan: plan,
  });
  const isInputStarted = JSON.stringify(platformCodes) !== JSON.stringify(initialCodes);
  const startGuard = startGuardOf({
    choice: CHOICE,
    inputNotice: notice,
    isInputStarted,
    isPreviewReading: targets !== null && reading.kind === BulkPlanReadingKind.READING,
    applicableCount,
  });

  const start = async () => {
    if (!targets || !canStart || isSending) return;
    setIsSending(true);
    takeFailedStart(null);
    const answer = await sendBulkOrder(
      targets,
      (requestId) => serverPort.startRelisting(targets, requestId),
      onUncertain,
    );
    setIsSending(false);
    const outcome = outcomeOfRelistingStartingAnswer(answer);
    if (outcome.kind === BulkOperationStartingOutcomeKind.STARTED) {
      onStarted(BULK_OPERATION_STARTED_TEXTS[CHOICE]);
    } else takeFailedStart(outcome.notice, outcome.relistingPlan);
  };

  return (
    <BulkPlanWindow
      choice={CHOICE}
      description={RELISTING_DESCRIPTION}
      fields={
        <PlatformChecks
          choice={CHOICE}
          context={context}
          form={{ platformCodes }}
          isDisabled={isSending}
          onChange={(form) => setPlatformCodes(form.platformCodes)}
        />
      }
      starting={{
        isInputStarted,
        preview: targets && reading,
        applicableCount,
        canStart,
        startGuard,
        startNotice,
        isSending,
        start,
      }}
      onClose={onClose}
    >
      {(shownPlan) => <RelistingSummary context={context} plan={shownPlan} />}
    </BulkPlanWindow>
  );
}

function RelistingSummary({
  context: { platformsForNaming },
  plan,
}: {
  readonly context: ProductListContext;
  readonly plan: RelistingPlan;
}) {
  const headingId = useId();
  useUnnumberedReasonRecord('再出品', [
    ...plan.items,
    ...plan.items.flatMap(({ relistTargets }) =>
      relistTargets.map(({ errorNumber, exclusionReason }) => ({
        declinedReason: exclusionReason,
        errorNumber,
      })),
    ),
  ]);
  const { excludedPageGroups, relistedPagesText, resultSummary, waitingProducts } =
    confirmationOfRelistingPlan(plan, platformsForNaming);
  return (
    <>
      <p className="text-sm">{relistedPagesText}</p>
      <ConfirmationCountSummary
        choice={CHOICE}
        summary={resultSummary}
        setAsideGroups={setAsideGroupsOf([], waitingProducts)}
      />
      {excludedPageGroups.length > 0 && (
        <section aria-labelledby={headingId} className="flex flex-col gap-2">
          <h3 id={headingId} className="text-sm font-semibold">
            再出品しないフリマの出品
          </h3>
          {excludedPageGroups.map(({ notice, targetNames }) => (
            <NoticeWithTargetNames
              key={`${notice.errorNumber}:${notice.text}`}
              notice={notice}
              targetNames={targetNames}
            />
          ))}
        </section>
      )}
    </>
  );
}
