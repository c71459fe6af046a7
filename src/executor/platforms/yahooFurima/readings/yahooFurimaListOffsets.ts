import { OWN_SELLING_LIST_PAGE_SIZE } from '#executor/platforms/yahooFurima/requests/yahooFurimaRequests.ts';
import { CallerMistakeError, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import type { SellingListPageSeen } from './yahooFurimaListReaders.ts';

/** Refuses a position that no reading gave: a page read twice would show everything on it twice. */
export function offsetOfPagePosition(
  nextPagePosition: string | null,
  errorEntry: ErrorNumberEntry,
): number {
  if (nextPagePosition === null) return 0;
  if (/^(0|[1-9]\d*)$/.test(nextPagePosition)) return Number(nextPagePosition);
  throw new CallerMistakeError(errorEntry, { nextPagePosition });
}

/** A full page is never the last one, whatever total it tells. */
export function nextSellingListOffsetOf(
  { listingsSeen, totalResultsAvailable }: SellingListPageSeen<unknown>,
  offset: number,
): number | null {
  const nextOffset = offset + listingsSeen.length;
  const isLastPage =
    listingsSeen.length === 0 ||
    (listingsSeen.length < OWN_SELLING_LIST_PAGE_SIZE && nextOffset >= totalResultsAvailable);
  return isLastPage ? null : nextOffset;
}

export function nextSellingListPositionOf(
  page: SellingListPageSeen<unknown>,
  offset: number,
): string | null {
  return nextSellingListOffsetOf(page, offset)?.toString() ?? null;
}
