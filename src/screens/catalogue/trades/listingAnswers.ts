import * as z from 'zod/mini';
import {
  type MessageThreadTarget,
  MessageThreadTargetKind,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import { idText, type RecordOf, record, timeText } from '#shared/serverClient/serverRecords.ts';
import { SoldSaleTradeState } from './soldSaleVocabulary.ts';

export enum ListingAnswerState {
  WAITING = 'WAITING',
  /** Not asked, or no fitting answer came. */
  NOT_READ = 'NOT_READ',
  READ = 'READ',
}

/** Which product and which sale the listing of a message thread belongs to. */
export const listingProduct = record({
  platformAccountId: z.int(),
  listingNumber: z.string(),
  /** Null when the listing belongs to no product of the catalogue. */
  product: z.nullable(
    record({
      productId: idText,
      productName: z.pipe(
        z.optional(z.string()),
        z.transform((name) => name || null),
      ),
      coverImageUrl: z.nullable(z.string()),
    }),
  ),
  soldTrade: z._default(
    z.nullable(
      record({
        soldPrice: z.nullable(z.int()),
        /** ISO 8601 in UTC. */
        soldAt: timeText,
        tradeState: z.enum(SoldSaleTradeState),
        saleId: z.nullable(z.int()),
      }),
    ),
    null,
  ),
});
export type ListingProduct = RecordOf<typeof listingProduct>;

export type ListingAnswer = Pick<ListingProduct, 'product' | 'soldTrade'> & {
  readonly answerState: ListingAnswerState;
};

export const NOT_READ_LISTING: ListingAnswer = {
  answerState: ListingAnswerState.NOT_READ,
  product: null,
  soldTrade: null,
};

export const WAITING_LISTING: ListingAnswer = {
  answerState: ListingAnswerState.WAITING,
  product: null,
  soldTrade: null,
};

/** By line identity. */
type ListingAnswers = ReadonlyMap<string, ListingAnswer>;

export const NO_LISTING_ANSWERS: ListingAnswers = new Map();

/** In UTF-16 code units. The server takes no longer ones. */
export const LISTING_NUMBER_MAX_LENGTH = 64;

/** For one request to the server. */
export const REQUESTED_LISTINGS_LIMIT = 100;

type RequestedListing = { readonly platformAccountId: number; readonly listingNumber: string };

export type ThreadPhotoRequest = {
  readonly lineIdentity: string;
  readonly requestedListing: RequestedListing;
};

/** A reread of the inboxes starts a new generation. */
export type ListingAnswersOfReading = {
  readonly readingGeneration: number;
  readonly answers: ListingAnswers;
};

type ThreadLine = {
  readonly lineIdentity: string;
  readonly platformAccountId: number;
  readonly threadTarget: MessageThreadTarget;
};

export function threadPhotoRequestsOf(
  lines: readonly ThreadLine[],
  alreadyRequested: ReadonlySet<string>,
): readonly ThreadPhotoRequest[] {
  return lines.flatMap((line) => {
    const listingNumber = listingNumberOf(line.threadTarget);
    const { lineIdentity, platformAccountId } = line;
    return listingNumber === null || alreadyRequested.has(lineIdentity)
      ? []
      : [{ lineIdentity, requestedListing: { platformAccountId, listingNumber } }];
  });
}

export function threadPhotoBatchesOf(
  requests: readonly ThreadPhotoRequest[],
): readonly (readonly ThreadPhotoRequest[])[] {
  const batchCount = Math.ceil(requests.length / REQUESTED_LISTINGS_LIMIT);
  return Array.from({ length: batchCount }, (_, batch) =>
    requests.slice(batch * REQUESTED_LISTINGS_LIMIT, (batch + 1) * REQUESTED_LISTINGS_LIMIT),
  );
}

/** The server answers in the order asked; null when it didn't answer. */
export function listingAnswersWithBatchAnswerOf(
  answers: ListingAnswers,
  batch: readonly ThreadPhotoRequest[],
  listingProducts: readonly ListingProduct[] | null,
): ListingAnswers {
  const answerAt = (position: number, requested: RequestedListing): ListingAnswer => {
    const answered = listingProducts?.[position];
    return answered?.platformAccountId === requested.platformAccountId &&
      answered.listingNumber === requested.listingNumber
      ? {
          answerState: ListingAnswerState.READ,
          product: answered.product,
          soldTrade: answered.soldTrade,
        }
      : NOT_READ_LISTING;
  };
  return new Map([
    ...answers,
    ...batch.map(
      ({ lineIdentity, requestedListing }, position) =>
        [lineIdentity, answerAt(position, requestedListing)] as const,
    ),
  ]);
}

/** An answer of an older generation is dropped; one of a newer generation replaces all others. */
export function listingAnswersOfReadingChangedBy(
  current: ListingAnswersOfReading,
  readingGeneration: number,
  change: (answers: ListingAnswers) => ListingAnswers,
): ListingAnswersOfReading {
  if (readingGeneration < current.readingGeneration) return current;
  const isSameGeneration = readingGeneration === current.readingGeneration;
  return {
    readingGeneration,
    answers: change(isSameGeneration ? current.answers : NO_LISTING_ANSWERS),
  };
}

export function listingOfLine(
  answers: ListingAnswers,
  line: ThreadLine,
  isPortPresent: boolean,
): ListingAnswer {
  const isAsked = isPortPresent && listingNumberOf(line.threadTarget) !== null;
  return answers.get(line.lineIdentity) ?? (isAsked ? WAITING_LISTING : NOT_READ_LISTING);
}

function listingNumberOf(target: MessageThreadTarget): string | null {
  const listingNumber =
    target.targetKind === MessageThreadTargetKind.TRADE
      ? target.trade.externalItemId
      : target.externalProductId;
  return listingNumber !== null && listingNumber.length <= LISTING_NUMBER_MAX_LENGTH
    ? listingNumber
    : null;
}
