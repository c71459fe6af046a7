import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { LOGIN_PROVIDERS } from '../masters/declarationRoutes.ts';
import { type Route, route } from '../route.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import {
  amountFields,
  amountsOf,
  dateKind,
  dateOf,
  isWithin,
  SALES_DATE_KINDS,
  settlementsWithoutDate,
  totalOf,
} from './settlementFigures.ts';
import { newSettlementMatching } from './settlementMatches.ts';
import { type Settlement, type SettlementImport, settlementsOf } from './settlements.ts';
import { trendSpansOf } from './trendSpans.ts';

const YEN = 'JPY';
const wholeNumberText = z.coerce.number().int().min(0);
const periodQuery = { date_kind: dateKind, period_from: z.iso.date(), period_to: z.iso.date() };
const totalFields = { settlement_count: z.int(), ...amountFields };
const points = z.array(z.strictObject(totalFields));

const shownSettlement = z.strictObject({
  settlement_id: z.int(),
  platform_code: platformCode,
  settlement_kind: z.enum(['SALE', 'REVERSAL']),
  external_settlement_id: z.string(),
  sale_reference_id: z.string(),
  product_name: z.string().nullable(),
  quantity: z.int().nullable(),
  occurred_at: z.iso.datetime(),
  reversed_settlement_id: z.int().nullable(),
  reversal_settlement_ids: z.array(z.int()),
  is_reversal_without_original_sale: z.boolean(),
  ...amountFields,
  sale_match: z.strictObject({
    sale_match_state: z.enum(['MATCHED', 'SALE_NOT_RECORDED', 'MULTIPLE_CANDIDATES']),
    sales: z.array(z.strictObject({ sale_id: z.int(), sold_at: z.iso.datetime() })),
  }),
  product_match: z.strictObject({
    product_match_state: z.enum(['MATCHED', 'NOT_MATCHED', 'CANDIDATES']),
    products: z.array(
      z.strictObject({
        product_id: z.int(),
        name: z.string(),
        cover_image: z.strictObject({ path: z.string(), signed_url: z.string() }),
      }),
    ),
  }),
});

/** The figures of a period. */
export const accountingScreenRoutes: readonly Route[] = [
  route(
    'GET api/accounting-screen/',
    {
      query: { ...periodQuery, offset: wholeNumberText, limit: wholeNumberText },
      answer: {
        settlements: z.array(shownSettlement),
        total_count: z.int(),
        settlements_without_date_kind_count: z.int(),
        settlements_without_sales_date_by_platform: z.array(
          z.strictObject({
            platform_code: platformCode,
            sales_date_kind: dateKind.exclude(['SALES']).nullable(),
            settlement_count: z.int(),
          }),
        ),
        platform_totals: z.array(
          z.strictObject({ platform_code: platformCode, currency: z.string(), ...totalFields }),
        ),
        currency_totals: z.array(z.strictObject({ currency: z.string(), ...totalFields })),
        settlement_import_columns: z.array(
          z.strictObject({
            platform_code: platformCode,
            has_settlement_source_spec: z.boolean(),
            imported_until_at: z.iso.datetime().nullable(),
            is_shape_change_being_fixed: z.boolean(),
          }),
        ),
      },
    },
    ({ query, seller, serverAddress }) => {
      const { settlements } = settlementsOf(seller);
      const inPeriod = settlementsWithin(settlements, query).toReversed();
      const withoutDate = settlementsWithoutDate(settlements, query.date_kind);
      // Totals by another date may well hold settlements that have no sales date.
      const withoutSalesDate = query.date_kind === 'SALES' ? withoutDate : [];
      const shown = inPeriod.slice(query.offset, query.offset + query.limit);
      const matchOf = newSettlementMatching(seller);
      return {
        settlements: shown.map((one) =>
          viewOf(one, settlements, matchOf(one), query.date_kind, serverAddress),
        ),
        total_count: inPeriod.length,
        settlements_without_date_kind_count: withoutDate.length,
        settlements_without_sales_date_by_platform: byPlatform(withoutSalesDate).map(
          ([code, group]) => ({
            platform_code: code,
            sales_date_kind: SALES_DATE_KINDS[code],
            settlement_count: group.length,
          }),
        ),
        platform_totals: byPlatform(inPeriod).map(([code, group]) => ({
          platform_code: code,
          currency: YEN,
          ...totalOf(group),
        })),
        currency_totals: inPeriod.length > 0 ? [{ currency: YEN, ...totalOf(inPeriod) }] : [],
        settlement_import_columns: importColumnsOf(seller),
      };
    },
  ),

  route(
    'GET api/sales-trend/',
    {
      query: { ...periodQuery, trend_interval: z.enum(['DAY', 'WEEK', 'MONTH']) },
      answer: {
        trend_interval: z.enum(['DAY', 'WEEK', 'MONTH']),
        trend_spans: z.array(z.strictObject({ starts_on: z.iso.date(), ends_on: z.iso.date() })),
        currency_series: z.array(z.strictObject({ currency: z.string(), points })),
        platform_series: z.array(
          z.strictObject({ platform_code: platformCode, currency: z.string(), points }),
        ),
      },
    },
    ({ query, seller }) => {
      const inPeriod = settlementsWithin(settlementsOf(seller).settlements, query);
      const spans = trendSpansOf(query.period_from, query.period_to, query.trend_interval);
      const pointsOf = (settlements: readonly Settlement[]) =>
        spans.map(({ ends_on, starts_on }) =>
          totalOf(
            settlements.filter((one) =>
              isWithin(dateOf(one, query.date_kind), {
                period_from: starts_on,
                period_to: ends_on,
              }),
            ),
          ),
        );
      return {
        trend_interval: query.trend_interval,
        trend_spans: [...spans],
        currency_series: inPeriod.length > 0 ? [{ currency: YEN, points: pointsOf(inPeriod) }] : [],
        platform_series: byPlatform(inPeriod).map(([code, group]) => ({
          platform_code: code,
          currency: YEN,
          points: pointsOf(group),
        })),
      };
    },
  ),
];

