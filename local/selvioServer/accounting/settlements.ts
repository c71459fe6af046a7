import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { sellerPart } from '../sellerState.ts';

const japanDate = z.iso.date();

/** What a marketplace has paid for a sale, in yen. Costs are positive. */
const settlementRecord = z.object({
  settlementId: z.int(),
  platformAccountId: z.int(),
  platformCode,
  kind: z.enum(['SALE', 'REVERSAL']).default('SALE'),
  externalSettlementId: z.string(),
  /** Of the item or order that was sold. */
  saleReferenceId: z.string(),
  productName: z.string().nullable(),
  quantity: z.int().nullable().default(null),
  grossAmount: z.int(),
  feeAmount: z.int(),
  sellerShippingAmount: z.int(),
  optionFeeAmount: z.int().default(0),
  donationAmount: z.int().default(0),
  dates: z
    .object({
      ordered: japanDate.nullable().default(null),
      paid: japanDate.nullable().default(null),
      shipped: japanDate.nullable().default(null),
      completed: japanDate.nullable().default(null),
      transferred: japanDate.nullable().default(null),
      cancelled: japanDate.nullable().default(null),
    })
    .prefault({}),
  /** How often the page of the sale was opened for its date, and showed none. */
  failedOrderedDateReadings: z.int().default(0),
});

export type Settlement = z.infer<typeof settlementRecord>;

const tallyRecord = z.object({
  saved: z.int().default(0),
  alreadySaved: z.int().default(0),
  excluded: z.int().default(0),
  rejected: z.int().default(0),
  conflicting: z.int().default(0),
});

const settlementImportRecord = z.object({
  representativePlatformCode: platformCode,
  platformAccountId: z.int(),
  /** Names the next part of the report. Null once all are there. */
  continuationMark: z.string().nullable(),
  nextPartNumber: z.int(),
  receivedAt: z.iso.datetime(),
  periodTo: japanDate,
  tally: tallyRecord.prefault({}),
  /** Of what the marketplace has not confirmed yet. */
  oldestAwaitingDate: japanDate.nullable().default(null),
});

export type SettlementImport = z.infer<typeof settlementImportRecord>;

/** What a marketplace has transferred to the seller's bank, and kept for it. */
const payoutRecord = z.object({
  payoutId: z.int(),
  platformAccountId: z.int(),
  platformCode,
  date: japanDate,
  amount: z.int(),
  feeAmount: z.int(),
});

export type Payout = z.infer<typeof payoutRecord>;

/** `imports` has the latest one last. */
export const settlementsOf = sellerPart(
  'settlements',
  z.object({
    settlements: z.array(settlementRecord).default([]),
    imports: z.array(settlementImportRecord).default([]),
    payouts: z.array(payoutRecord).default([]),
  }),
);

export const newSettlement = (settlement: z.input<typeof settlementRecord>): Settlement =>
  settlementRecord.parse(settlement);

export const newSettlementImport = (
  started: z.input<typeof settlementImportRecord>,
): SettlementImport => settlementImportRecord.parse(started);
