import { z } from 'zod';
import { type PlatformCode, platformCode } from '../listings/listing.ts';
import { LOGIN_PROVIDERS } from '../masters/declarationRoutes.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { accountInUseOf, platformAccountOf } from '../seller/platformAccounts.ts';
import { newId } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { completeSettledTrades } from './completeSettledTrades.ts';
import { dateOf } from './settlementFigures.ts';
import {
  newSettlement,
  newSettlementImport,
  type Settlement,
  type SettlementImport,
  settlementsOf,
} from './settlements.ts';
import {
  japanDateOf,
  orderedDateOf,
  readSourcePayout,
  readSourceSettlement,
} from './sourceSettlement.ts';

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
          const accounts = platformCodes.flatMap((code) => accountInUseOf(seller, code) ?? []);
          const latestCleanInUse = accounts.some(
            (one) => one.platformAccountId === latestClean?.platformAccountId,
          )
            ? latestClean
            : undefined;
          // An account without a clean import counts as new: all its settlements are still to be read.
          const inUseSince = latestCleanInUse?.receivedAt ?? now.toISOString();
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
            platform_account_in_use_since: accounts.length > 0 ? inUseSince : null,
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
      const { payouts, settlements } = settlementsOf(seller);
      const places = new Map(
        settled(settlements).map((one, place) => [keyOf(one), place] as const),
      );
      for (const row of body.source_settlements) {
        takeRow(ongoing, row, settlements, places, () => newId(state));
      }
      const code = body.representative_platform_code;
      // An account that was given up and added again has another id, and the same payouts.
      const knownPayouts = payouts.filter((one) => one.platformCode === code);
      for (const row of body.source_payouts ?? []) {
        const read = readSourcePayout(row);
        if (!read) continue;
        const place = knownPayouts.findIndex(
          ({ amount, date }) => amount === read.amount && date === read.date,
        );
        // Each known payout stands for one row: there may be two of the same day and amount.
        if (place >= 0) knownPayouts.splice(place, 1);
        else {
          payouts.push({ ...read, payoutId: newId(state), platformAccountId, platformCode: code });
        }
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
        const orderedDate = orderedDateOf(ordered_date_source_value);
        if (!settlement) counts.unsaved += 1;
        else if (settlement.dates.ordered !== null) counts.alreadyHeld += 1;
        else if (orderedDate === null) {
          counts.unreadable += 1;
          settlement.failedOrderedDateReadings += 1;
        } else {
          counts.saved += 1;
          settlement.dates.ordered = orderedDate;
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

/** These leave the date out of their settlements, and show it with the sale. */
const SHOWS_ORDERED_DATE_WITH_SALE: readonly PlatformCode[] = ['MERCARI', 'RAKUMA'];

function isOrderedDateMissing(settlement: Settlement): boolean {
  return (
    SHOWS_ORDERED_DATE_WITH_SALE.includes(settlement.platformCode) &&
    settlement.dates.ordered === null &&
    settlement.failedOrderedDateReadings < MAX_ORDERED_DATE_READINGS
  );
}

function keyOf({ externalSettlementId, kind, platformCode: code }: Settlement): string {
  return [code, kind, externalSettlementId].join(':');
}

/** Counts what the row tells, and keeps what is new of it. */
function takeRow(
  ongoing: SettlementImport,
  row: Readonly<Record<string, unknown>>,
  settlements: Settlement[],
  places: Map<string, number>,
  newSettlementId: () => number,
): void {
  const { platformAccountId, representativePlatformCode, tally } = ongoing;
  const reading = readSourceSettlement(representativePlatformCode, row);
  if (!reading) {
    tally.rejected += 1;
    return;
  }
  const awaiting = [reading.awaitingDate, ongoing.oldestAwaitingDate].filter((one) => one !== null);
  ongoing.oldestAwaitingDate = awaiting.sort()[0] ?? null;
  if (reading.settlements.length === 0) tally.excluded += 1;
  for (const read of reading.settlements) {
    const settlement = newSettlement({
      ...read,
      settlementId: newSettlementId(),
      platformAccountId,
    });
    const place = places.get(keyOf(settlement)) ?? settlements.length;
    const earlier = settlements[place];
    if (earlier) {
      // Until the sale has its date, amounts may change: shipping is charged once the parcel is on its way.
      if (dateOf(earlier, 'SALES') === null) {
        for (const name of COMPARED_AMOUNTS) earlier[name] = settlement[name];
      }
      addMissingDates(earlier.dates, settlement.dates);
      const isSame = COMPARED_AMOUNTS.every((name) => earlier[name] === settlement[name]);
      if (isSame) tally.alreadySaved += 1;
      else tally.conflicting += 1;
    } else {
      places.set(keyOf(settlement), place);
      settlements.push(settlement);
      tally.saved += 1;
    }
  }
}

/** A marketplace tells some days only once they have come. */
function addMissingDates(dates: Settlement['dates'], told: Settlement['dates']): void {
  for (const name of Object.keys(told) as (keyof Settlement['dates'])[]) dates[name] ??= told[name];
}
