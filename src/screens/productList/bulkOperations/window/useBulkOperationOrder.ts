import { useState } from 'react';
import { BULK_OPERATION_SCREEN_OPERATIONS } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import {
  BulkOperationStartingOutcomeKind,
  canStartBulkOperation,
  outcomeOfStartingAnswer,
  startGuardOf,
} from '#screens/catalogue/bulkOperations/bulkStart.ts';
import type { BulkItemsPlan } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import type { BulkOperationPorts } from '#screens/productList/reading/bulkOperationPorts.ts';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';
import { sendBulkOrder } from '#screens/server/bulkOperations/sendBulkOrder.ts';
import type { BulkOperationOrder } from '../bulkOperationOrder.ts';
import {
  bulkOperationStartingTargetsOf,
  bulkOperationTargetsOf,
  checkedItemsOf,
} from '../bulkOperationRequests.ts';
import type { BulkSelection } from '../bulkSelection.ts';
import { FORM_KIND_BY_CHOICE } from '../forms/formKinds.tsx';
import type { BulkPlanStarting } from './BulkPlanWindow.tsx';
import { BulkPlanReadingKind, useBulkPlanPreview } from './useBulkPlanPreview.ts';

export type BulkOperationOrdering = BulkPlanStarting<BulkItemsPlan> & {
  readonly form: unknown;
  readonly changeForm: (form: unknown) => void;
  /** Null while the form can't be read. */
  readonly order: BulkOperationOrder | null;
};

/** From what the seller fills in to the start of the operation. */
export function useBulkOperationOrder({
  choice,
  context,
  ports: { serverPort },
  selection,
  onStarted,
  onUncertain,
}: {
  readonly choice: keyof typeof FORM_KIND_BY_CHOICE;
  readonly context: ProductListContext;
  readonly ports: BulkOperationPorts;
  readonly selection: BulkSelection;
  readonly onStarted: () => void;
  readonly onUncertain: () => void;
}): BulkOperationOrdering {
  const kind = FORM_KIND_BY_CHOICE[choice];
  const screenOperations = BULK_OPERATION_SCREEN_OPERATIONS[choice];
  const [initialForm] = useState(() => kind.initialFormOf(context));
  const [form, changeForm] = useState(initialForm);
  const [isSending, setIsSending] = useState(false);
  const readOrder = () => kind.readOrder(form, context.ports.clock?.now() ?? new Date());

  const orderReading = readOrder();
  const order = orderReading.isReadable ? orderReading.value : null;
  const platformCodes = kind.chosenPlatformCodesOf?.(form);
  const targets =
    order && platformCodes?.length !== 0
      ? bulkOperationTargetsOf(order, context.productListQuery, selection)
      : null;
  const preview = useBulkPlanPreview(targets, (asked) =>
    serverPort.previewBulkOperation(asked, screenOperations.opening),
  );

  const plan = preview.reading.kind === BulkPlanReadingKind.READ ? preview.reading.plan : null;
  const applicableCount = applicableCountOf(order, targets && plan);
  const startPossibility = canStartBulkOperation({
    isPlatformChoiceRequired: platformCodes !== undefined,
    chosenPlatformCount: platformCodes?.length ?? 0,
    itemsPlan: applicableCount === null ? null : { applicableItemCount: applicableCount },
  });
  const isInputStarted = JSON.stringify(form) !== JSON.stringify(initialForm);

  const start = async () => {
    if (!order || !targets || !plan || !startPossibility.canStart || isSending) return;
    // A time that the seller chose may have passed while the window was open.
    const readingNow = readOrder();
    if (!readingNow.isReadable) {
      preview.takeFailedStart(readingNow.notice);
      return;
    }
    setIsSending(true);
    preview.takeFailedStart(null);
    const startingTargets = bulkOperationStartingTargetsOf(order, targets, plan);
    const answer = await sendBulkOrder(
      startingTargets,
      (requestId) =>
        serverPort.startBulkOperation(startingTargets, requestId, screenOperations.starting),
      onUncertain,
    );
    setIsSending(false);
    const outcome = outcomeOfStartingAnswer(answer);
    if (outcome.kind === BulkOperationStartingOutcomeKind.STARTED) onStarted();
    else preview.takeFailedStart(outcome.notice, outcome.itemsPlan);
  };

  return {
    form,
    changeForm,
    isInputStarted,
    order,
    preview: targets && preview.reading,
    applicableCount,
    canStart: startPossibility.canStart,
    startGuard: startGuardOf({
      choice,
      inputNotice:
        (orderReading.isReadable ? null : orderReading.notice) ?? startPossibility.notice,
      isInputStarted,
      isPreviewReading: targets !== null && preview.reading.kind === BulkPlanReadingKind.READING,
      applicableCount,
    }),
    startNotice: preview.startNotice,
    isSending,
    start,
  };
}

/** The server doesn't know yet what the seller leaves out. */
function applicableCountOf(
  order: BulkOperationOrder | null,
  plan: BulkItemsPlan | null,
): number | null {
  if (!plan) return null;
  return order?.uncheckedProductIds ? checkedItemsOf(order, plan).length : plan.applicableItemCount;
}
