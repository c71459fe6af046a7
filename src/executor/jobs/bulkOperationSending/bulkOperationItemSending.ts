import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { readBulkPriceChangeParameters } from '#shared/priceChange/bulkPriceChangeParameters.ts';
import { isResting, restEndAfterFailure } from '../shared/passingFailures.ts';
import { BulkOperationJobErrorNumber } from './bulkOperationJobErrorNumber.ts';
import { BulkOperationKind } from './bulkOperationKind.ts';
import {
  BULK_OPERATION_SENDING_ROUND_INTERVAL_MILLISECONDS,
  type BulkOperationItemSendingAnswer,
  BulkOperationItemSendingAnswerKind,
  BulkOperationRoundStep,
  bulkOperationsToSend,
  hasBulkOperationBeingSent,
  type PendingBulkOperationItem,
  type PendingBulkOperationItemsReading,
  PendingBulkOperationItemsReadingKind,
  type RestingItem,
  type RunningBulkOperation,
  StepAfterItemSending,
  stepAfterItemSending,
  waitBeforeSendingItem,
} from './bulkOperationSendingPolicy.ts';
import {
  BulkPriceChangeItemSending,
  type BulkPriceChangeItemSendingPorts,
} from './bulkPriceChangeItemSending.ts';

export type BulkOperationProgressServer = {
  readonly readRunningBulkOperations: () => Promise<
    | {
        readonly isRead: true;
        readonly runningBulkOperations: readonly RunningBulkOperation[];
      }
    | { readonly isRead: false }
  >;
  readonly readPendingBulkOperationItems: (
    bulkOperationId: string,
  ) => Promise<PendingBulkOperationItemsReading>;
};

export type BulkOperationItemSendingPorts = BulkPriceChangeItemSendingPorts &
  Pick<JobPorts, 'clock' | 'delayTimer'> & {
    readonly newPrices: { readonly receiveNewPrices: () => void };
    readonly bulkOperationProgressServer: BulkOperationProgressServer;
    readonly bulkOperationProgressReports: {
      readonly reportBulkOperationInProgress: (isInProgress: boolean) => void;
    };
    readonly planningTimer: {
      /** Gives the function that stops it. */
      readonly repeatEvery: (milliseconds: number, action: () => void) => () => void;
    };
  };

type ItemSender = (item: PendingBulkOperationItem) => Promise<BulkOperationItemSendingAnswer>;

/** Sends the items of bulk operations that the server leaves to the operating device. */
export class BulkOperationItemSending {
  readonly #ports: BulkOperationItemSendingPorts;
  readonly #deviceId: string;
  readonly #priceChangeItemSending: BulkPriceChangeItemSending;
  #isStopped = false;
  #startCount = 0;
  #stopRepeating: (() => void) | null = null;
  #isInRound = false;
  #itemsSentInRound = 0;
  #runningBulkOperations: readonly RunningBulkOperation[] = [];
  #reportedIsInProgress = false;
  /** Operations that the server refused or that can't be read: left alone until the next launch. */
  readonly #setAsideBulkOperationIds = new Set<string>();
  readonly #restingItemById = new Map<string, RestingItem>();

  constructor(ports: BulkOperationItemSendingPorts, deviceId: string) {
    this.#ports = ports;
    this.#deviceId = deviceId;
    this.#priceChangeItemSending = new BulkPriceChangeItemSending(ports);
  }

