import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import type { ReadRecord } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { inboxesAfterReading } from '#screens/catalogue/trades/messageLines.ts';
import { inboxesWithNextPagesOf } from './inboxReadMore.ts';

/** The inboxes as the screen lists them: the newest page of each, and what the seller read further. */
export type ShownInboxes = {
  /** As they were last read, also those that failed. Null until they were read once. */
  readonly lastRead: readonly RelayedInbox[] | null;
  readonly readingNumber: number;
  readonly inboxes: readonly RelayedInbox[];
  /** Why the last reading failed as a whole. */
  readonly notice: CustomerNotice | null;
  /** The reading with which the seller last began the list anew. */
  readonly generation: number;
  readonly isReadFurther: boolean;
};

export const NO_SHOWN_INBOXES: ShownInboxes = {
  lastRead: null,
  readingNumber: 0,
  inboxes: [],
  notice: null,
  generation: 0,
  isReadFurther: false,
};

/**
 * The frame reads the inboxes too, whenever the seller comes back to the window. Then the pages read
 * further stay; only a reading that the seller asked for begins anew.
 */
export function shownInboxesAfterReading(
  shown: ShownInboxes,
  { record, readingNumber, notice }: ReadRecord<readonly RelayedInbox[]>,
  askedReadingNumber: number,
): ShownInboxes {
  if (!record || readingNumber === shown.readingNumber) return { ...shown, notice };
  const inboxes = inboxesAfterReading(shown.inboxes, record);
  const isBegunAnew = shown.generation < askedReadingNumber && readingNumber >= askedReadingNumber;
  const isReadFurther = shown.isReadFurther && !isBegunAnew;
  return {
    lastRead: record,
    readingNumber,
    inboxes: isReadFurther ? inboxesWithNextPagesOf(inboxes, shown.inboxes) : inboxes,
    notice,
    generation: isBegunAnew ? askedReadingNumber : shown.generation,
    isReadFurther,
  };
}
