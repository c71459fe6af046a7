import type { ReactNode } from 'react';
import { confirmLabelOf } from '#screens/catalogue/bulkOperations/bulkActionWords.ts';
import {
  BulkOperationChoice,
  isDangerousBulkOperation,
} from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import type { StartGuard } from '#screens/catalogue/bulkOperations/bulkStart.ts';
import { bidLossTextOf } from '#screens/catalogue/confirmations/bidLoss.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { NoticeInView } from '#screens/kit/windows/NoticeInView.tsx';
import { OperationWindow, OperationWindowForm } from '#screens/kit/windows/OperationWindow.tsx';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import {
  BULK_OPERATION_CONFIRM_LABELS,
  BULK_OPERATION_WINDOW_TITLES,
  PAGE_ENDING_TEXTS,
} from '../texts/bulkOperationTexts.ts';
import { BulkPlanPreview } from './BulkPlanPreview.tsx';
import type { BulkPlanPreviewReading } from './useBulkPlanPreview.ts';

export type BulkPlanStarting<Plan> = {
  /** The seller has filled in something. */
  readonly isInputStarted: boolean;
  /** Null while there is nothing to preview. */
  readonly preview: BulkPlanPreviewReading<Plan> | null;
  readonly applicableCount: number | null;
  readonly canStart: boolean;
  readonly startGuard: StartGuard;
  readonly startNotice: CustomerNotice | null;
  readonly isSending: boolean;
  readonly start: () => Promise<void>;
};

/** What the seller fills in, what would come of it, and the start. */
export function BulkPlanWindow<Plan>({
  choice,
  description,
  fields,
  endedPlatformCodes,
  starting,
  onClose,
  children,
}: {
  readonly choice: BulkOperationChoice;
  readonly description: string | undefined;
  readonly fields: ReactNode;
  /** The marketplaces where the operation may end listings. */
  readonly endedPlatformCodes: readonly string[];
  readonly starting: BulkPlanStarting<Plan>;
  readonly onClose: () => void;
  readonly children: (plan: Plan) => ReactNode;
}) {
  const { applicableCount, canStart, isSending, preview, startGuard, startNotice } = starting;
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, starting.isInputStarted);
  const pageEndingText = PAGE_ENDING_TEXTS[choice];
  const bidLossText = bidLossTextOf(endedPlatformCodes);
  return (
    <OperationWindow
      isOpen
      onClose={onClose}
      title={BULK_OPERATION_WINDOW_TITLES[choice]}
      description={description}
    >
      <OperationWindowForm
        onConfirm={starting.start}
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
      >
        <div className="flex flex-col gap-4">
          {fields}
          {startGuard.warningNotice && (
            <ScreenNoticeLine notice={startGuard.warningNotice} tone="warning" />
          )}
          {pageEndingText && <p className="text-xs text-warning">{pageEndingText}</p>}
          {bidLossText && <p className="text-xs text-warning">{bidLossText}</p>}
          {preview && <BulkPlanPreview reading={preview}>{children}</BulkPlanPreview>}
          <NoticeInView notice={startNotice} />
          {choice === BulkOperationChoice.WITHDRAW && (
            <p className="text-xs text-ink-faint">取り下げた後は再出品が必要です。</p>
          )}
        </div>
      </OperationWindowForm>
    </OperationWindow>
  );
}
