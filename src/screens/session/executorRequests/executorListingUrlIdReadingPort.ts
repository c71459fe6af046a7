import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  type LinkTargetUrlIdReading,
  LinkTargetUrlIdReadingKind,
  linkTargetUrlIdReadingOf,
} from './linkTargetUrlId.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from './sendExecutorRequest.ts';

/** Without the private fields of the class, so that a plain record of functions fits too. */
export type ListingUrlIdReadingPort = Pick<ExecutorListingUrlIdReadingPort, 'readListingUrlId'>;

export class ExecutorListingUrlIdReadingPort {
  readonly #requestSending: ExecutorRequestSending;
  readonly #listingTaskIdsBeingRead = new Set<number>();

  constructor(requestSending: ExecutorRequestSending) {
    this.#requestSending = requestSending;
  }

  readonly readListingUrlId = async ({
    listingTaskId,
    ...listing
  }: {
    readonly listingTaskId: number;
    readonly platformAccountId: number;
    readonly platformCode: string;
    readonly externalItemId: string;
  }): Promise<LinkTargetUrlIdReading> => {
    if (this.#listingTaskIdsBeingRead.has(listingTaskId)) {
      return { kind: LinkTargetUrlIdReadingKind.ALREADY_READING };
    }
    this.#listingTaskIdsBeingRead.add(listingTaskId);
    try {
      return linkTargetUrlIdReadingOf(
        await sendExecutorRequestAndReadResult(this.#requestSending, {
          requestKind: ExecutorRequestKind.READ_LISTING_URL_ID,
          ...listing,
        }),
      );
    } finally {
      this.#listingTaskIdsBeingRead.delete(listingTaskId);
    }
  };
}

const portByRequestSending = new WeakMap<ExecutorRequestSending, ExecutorListingUrlIdReadingPort>();

/** One for all screens of a window: a reading goes on when its window closes and opens again. */
export function executorListingUrlIdReadingPortOf(
  requestSending: ExecutorRequestSending,
): ExecutorListingUrlIdReadingPort {
  const known = portByRequestSending.get(requestSending);
  if (known) return known;
  const port = new ExecutorListingUrlIdReadingPort(requestSending);
  portByRequestSending.set(requestSending, port);
  return port;
}
