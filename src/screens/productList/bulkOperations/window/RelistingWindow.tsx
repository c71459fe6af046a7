import { useId, useState } from 'react';
import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import { setAsideGroupsOf } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import {
  confirmationOfRelistingPlan,
  RELISTING_DESCRIPTION,
  type RelistingPlan,
} from '#screens/catalogue/bulkOperations/relisting.ts';
import {
  ConfirmationCountSummary,
  NoticeWithTargetNames,
} from '#screens/kit/notices/ConfirmationCountSummary.tsx';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';
import { targetProductsOf } from '../bulkOperationRequests.ts';
import { initialPlatformCodesOf } from '../bulkPlatformChoice.ts';
import { PlatformChecks } from '../forms/PlatformChecks.tsx';
import type { BulkWindowInputs } from './BulkOperationWindow.tsx';
import { BulkPlanWindow } from './BulkPlanWindow.tsx';
import { useBulkOrder } from './useBulkOrder.ts';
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
  const starting = useBulkOrder({
    choice: CHOICE,
    isInputStarted: JSON.stringify(platformCodes) !== JSON.stringify(initialCodes),
    chosenPlatformCodes: platformCodes,
    targets: { ...targetProductsOf(productListQuery, selection), platformCodes },
    readPlan: serverPort.previewRelisting,
    send: serverPort.startRelisting,
    planOf: ({ relistingPlan }) => relistingPlan,
    summaryOf: (plan) => <RelistingSummary context={context} plan={plan} />,
    onStarted,
    onUncertain,
  });
  return (
    <BulkPlanWindow
      choice={CHOICE}
      description={RELISTING_DESCRIPTION}
      fields={
        <PlatformChecks
          choice={CHOICE}
          context={context}
          form={{ platformCodes }}
          isDisabled={starting.isSending}
          onChange={(form) => setPlatformCodes(form.platformCodes)}
        />
      }
      endedPlatformCodes={platformCodes}
      starting={starting}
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
