import { z } from 'zod';
import { charactersOutsideShiftJis } from '#local/shiftJis.ts';
import { platformCode } from '../listings/listing.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { settlementsWithin } from './accountingScreenRoutes.ts';
import {
  entriesOfSettlement,
  entryOfPayout,
  type JournalEntry,
  type JournalRules,
} from './journalEntries.ts';
import { DESCRIPTION_FIELDS, lengthOf } from './journalTemplates.ts';
import { dateKind, dateOf, isWithin, settlementsWithoutDate } from './settlementFigures.ts';
import { newSettlementMatching } from './settlementMatches.ts';
import { type Settlement, settlementsOf } from './settlements.ts';
import { taxCsvFileOf } from './taxCsvFile.ts';
import { lineSettingsOf, TAX_SOFTWARE, taxCsvOf, taxSoftware } from './taxCsvSettings.ts';

const MAX_LISTED_OPTION_FEES = 20;

const optionFeeHandling = z.enum(['OUTPUT_TO_LEDGER_ACCOUNT', 'NOT_OUTPUT']);

const refusalFields = {
  option_fee_settlement_count: z.int(),
  option_fee_settlements: z.array(
    z.strictObject({
      platform_code: platformCode,
      occurred_on: z.iso.date(),
      product_name: z.string().nullable(),
      option_fee_amount: z.int(),
    }),
  ),
  too_long_journal_line_name: z
    .strictObject({
      journal_line_role: z.string(),
      setting_field: z.enum(['LEDGER_ACCOUNT_NAME', 'SUB_ACCOUNT_TEMPLATE']),
      max_length: z.int(),
      excess_character_count: z.int(),
    })
    .nullable(),
};

type RefusalDetails = z.infer<z.ZodObject<typeof refusalFields>>;

