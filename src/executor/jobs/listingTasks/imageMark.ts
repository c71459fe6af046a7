import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';

/** Identifies a task's listing by a text inside its first image; plain ASCII, as a comment may hold. */
export function imageMarkOf(listingTaskId: string, randomHex: string): string {
  const mark = `${listingTaskId}-${randomHex}`;
  if (partsOfImageMark(mark)?.listingTaskId === listingTaskId) return mark;
  throw new CallerMistakeError(JobErrorNumber.IMAGE_MARK_PARTS_MALFORMED, {
    listingTaskId,
    randomHexLength: randomHex.length,
  });
}

export function partsOfImageMark(
  text: string,
): { readonly listingTaskId: string; readonly randomHex: string } | null {
  const [, listingTaskId, randomHex] = /^([0-9]+)-([0-9a-f]{32})$/.exec(text) ?? [];
  return listingTaskId && randomHex ? { listingTaskId, randomHex } : null;
}

export function imageMarkOfListingTaskIn(
  texts: readonly string[],
  listingTaskId: string,
): string | null {
  return texts.find((text) => partsOfImageMark(text)?.listingTaskId === listingTaskId) ?? null;
}

export function randomHexOf(bytes: Uint8Array): string {
  return [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('');
}
