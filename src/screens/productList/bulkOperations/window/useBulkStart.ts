import { type ReactNode, useState } from 'react';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import type {
  ProductsPlan,
  StartedBulkOperation,
  TargetProducts,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { noticeOfFailedStart } from '#screens/catalogue/bulkOperations/bulkStart.ts';
import {
  leavesOutMoreThan,
  promisedProductIdsOf,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  isEndOpen,
  type RefusedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { BulkOperationInFrame } from '#screens/navigation/frameBandsHandedDown.tsx';
import { WindowOrders } from '#screens/server/bulkOperations/windowOrders.ts';
import { noticeOfEntry } from '../../state/errors.ts';
import { promisedTargetsOf } from '../bulkOperationRequests.ts';
import { BULK_OPERATION_STARTED_TEXTS } from '../texts/bulkOperationTexts.ts';

export type StartedChange = {
  readonly text: string;
  /** What is changed and what is not, where the preview had promised more. */
  readonly brokenPromise: ReactNode;
  readonly operation: BulkOperationInFrame;
};

export type BulkStartInputs<Targets, Plan, Told> = {
  readonly choice: BulkOperationChoice;
  readonly send: (
    targets: Targets,
    creatingRequestId: string,
  ) => Promise<ServerAnswer<StartedBulkOperation & Told, Told>>;
  readonly planOf: (told: Told) => Plan | null;
  readonly summaryOf: (plan: Plan) => ReactNode;
  readonly onStarted: (started: StartedChange) => void;
  /** Called when nobody knows whether the operation runs. */
  readonly onUncertain: () => void;
};

type NotStarted<Told> = {
  readonly notice: CustomerNotice;
  readonly refusal: RefusedServerAnswer<Told> | null;
};

/** Starts what a preview has promised, whatever else could be changed by now. */
export function useBulkStart<Targets extends TargetProducts, Plan extends ProductsPlan, Told>({
  choice,
  send,
  planOf,
  summaryOf,
  onStarted,
  onUncertain,
}: BulkStartInputs<Targets, Plan, Told>): {
  readonly isSending: boolean;
  /** Gives null once it has started. */
  readonly start: (
    targets: Targets,
    shownPlan: Plan,
    uncheckedProductIds?: readonly number[],
  ) => Promise<NotStarted<Told> | null>;
} {
  const [isSending, setIsSending] = useState(false);
  const [{ mayHaveStartedInPart, orderOnce }] = useState(() => new WindowOrders());
  return {
    isSending,
    start: async (targets, shownPlan, uncheckedProductIds) => {
      const order = promisedTargetsOf(targets, shownPlan, uncheckedProductIds);
      if (isCountedEachTime(choice) && mayHaveStartedInPart(order)) return PERHAPS_IN_PART;
      setIsSending(true);
      const { answer, isFromEarlierWindow } = await orderOnce(order, (requestId) =>
        send(order, requestId),
      );
      setIsSending(false);
      if (isEndOpen(answer)) onUncertain();
      if (answer.kind !== ServerAnswerKind.DONE) {
        const refusal = answer.kind === ServerAnswerKind.REFUSED ? answer : null;
        return { notice: noticeOfFailedStart(answer), refusal };
      }
      if (isFromEarlierWindow) return STARTED_BEFORE;
      const startedPlan = planOf(answer.doneBody);
      onStarted({
        text: BULK_OPERATION_STARTED_TEXTS[choice],
        brokenPromise:
          startedPlan && leavesOutMoreThan(startedPlan, shownPlan) ? summaryOf(startedPlan) : null,
        operation: {
          bulkOperationId: String(answer.doneBody.bulkOperationId),
          operationKind: BulkOperationKind[choice],
          itemCount: promisedProductIdsOf(shownPlan, uncheckedProductIds).length,
        },
      });
      return null;
    },
  };
}

const STARTED_BEFORE = {
  notice: noticeOfEntry(BulkOperationScreenErrorNumber.BULK_OPERATION_STARTED_BEFORE),
  refusal: null,
};

const PERHAPS_IN_PART = {
  notice: noticeOfEntry(BulkOperationScreenErrorNumber.BULK_OPERATION_PERHAPS_STARTED_IN_PART),
  refusal: null,
};

/**
 * Done twice, five more pieces in stock are ten, and a new listing makes way for another one. All
 * else comes to the same.
 */
export function isCountedEachTime(choice: BulkOperationChoice): boolean {
  return COUNTED_EACH_TIME.includes(choice);
}

const COUNTED_EACH_TIME: readonly BulkOperationChoice[] = [
  BulkOperationChoice.COPY_LISTING,
  BulkOperationChoice.RELIST,
  BulkOperationChoice.SEND_COMMENT,
  BulkOperationChoice.SET_PRICE,
  BulkOperationChoice.SET_STOCK,
  BulkOperationChoice.SET_TAGS_AND_MEMO,
];