  /** Gives the function that stops it. */
  startSending(): () => void {
    this.#isStopped = false;
    this.#startCount += 1;
    this.#stopRepeating?.();
    this.#stopRepeating = this.#ports.planningTimer.repeatEvery(
      BULK_OPERATION_SENDING_ROUND_INTERVAL_MILLISECONDS,
      () => this.sendSoon(),
    );
    this.sendSoon();
    return () => this.stopSending();
  }

  sendSoon(): void {
    if (this.#isStopped || this.#isInRound) return;
    this.#isInRound = true;
    this.#sendRound()
      .catch((failure: unknown) => this.#ports.jobFailures.reportUnexpectedJobFailure(failure))
      .finally(() => {
        this.#isInRound = false;
      });
  }

  hasBulkOperationInProgress(): boolean {
    return (
      !this.#isStopped &&
      hasBulkOperationBeingSent(
        this.#runningBulkOperations,
        this.#setAsideBulkOperationIds,
        [...this.#restingItemById.values()].filter((item) => this.#isResting(item)),
      )
    );
  }

  stopSending(): void {
    this.#isStopped = true;
    this.#stopRepeating?.();
    this.#stopRepeating = null;
    this.#reportChangedProgress();
  }

  async #sendRound(): Promise<void> {
    const startCount = this.#startCount;
    const reading = await this.#ports.bulkOperationProgressServer.readRunningBulkOperations();
    if (!reading.isRead) return;
    this.#runningBulkOperations = reading.runningBulkOperations;
    this.#reportChangedProgress();
    this.#itemsSentInRound = 0;
    const toSend = bulkOperationsToSend(
      this.#runningBulkOperations,
      this.#setAsideBulkOperationIds,
    );
    for (const { bulkOperationId } of toSend) {
      const step = await this.#sendItemsOf(bulkOperationId, startCount);
      if (step === BulkOperationRoundStep.END_ROUND) return;
    }
  }

  async #sendItemsOf(bulkOperationId: string, startCount: number): Promise<BulkOperationRoundStep> {
    if (this.#isStopped) return BulkOperationRoundStep.END_ROUND;
    const reading =
      await this.#ports.bulkOperationProgressServer.readPendingBulkOperationItems(bulkOperationId);
    if (reading.kind !== PendingBulkOperationItemsReadingKind.READ || reading.isFinished) {
      return BulkOperationRoundStep.CONTINUE_ROUND;
    }
    const sendItem = this.#itemSenderOf(bulkOperationId, reading);
    if (!sendItem) return BulkOperationRoundStep.CONTINUE_ROUND;
    for (const item of reading.pendingItems) {
      if (this.#isResting(this.#restingItemById.get(item.bulkOperationItemId))) continue;
      switch (await this.#sendInTurn(bulkOperationId, item, sendItem)) {
        case StepAfterItemSending.SEND_NEXT_ITEM:
          break;
        case StepAfterItemSending.MOVE_TO_NEXT_BULK_OPERATION:
        case StepAfterItemSending.SET_ASIDE_BULK_OPERATION:
          return BulkOperationRoundStep.CONTINUE_ROUND;
        case StepAfterItemSending.END_ROUND:
          return BulkOperationRoundStep.END_ROUND;
        case StepAfterItemSending.STOP_SENDING:
          // A refusal from before this PC became the main one again says nothing about now.
          if (startCount === this.#startCount) this.stopSending();
          return BulkOperationRoundStep.END_ROUND;
      }
    }
    return BulkOperationRoundStep.CONTINUE_ROUND;
  }

  /** Null when the operation can't be sent. */
  #itemSenderOf(
    bulkOperationId: string,
    {
      operationKind,
      operationParameters,
    }: {
      readonly operationKind: BulkOperationKind;
      readonly operationParameters: Readonly<Record<string, unknown>>;
    },
  ): ItemSender | null {
    const deviceId = this.#deviceId;
    if (operationKind !== BulkOperationKind.SET_PRICE) {
      const { bulkOperationItemSendingServer } = this.#ports;
      return ({ bulkOperationItemId }) =>
        bulkOperationItemSendingServer.sendBulkOperationItem({ bulkOperationItemId, deviceId });
    }
    const parameters = readBulkPriceChangeParameters(operationParameters);
    if (parameters.isRead) {
      return (pendingItem) =>
        this.#priceChangeItemSending.sendItem(
          { bulkOperationId, deviceId, pendingItem },
          parameters.bulkPriceChange,
        );
    }
    const { fieldName, seenValueText } = parameters;
    this.#setAside(
      bulkOperationId,
      new CallerMistakeError(BulkOperationJobErrorNumber.BULK_PRICE_CHANGE_PARAMETERS_UNREADABLE, {
        bulkOperationId,
        fieldName,
        seenValueText,
      }),
    );
    return null;
  }

  async #sendInTurn(
    bulkOperationId: string,
    item: PendingBulkOperationItem,
    sendItem: ItemSender,
  ): Promise<StepAfterItemSending> {
    const { delayTimer, jobFailures, newPrices } = this.#ports;
    const milliseconds = waitBeforeSendingItem(this.#itemsSentInRound);
    if (milliseconds > 0) {
      await new Promise<void>((resolve) => delayTimer.runAfter(milliseconds, resolve));
    }
    if (this.#isStopped) return StepAfterItemSending.STOP_SENDING;
    this.#itemsSentInRound += 1;
    let answer: BulkOperationItemSendingAnswer;
    try {
      answer = await sendItem(item);
    } catch (failure) {
      this.#letRest(bulkOperationId, item);
      jobFailures.reportUnexpectedJobFailure(failure);
      return StepAfterItemSending.SEND_NEXT_ITEM;
    }
    if (answer.kind === BulkOperationItemSendingAnswerKind.SENT) {
      newPrices.receiveNewPrices();
    }
    if (answer.kind === BulkOperationItemSendingAnswerKind.REFUSED) {
      this.#setAside(
        bulkOperationId,
        new CallerMistakeError(BulkOperationJobErrorNumber.BULK_OPERATION_ITEM_SENDING_REFUSED, {
          bulkOperationId,
          serverErrorNumber: answer.errorNumber,
        }),
      );
    }
    return stepAfterItemSending(answer);
  }

  #letRest(
    bulkOperationId: string,
    { bulkOperationItemId }: Pick<PendingBulkOperationItem, 'bulkOperationItemId'>,
  ): void {
    const { failureCount = 0 } = this.#restingItemById.get(bulkOperationItemId) ?? {};
    this.#restingItemById.set(bulkOperationItemId, {
      bulkOperationId,
      failureCount: failureCount + 1,
      restsUntil: restEndAfterFailure(failureCount, this.#ports.clock.now()),
    });
    this.#reportChangedProgress();
  }

  #isResting(item: RestingItem | undefined): boolean {
    return item !== undefined && isResting(item.restsUntil, this.#ports.clock.now());
  }

  #setAside(bulkOperationId: string, mistake: CallerMistakeError): void {
    this.#setAsideBulkOperationIds.add(bulkOperationId);
    this.#reportChangedProgress();
    this.#ports.jobFailures.reportUnexpectedJobFailure(mistake);
  }

  #reportChangedProgress(): void {
    const isInProgress = this.hasBulkOperationInProgress();
    if (isInProgress === this.#reportedIsInProgress) return;
    this.#reportedIsInProgress = isInProgress;
    this.#ports.bulkOperationProgressReports.reportBulkOperationInProgress(isInProgress);
  }
}
