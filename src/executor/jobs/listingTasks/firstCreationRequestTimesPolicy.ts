import {
  type CreationRequestSendingHistory,
  CreationRequestSendingHistoryKind,
} from '../shared/listingTaskRecords.ts';
import type { SentTitles } from '../shared/uncertainListingSearch.ts';

/** The stored note of a listing task whose creation request went out, or was about to. */
export type FirstCreationRequestTime = {
  readonly listingTaskId: string;
  readonly firstSentAtEpochMilliseconds: number;
  /** Absent means the first sending. */
  readonly lastSentAtEpochMilliseconds?: number;
  /** Null until the adapter has written the title, right before its own last request. */
  readonly sentTitle?: string | null;
  /** Of earlier requests, while the seller renamed the product: the listing may have any of them. */
  readonly earlierSentTitles?: readonly string[];
  readonly firstClaimedAtEpochMilliseconds?: number;
  readonly sentImageReferences?: readonly string[];
  readonly refusedAsOwnSubmissionAtEpochMilliseconds?: number;
};

export type CreationRequestSending = {
  readonly listingTaskId: string;
  readonly sentAt: Date;
  readonly sentTitle: string | null;
  readonly claimedAt: Date | null;
  readonly sentImageReferences: readonly string[];
};

type ChangedTimes = {
  readonly sendings: readonly FirstCreationRequestTime[];
  readonly isChanged: boolean;
};

export const FIRST_CREATION_REQUEST_TIME_LIMIT = 500;
export const SENT_IMAGE_REFERENCES_LIMIT = 40;

/** Null for a value out of shape, from which nobody can tell what was sent. */
export function readFirstCreationRequestTimes(
  stored: unknown,
): readonly FirstCreationRequestTime[] | null {
  if (stored === undefined) return [];
  return Array.isArray(stored) && stored.every(isTime) ? stored : null;
}

export function sendingHistoryOf(
  sendings: readonly FirstCreationRequestTime[] | null,
  listingTaskId: string,
): CreationRequestSendingHistory {
  if (!sendings) return { kind: CreationRequestSendingHistoryKind.UNKNOWN_WHETHER_SENT };
  const time = timeOf(sendings, listingTaskId);
  if (!time || time.sentTitle === null) {
    return { kind: CreationRequestSendingHistoryKind.NOT_SENT };
  }
  if (time.sentTitle === undefined) {
    return { kind: CreationRequestSendingHistoryKind.UNKNOWN_WHETHER_SENT };
  }
  const firstSentAt = new Date(time.firstSentAtEpochMilliseconds);
  return {
    kind: CreationRequestSendingHistoryKind.SENT,
    firstSentAt,
    lastSentAt: dateOrNull(time.lastSentAtEpochMilliseconds) ?? firstSentAt,
    sentTitle: time.sentTitle,
    earlierSentTitles: time.earlierSentTitles ?? [],
    firstClaimedAt: dateOrNull(time.firstClaimedAtEpochMilliseconds),
    sentImageReferences: time.sentImageReferences ?? [],
    refusedAsOwnSubmissionAt: dateOrNull(time.refusedAsOwnSubmissionAtEpochMilliseconds),
  };
}

export function sentTitlesOf(
  sendings: readonly FirstCreationRequestTime[] | null,
): readonly SentTitles[] | null {
  return (
    sendings?.map(({ earlierSentTitles = [], listingTaskId, sentTitle, ...times }) => ({
      listingTaskId,
      lastSentAt: new Date(times.lastSentAtEpochMilliseconds ?? times.firstSentAtEpochMilliseconds),
      titles: sentTitle ? [...earlierSentTitles, sentTitle] : earlierSentTitles,
    })) ?? null
  );
}

