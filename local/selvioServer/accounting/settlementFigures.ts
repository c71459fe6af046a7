import { z } from 'zod';
import type { PlatformCode } from '../listings/listing.ts';
import type { Settlement } from './settlements.ts';

export const dateKind = z.enum([
  'SALES',
  'ORDERED',
  'PAID',
  'SHIPPED',
  'COMPLETED',
  'TRANSFERRED',
  'CANCELLED',
]);

export type DateKind = z.infer<typeof dateKind>;

export type OwnDateKind = Exclude<DateKind, 'SALES'>;

/** The day on which a marketplace counts a sale as made. */
export const SALES_DATE_KINDS: Readonly<Record<PlatformCode, OwnDateKind>> = {
  MERCARI: 'COMPLETED',
  MERCARI_SHOPS: 'SHIPPED',
  RAKUMA: 'COMPLETED',
  YAHOO_AUCTION: 'COMPLETED',
  YAHOO_FURIMA: 'COMPLETED',
};

export const amountFields = {
  gross_amount: z.int(),
  fee_amount: z.int(),
  seller_shipping_amount: z.int(),
  option_fee_amount: z.int(),
  donation_amount: z.int(),
  net_amount: z.int(),
};

export type Amounts = z.infer<z.ZodObject<typeof amountFields>>;

/** In Japan. Null where the marketplace has not told it. */
export function dateOf({ dates, kind, platformCode }: Settlement, wanted: DateKind): string | null {
  const ownDate: Readonly<Record<OwnDateKind, string | null>> = {
    ORDERED: dates.ordered,
    PAID: dates.paid,
    SHIPPED: dates.shipped,
    COMPLETED: dates.completed,
    TRANSFERRED: dates.transferred,
    CANCELLED: dates.cancelled,
  };
  const soldOn = ownDate[wanted === 'SALES' ? SALES_DATE_KINDS[platformCode] : wanted];
  // A reversal counts on its own day: its sale's books may be closed. What never counted takes nothing back.
  return kind === 'REVERSAL' && soldOn !== null ? dates.cancelled : soldOn;
}

/** What totals by this kind of date lack. A sale taken back before it had the date is missing nowhere. */
export function settlementsWithoutDate(
  settlements: readonly Settlement[],
  wanted: DateKind,
): readonly Settlement[] {
  const withoutDate = settlements.filter((one) => dateOf(one, wanted) === null);
  const takenBack = new Set(
    withoutDate
      .filter(({ kind }) => kind === 'REVERSAL')
      .map(({ externalSettlementId }) => externalSettlementId),
  );
  return withoutDate.filter(({ externalSettlementId }) => !takenBack.has(externalSettlementId));
}

/** A reversal takes back what its sale has brought: so sums are plain. */
export function amountsOf(settlement: Settlement): Amounts {
  const sign = settlement.kind === 'REVERSAL' ? -1 : 1;
  const costs = {
    fee_amount: settlement.feeAmount,
    seller_shipping_amount: settlement.sellerShippingAmount,
    option_fee_amount: settlement.optionFeeAmount,
    donation_amount: settlement.donationAmount,
  };
  const net = settlement.grossAmount - Object.values(costs).reduce((sum, cost) => sum + cost, 0);
  const signed = (amount: number) => (amount === 0 ? 0 : sign * amount); // no -0
  return {
    gross_amount: signed(settlement.grossAmount),
    fee_amount: signed(costs.fee_amount),
    seller_shipping_amount: signed(costs.seller_shipping_amount),
    option_fee_amount: signed(costs.option_fee_amount),
    donation_amount: signed(costs.donation_amount),
    net_amount: signed(net),
  };
}

export function totalOf(
  settlements: readonly Settlement[],
): Amounts & { readonly settlement_count: number } {
  const total = {
    settlement_count: settlements.length,
    gross_amount: 0,
    fee_amount: 0,
    seller_shipping_amount: 0,
    option_fee_amount: 0,
    donation_amount: 0,
    net_amount: 0,
  };
  for (const settlement of settlements) {
    const amounts = amountsOf(settlement);
    for (const name of Object.keys(amounts) as (keyof Amounts)[]) total[name] += amounts[name];
  }
  return total;
}

export function isWithin(
  date: string | null,
  period: { readonly period_from: string; readonly period_to: string },
): date is string {
  return date !== null && date >= period.period_from && date <= period.period_to;
}
