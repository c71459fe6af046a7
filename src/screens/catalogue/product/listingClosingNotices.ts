import {
  ClosingOutlookKind,
  type ClosingRequest,
  closingOutlookOf,
  earliestListingHourKeepingClosingDayOf,
  withoutPassedClosing,
} from '#executor/platforms/yahooAuction/listing/auctionClosingOutlook.ts';
import { LISTING_FIELD_INPUTS_BY_PLATFORM } from '../listingFieldChoices/listingFieldInputs.ts';
import type { ListingFieldValues } from './listingFieldValues.ts';

type Platform = { readonly platformCode: string; readonly platformName: string };

/** Tells that a listing made now, or when it is planned, would close on another day than the seller asked for. */
export function listingClosingNoticeOf({
  platformCode,
  platformName,
  listingFields,
  now,
  plannedAt,
}: Platform & {
  /** With the seller's defaults where the listing has no value. */
  readonly listingFields: ListingFieldValues;
  readonly now: Date;
  readonly plannedAt?: Date;
}): string | null {
  if (!hasClosingTime(platformCode)) return null;
  const [listedAt, whenListed] =
    plannedAt && plannedAt > now ? [plannedAt, '予約した日時に'] : [now, 'いま'];
  const request = closingRequestOf(listingFields);
  const requestAhead = withoutPassedClosing(request, listedAt);
  const { kind } = closingOutlookOf(request, listedAt);
  const outlook = closingOutlookOf(requestAhead, listedAt);
  const hasPassedToday = requestAhead !== request && kind === ClosingOutlookKind.AS_REQUESTED;
  const closingDay = dayWithWeekdayTextOf(outlook.closingYmd);
  const fixedHour = hasPassedToday ? `${outlook.closingTime}時` : '';
  const fixedDay = `${dayTextOf(request.closingYmd ?? outlook.closingYmd)}${fixedHour}`;
  switch (hasPassedToday ? ClosingOutlookKind.FIXED_DATE_PAST : kind) {
    case ClosingOutlookKind.AS_REQUESTED:
      return null;
    case ClosingOutlookKind.SHORTENED_BY_MAX_HOURS:
      return `${whenListed}出品すると、終了日は${closingDay}（${outlook.shortenedDays}日手前）になります。${platformName}の出品期間は最長7日と11時間のためです。終了時間（${outlook.closingTime}時）は変わりません。`;
    case ClosingOutlookKind.FIXED_DATE_CAPPED:
      return `固定した終了日（${fixedDay}）は出品から7日より先のため、${whenListed}出品すると${closingDay}${outlook.closingTime}時に終了します。`;
    case ClosingOutlookKind.FIXED_DATE_PAST:
      return `固定した終了日（${fixedDay}）は過ぎているため、${whenListed}出品すると出品期間で決まる${closingDay}${outlook.closingTime}時に終了します。`;
  }
}

/** Tells that a seller's default makes listings of the early hours close a day before. */
export function defaultClosingNoticeOf({
  platformCode,
  platformName,
  defaultListingFields,
}: Platform & { readonly defaultListingFields: ListingFieldValues }): string | null {
  if (!hasClosingTime(platformCode)) return null;
  const hour = earliestListingHourKeepingClosingDayOf(closingRequestOf(defaultListingFields));
  if (hour === null) return null;
  return `この既定では、${hour}時より前に出品すると終了日が1日手前になります。${platformName}の出品期間は最長7日と11時間のためです（終了時間は変わりません）。`;
}

/** Where listings are auctions. */
export function hasClosingTime(platformCode: string): boolean {
  const inputs = LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? [];
  return inputs.some((input) => input.fieldName === 'closing_time');
}

function closingRequestOf({
  closing_ymd: closingYmd,
  closing_time: closingTime,
  period_days: periodDays,
}: ListingFieldValues): ClosingRequest & { readonly closingYmd?: string } {
  return {
    ...(typeof closingYmd === 'string' && { closingYmd }),
    ...(typeof closingTime === 'string' && { closingTime }),
    ...(typeof periodDays === 'number' && { periodDays }),
  };
}

function dayTextOf(ymd: string): string {
  const [, month, day] = ymd.split('-');
  return `${Number(month)}月${Number(day)}日`;
}

function dayWithWeekdayTextOf(ymd: string): string {
  return `${dayTextOf(ymd)}（${weekdayFormat.format(new Date(ymd))}）`;
}

/** A day without an hour is midnight in UTC. */
const weekdayFormat = new Intl.DateTimeFormat('ja-JP', { weekday: 'short', timeZone: 'UTC' });
