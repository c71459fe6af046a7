import { type ReactNode, useState } from 'react';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { NoticeInView } from '#screens/kit/windows/NoticeInView.tsx';
import { OperationWindowForm } from '#screens/kit/windows/OperationWindow.tsx';
import { WindowOrders } from '#screens/server/bulkOperations/windowOrders.ts';
import { importOrderOf } from '#screens/server/imports/importItems.ts';
import type { ImportStartPorts } from '#screens/server/imports/importStartPorts.ts';
import { IMPORT_ALREADY_STARTED_TEXT, noticeOfDeclinedImportItem } from './bulkImportItems.ts';
import type { ImportOrderResult } from './linkOrder.ts';

export type ImportStarting = {
  readonly ports: ImportStartPorts;
  readonly screenOperation: ScreenOperationReference;
  /** The form is busy until this has ended. */
  readonly onStarted: (started: StartedImport) => unknown;
  /** Called when no answer tells whether the import began: it may be running. */
  readonly onUncertain?: () => void;
  readonly onClose: () => void;
};

export type StartedImport = {
  /** Null when the server declined all of it. */
  readonly startedText: string | null;
  /** Why the server took the order but declined a listing. */
  readonly declineNotices: readonly CustomerNotice[];
  readonly bulkOperationId: number;
};

/** Starts the import of one item as soon as every question above is answered. */
export function ImportStartForm({
  starting: { ports, screenOperation, onStarted, onUncertain, onClose },
  result: { item, notice },
  confirmLabel,
  children,
}: {
  readonly starting: ImportStarting;
  readonly result: ImportOrderResult;
  readonly confirmLabel: string;
  readonly children: ReactNode;
}) {
  const [{ orderOnce }] = useState(() => new WindowOrders());
  const [isSending, setIsSending] = useState(false);
  const [failureNotice, setFailureNotice] = useState<CustomerNotice | null>(null);

  const start = async () => {
    if (!item || isSending) return;
    const importItems = [item];
    setIsSending(true);
    setFailureNotice(null);
    const { answer } = await orderOnce(importOrderOf(importItems), (creatingRequestId) =>
      ports.serverPort.startImport(
        { creatingRequestId, importItems, deviceId: ports.thisDeviceId },
        screenOperation,
      ),
    );
    if (answer.kind === ServerAnswerKind.DONE) {
      const { bulkOperationId, declinedItems, isAlreadyStarted } = answer.doneBody;
      const startedText = isAlreadyStarted
        ? IMPORT_ALREADY_STARTED_TEXT
        : '取り込みを始めました。済んだ出品から一覧から消えます。';
      await onStarted({
        startedText: declinedItems.length === 0 ? startedText : null,
        declineNotices: declinedItems.map(noticeOfDeclinedImportItem),
        bulkOperationId,
      });
      setIsSending(false);
      return;
    }
    setIsSending(false);
    setFailureNotice(noticeOfFailedAnswer(answer));
    onUncertain?.();
  };

  return (
    <OperationWindowForm
      onConfirm={start}
      confirmLabel={confirmLabel}
      isConfirmable={item !== null}
      isSending={isSending}
      onCancel={onClose}
    >
      <fieldset disabled={isSending} className="flex min-w-0 flex-col gap-4">
        {children}
        {notice && <ScreenNoticeLine notice={notice} tone="warning" />}
        <NoticeInView notice={failureNotice} />
      </fieldset>
    </OperationWindowForm>
  );
}