/** The first times never move, and a title is never erased. */
export function timesWithFirstSending(
  sendings: readonly FirstCreationRequestTime[],
  sending: CreationRequestSending,
): ChangedTimes {
  const { claimedAt, listingTaskId, sentAt, sentTitle } = sending;
  const stored = timeOf(sendings, listingTaskId);
  const imageReferences = [
    ...new Set([...(stored?.sentImageReferences ?? []), ...sending.sentImageReferences]),
  ]
    .filter((reference) => reference !== '')
    .slice(-SENT_IMAGE_REFERENCES_LIMIT);
  const images = imageReferences.length > 0 && { sentImageReferences: imageReferences };
  const lastSentAtEpochMilliseconds = sentAt.getTime();
  if (!stored) {
    const added: FirstCreationRequestTime = {
      listingTaskId,
      firstSentAtEpochMilliseconds: sentAt.getTime(),
      lastSentAtEpochMilliseconds,
      sentTitle,
      ...(claimedAt && { firstClaimedAtEpochMilliseconds: claimedAt.getTime() }),
      ...images,
    };
    return {
      sendings: [...sendings, added].slice(-FIRST_CREATION_REQUEST_TIME_LIMIT),
      isChanged: true,
    };
  }
  // Without a title nobody knows whether the note's request went out.
  const isTitleKept = stored.sentTitle === undefined || sentTitle === null;
  const earlierSentTitles = [
    ...new Set([...(stored.earlierSentTitles ?? []), stored.sentTitle ?? '']),
  ].filter((title) => title !== '' && title !== sentTitle);
  return withTime(sendings, {
    ...stored,
    lastSentAtEpochMilliseconds,
    ...(!isTitleKept && { sentTitle, ...(earlierSentTitles.length > 0 && { earlierSentTitles }) }),
    ...images,
  });
}

export function timesWithRefusalAsOwnSubmission(
  sendings: readonly FirstCreationRequestTime[],
  listingTaskId: string,
  refusedAt: Date,
): ChangedTimes {
  const stored = timeOf(sendings, listingTaskId);
  if (!stored || stored.refusedAsOwnSubmissionAtEpochMilliseconds !== undefined) {
    return { sendings, isChanged: false };
  }
  return withTime(sendings, {
    ...stored,
    refusedAsOwnSubmissionAtEpochMilliseconds: refusedAt.getTime(),
  });
}

/** After a request that surely created nothing. */
export function timesWithSendingTakenBack(
  sendings: readonly FirstCreationRequestTime[],
  listingTaskId: string,
  earlier: FirstCreationRequestTime | undefined,
): ChangedTimes {
  if (!timeOf(sendings, listingTaskId)) return { sendings, isChanged: false };
  return earlier
    ? withTime(sendings, earlier)
    : {
        sendings: sendings.filter((time) => time.listingTaskId !== listingTaskId),
        isChanged: true,
      };
}

export function timeOf(
  sendings: readonly FirstCreationRequestTime[],
  listingTaskId: string,
): FirstCreationRequestTime | undefined {
  return sendings.find((time) => time.listingTaskId === listingTaskId);
}

function withTime(
  sendings: readonly FirstCreationRequestTime[],
  changed: FirstCreationRequestTime,
): ChangedTimes {
  const stored = timeOf(sendings, changed.listingTaskId);
  if (JSON.stringify(stored) === JSON.stringify(changed)) return { sendings, isChanged: false };
  return { sendings: sendings.map((time) => (time === stored ? changed : time)), isChanged: true };
}

const dateOrNull = (epochMilliseconds: number | undefined): Date | null =>
  epochMilliseconds === undefined ? null : new Date(epochMilliseconds);

const isText = (value: unknown): boolean => typeof value === 'string' && value !== '';
const isTimeOrAbsent = (value: unknown): boolean => value === undefined || Number.isFinite(value);

function isTime(value: unknown): value is FirstCreationRequestTime {
  const time: Readonly<Record<keyof FirstCreationRequestTime, unknown>> = Object(value);
  const { earlierSentTitles, sentImageReferences, sentTitle } = time;
  return (
    isText(time.listingTaskId) &&
    Number.isFinite(time.firstSentAtEpochMilliseconds) &&
    isTimeOrAbsent(time.lastSentAtEpochMilliseconds) &&
    (sentTitle === undefined || sentTitle === null || isText(sentTitle)) &&
    isTimeOrAbsent(time.firstClaimedAtEpochMilliseconds) &&
    isTimeOrAbsent(time.refusedAsOwnSubmissionAtEpochMilliseconds) &&
    (earlierSentTitles === undefined ||
      (Array.isArray(earlierSentTitles) && earlierSentTitles.every(isText))) &&
    (sentImageReferences === undefined ||
      (Array.isArray(sentImageReferences) && sentImageReferences.every(isText)))
  );
}