/** The period's settlements as journals for a tax-filing program. */
export const taxExportRoutes: readonly Route[] = [
  route(
    'POST api/tax-exports/export/',
    {
      body: {
        software: taxSoftware,
        date_kind: dateKind,
        period_from: z.iso.date(),
        period_to: z.iso.date(),
        option_fee_handling: optionFeeHandling.optional(),
        option_fee_ledger_account_name: z.string().optional(),
      },
      answer: {
        tax_export_id: z.int(),
        csv_files: z.array(z.base64()),
        included_settlement_count: z.int(),
        settlement_count_without_selected_date_kind: z.int(),
        settlement_ids_without_journal: z.array(z.int()),
        overlapping_tax_exports: z.array(
          z.strictObject({
            tax_export_id: z.int(),
            period_from: z.iso.date(),
            period_to: z.iso.date(),
          }),
        ),
        description_max_length: z.int().nullable(),
        shortened_description_settlement_count: z.int(),
        omitted_description_field_settlement_count: z.int(),
        omitted_description_fields: z.array(
          z.strictObject({
            field_code: z.string(),
            settlement_count: z.int(),
            example_platform_code: platformCode.nullable(),
            example_product_name: z.string().nullable(),
          }),
        ),
        removed_unencodable_character_settlement_count: z.int(),
        option_fee_settlement_count: z.int(),
        option_fee_handling: optionFeeHandling.nullable(),
        option_fee_ledger_account_name: z.string().nullable(),
        sales_settlement_count_without_ordered_date: z.int(),
      },
      refusal: refusalFields,
    },
    ({ body, seller: kept, state }) => {
      const seller = settled(kept);
      const { payouts, settlements } = settlementsOf(seller);
      const { hasPayoutFeeLine, maxDescriptionLength, maxNameLength } = TAX_SOFTWARE[body.software];
      const inPeriod = settlementsWithin(settlements, body);
      const withOptionFee = inPeriod.filter(({ optionFeeAmount }) => optionFeeAmount !== 0);
      const details: RefusalDetails = {
        option_fee_settlement_count: withOptionFee.length,
        option_fee_settlements: withOptionFee.slice(0, MAX_LISTED_OPTION_FEES).map((one) => ({
          platform_code: one.platformCode,
          occurred_on: dateOf(one, body.date_kind) ?? body.period_from,
          product_name: one.productName,
          option_fee_amount: one.optionFeeAmount,
        })),
        too_long_journal_line_name: null,
      };
      const handling = withOptionFee.length > 0 ? (body.option_fee_handling ?? null) : null;
      if (withOptionFee.length > 0 && handling === null) {
        throw refused('OPTION_FEE_HANDLING_NOT_CHOSEN', 'E-ACCOUNTING-320', details);
      }
      const optionFeeAccountName =
        handling === 'OUTPUT_TO_LEDGER_ACCOUNT'
          ? (body.option_fee_ledger_account_name ?? '').trim()
          : null;
      if (optionFeeAccountName !== null && !isUsable(optionFeeAccountName, maxNameLength)) {
        throw refused('OPTION_FEE_LEDGER_ACCOUNT_NAME_UNUSABLE', 'E-ACCOUNTING-322', details);
      }

      const settings = sellerSettingsOf(seller);
      const rules: JournalRules = {
        settings,
        lines: lineSettingsOf(seller, body.software),
        maxDescriptionLength,
        dateKind: body.date_kind,
        optionFeeAccountName,
      };
      const matchOf = newSettlementMatching(seller);
      const journals = inPeriod.map((settlement) => ({
        settlement,
        entries: entriesOfSettlement(rules, settlement, matchOf(settlement)),
      }));
      const payoutFees =
        hasPayoutFeeLine && settings.includesPayoutFeesInAccounting
          ? payouts.filter(({ date, feeAmount }) => feeAmount > 0 && isWithin(date, body))
          : [];
      const entries = [
        ...journals.flatMap((one) => one.entries),
        ...payoutFees.map((payout) => entryOfPayout(rules, payout)),
      ];
      const tooLong = tooLongNameIn(entries, maxNameLength);
      if (tooLong) {
        throw refused('JOURNAL_LINE_NAME_TOO_LONG', 'E-ACCOUNTING-326', {
          ...details,
          too_long_journal_line_name: tooLong,
        });
      }

      const { exports } = taxCsvOf(kept);
      const overlapping = taxCsvOf(seller).exports.filter(
        ({ periodFrom, periodTo }) => periodFrom <= body.period_to && periodTo >= body.period_from,
      );
      const taxExportId = newId(state);
      exports.push({ taxExportId, periodFrom: body.period_from, periodTo: body.period_to });
      const written = journals.filter((one) => one.entries.length > 0);
      const countWhere = (isSuch: (entry: JournalEntry) => boolean) =>
        written.filter((one) => one.entries.some(isSuch)).length;
      return {
        tax_export_id: taxExportId,
        csv_files:
          entries.length > 0 ? [Buffer.from(taxCsvFileOf(entries)).toString('base64')] : [],
        included_settlement_count: written.length,
        settlement_count_without_selected_date_kind: settlementsWithoutDate(
          settlements,
          body.date_kind,
        ).length,
        settlement_ids_without_journal: inPeriod
          .filter(isWithoutAmounts)
          .map(({ settlementId }) => settlementId),
        overlapping_tax_exports: overlapping.map((one) => ({
          tax_export_id: one.taxExportId,
          period_from: one.periodFrom,
          period_to: one.periodTo,
        })),
        description_max_length: maxDescriptionLength,
        shortened_description_settlement_count: countWhere(
          ({ description }) => description.shortenedFields.length > 0,
        ),
        omitted_description_field_settlement_count: countWhere(
          ({ description }) => description.omittedFields.length > 0,
        ),
        omitted_description_fields: DESCRIPTION_FIELDS.flatMap(({ field_code }) => {
          const lacking = written.filter((one) =>
            one.entries.some(({ description }) => description.omittedFields.includes(field_code)),
          );
          const [example] = lacking;
          if (!example) return [];
          return {
            field_code,
            settlement_count: lacking.length,
            example_platform_code: example.settlement.platformCode,
            example_product_name: example.settlement.productName,
          };
        }),
        removed_unencodable_character_settlement_count: countWhere(
          ({ description }) => description.hasRemovedCharacters,
        ),
        option_fee_settlement_count: withOptionFee.length,
        option_fee_handling: handling,
        option_fee_ledger_account_name: optionFeeAccountName,
        sales_settlement_count_without_ordered_date: written.filter(
          ({ settlement }) => settlement.kind === 'SALE' && settlement.dates.ordered === null,
        ).length,
      };
    },
  ),
];

function isUsable(name: string, maxLength: number): boolean {
  const foreign = charactersOutsideShiftJis(name);
  return name !== '' && lengthOf(name) <= maxLength && foreign.length === 0;
}

function isWithoutAmounts(settlement: Settlement): boolean {
  return (
    settlement.grossAmount === 0 &&
    settlement.feeAmount === 0 &&
    settlement.sellerShippingAmount === 0 &&
    settlement.optionFeeAmount === 0 &&
    settlement.donationAmount === 0
  );
}

/** A template may only turn out too long with the name of a marketplace in it. */
function tooLongNameIn(
  entries: readonly JournalEntry[],
  maxLength: number,
): RefusalDetails['too_long_journal_line_name'] {
  for (const { ledgerAccountName, role, subAccountName } of entries.flatMap((one) => [
    one.debit,
    one.credit,
  ])) {
    const names = {
      LEDGER_ACCOUNT_NAME: ledgerAccountName,
      SUB_ACCOUNT_TEMPLATE: subAccountName,
    } as const;
    for (const setting_field of ['LEDGER_ACCOUNT_NAME', 'SUB_ACCOUNT_TEMPLATE'] as const) {
      const excess = lengthOf(names[setting_field]) - maxLength;
      if (excess <= 0) continue;
      return {
        journal_line_role: role,
        setting_field,
        max_length: maxLength,
        excess_character_count: excess,
      };
    }
  }
  return null;
}
