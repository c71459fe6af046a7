import { useState } from 'react';
import type {
  BulkOperationItemsPage,
  FailedItemsResend,
} from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { promisedProductIdsOf } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useFrameBandsReadingRequest } from '#screens/navigation/frameBandsHandedDown.tsx';
import { useInputSavingBeforeBulkListing } from '#screens/productFields/savingBeforeListing.ts';
import { WindowOrders } from '#screens/server/bulkOperations/windowOrders.ts';
import {
  type FailedItemsResendProgress,
  FailedItemsResendStep,
  failedItemsResendCreatingRequestIdOf,
  failedItemsResendOf,
  failedItemsResendProgressOfAnswer,
  failedItemsResendProgressOfPreview,
} from '../failedItemsResend.ts';
import { keepResentProducts, resentProductIdsOf } from '../resentProducts.ts';
import type { BulkOperationDetailScreenPorts } from './createBulkOperationDetailScreenPorts.ts';

export type FailedItemsResending = {
  readonly progress: FailedItemsResendProgress;
  /** The failed products that had been sent again before the screen opened. */
  readonly resentProductIds: readonly number[];
  readonly start: (page: BulkOperationItemsPage) => Promise<void>;
  readonly confirm: () => Promise<void>;
  readonly cancel: () => void;
};

/** Sends what failed once more, after the seller has seen what would come of it. */
export function useFailedItemsResend(
  { serverPort }: BulkOperationDetailScreenPorts,
  bulkOperationId: string,
): FailedItemsResending {
  const [{ orderOnce }] = useState(() => new WindowOrders());
  const [resentProductIds] = useState(() => resentProductIdsOf(bulkOperationId));
  const [progress, setProgress] = useState<FailedItemsResendProgress>({
    step: FailedItemsResendStep.READY,
  });
  const rereadFrameBands = useFrameBandsReadingRequest();
  const saveInputBeforeListing = useInputSavingBeforeBulkListing();

  const preview = async (resend: FailedItemsResend) => {
    setProgress({ step: FailedItemsResendStep.PREVIEWING, resend });
    const answer = await serverPort.previewFailedItemsResend(
      resend,
      ScreenOperation.CHECK_FAILED_ITEMS_RESEND,
    );
    setProgress(failedItemsResendProgressOfPreview(resend, answer));
  };
  const send = async (resend: FailedItemsResend) => {
    setProgress({ step: FailedItemsResendStep.SENDING, resend });
    const { failedProductIds } = resend;
    const idForGood = failedItemsResendCreatingRequestIdOf(bulkOperationId, failedProductIds);
    const ordered = await orderOnce({ idForGood }, (creatingRequestId) =>
      serverPort.resendFailedItems(
        { ...resend, creatingRequestId },
        ScreenOperation.RESEND_FAILED_ITEMS,
      ),
    );
    const { answer } = ordered;
    if (answer.kind === ServerAnswerKind.DONE) {
      keepResentProducts(bulkOperationId, failedProductIds);
    }
    setProgress(failedItemsResendProgressOfAnswer(resend, ordered));
    rereadFrameBands(
      answer.kind === ServerAnswerKind.DONE
        ? {
            bulkOperationId: answer.doneBody.bulkOperationId,
            operationKind: resend.operationKind,
            itemCount: failedProductIds.length,
          }
        : undefined,
    );
  };

  return {
    progress,
    resentProductIds,
    start: async (page) => {
      // A preview would only tell that the products are being sent, if the lost request has started it.
      if (progress.step === FailedItemsResendStep.NOT_STARTED && progress.unansweredResend) {
        await send(progress.unansweredResend);
        return;
      }
      const resend = failedItemsResendOf(page, resentProductIds);
      if (resend) await preview(resend);
    },
    confirm: async () => {
      if (progress.step !== FailedItemsResendStep.CONFIRMING) return;
      const { itemsPlan, resend } = progress;
      setProgress({ step: FailedItemsResendStep.SENDING, resend });
      const notice = await saveInputBeforeListing(resend.operationKind, itemsPlan);
      if (notice) {
        setProgress({ step: FailedItemsResendStep.NOT_STARTED, notice, unansweredResend: null });
        return;
      }
      await send({ ...resend, failedProductIds: promisedProductIdsOf(itemsPlan) });
    },
    cancel: () => setProgress({ step: FailedItemsResendStep.READY }),
  };
}
