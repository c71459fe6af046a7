import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '#screens/session/executorRequests/sendExecutorRequest.ts';

/** Has the executor look for recommended categories now. They come with a later reading of the product. */
export class ExecutorCategoryInferenceBringingForwardPort {
  readonly #requestSending: ExecutorRequestSending;

  constructor({ requestSending }: { readonly requestSending: ExecutorRequestSending }) {
    this.#requestSending = requestSending;
  }

  readonly bringCategoryInferenceForward = (platformCode: string): void => {
    void sendExecutorRequestAndReadResult(this.#requestSending, {
      requestKind: ExecutorRequestKind.REQUEST_CATEGORY_INFERENCE_NOW,
      platformCode,
    });
  };
}
