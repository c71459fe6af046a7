import type { SettlementPeriod } from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import { idOf } from '#executor/platforms/mercariShops/requests/mercariShopsResponseBody.ts';
import { japanDayOf } from '#shared/japanDay.ts';

/** A report that the marketplace was asked to make, and keeps for a while. */
export type CreatedSalesReport = SettlementPeriod & {
  readonly businessId: string;
  readonly salesReportId: string;
  readonly expiredAtUnixSeconds: number;
  readonly creationRequestedAtUnixSeconds: number;
};

export enum SalesReportStatus {
  CREATING = 'SALES_REPORT_STATUS_CREATING',
  CREATED = 'SALES_REPORT_STATUS_CREATED',
}

export const SALES_REPORT_EXPIRY_MARGIN_MILLISECONDS = 300_000;

/** Some reports take tens of minutes to be made. */
const CURRENT_FOR_MILLISECONDS = 60 * 60 * 1000;
const DAY_MILLISECONDS = 24 * 60 * 60 * 1000;

export function createdSalesReportOfStoredValue(value: unknown): CreatedSalesReport | null {
  if (!isJsonObject(value)) return null;
  const businessId = idOf(value.businessId);
  const salesReportId = idOf(value.salesReportId);
  const { creationRequestedAtUnixSeconds, expiredAtUnixSeconds, periodFrom, periodTo } = value;
  if (businessId === null || salesReportId === null) return null;
  if (!isPositiveUnixSeconds(expiredAtUnixSeconds)) return null;
  if (!isPositiveUnixSeconds(creationRequestedAtUnixSeconds)) return null;
  if (typeof periodFrom !== 'string' || typeof periodTo !== 'string') return null;
  if (!isSalesReportPeriod({ periodFrom, periodTo })) return null;
  return {
    businessId,
    periodFrom,
    periodTo,
    salesReportId,
    expiredAtUnixSeconds,
    creationRequestedAtUnixSeconds,
  };
}

/** A report may begin and end earlier than asked: the reading then tells the period that it covers. */
export function isCreatedSalesReportReusable(
  report: CreatedSalesReport,
  {
    businessId,
    now,
    period,
  }: { readonly businessId: string; readonly period: SettlementPeriod; readonly now: Date },
): boolean {
  const reusableUntil =
    report.expiredAtUnixSeconds * 1000 - SALES_REPORT_EXPIRY_MARGIN_MILLISECONDS;
  return (
    report.businessId === businessId &&
    report.periodFrom <= period.periodFrom &&
    report.periodTo <= period.periodTo &&
    now.getTime() < reusableUntil
  );
}

/** A report that was ordered hours ago lacks today's later sales, so today doesn't count as read. */
export function periodReadOf(
  {
    creationRequestedAtUnixSeconds,
    periodFrom,
    periodTo,
  }: Pick<CreatedSalesReport, 'creationRequestedAtUnixSeconds' | keyof SettlementPeriod>,
  now: Date,
): SettlementPeriod {
  const isCurrent =
    now.getTime() - creationRequestedAtUnixSeconds * 1000 < CURRENT_FOR_MILLISECONDS;
  const yesterday = japanDayOf(new Date(now.getTime() - DAY_MILLISECONDS));
  const lacksToday = !isCurrent && periodFrom <= yesterday && periodTo > yesterday;
  return { periodFrom, periodTo: lacksToday ? yesterday : periodTo };
}

export function isSalesReportPeriod({ periodFrom, periodTo }: SettlementPeriod): boolean {
  const isDay = (text: string): boolean => /^\d{4}-\d{2}-\d{2}$/.test(text);
  return isDay(periodFrom) && isDay(periodTo) && periodFrom <= periodTo;
}

export function isSalesReportStatus(value: unknown): value is SalesReportStatus {
  return value === SalesReportStatus.CREATING || value === SalesReportStatus.CREATED;
}

export function isPositiveUnixSeconds(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value > 0;
}

export const unixSecondsOf = (time: Date): number => Math.floor(time.getTime() / 1000);
