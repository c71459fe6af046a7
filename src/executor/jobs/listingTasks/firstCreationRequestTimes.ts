import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { FirstCreationRequestTimeNotKeptError } from '#executor/jobs/errors/jobErrors.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import {
  type CreationRequestSendingHistory,
  CreationRequestSendingHistoryKind,
} from '../shared/listingTaskRecords.ts';
import type { SentTitles } from '../shared/uncertainListingSearch.ts';
import {
  type CreationRequestSending,
  type FirstCreationRequestTime,
  readFirstCreationRequestTimes,
  sendingHistoryOf,
  sentTitlesOf,
  timeOf,
  timesWithFirstSending,
  timesWithRefusalAsOwnSubmission,
  timesWithSendingTakenBack,
} from './firstCreationRequestTimesPolicy.ts';

export const FIRST_CREATION_REQUEST_TIMES_STORAGE_NAME = 'firstCreationRequestTimes.v1';

export type KeepingAnswer =
  { readonly isKept: true } | { readonly isKept: false; readonly errorNumber: string };

type Change = (sendings: readonly FirstCreationRequestTime[]) => {
  readonly sendings: readonly FirstCreationRequestTime[];
  readonly isChanged: boolean;
};

/**
 * Notes each creation request before it goes out, so that a task that may have reached its
 * marketplace is never sent blindly again. No operation throws.
 */
export class FirstCreationRequestTimes {
  readonly #deviceStorage: DeviceStorage;
  readonly #jobFailures: JobPorts['jobFailures'];
  #lastStep: Promise<unknown> = Promise.resolve();

  constructor(ports: {
    readonly deviceStorage: DeviceStorage;
    readonly jobFailures: JobPorts['jobFailures'];
  }) {
    this.#deviceStorage = ports.deviceStorage;
    this.#jobFailures = ports.jobFailures;
  }

  readSendingHistory(listingTaskId: string): Promise<CreationRequestSendingHistory> {
    return this.#inTurn(
      async () => sendingHistoryOf(await this.#read(), listingTaskId),
      () => ({ kind: CreationRequestSendingHistoryKind.UNKNOWN_WHETHER_SENT }),
    );
  }

  /** Null when nobody can tell. */
  readSentTitles(): Promise<readonly SentTitles[] | null> {
    return this.#inTurn(
      async () => sentTitlesOf(await this.#read()),
      () => null,
    );
  }

  /** Not kept means: don't send. The note can be taken back after a request that created nothing. */
  async keepCreationRequestSending(
    sending: CreationRequestSending,
  ): Promise<
    | { readonly isKept: true; readonly takeBack: () => Promise<KeepingAnswer> }
    | Extract<KeepingAnswer, { readonly isKept: false }>
  > {
    const { listingTaskId } = sending;
    let earlier: FirstCreationRequestTime | undefined;
    const answer = await this.#change(listingTaskId, (sendings) => {
      earlier = timeOf(sendings, listingTaskId);
      return timesWithFirstSending(sendings, sending);
    });
    if (!answer.isKept) return answer;
    const takeBack = (): Promise<KeepingAnswer> =>
      this.#change(listingTaskId, (sendings) =>
        timesWithSendingTakenBack(sendings, listingTaskId, earlier),
      );
    return { isKept: true, takeBack };
  }

  /** For an adapter that knows the title only right before its last request. */
  keepFirstSendingTime(
    listingTaskId: string,
    sentAt: Date,
    sentTitle: string,
  ): Promise<KeepingAnswer> {
    const sending = { listingTaskId, sentAt, sentTitle, claimedAt: null, sentImageReferences: [] };
    return this.#change(listingTaskId, (sendings) => timesWithFirstSending(sendings, sending));
  }

  keepRefusalAsOwnSubmission(listingTaskId: string, refusedAt: Date): Promise<KeepingAnswer> {
    return this.#change(listingTaskId, (sendings) =>
      timesWithRefusalAsOwnSubmission(sendings, listingTaskId, refusedAt),
    );
  }

  /** Once the server knows the listing. Notes of finished tasks would push out those of open ones. */
  forgetSending(listingTaskId: string): Promise<KeepingAnswer> {
    return this.#change(listingTaskId, (sendings) =>
      timesWithSendingTakenBack(sendings, listingTaskId, undefined),
    );
  }

  areReadable(): Promise<boolean> {
    return this.#inTurn(
      async () => (await this.#read()) !== null,
      () => true,
    );
  }

  removeAll(): Promise<void> {
    return this.#inTurn(
      () => this.#deviceStorage.removeStoredValue(FIRST_CREATION_REQUEST_TIMES_STORAGE_NAME),
      () => {},
    );
  }

  #change(listingTaskId: string, change: Change): Promise<KeepingAnswer> {
    const notWritten = JobErrorNumber.FIRST_CREATION_REQUEST_TIME_NOT_WRITTEN;
    return this.#inTurn<KeepingAnswer>(
      async () => {
        const stored = await this.#read();
        if (!stored) {
          // Writing would turn tasks that were sent before into tasks that never were.
          return this.#notKept(
            JobErrorNumber.FIRST_CREATION_REQUEST_TIMES_NOT_IN_SHAPE,
            listingTaskId,
          );
        }
        const { isChanged, sendings } = change(stored);
        if (!isChanged) return { isKept: true };
        const outcome = await this.#deviceStorage.writeStoredValue(
          FIRST_CREATION_REQUEST_TIMES_STORAGE_NAME,
          sendings,
        );
        return outcome === DeviceStorageWriteOutcome.WRITTEN
          ? { isKept: true }
          : this.#notKept(notWritten, listingTaskId);
      },
      () => ({ isKept: false, errorNumber: notWritten.number }),
    );
  }

  #notKept(
    error:
      | typeof JobErrorNumber.FIRST_CREATION_REQUEST_TIME_NOT_WRITTEN
      | typeof JobErrorNumber.FIRST_CREATION_REQUEST_TIMES_NOT_IN_SHAPE,
    listingTaskId: string,
  ): KeepingAnswer {
    this.#jobFailures.reportUnexpectedJobFailure(
      new FirstCreationRequestTimeNotKeptError(error, { listingTaskId }),
    );
    return { isKept: false, errorNumber: error.number };
  }

  async #read(): Promise<readonly FirstCreationRequestTime[] | null> {
    return readFirstCreationRequestTimes(
      await this.#deviceStorage.readStoredValue(FIRST_CREATION_REQUEST_TIMES_STORAGE_NAME),
    );
  }

  /** Two accounts' tasks must not overwrite each other's notes. */
  #inTurn<Answer>(step: () => Promise<Answer>, answerOfFailure: () => Answer): Promise<Answer> {
    const answer = this.#lastStep.then(step).catch((failure: unknown) => {
      this.#jobFailures.reportUnexpectedJobFailure(failure);
      return answerOfFailure();
    });
    this.#lastStep = answer;
    return answer;
  }
}
