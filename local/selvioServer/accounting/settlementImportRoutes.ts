import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { LOGIN_PROVIDERS } from '../masters/declarationRoutes.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { accountInUseOf, platformAccountOf } from '../seller/platformAccounts.ts';
import { newId } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { completeSettledTrades } from './completeSettledTrades.ts';
import {
  newSettlement,
  newSettlementImport,
  type Settlement,
  type SettlementImport,
  settlementsOf,
} from './settlements.ts';
import { japanDateOf, readSourcePayout, readSourceSettlement } from './sourceSettlement.ts';

const READABLE_SECONDS = 2 * 365 * 86_400;
const MAX_ORDERED_DATE_READINGS = 3;

const COMPARED_AMOUNTS = ['grossAmount', 'feeAmount', 'sellerShippingAmount'] as const;

export const settlementImportRoutes: readonly Route[] = [
  route(
    'GET api/settlement-imports/',
    {
      answer: {
        login_providers: z.array(
          z.strictObject({
            representative_platform_code: platformCode,
            has_settlement_source_spec: z.boolean(),
            latest_import: z
              .strictObject({
                received_at: z.iso.datetime(),
                rejected_settlement_count: z.int(),
                oldest_awaiting_confirmation_date: z.iso.date().nullable(),
              })
              .nullable(),
            latest_successful_import: z
              .strictObject({ received_at: z.iso.datetime(), period_to: z.iso.date() })
              .nullable(),
            platform_account_in_use_since: z.iso.datetime().nullable(),
            lookback_range: z.strictObject({
              oldest_readable_date: z.iso.date(),
              has_unreachable_period: z.boolean(),
            }),
            external_settlement_ids_without_ordered_date: z.array(z.string()),
            platform_codes: z.array(platformCode),
          }),
        ),
      },
    },
    ({ now, seller }) => {
      const { imports, settlements } = settlementsOf(seller);
      return {
        login_providers: LOGIN_PROVIDERS.map(({ platformCodes, representative }) => {
          const finished = imports.filter(
            (one) =>
              one.representativePlatformCode === representative && one.continuationMark === null,
          );
          const latest = finished.at(-1);
          const latestClean = finished.findLast(({ tally }) => tally.rejected === 0);
          const account = accountInUseOf(seller, representative);
          // Another account than that of the latest import has all its settlements before it.
          const isSameAccount = latestClean?.platformAccountId === account?.platformAccountId;
          const inUseSince = (isSameAccount && latestClean?.receivedAt) || now.toISOString();
          return {
            representative_platform_code: representative,
            has_settlement_source_spec: true,
            latest_import: latest
              ? {
                  received_at: latest.receivedAt,
                  rejected_settlement_count: latest.tally.rejected,
                  oldest_awaiting_confirmation_date: latest.oldestAwaitingDate,
                }
              : null,
            latest_successful_import: latestClean
              ? { received_at: latestClean.receivedAt, period_to: latestClean.periodTo }
              : null,
            platform_account_in_use_since: account ? inUseSince : null,
            lookback_range: {
              oldest_readable_date: japanDateOf(now.getTime() / 1000 - READABLE_SECONDS),
              has_unreachable_period: false,
            },
            external_settlement_ids_without_ordered_date: settlements
              .filter((one) => one.platformCode === representative && isOrderedDateMissing(one))
              .map(({ externalSettlementId }) => externalSettlementId),
            platform_codes: [...platformCodes],
          };
        }),
      };
    },
  ),

  route(
    'POST api/settlement-imports/import/',
    {
      body: {
        platform_account_id: z.int(),
        representative_platform_code: platformCode,
        period_from: z.iso.date(),
        period_to: z.iso.date(),
        content_sha256: z.string().regex(/^[0-9a-f]{64}$/),
        source_settlements: z.array(z.record(z.string(), z.json())),
        part_number: z.int().min(1),
        part_count: z.int().min(1),
        continuation_mark: z.string().nullable(),
        source_payouts: z.array(z.record(z.string(), z.json())).optional(),
      },
      answer: {
        continuation_mark: z.string().optional(),
        saved_settlement_count: z.int().optional(),
        already_saved_settlement_count: z.int().optional(),
        excluded_settlement_count: z.int().optional(),
        rejected_settlement_count: z.int().optional(),
        conflicting_settlement_count: z.int().optional(),
        received_at: z.iso.datetime().optional(),
      },
    },
    ({ body, ...surroundings }) => {
      const { now, seller, state } = surroundings;
      const { platformAccountId } = platformAccountOf(seller, body.platform_account_id);
      const { imports } = settlementsOf(seller);
      if (body.part_number === 1) {
        imports.push(
          newSettlementImport({
            representativePlatformCode: body.representative_platform_code,
            platformAccountId,
            continuationMark: '',
            nextPartNumber: 1,
            receivedAt: now.toISOString(),
            periodTo: body.period_to,
          }),
        );
      }
      const ongoing = imports.find(
        (one) =>
          one.platformAccountId === platformAccountId &&
          one.continuationMark === (body.continuation_mark ?? '') &&
          one.nextPartNumber === body.part_number,
      );
      if (!ongoing) throw refused('PART_OUT_OF_ORDER', 'E-SETTLEMENTIMPORT-010');
      const known = new Map(
        settled(settlementsOf(seller)).settlements.map((one) => [keyOf(one), one] as const),
      );
      for (const row of body.source_settlements) {
        const added = takeRow(ongoing, row, known, () => newId(state));
        if (!added) continue;
        known.set(keyOf(added), added);
        settlementsOf(seller).settlements.push(added);
      }
      for (const row of body.source_payouts ?? []) {
        const read = readSourcePayout(row);
        if (!read) continue;
        const { payouts } = settlementsOf(seller);
        const isKnown = payouts.some(
          (one) =>
            one.platformAccountId === platformAccountId &&
            one.date === read.date &&
            one.amount === read.amount,
        );
        if (isKnown) continue;
        const code = body.representative_platform_code;
        payouts.push({ ...read, payoutId: newId(state), platformAccountId, platformCode: code });
      }
      ongoing.receivedAt = now.toISOString();
      ongoing.nextPartNumber += 1;
      if (body.part_number < body.part_count) {
        ongoing.continuationMark = String(newId(state));
        return { continuation_mark: ongoing.continuationMark };
      }
      ongoing.continuationMark = null;
      completeSettledTrades(surroundings);
      return {
        saved_settlement_count: ongoing.tally.saved,
        already_saved_settlement_count: ongoing.tally.alreadySaved,
        excluded_settlement_count: ongoing.tally.excluded,
        rejected_settlement_count: ongoing.tally.rejected,
        conflicting_settlement_count: ongoing.tally.conflicting,
        received_at: ongoing.receivedAt,
      };
    },
  ),

  route(
    'POST api/settlement-dates/import-ordered-dates/',
    {
      body: {
        platform_account_id: z.int(),
        representative_platform_code: platformCode,
        ordered_dates: z.array(
          z.strictObject({
            external_settlement_id: z.string(),
            ordered_date_source_value: z.json(),
          }),
        ),
        unread_external_settlement_ids: z.array(z.string()),
      },
      answer: {
        saved_ordered_date_count: z.int(),
        already_held_ordered_date_count: z.int(),
        unsaved_settlement_count: z.int(),
        unreadable_ordered_date_count: z.int(),
      },
    },
    ({ body, seller }) => {
      platformAccountOf(seller, body.platform_account_id);
      const { settlements } = settlementsOf(seller);
      // Given up and added again, an account has another id than its earlier settlements.
      const settlementOf = (externalSettlementId: string) =>
        settlements.find(
          (one) =>
            one.platformCode === body.representative_platform_code &&
            one.externalSettlementId === externalSettlementId,
        );
      const counts = { saved: 0, alreadyHeld: 0, unsaved: 0, unreadable: 0 };
      for (const { external_settlement_id, ordered_date_source_value } of body.ordered_dates) {
        const settlement = settlementOf(external_settlement_id);
        const seconds = z.int().positive().safeParse(ordered_date_source_value);
        if (!settlement) counts.unsaved += 1;
        else if (settlement.dates.ordered !== null) counts.alreadyHeld += 1;
        else if (!seconds.success) {
          counts.unreadable += 1;
          settlement.failedOrderedDateReadings += 1;
        } else {
          counts.saved += 1;
          settlement.dates.ordered = japanDateOf(seconds.data);
        }
      }
      for (const id of body.unread_external_settlement_ids) {
        const settlement = settlementOf(id);
        if (settlement) settlement.failedOrderedDateReadings += 1;
      }
      return {
        saved_ordered_date_count: counts.saved,
        already_held_ordered_date_count: counts.alreadyHeld,
        unsaved_settlement_count: counts.unsaved,
        unreadable_ordered_date_count: counts.unreadable,
      };
    },
  ),
];

