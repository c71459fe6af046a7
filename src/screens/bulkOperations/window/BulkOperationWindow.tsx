import type { ExclusionReasonGroup } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationWindow, OperationWindowActions } from '#screens/kit/windows/OperationWindow.tsx';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';
import { BulkOperationChoice, isDangerousBulkOperation } from '../bulkOperationChoices.ts';
import type { BulkOperationOrder } from '../bulkOperationOrder.ts';
import type { BulkOperationPorts } from '../bulkOperationPorts.ts';
import { setAsideUncheckedProductsOf } from '../bulkOperationRequests.ts';
import type { BulkSelection } from '../bulkSelection.ts';
import { FORM_KIND_BY_CHOICE } from '../forms/formKinds.tsx';
import { confirmLabelOf } from '../preview/bulkActionWords.ts';
import {
  type BulkItemsPlan,
  confirmationOfItemsPlan,
  productToOpenOf,
  setAsideGroupsOf,
} from '../preview/itemsPlanConfirmation.ts';
import {
  BULK_OPERATION_CONFIRM_LABELS,
  BULK_OPERATION_STARTED_TEXTS,
  BULK_OPERATION_WINDOW_DESCRIPTIONS,
  BULK_OPERATION_WINDOW_TITLES,
  PAGE_ENDING_TEXTS,
} from '../texts/bulkOperationTexts.ts';
import { BulkPlanPreview } from './BulkPlanPreview.tsx';
import { ConfirmationCountSummary } from './ConfirmationCountSummary.tsx';
import { useBulkOperationOrder } from './useBulkOperationOrder.ts';
import { useUnnumberedReasonRecord } from './useUnnumberedReasonRecord.ts';

export type BulkWindowInputs = {
  readonly context: ProductListContext;
  readonly ports: BulkOperationPorts;
  readonly selection: BulkSelection;
  readonly onClose: () => void;
  readonly onStarted: (startedText: string) => void;
  /** An answer got lost, so the operation may run. */
  readonly onUncertain: () => void;
};

type FormChoice = keyof typeof FORM_KIND_BY_CHOICE;

/** One change to many products: what the seller fills in, what would come of it, and the start. */
export function BulkOperationWindow({
  choice,
  ...inputs
}: BulkWindowInputs & { readonly choice: FormChoice }) {
  return (
    <OperationWindow
      isOpen
      onClose={inputs.onClose}
      title={BULK_OPERATION_WINDOW_TITLES[choice]}
      description={BULK_OPERATION_WINDOW_DESCRIPTIONS[choice]}
    >
      <OperationForm choice={choice} {...inputs} />
    </OperationWindow>
  );
}

function OperationForm({
  choice,
  context,
  ports,
  selection,
  onClose,
  onStarted,
  onUncertain,
}: BulkWindowInputs & { readonly choice: FormChoice }) {
  const { Fields, PlanDetails } = FORM_KIND_BY_CHOICE[choice];
  const ordering = useBulkOperationOrder({
    choice,
    context,
    ports,
    selection,
    onStarted: () => onStarted(BULK_OPERATION_STARTED_TEXTS[choice]),
    onUncertain,
  });
  const { applicableCount, canStart, isSending, preview, startGuard, startNotice } = ordering;
  const fieldsInputs = {
    form: ordering.form,
    onChange: ordering.changeForm,
    isDisabled: isSending,
    context,
  };
  const pageEndingText = PAGE_ENDING_TEXTS[choice];
  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        void ordering.start();
      }}
    >
      <div className="flex flex-col gap-4">
        {Fields && <Fields {...fieldsInputs} />}
        {startGuard.warningNotice && (
          <ScreenNoticeLine notice={startGuard.warningNotice} tone="warning" />
        )}
        {pageEndingText && <p className="text-xs text-warning">{pageEndingText}</p>}
        {preview && (
          <BulkPlanPreview reading={preview}>
            {(plan) => (
              <>
                {PlanDetails && <PlanDetails {...fieldsInputs} plan={plan} />}
                <PlanSummary choice={choice} context={context} order={ordering.order} plan={plan} />
              </>
            )}
          </BulkPlanPreview>
        )}
        {startNotice && <ScreenNoticeLine notice={startNotice} />}
        {choice === BulkOperationChoice.WITHDRAW && (
          <p className="text-xs text-ink-faint">取り下げた後は再出品が必要です。</p>
        )}
      </div>
      <OperationWindowActions
        confirmLabel={confirmLabelOf(choice, {
          applicableCount,
          isSending,
          fallbackLabel: BULK_OPERATION_CONFIRM_LABELS[choice],
        })}
        isConfirmable={canStart}
        isSending={isSending}
        tone={isDangerousBulkOperation(choice) ? 'danger' : 'default'}
        unconfirmableReason={startGuard.quietReason ?? undefined}
        onCancel={onClose}
      />
    </form>
  );
}

function PlanSummary({
  choice,
  context: { platformsForNaming },
  order,
  plan,
}: {
  readonly choice: FormChoice;
  readonly context: ProductListContext;
  readonly order: BulkOperationOrder | null;
  readonly plan: BulkItemsPlan;
}) {
  useUnnumberedReasonRecord(BULK_OPERATION_WINDOW_TITLES[choice], plan.items);
  const { itemsPlanForCounting, uncheckedGroup } = setAsideUncheckedProductsOf(order, plan);
  const { leftOutSwitchGroups, resultSummary, waitingProducts } = confirmationOfItemsPlan(
    itemsPlanForCounting,
    platformsForNaming,
  );
  const { listingGroups, productGroups } = setAsideGroupsOf(leftOutSwitchGroups, waitingProducts);
  return (
    <ConfirmationCountSummary
      choice={choice}
      summary={resultSummary}
      setAsideGroups={{
        listingGroups,
        productGroups: uncheckedGroup ? [...productGroups, uncheckedGroup] : productGroups,
      }}
      productOpeningOf={(group) => productOpeningOf(plan, group)}
    />
  );
}

function productOpeningOf({ items }: BulkItemsPlan, group: ExclusionReasonGroup) {
  const productId = productToOpenOf(items, group);
  return productId === null ? null : { path: productScreenPathOf(productId), label: '商品を開く' };
}
