import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import {
  type ListingAnswer,
  ListingAnswerState,
} from '#screens/catalogue/trades/listingAnswers.ts';
import type { OpenedThread } from '#screens/catalogue/trades/messageLines.ts';
import type { TradeNameTagSource } from '#screens/catalogue/trades/tradeNameTag.ts';
import type { ThreadReadingOnScreen } from '../executorPort/executorAnswerReadings.ts';

/** What only the thread itself tells about its trade. */
export type ThreadFacts = {
  readonly productPhotoUrl: string | null;
  readonly partnerName: string | null;
  readonly productName: string | null;
  /** In yen. */
  readonly soldPrice: number | null;
};

/** Kept also for a thread that could not be read, so that it is not asked again. */
export const NO_FACTS_OF_THREAD: ThreadFacts = {
  productPhotoUrl: null,
  partnerName: null,
  productName: null,
  soldPrice: null,
};

/** By line identity. */
export type FactsOfThreads = ReadonlyMap<string, ThreadFacts>;

type LineWithListing = OpenedThread & { readonly listing: ListingAnswer };

export function factsOfThreadReadingOf(reading: ThreadReadingOnScreen): ThreadFacts {
  if (!reading.isRead) return NO_FACTS_OF_THREAD;
  const { productPhotoUrl, partnerName, productName, soldPrice } = reading;
  return { productPhotoUrl, partnerName, productName, soldPrice };
}

/** A thread that can't be read again keeps what it told before. */
export function factsOfThreadsAfterReading(
  factsByLine: FactsOfThreads,
  lineIdentity: string,
  facts: ThreadFacts,
): FactsOfThreads {
  return facts === NO_FACTS_OF_THREAD && factsByLine.has(lineIdentity)
    ? factsByLine
    : new Map(factsByLine).set(lineIdentity, facts);
}

export function threadWithReadProductFactsOf<Thread extends OpenedThread>(
  thread: Thread,
  facts: ThreadFacts | undefined,
): Thread {
  if (!facts) return thread;
  const { productName, soldPrice } = facts;
  return {
    ...thread,
    platformSoldPrice: thread.platformSoldPrice ?? soldPrice,
    ...(!thread.isProductNamed &&
      productName !== null && { itemName: productName, isProductNamed: true }),
  };
}

/** Whether the thread has to be read for the photo of its product: nothing else brings one. */
export function isPhotoReadingCandidate(line: LineWithListing): boolean {
  const { threadTarget, listing } = line;
  const isInquiry = threadTarget.targetKind === MessageThreadTargetKind.SHOP_INQUIRY;
  const isAboutOrder = isInquiry && threadTarget.externalOrderId !== null;
  const isAboutNothing = isInquiry && !isAboutOrder && threadTarget.externalProductId === null;
  const isOutsideProduct =
    listing.answerState === ListingAnswerState.READ && listing.product === null;
  return (
    line.isPhotoReadWithThread &&
    !isAboutNothing &&
    (isAboutOrder || isOutsideProduct) &&
    line.arrivalPhotoUrl === null
  );
}

export function platformPhotoOf(
  line: LineWithListing,
  factsByLine: FactsOfThreads,
): TradeNameTagSource['platformPhoto'] {
  const facts = factsByLine.get(line.lineIdentity);
  return {
    photoUrl: line.arrivalPhotoUrl ?? facts?.productPhotoUrl ?? null,
    isWaiting: !facts && isPhotoReadingCandidate(line),
  };
}

export function partnerNameOf(
  { lineIdentity, partnerName }: Pick<OpenedThread, 'lineIdentity' | 'partnerName'>,
  factsByLine: FactsOfThreads,
): string | null {
  return partnerName ?? factsByLine.get(lineIdentity)?.partnerName ?? null;
}

/** One thread at a time, so that the marketplaces are not asked for many at once. */
export function nextLineToReadThreadOf<Line extends LineWithListing>(
  lines: readonly Line[],
  shownLineIdentities: ReadonlySet<string>,
  factsByLine: FactsOfThreads,
  openedLineIdentity: string | null,
): Line | null {
  return (
    lines.find(
      (line) =>
        isPhotoReadingCandidate(line) &&
        shownLineIdentities.has(line.lineIdentity) &&
        !factsByLine.has(line.lineIdentity) &&
        line.lineIdentity !== openedLineIdentity,
    ) ?? null
  );
}
