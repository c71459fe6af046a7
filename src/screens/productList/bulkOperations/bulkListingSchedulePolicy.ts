import type { BulkListingSchedule } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import {
  JapanTimeReadingKind,
  readJapanTimeText,
} from '#screens/catalogue/fields/japanTimePolicy.ts';
import {
  MAXIMUM_WHOLE_NUMBER,
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import { type FormReading, readForm, refusedForm } from './bulkOperationOrder.ts';

export type ScheduleForm = {
  readonly firstScheduledAtText: string;
  readonly productsPerScheduledTimeText: string;
  readonly schedulingIntervalMinutesText: string;
};

export const INITIAL_SCHEDULE_FORM: ScheduleForm = {
  firstScheduledAtText: '',
  productsPerScheduledTimeText: '',
  schedulingIntervalMinutesText: '',
};

const MAXIMUM_PRODUCTS_PER_SCHEDULED_TIME = 10_000;

/** Null is the schedule of a listing that starts at once. */
export function readBulkListingSchedule(
  form: ScheduleForm,
  now: Date,
): FormReading<BulkListingSchedule | null> {
  const spreading = readSpreading(form);
  if (!spreading.isReadable) return spreading;
  const firstTime = readJapanTimeText(form.firstScheduledAtText, now);
  switch (firstTime.kind) {
    case JapanTimeReadingKind.READ:
      return readForm({ firstScheduledAt: firstTime.time, spreading: spreading.value });
    case JapanTimeReadingKind.EMPTY_FIELD:
      return spreading.value
        ? refusedForm(BulkOperationScreenErrorNumber.BULK_LISTING_FIRST_TIME_MISSING)
        : readForm(null);
    case JapanTimeReadingKind.UNREADABLE:
      return refusedForm(BulkOperationScreenErrorNumber.BULK_LISTING_FIRST_TIME_UNREADABLE);
    case JapanTimeReadingKind.NOT_FUTURE:
      return refusedForm(BulkOperationScreenErrorNumber.BULK_LISTING_FIRST_TIME_NOT_FUTURE);
  }
}

function readSpreading({
  productsPerScheduledTimeText: countText,
  schedulingIntervalMinutesText: intervalText,
}: ScheduleForm): FormReading<BulkListingSchedule['spreading']> {
  const isCountEmpty = countText.trim() === '';
  if (isCountEmpty !== (intervalText.trim() === '')) {
    return refusedForm(BulkOperationScreenErrorNumber.BULK_LISTING_SPREADING_INCOMPLETE);
  }
  if (isCountEmpty) return readForm(null);
  const count = readPositiveNumber(countText, MAXIMUM_PRODUCTS_PER_SCHEDULED_TIME);
  if (!count.isReadable) return count;
  const interval = readPositiveNumber(intervalText, MAXIMUM_WHOLE_NUMBER);
  if (!interval.isReadable) return interval;
  return readForm({
    productsPerScheduledTime: count.value,
    schedulingIntervalMinutes: interval.value,
  });
}

function readPositiveNumber(text: string, maximum: number): FormReading<number> {
  const reading = readWholeNumberText(text);
  const isNumber = reading.kind === WholeNumberReadingKind.WHOLE_NUMBER;
  if (
    reading.kind === WholeNumberReadingKind.ABOVE_LIMIT ||
    (isNumber && reading.wholeNumber > maximum)
  ) {
    return refusedForm(BulkOperationScreenErrorNumber.BULK_LISTING_SPREADING_ABOVE_LIMIT);
  }
  return isNumber && reading.wholeNumber >= 1
    ? readForm(reading.wholeNumber)
    : refusedForm(BulkOperationScreenErrorNumber.BULK_LISTING_SPREADING_NOT_POSITIVE_WHOLE_NUMBER);
}
