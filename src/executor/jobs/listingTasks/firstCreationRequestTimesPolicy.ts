import * as z from 'zod/mini';
import { keptListOf } from '#shared/deviceStorage/keptRecord.ts';
import { nonEmptyText } from '#shared/relayedValues.ts';
import { listOf, type RecordOf } from '#shared/serverClient/serverRecords.ts';
import {
  type CreationRequestSendingHistory,
  CreationRequestSendingHistoryKind,
} from '../shared/listingTaskRecords.ts';
import type { SentTitles } from '../shared/uncertainListingSearch.ts';

/** The stored note of a listing task whose creation request went out, or was about to. */
const firstCreationRequestTime = z.object({
  listingTaskId: nonEmptyText,
  /** Absent in notes of an older Selvio. */
  platformAccountId: z.optional(nonEmptyText),
  firstSentAtEpochMilliseconds: z.number(),
  /** Absent means the first sending. */
  lastSentAtEpochMilliseconds: z.optional(z.number()),
  /** Null until the adapter has written the title, right before its own last request. */
  sentTitle: z.optional(z.nullable(nonEmptyText)),
  /** Titles of earlier requests, while the seller renamed the product: the listing may have any of them. */
  earlierSentTitles: z.optional(listOf(nonEmptyText)),
  firstClaimedAtEpochMilliseconds: z.optional(z.number()),
  sentImageReferences: z.optional(listOf(nonEmptyText)),
  refusedAsOwnSubmissionAtEpochMilliseconds: z.optional(z.number()),
});

/** Null for a value out of shape, from which nobody can tell what was sent. */
export const readFirstCreationRequestTimes = keptListOf(firstCreationRequestTime);

export type FirstCreationRequestTime = Readonly<RecordOf<typeof firstCreationRequestTime>>;

export type CreationRequestSending = {
  readonly listingTaskId: string;
  /** Null when the note has it already. */
  readonly platformAccountId: string | null;
  readonly sentAt: Date;
  readonly sentTitle: string | null;
  readonly claimedAt: Date | null;
  readonly sentImageReferences: readonly string[];
};

export const FIRST_CREATION_REQUEST_TIME_LIMIT = 500;
export const SENT_IMAGE_REFERENCES_LIMIT = 40;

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
  accountId: string,
): readonly SentTitles[] | null {
  return (
    sendings
      ?.filter(({ platformAccountId = accountId }) => platformAccountId === accountId)
      .map(({ earlierSentTitles = [], listingTaskId, sentTitle, ...times }) => ({
        listingTaskId,
        lastSentAt: new Date(
          times.lastSentAtEpochMilliseconds ?? times.firstSentAtEpochMilliseconds,
        ),
        titles: sentTitle ? [...earlierSentTitles, sentTitle] : earlierSentTitles,
      })) ?? null
  );
}

/** The first times never move, and a title is never erased. */
export function timesWithFirstSending(
  sendings: readonly FirstCreationRequestTime[],
  sending: CreationRequestSending,
): readonly FirstCreationRequestTime[] {
  const { claimedAt, listingTaskId, platformAccountId, sentAt, sentTitle } = sending;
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
      ...(platformAccountId !== null && { platformAccountId }),
      firstSentAtEpochMilliseconds: sentAt.getTime(),
      lastSentAtEpochMilliseconds,
      sentTitle,
      ...(claimedAt && { firstClaimedAtEpochMilliseconds: claimedAt.getTime() }),
      ...images,
    };
    return [...sendings, added].slice(-FIRST_CREATION_REQUEST_TIME_LIMIT);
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
): readonly FirstCreationRequestTime[] {
  const stored = timeOf(sendings, listingTaskId);
  if (!stored || stored.refusedAsOwnSubmissionAtEpochMilliseconds !== undefined) return sendings;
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
): readonly FirstCreationRequestTime[] {
  if (!timeOf(sendings, listingTaskId)) return sendings;
  return earlier
    ? withTime(sendings, earlier)
    : sendings.filter((time) => time.listingTaskId !== listingTaskId);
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
): readonly FirstCreationRequestTime[] {
  const stored = timeOf(sendings, changed.listingTaskId);
  return JSON.stringify(stored) === JSON.stringify(changed)
    ? sendings
    : sendings.map((time) => (time === stored ? changed : time));
}

const dateOrNull = (epochMilliseconds: number | undefined): Date | null =>
  epochMilliseconds === undefined ? null : new Date(epochMilliseconds);
