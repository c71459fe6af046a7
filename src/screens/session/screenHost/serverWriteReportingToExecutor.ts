import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '#screens/session/executorRequests/sendExecutorRequest.ts';

/**
 * What the seller changes reaches the marketplaces at once: the executor asks the server now and not at its
 * next regular time. Changes during one request lead to a single further one.
 */
export function serverWriteReportingToExecutorOf(
  executorRequestSending: ExecutorRequestSending | null,
): { readonly reportServerWriteSucceeded: () => void } | undefined {
  if (!executorRequestSending) return undefined;
  let isRequestInFlight = false;
  let isReportedWhileInFlight = false;
  const request = async () => {
    isRequestInFlight = true;
    do {
      isReportedWhileInFlight = false;
      await sendExecutorRequestAndReadResult(executorRequestSending, {
        requestKind: ExecutorRequestKind.REQUEST_CONFIRMATION_NOW,
      });
    } while (isReportedWhileInFlight);
    isRequestInFlight = false;
  };
  return {
    reportServerWriteSucceeded: () => {
      if (isRequestInFlight) isReportedWhileInFlight = true;
      else void request();
    },
  };
}