/** Only Mercari leaves the date out of its settlements, and shows it with the sale. */
function isOrderedDateMissing(settlement: Settlement): boolean {
  return (
    settlement.platformCode === 'MERCARI' &&
    settlement.dates.ordered === null &&
    settlement.failedOrderedDateReadings < MAX_ORDERED_DATE_READINGS
  );
}

function keyOf({ externalSettlementId, kind, platformCode: code }: Settlement): string {
  return [code, kind, externalSettlementId].join(':');
}

/** Counts the row, and gives its settlement where it is new. */
function takeRow(
  ongoing: SettlementImport,
  row: Readonly<Record<string, unknown>>,
  known: ReadonlyMap<string, Settlement>,
  newSettlementId: () => number,
): Settlement | null {
  const { platformAccountId, representativePlatformCode, tally } = ongoing;
  const reading = readSourceSettlement(representativePlatformCode, row);
  if (reading.kind === 'UNREADABLE') {
    tally.rejected += 1;
    return null;
  }
  if (reading.kind === 'EXCLUDED') {
    tally.excluded += 1;
    const dates = [reading.awaitingDate, ongoing.oldestAwaitingDate].filter((one) => one !== null);
    ongoing.oldestAwaitingDate = dates.sort()[0] ?? null;
    return null;
  }
  const settlement = newSettlement({
    ...reading.settlement,
    settlementId: newSettlementId(),
    platformAccountId,
  });
  const earlier = known.get(keyOf(settlement));
  if (!earlier) {
    tally.saved += 1;
    return settlement;
  }
  const isSame = COMPARED_AMOUNTS.every((name) => earlier[name] === settlement[name]);
  if (isSame) tally.alreadySaved += 1;
  else tally.conflicting += 1;
  return null;
}
