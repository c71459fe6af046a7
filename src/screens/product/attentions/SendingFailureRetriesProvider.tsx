import { createContext, type ReactNode, useContext, useState, useSyncExternalStore } from 'react';
import { FailureRetryOperationKind } from '#screens/catalogue/notifications/notificationKinds.ts';
import type { ScreenOutcome } from '#screens/catalogue/notifications/screenOutcome.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { listProduct } from '#screens/productFields/savingBeforeListing.ts';
import type { FailureRetryServerPort } from '#screens/server/notifications/notificationScreenServer.ts';
import { type FailureRetryTarget, isAnyRetried, outcomeOfLineRetries } from './failureRetries.ts';
import { SendingFailureRetries } from './sendingFailureRetries.ts';

export type RetryLine = { readonly lineIdentity: string; readonly text: string };

const HandedDownRetries = createContext<SendingFailureRetries | null>(null);

/** Around a screen on which several places retry the same failures. */
export function SendingFailureRetriesProvider({ children }: { readonly children: ReactNode }) {
  const [retries] = useState(() => new SendingFailureRetries());
  return <HandedDownRetries value={retries}>{children}</HandedDownRetries>;
}

/** Retries the failures behind one line at a time. What lists the product saves first what was typed. */
export function useAttentionFailureRetry(
  retryPort: FailureRetryServerPort | undefined,
  account: SavingAccount,
  onReread: () => unknown,
) {
  const [ownRetries] = useState(() => new SendingFailureRetries());
  const retries = useContext(HandedDownRetries) ?? ownRetries;
  useSyncExternalStore(retries.subscribe, retries.changeCount);
  const [sendingLineIdentity, setSendingLineIdentity] = useState<string | null>(null);
  const [outcome, setOutcome] = useState<ScreenOutcome | null>(null);

  const retryLine = async (
    { lineIdentity, text }: RetryLine,
    targets: readonly FailureRetryTarget[],
  ) => {
    if (!retryPort || sendingLineIdentity !== null || !retries.startSending(targets)) return;
    setSendingLineIdentity(lineIdentity);
    setOutcome(null);
    try {
      const end = await listProduct(targets.some(isListingRetry) ? account : null, () =>
        answersOf(retryPort, targets),
      );
      if (!end.isSent) {
        setOutcome({ isDone: false, notice: end.notice, shouldReread: false });
        return;
      }
      const lineOutcome = outcomeOfLineRetries(text, end.answer);
      setOutcome(lineOutcome);
      // Until the screen shows what came of it, the button stands beside a failure that is no more.
      if (lineOutcome.shouldReread) await onReread();
      // The marketplace's own line tells a success from then on.
      if (lineOutcome.isDone && isAnyRetried(end.answer)) setOutcome(null);
    } catch (failure) {
      console.error(
        '[listingScreen] 要対応の行の再試行の後始末が投げた（約束は投げない）',
        failure,
      );
      setOutcome(outcomeOfLineRetries(text, [{ kind: ServerAnswerKind.NOT_REACHED }]));
    } finally {
      retries.finishSending(targets);
      setSendingLineIdentity(null);
    }
  };

  return { sendingLineIdentity, outcome, retryLine, isSendingAny: retries.isSendingAny };
}

function isListingRetry({ operationKind }: FailureRetryTarget): boolean {
  return operationKind === FailureRetryOperationKind.LISTING_TASK;
}

/** One after the other, up to the first that isn't done. */
async function answersOf(
  retryPort: FailureRetryServerPort,
  targets: readonly FailureRetryTarget[],
) {
  const answers: ServerAnswer<{ readonly retriedCount: number }>[] = [];
  for (const { operationKind, retryTargetId } of targets) {
    const answer = await retryPort.retryOneFailure(operationKind, retryTargetId);
    answers.push(answer);
    if (answer.kind !== ServerAnswerKind.DONE) break;
  }
  return answers;
}
