import { japanDayOf } from '#shared/japanDay.ts';

export type ClosingRequest = {
  readonly closingYmd?: unknown;
  readonly closingTime?: unknown;
  readonly periodDays?: unknown;
};

export type ListingClosing = { readonly closingYmd: string; readonly closingTime: string };

export enum ClosingOutlookKind {
  AS_REQUESTED = 'AS_REQUESTED',
  SHORTENED_BY_MAX_HOURS = 'SHORTENED_BY_MAX_HOURS',
  FIXED_DATE_CAPPED = 'FIXED_DATE_CAPPED',
  FIXED_DATE_PAST = 'FIXED_DATE_PAST',
}

export type ClosingOutlook = ListingClosing & {
  readonly kind: ClosingOutlookKind;
  readonly shortenedDays: number;
};

const HOUR_MILLISECONDS = 3_600_000;
const DAY_MILLISECONDS = 86_400_000;
/** The marketplace takes no closing moment further ahead. */
const MAX_HOURS_AHEAD = 179;
const MAX_FIXED_DATE_DAYS_AHEAD = 7;

/** The closing day and hour, in Japan time, that a listing sent now will carry. */
export function decideListingClosing(request: ClosingRequest, now: Date): ListingClosing {
  const closingHour = closingHourOf(request);
  const requestedMidnight = midnightOf(requestedDayOf(request, now));
  const closingMoment = requestedMidnight + closingHour * HOUR_MILLISECONDS;
  const hoursAhead = Math.floor((closingMoment - now.getTime()) / HOUR_MILLISECONDS);
  const daysEarlier = Math.max(0, Math.ceil((hoursAhead - MAX_HOURS_AHEAD) / 24));
  return {
    closingYmd: japanDayOf(new Date(requestedMidnight - daysEarlier * DAY_MILLISECONDS)),
    closingTime: String(closingHour),
  };
}

export function closingOutlookOf(request: ClosingRequest, now: Date): ClosingOutlook {
  const closing = decideListingClosing(request, now);
  const shortenedDays = Math.round(
    (midnightOf(requestedDayOf(request, now)) - midnightOf(closing.closingYmd)) / DAY_MILLISECONDS,
  );
  return { ...closing, kind: outlookKindOf(request, now, shortenedDays), shortenedDays };
}

/**
 * The marketplace refuses a moment that has passed, such as that of an auction which has just run out and is
 * listed anew: the period counts then.
 */
export function withoutPassedClosing(request: ClosingRequest, now: Date): ClosingRequest {
  const fixedDay = fixedDayOf(request);
  const isPassed =
    fixedDay !== null &&
    midnightOf(fixedDay) + closingHourOf(request) * HOUR_MILLISECONDS <= now.getTime();
  return isPassed ? { ...request, closingYmd: null } : request;
}

/** A listing made before this hour closes a day early. Null when the hour makes no difference. */
export function earliestListingHourKeepingClosingDayOf(request: ClosingRequest): number | null {
  const hour = closingHourOf(request) - (MAX_HOURS_AHEAD - 24 * periodDaysOf(request));
  return hour >= 1 && hour <= 23 ? hour : null;
}

function outlookKindOf(
  request: ClosingRequest,
  now: Date,
  shortenedDays: number,
): ClosingOutlookKind {
  const fixedDay = fixedDayOf(request);
  if (fixedDay && fixedDay < dayAhead(now, 0)) return ClosingOutlookKind.FIXED_DATE_PAST;
  if (fixedDay && fixedDay > dayAhead(now, MAX_FIXED_DATE_DAYS_AHEAD)) {
    return ClosingOutlookKind.FIXED_DATE_CAPPED;
  }
  return shortenedDays > 0
    ? ClosingOutlookKind.SHORTENED_BY_MAX_HOURS
    : ClosingOutlookKind.AS_REQUESTED;
}

function requestedDayOf(request: ClosingRequest, now: Date): string {
  const fixedDay = fixedDayOf(request);
  if (!fixedDay || fixedDay < dayAhead(now, 0)) return dayAhead(now, periodDaysOf(request));
  const lastDay = dayAhead(now, MAX_FIXED_DATE_DAYS_AHEAD);
  const isWithinReach = fixedDay <= lastDay;
  return isWithinReach ? fixedDay : lastDay;
}

/** A day that no calendar has counts as none. */
function fixedDayOf({ closingYmd }: ClosingRequest): string | null {
  if (typeof closingYmd !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(closingYmd)) return null;
  const midnight = midnightOf(closingYmd);
  return Number.isFinite(midnight) && japanDayOf(new Date(midnight)) === closingYmd
    ? closingYmd
    : null;
}

const closingHourOf = ({ closingTime }: ClosingRequest): number =>
  wholeNumberWithin(closingTime, 0, 23, 22);

const periodDaysOf = ({ periodDays }: ClosingRequest): number =>
  wholeNumberWithin(periodDays, 1, 7, 7);

function wholeNumberWithin(value: unknown, least: number, most: number, usual: number): number {
  const number = typeof value === 'string' ? Number.parseInt(value, 10) : value;
  if (typeof number !== 'number' || !Number.isFinite(number)) return usual;
  return Math.min(most, Math.max(least, Math.trunc(number)));
}

const dayAhead = (now: Date, days: number): string =>
  japanDayOf(new Date(now.getTime() + days * DAY_MILLISECONDS));

const midnightOf = (japanDay: string): number => Date.parse(`${japanDay}T00:00:00+09:00`);
