import { useState } from 'react';
import {
  BULK_OPERATION_SCREEN_OPERATIONS,
  BulkOperationChoice,
} from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import {
  type BulkItemsPlan,
  confirmationOfItemsPlan,
  productToOpenOf,
  setAsideGroupsOf,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import type { ExclusionReasonGroup } from '#screens/catalogue/notices/operationResultPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ConfirmationCountSummary } from '#screens/kit/notices/ConfirmationCountSummary.tsx';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import type { BulkOperationPorts } from '#screens/productList/reading/bulkOperationPorts.ts';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';
import type { BulkSelection } from '#screens/productList/state/bulkSelection.ts';
import type { FormReading } from '../bulkOperationOrder.ts';
import { setAsideUncheckedProductsOf, targetProductsOf } from '../bulkOperationRequests.ts';
import { FORM_KIND_BY_CHOICE } from '../forms/formKinds.tsx';
import {
  BULK_OPERATION_WINDOW_DESCRIPTIONS,
  BULK_OPERATION_WINDOW_TITLES,
  LISTING_PLANNED_TEXT,
} from '../texts/bulkOperationTexts.ts';
import { BulkPlanWindow } from './BulkPlanWindow.tsx';
import { useBulkOrder } from './useBulkOrder.ts';
import type { BulkStartInputs } from './useBulkStart.ts';
import { useSalesWhileOpen } from './useSalesWhileOpen.ts';
import { useUnnumberedReasonRecord } from './useUnnumberedReasonRecord.ts';

export type BulkWindowInputs = {
  readonly context: ProductListContext;
  readonly ports: BulkOperationPorts;
  readonly selection: BulkSelection;
  readonly onClose: () => void;
} & Pick<BulkStartInputs<unknown, unknown, unknown>, 'onStarted' | 'onUncertain'>;

type FormChoice = keyof typeof FORM_KIND_BY_CHOICE;

/** One change to many products. */
export function BulkOperationWindow({
  choice,
  context,
  ports: { salesPort, serverPort },
  selection,
  onClose,
  onStarted,
  onUncertain,
}: BulkWindowInputs & { readonly choice: FormChoice }) {
  const {
    Fields,
    PlanDetails,
    chosenPlatformCodesOf,
    endedPlatformCodesOf,
    initialFormOf,
    readOrder,
  } = FORM_KIND_BY_CHOICE[choice];
  const screenOperations = BULK_OPERATION_SCREEN_OPERATIONS[choice];
  const [initialForm] = useState(() => initialFormOf(context));
  const [form, changeForm] = useState(initialForm);
  const readOrderNow = () => readOrder(form, context.ports.clock?.now() ?? new Date());
  const orderReading = readOrderNow();
  const order = orderReading.isReadable ? orderReading.value : null;
  const uncheckedProductIds = order?.uncheckedProductIds;
  const parameters = order?.operationParameters;
  const isPlanned = parameters && 'schedule' in parameters && parameters.schedule !== null;
  const starting = useBulkOrder({
    choice,
    isInputStarted: JSON.stringify(form) !== JSON.stringify(initialForm),
    isFieldEmpty: !orderReading.isReadable && orderReading.isFieldEmpty,
    inputNotice: noticeOfReading(orderReading),
    inputNoticeNow: () => noticeOfReading(readOrderNow()),
    chosenPlatformCodes: chosenPlatformCodesOf?.(form),
    uncheckedProductIds,
    targets: order && {
      ...targetProductsOf(context.productListQuery, selection),
      operationParameters: order.operationParameters,
    },
    readPlan: (targets) => serverPort.previewBulkOperation(targets, screenOperations.opening),
    send: (targets, requestId) =>
      serverPort.startBulkOperation(targets, requestId, screenOperations.starting),
    objectionTo: useSalesWhileOpen(salesPort, choice === BulkOperationChoice.SET_STOCK),
    planOf: ({ itemsPlan }) => itemsPlan,
    summaryOf: (plan) => <PlanSummary choice={choice} context={context} plan={plan} />,
    onStarted: (started) =>
      onStarted(isPlanned ? { ...started, text: LISTING_PLANNED_TEXT } : started),
    onUncertain,
  });
  const fieldsInputs = { form, onChange: changeForm, isDisabled: starting.isSending, context };
  return (
    <BulkPlanWindow
      choice={choice}
      description={BULK_OPERATION_WINDOW_DESCRIPTIONS[choice]}
      fields={Fields && <Fields {...fieldsInputs} />}
      endedPlatformCodes={endedPlatformCodesOf?.(form, context) ?? []}
      starting={starting}
      onClose={onClose}
    >
      {(plan) => (
        <>
          {PlanDetails && <PlanDetails {...fieldsInputs} plan={plan} />}
          <PlanSummary
            choice={choice}
            context={context}
            plan={plan}
            uncheckedProductIds={uncheckedProductIds}
          />
        </>
      )}
    </BulkPlanWindow>
  );
}

function noticeOfReading(reading: FormReading<unknown>): CustomerNotice | null {
  return reading.isReadable ? null : reading.notice;
}

function PlanSummary({
  choice,
  context: { platformsForNaming },
  plan,
  uncheckedProductIds,
}: {
  readonly choice: FormChoice;
  readonly context: ProductListContext;
  readonly plan: BulkItemsPlan;
  readonly uncheckedProductIds?: readonly number[] | undefined;
}) {
  useUnnumberedReasonRecord(BULK_OPERATION_WINDOW_TITLES[choice], plan.items);
  const { itemsPlanForCounting, uncheckedGroup } = setAsideUncheckedProductsOf(
    plan,
    uncheckedProductIds,
  );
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
