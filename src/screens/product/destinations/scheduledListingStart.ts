import { ScheduledListingStartErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import {
  JapanTimeReadingKind,
  readJapanTimeText,
} from '#screens/catalogue/fields/japanTimePolicy.ts';
import type { ScheduledAtReading } from '#screens/catalogue/product/listingTaskSchedule.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import type {
  ListingDecidingBandContent,
  ListingDecidingOperation,
} from './listingDecidingBand.ts';

export type ScheduledListingStartOffer = Pick<
  ListingDecidingOperation,
  'unavailableReason' | 'isSending' | 'targetPlatformCodes'
> & { readonly label: string };

export const SCHEDULED_LISTING_START_LABEL = '予約して出品';

/** Beside "出品する", and available when that is; null while there is nothing to list. */
export function scheduledListingStartOfferOf({
  operation: { unavailableReason, isSending, targetPlatformCodes },
}: ListingDecidingBandContent): ScheduledListingStartOffer | null {
  return targetPlatformCodes.length > 0
    ? { label: SCHEDULED_LISTING_START_LABEL, unavailableReason, isSending, targetPlatformCodes }
    : null;
}

/** The first whole hour that is at least half an hour away. Japan is whole hours away from UTC. */
export function defaultScheduledTimeOf(now: Date): Date {
  const earliest = now.getTime() + HOUR_MILLISECONDS / 2;
  return new Date(Math.ceil(earliest / HOUR_MILLISECONDS) * HOUR_MILLISECONDS);
}

/** A time that has passed is refused here: the server would list at once. */
export function readScheduledListingTime(text: string, now: Date): ScheduledAtReading {
  const reading = readJapanTimeText(text, now);
  return reading.kind === JapanTimeReadingKind.READ
    ? { isReadable: true, scheduledAt: reading.time }
    : { isReadable: false, notice: noticeOfError(ERROR_BY_READING[reading.kind]) };
}

const HOUR_MILLISECONDS = 3_600_000;

const ERROR_BY_READING = {
  [JapanTimeReadingKind.EMPTY_FIELD]: ScheduledListingStartErrorNumber.SCHEDULED_TIME_MISSING,
  [JapanTimeReadingKind.UNREADABLE]: ScheduledListingStartErrorNumber.SCHEDULED_TIME_UNREADABLE,
  [JapanTimeReadingKind.NOT_FUTURE]: ScheduledListingStartErrorNumber.SCHEDULED_TIME_NOT_FUTURE,
} as const;
