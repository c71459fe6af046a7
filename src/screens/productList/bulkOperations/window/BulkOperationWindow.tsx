import {
  type BulkItemsPlan,
  confirmationOfItemsPlan,
  productToOpenOf,
  setAsideGroupsOf,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import type { ExclusionReasonGroup } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { ConfirmationCountSummary } from '#screens/kit/notices/ConfirmationCountSummary.tsx';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import type { BulkOperationPorts } from '#screens/productList/reading/bulkOperationPorts.ts';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';
import type { BulkOperationOrder } from '../bulkOperationOrder.ts';
import { setAsideUncheckedProductsOf } from '../bulkOperationRequests.ts';
import type { BulkSelection } from '../bulkSelection.ts';
import { FORM_KIND_BY_CHOICE } from '../forms/formKinds.tsx';
import {
  BULK_OPERATION_STARTED_TEXTS,
  BULK_OPERATION_WINDOW_DESCRIPTIONS,
  BULK_OPERATION_WINDOW_TITLES,
} from '../texts/bulkOperationTexts.ts';
import { BulkPlanWindow } from './BulkPlanWindow.tsx';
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

/** One change to many products. */
export function BulkOperationWindow({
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
  const fieldsInputs = {
    form: ordering.form,
    onChange: ordering.changeForm,
    isDisabled: ordering.isSending,
    context,
  };
  return (
    <BulkPlanWindow
      choice={choice}
      description={BULK_OPERATION_WINDOW_DESCRIPTIONS[choice]}
      fields={Fields && <Fields {...fieldsInputs} />}
      starting={ordering}
      onClose={onClose}
    >
      {(plan) => (
        <>
          {PlanDetails && <PlanDetails {...fieldsInputs} plan={plan} />}
          <PlanSummary choice={choice} context={context} order={ordering.order} plan={plan} />
        </>
      )}
    </BulkPlanWindow>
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
