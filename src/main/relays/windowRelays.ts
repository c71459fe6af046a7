import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import {
  ExecutorRequestRelayFailure,
  type ExecutorRequestRelayResult,
} from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import { hostLog } from '../hostLog.ts';
import { runAfter } from '../hostTimer.ts';
import {
  answerWindowRequest,
  isWindowOpen,
  receiveWindowReport,
  sendHostNotice,
} from '../windowChannels.ts';
import {
  BulkOperationProgressReceiving,
  PhotoPostingProgressReceiving,
} from './bulkOperationProgressReceiving.ts';
import { ExecutorRequestRelay } from './executorRequestRelay.ts';
import { ExecutorStopRelay } from './executorStopRelay.ts';
import { registerReportRelays } from './reportRelays.ts';
import { TypedValuesSaving } from './typedValuesSaving.ts';

const EXECUTOR_WINDOW = { isExecutorWindowOpen: () => isWindowOpen('executor'), runAfter };

const REFUSED_REQUEST: ExecutorRequestRelayResult = {
  isRelayed: false,
  relayFailure: ExecutorRequestRelayFailure.REQUESTER_NOT_MAIN_WINDOW,
};

/** Everything that goes from one window to the other, and what the host process keeps of it. */
export class WindowRelays {
  readonly executorRequests = new ExecutorRequestRelay({
    ...EXECUTOR_WINDOW,
    sendToExecutorWindow: (requestId, request) =>
      sendHostNotice(
        'executor',
        BRIDGE_MEMBERS.executorWindow.onExecutorRequest,
        requestId,
        request,
      ),
    warn: hostLog.warn,
  });
  readonly executorStop = new ExecutorStopRelay({
    ...EXECUTOR_WINDOW,
    sendToExecutorWindow: (requestId) =>
      sendHostNotice('executor', BRIDGE_MEMBERS.executorWindow.onStopRequest, requestId),
  });
  readonly bulkOperation = new BulkOperationProgressReceiving(hostLog.warn);
  readonly photoPosting = new PhotoPostingProgressReceiving(hostLog.warn);
  readonly typedValues = new TypedValuesSaving();

  receiveExecutorPageGone(): void {
    this.executorRequests.receiveExecutorWindowGone();
    this.executorStop.receiveExecutorWindowGone();
    this.bulkOperation.receiveWindowGone();
  }

  receiveMainPageGone(): void {
    this.photoPosting.receiveWindowGone();
    this.typedValues.receivePageGone();
  }

  register(): void {
    const { executorRequests, executorStop, bulkOperation, photoPosting } = this;
    answerWindowRequest(
      BRIDGE_MEMBERS.executorRequests.sendExecutorRequest,
      (request) => executorRequests.sendExecutorRequest(request),
      () => REFUSED_REQUEST,
    );
    const receiveAnswer =
      (isFromExecutorWindow: boolean) => (requestId: unknown, executorAnswer: unknown) =>
        executorRequests.receiveAnswer({ isFromExecutorWindow, requestId, executorAnswer });
    answerWindowRequest(
      BRIDGE_MEMBERS.executorWindow.answerExecutorRequest,
      receiveAnswer(true),
      receiveAnswer(false),
    );
    answerWindowRequest(BRIDGE_MEMBERS.executorWindow.reportStopped, (requestId) =>
      executorStop.receiveStopped(requestId),
    );
    answerWindowRequest(BRIDGE_MEMBERS.executorWindow.reportReceiversPlaced, () => {
      executorRequests.receiveReceiversPlaced();
      executorStop.receiveReceiversPlaced();
    });

    receiveWindowReport(
      BRIDGE_MEMBERS.executorWindow.sendBulkOperationProgress,
      (value, isAllowed) => bulkOperation.receive(value, isAllowed),
    );
    bulkOperation.onChange((isInProgress) =>
      sendHostNotice(
        'main',
        BRIDGE_MEMBERS.bulkOperationProgressForScreen.onBulkOperationProgress,
        isInProgress,
      ),
    );
    answerWindowRequest(
      BRIDGE_MEMBERS.bulkOperationProgressForScreen.readBulkOperationProgress,
      () => bulkOperation.isInProgress,
    );
    receiveWindowReport(BRIDGE_MEMBERS.photoPosting.sendPhotoPostingProgress, (value, isAllowed) =>
      photoPosting.receive(value, isAllowed),
    );
    this.typedValues.register();
    registerReportRelays();
  }
}
