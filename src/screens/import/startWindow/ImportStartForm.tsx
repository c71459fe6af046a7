import { type ReactNode, useRef, useState } from 'react';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationWindowActions } from '#screens/kit/windows/OperationWindow.tsx';
import { newCreatingRequestId } from '#screens/product/ports/creatingRequestId.ts';
import { callImportServer } from '../callImportServer.ts';
import { noticeOfDeclinedImportItem } from '../starting/bulkImportItems.ts';
import type { ImportStartPorts } from './importStartPorts.ts';
import type { ImportOrderResult } from './linkOrder.ts';

export type ImportStarting = {
  readonly ports: ImportStartPorts;
  readonly screenOperation: ScreenOperationReference;
  /** Takes why the server took the order but declined the listing; mostly empty. */
  readonly onStarted: (declineNotices: readonly CustomerNotice[]) => void;
  readonly onClose: () => void;
};

/** Starts the import of one item as soon as every question above is answered. */
export function ImportStartForm({
  starting: { ports, screenOperation, onStarted, onClose },
  result: { item, notice },
  confirmLabel,
  children,
}: {
  readonly starting: ImportStarting;
  readonly result: ImportOrderResult;
  readonly confirmLabel: string;
  readonly children: ReactNode;
}) {
  const [isSending, setIsSending] = useState(false);
  const [failureNotice, setFailureNotice] = useState<CustomerNotice | null>(null);
  const lastRequest = useRef({ itemText: '', creatingRequestId: '' });

  const start = async () => {
    if (!item || isSending) return;
    // The same item is the same order: the first one may have arrived although its answer was lost.
    const itemText = JSON.stringify(item);
    if (lastRequest.current.itemText !== itemText) {
      lastRequest.current = { itemText, creatingRequestId: newCreatingRequestId() };
    }
    const { creatingRequestId } = lastRequest.current;
    setIsSending(true);
    setFailureNotice(null);
    const answer = await callImportServer('startImport', () =>
      ports.serverPort.startImport(
        { creatingRequestId, importItems: [item], deviceId: ports.thisDeviceId },
        screenOperation,
      ),
    );
    setIsSending(false);
    if (answer.kind === ServerAnswerKind.DONE) {
      onStarted(answer.doneBody.declinedItems.map(noticeOfDeclinedImportItem));
    } else setFailureNotice(noticeOfFailedAnswer(answer));
  };

  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        void start();
      }}
    >
      <div className="flex flex-col gap-4">
        {children}
        {notice && <ScreenNoticeLine notice={notice} tone="warning" />}
        {failureNotice && <ScreenNoticeLine notice={failureNotice} />}
      </div>
      <OperationWindowActions
        confirmLabel={confirmLabel}
        isConfirmable={item !== null}
        isSending={isSending}
        onCancel={onClose}
      />
    </form>
  );
}
