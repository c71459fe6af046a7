import type { FailedItemsResend } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import {
  type BulkItemsPlan,
  confirmationOfItemsPlan,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { NoticeWithTargetNames } from '#screens/kit/notices/ConfirmationCountSummary.tsx';
import { OperationResultList } from '#screens/kit/notices/OperationResultList.tsx';
import { OperationWindow, OperationWindowForm } from '#screens/kit/windows/OperationWindow.tsx';
import { usePlatformsForNaming } from '#screens/navigation/declaredPlatformNames.tsx';
import { pastScheduleTextOf, resendLabelOf, resendPhrasingOf } from '../failedItemsResend.ts';

type FailedItemsResendWindowInputs = {
  readonly resend: FailedItemsResend;
  readonly itemsPlan: BulkItemsPlan;
  readonly onConfirm: () => void;
  readonly onCancel: () => void;
};

/** What would come of sending the failed products again. */
export function FailedItemsResendWindow(inputs: FailedItemsResendWindowInputs) {
  return (
    <OperationWindow isOpen onClose={inputs.onCancel} title={resendLabelOf(inputs.resend)}>
      <Confirmation {...inputs} />
    </OperationWindow>
  );
}

function Confirmation({ resend, itemsPlan, onConfirm, onCancel }: FailedItemsResendWindowInputs) {
  const { selectedPlatforms } = usePlatformsForNaming([]);
  const { leftOutSwitchGroups, resultSummary, waitingProducts } = confirmationOfItemsPlan(
    itemsPlan,
    selectedPlatforms,
  );
  const canStart = itemsPlan.applicableItemCount > 0;
  const pastScheduleText = pastScheduleTextOf(resend, new Date());
  return (
    <OperationWindowForm
      onConfirm={() => {
        if (canStart) onConfirm();
      }}
      confirmLabel={canStart ? `${resultSummary.includedCount} 件を送る` : '送る'}
      isConfirmable={canStart}
      onCancel={onCancel}
    >
      <div className="flex flex-col gap-4">
        {leftOutSwitchGroups.map(({ notice, platformLines }) => (
          <NoticeWithTargetNames
            key={`${notice.errorNumber}:${notice.text}`}
            notice={notice}
            targetNames={platformLines}
          />
        ))}
        {pastScheduleText && <p className="text-sm text-warning">{pastScheduleText}</p>}
        {waitingProducts && (
          <NoticeWithTargetNames
            notice={waitingProducts.notice}
            targetNames={waitingProducts.productNames}
          />
        )}
        <OperationResultList summary={resultSummary} phrasing={resendPhrasingOf(resultSummary)} />
      </div>
    </OperationWindowForm>
  );
}
