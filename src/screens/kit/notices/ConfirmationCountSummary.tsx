import {
  countSentencePartsOf,
  resultPhrasingOf,
  setAsideListingsLabelOf,
} from '#screens/catalogue/bulkOperations/bulkActionWords.ts';
import type { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import type { setAsideGroupsOf } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import type {
  ExclusionReasonGroup,
  OperationResultSummary,
} from '#screens/catalogue/notices/operationResultPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { OperationResultList } from './OperationResultList.tsx';
import { ScreenNoticeLine } from './ScreenNoticeLine.tsx';

/** How many of the chosen products are changed, and which are not for which reason. */
export function ConfirmationCountSummary({
  choice,
  summary,
  setAsideGroups: { productGroups, listingGroups },
  productOpeningOf,
}: {
  readonly choice: BulkOperationChoice;
  readonly summary: OperationResultSummary;
  readonly setAsideGroups: ReturnType<typeof setAsideGroupsOf>;
  readonly productOpeningOf?: (
    group: ExclusionReasonGroup,
  ) => { readonly path: string; readonly label: string } | null;
}) {
  const counts = {
    includedCount: summary.includedCount,
    excludedCount: summary.excludedCount,
    waitingProductCount: productGroups.reduce((sum, { count }) => sum + count, 0),
  };
  return (
    <OperationResultList
      summary={summary}
      phrasing={{
        ...resultPhrasingOf(choice, counts),
        setAsideListingsLabel: setAsideListingsLabelOf(choice),
      }}
      countSentenceParts={countSentencePartsOf(choice, counts)}
      setAsideGroups={productGroups}
      setAsideListingGroups={listingGroups}
      {...(productOpeningOf && { productOpeningOf })}
    />
  );
}

/** A warning, and whom it is about. */
export function NoticeWithTargetNames({
  notice,
  targetNames,
}: {
  readonly notice: CustomerNotice;
  readonly targetNames: readonly string[];
}) {
  return (
    <div className="flex flex-col gap-0.5">
      <ScreenNoticeLine notice={notice} tone="warning" />
      <p className="text-xs wrap-anywhere text-ink-soft">{targetNames.join('・')}</p>
    </div>
  );
}