type Period = z.infer<z.ZodObject<typeof periodQuery>>;

/** By day, the earliest first. */
export function settlementsWithin(
  settlements: readonly Settlement[],
  period: Period,
): readonly Settlement[] {
  return settlements
    .map((settlement) => ({ settlement, date: dateOf(settlement, period.date_kind) }))
    .filter(({ date }) => isWithin(date, period))
    .sort((one, other) => (one.date ?? '').localeCompare(other.date ?? ''))
    .map(({ settlement }) => settlement);
}

function byPlatform(settlements: readonly Settlement[]) {
  return platformCode.options
    .map((code) => [code, settlements.filter((one) => one.platformCode === code)] as const)
    .filter(([, group]) => group.length > 0);
}

function viewOf(
  settlement: Settlement,
  all: readonly Settlement[],
  { isProductCertain, products, trades }: ReturnType<ReturnType<typeof newSettlementMatching>>,
  shownDateKind: Period['date_kind'],
  serverAddress: string,
): z.infer<typeof shownSettlement> {
  // An order may hold several settlements, and an account that was given up and added again has another id.
  const counterpartIds = all
    .filter(
      (one) =>
        one.platformCode === settlement.platformCode &&
        one.externalSettlementId === settlement.externalSettlementId &&
        one.kind !== settlement.kind,
    )
    .map(({ settlementId }) => settlementId);
  const isReversal = settlement.kind === 'REVERSAL';
  const productMatchState = isProductCertain ? 'MATCHED' : 'CANDIDATES';
  return {
    settlement_id: settlement.settlementId,
    platform_code: settlement.platformCode,
    settlement_kind: settlement.kind,
    external_settlement_id: settlement.externalSettlementId,
    sale_reference_id: settlement.saleReferenceId,
    product_name: settlement.productName,
    quantity: settlement.quantity,
    // The beginning of the day in Japan: marketplaces settle by the day.
    occurred_at: new Date(`${dateOf(settlement, shownDateKind)}T00:00:00+09:00`).toISOString(),
    reversed_settlement_id: isReversal ? (counterpartIds[0] ?? null) : null,
    reversal_settlement_ids: isReversal ? [] : counterpartIds,
    is_reversal_without_original_sale: isReversal && counterpartIds.length === 0,
    ...amountsOf(settlement),
    sale_match: {
      sale_match_state:
        (['SALE_NOT_RECORDED', 'MATCHED'] as const)[trades.length] ?? 'MULTIPLE_CANDIDATES',
      sales: trades.map(({ saleId, soldAt }) => ({
        sale_id: saleId,
        sold_at: soldAt,
      })),
    },
    product_match: {
      product_match_state: products.length === 0 ? 'NOT_MATCHED' : productMatchState,
      products: products.map(({ name, photos, productId }) => {
        const path = photos[0]?.path ?? '';
        const cover_image = { path, signed_url: `${serverAddress}/${path}` };
        return { product_id: productId, name, cover_image };
      }),
    },
  };
}

/** How far each marketplace was read. On one that the seller has left, sales may still be settled. */
function importColumnsOf(seller: SellerState) {
  const { imports } = settlementsOf(seller);
  const { selectedPlatforms } = sellerSettingsOf(seller);
  const withAccount = platformCode.options.filter(
    (code) => typeof accountInUseOf(seller, code)?.externalAccountId === 'string',
  );
  return [...new Set([...selectedPlatforms, ...withAccount])].map((code) => {
    const provider = LOGIN_PROVIDERS.find(({ platformCodes }) => platformCodes.includes(code));
    const latest = imports.findLast(
      (one) =>
        one.representativePlatformCode === provider?.representative &&
        one.continuationMark === null,
    );
    return {
      platform_code: code,
      has_settlement_source_spec: true,
      imported_until_at: latest ? importedUntilOf(latest) : null,
      is_shape_change_being_fixed: (latest?.tally.rejected ?? 0) > 0,
    };
  });
}

/** A report that was asked for on an earlier day tells nothing of the days since. */
function importedUntilOf({ periodTo, receivedAt }: SettlementImport): string {
  const endOfPeriod = new Date(`${periodTo}T23:59:59+09:00`).toISOString();
  return endOfPeriod < receivedAt ? endOfPeriod : receivedAt;
}
