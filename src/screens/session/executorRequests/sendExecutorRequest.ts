import type {
  ExecutorRequest,
  ExecutorRequestKind,
} from '#executor/requests/executorRequestPolicy.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import {
  type ExecutorRequestResult,
  executorRequestNotSentResult,
  executorRequestResultOf,
} from './executorRequestResult.ts';

export type ExecutorRequestSending = NonNullable<ScreenHost['executorRequestSending']>;

/** Never rejects. Not answered doesn't mean not done. */
export async function sendExecutorRequestAndReadResult<Kind extends ExecutorRequestKind>(
  sending: ExecutorRequestSending | null,
  request: Extract<ExecutorRequest, { readonly requestKind: Kind }>,
): Promise<ExecutorRequestResult<Kind>> {
  if (!sending) return executorRequestNotSentResult();
  try {
    return executorRequestResultOf<Kind>(request, await sending.sendExecutorRequest(request));
  } catch {
    return executorRequestNotSentResult();
  }
}
