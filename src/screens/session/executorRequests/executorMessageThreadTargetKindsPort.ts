import type { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from './sendExecutorRequest.ts';

export type MessageThreadTargetKindsOfAccount = {
  readonly platformAccountId: number;
  readonly readableTargetKinds: readonly MessageThreadTargetKind[];
  readonly replyableTargetKinds: readonly MessageThreadTargetKind[];
};

/** Which message threads Selvio can show and answer, by account. */
export class ExecutorMessageThreadTargetKindsPort {
  readonly #requestSending: ExecutorRequestSending | null;

  constructor({ requestSending }: { readonly requestSending: ExecutorRequestSending | null }) {
    this.#requestSending = requestSending;
  }

  /** Null when the executor didn't answer. */
  readonly readMessageThreadTargetKinds = async (): Promise<
    readonly MessageThreadTargetKindsOfAccount[] | null
  > => {
    const result = await sendExecutorRequestAndReadResult(this.#requestSending, {
      requestKind: ExecutorRequestKind.READ_MESSAGE_THREAD_TARGET_KINDS,
    });
    return result.isAnswered ? result.executorAnswer.messageThreadTargetKinds : null;
  };
}
