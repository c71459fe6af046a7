import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { FirstCreationRequestTimeNotKeptError } from '#executor/jobs/errors/jobErrors.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { KeptRecord } from '#shared/deviceStorage/keptRecord.ts';
import type { DeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import type { CreationRequestSendingHistory } from '../shared/listingTaskRecords.ts';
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

/**
 * Notes each creation request before it goes out, so that a task that may have reached its
 * marketplace is never sent blindly again.
 */
export class FirstCreationRequestTimes {
  readonly notes;
  readonly #jobFailures: JobPorts['jobFailures'];

  constructor({
    deviceStorage,
    jobFailures,
  }: {
    readonly deviceStorage: DeviceStorage;
    readonly jobFailures: JobPorts['jobFailures'];
  }) {
    const name = FIRST_CREATION_REQUEST_TIMES_STORAGE_NAME;
    this.notes = new KeptRecord(deviceStorage, name, readFirstCreationRequestTimes);
    this.#jobFailures = jobFailures;
  }

  async readSendingHistory(listingTaskId: string): Promise<CreationRequestSendingHistory> {
    return sendingHistoryOf(await this.notes.read(), listingTaskId);
  }

  /** Titles sent for an account's tasks. Null when nobody can tell. */
  async readSentTitles(platformAccountId: string): Promise<readonly SentTitles[] | null> {
    return sentTitlesOf(await this.notes.read(), platformAccountId);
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
    return this.#change(listingTaskId, (sendings) =>
      timesWithFirstSending(sendings, {
        listingTaskId,
        platformAccountId: null,
        sentAt,
        sentTitle,
        claimedAt: null,
        sentImageReferences: [],
      }),
    );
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

  async #change(
    listingTaskId: string,
    change: (sendings: readonly FirstCreationRequestTime[]) => readonly FirstCreationRequestTime[],
  ): Promise<KeepingAnswer> {
    const keeping = await this.notes.change(change);
    if (keeping.isKept) return keeping;
    const error = keeping.isInShape
      ? JobErrorNumber.FIRST_CREATION_REQUEST_TIME_NOT_WRITTEN
      : JobErrorNumber.FIRST_CREATION_REQUEST_TIMES_NOT_IN_SHAPE;
    this.#jobFailures.reportUnexpectedJobFailure(
      new FirstCreationRequestTimeNotKeptError(error, { listingTaskId }),
    );
    return { isKept: false, errorNumber: error.number };
  }
}
