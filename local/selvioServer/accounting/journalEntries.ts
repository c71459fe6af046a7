import { PLATFORMS } from '../masters/platforms.ts';
import { variationsInUse } from '../products/product.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import { type FieldValues, type FilledTemplate, fillTemplate } from './journalTemplates.ts';
import { type DateKind, dateOf } from './settlementFigures.ts';
import type { SettlementMatch } from './settlementMatches.ts';
import type { Payout, Settlement } from './settlements.ts';
import type { JournalLineRole, LineSettings, LineTexts, NameKind } from './taxCsvSettings.ts';

type JournalAccount = {
  readonly role: JournalLineRole;
  readonly ledgerAccountName: string;
  readonly subAccountName: string;
  readonly taxCategory: string;
};

/** Both sides have the one amount, so no file can be out of balance. */
export type JournalEntry = {
  /** In Japan. */
  readonly date: string;
  readonly debit: JournalAccount;
  readonly credit: JournalAccount;
  readonly amount: number;
  readonly description: FilledTemplate;
  readonly orderedDate: string;
  readonly names: ReadonlyMap<NameKind, string>;
};

export type JournalRules = {
  readonly settings: SellerSettings;
  readonly lines: LineSettings;
  readonly maxDescriptionLength: number | null;
  readonly dateKind: DateKind;
  /** Null where option fees are left out. */
  readonly optionFeeAccountName: string | null;
};

/** None where all amounts are 0, or the seller has their lines left out. */
export function entriesOfSettlement(
  rules: JournalRules,
  settlement: Settlement,
  match: SettlementMatch,
): readonly JournalEntry[] {
  const { lines, optionFeeAccountName } = rules;
  const amountByRole = {
    SALES: settlement.grossAmount,
    FEE: settlement.feeAmount,
    SHIPPING: settlement.sellerShippingAmount,
    DONATION: settlement.donationAmount,
  };
  const parts: { role: JournalLineRole; amount: number; texts: LineTexts }[] = lines.lines
    .filter(({ isOutput }) => isOutput)
    .map((texts) => ({ role: texts.role, amount: amountByRole[texts.role], texts }));
  const ofFees = lines.lines.find(({ role }) => role === 'FEE');
  if (optionFeeAccountName !== null && ofFees) {
    const texts = { ...ofFees, ledgerAccountName: optionFeeAccountName };
    parts.push({ role: 'OPTION_FEE', amount: settlement.optionFeeAmount, texts });
  }
  const values = valuesOf(settlement, match);
  return parts
    .filter(({ amount }) => amount !== 0)
    .map(({ amount, role, texts }) => {
      const own = accountOf(rules, role, texts, values);
      const receivable = accountOf(rules, 'RECEIVABLE', lines.receivableLine, values);
      // Income stands on the right, costs on the left. What is taken back stands the other way round.
      const isOwnCredited = (role === 'SALES') === (settlement.kind === 'SALE');
      return {
        date: dateOf(settlement, rules.dateKind) ?? '',
        debit: isOwnCredited ? receivable : own,
        credit: isOwnCredited ? own : receivable,
        amount,
        description: fillTemplate(texts.descriptionTemplate, values, rules.maxDescriptionLength),
        orderedDate: values.ordered_date ?? '',
        names: new Map(texts.nameChoices.map((one) => [one.nameKind, one.name])),
      };
    });
}

/** What a marketplace has kept for a transfer to the bank. */
export function entryOfPayout(rules: JournalRules, payout: Payout): JournalEntry {
  const { payoutFeeLine, receivableLine } = rules.lines;
  const values = { platform_name: PLATFORMS[payout.platformCode].name };
  return {
    date: payout.date,
    debit: accountOf(rules, 'PAYOUT_FEE', payoutFeeLine, values),
    credit: accountOf(rules, 'RECEIVABLE', receivableLine, values),
    amount: payout.feeAmount,
    description: fillTemplate(
      payoutFeeLine.descriptionTemplate,
      values,
      rules.maxDescriptionLength,
    ),
    orderedDate: '',
    names: new Map(payoutFeeLine.nameChoices.map((one) => [one.nameKind, one.name])),
  };
}

function accountOf(
  { settings }: JournalRules,
  role: JournalLineRole,
  texts: Pick<LineTexts, 'ledgerAccountName' | 'subAccountTemplate'>,
  values: FieldValues,
): JournalAccount {
  const isTaxed = settings.isTaxableBusiness && role !== 'RECEIVABLE' && role !== 'DONATION';
  const taxCategory = role === 'SALES' ? '課税売上 10%' : '課税仕入 10%';
  return {
    role,
    ledgerAccountName: texts.ledgerAccountName,
    subAccountName: fillTemplate(texts.subAccountTemplate, values, null).text,
    taxCategory: isTaxed ? taxCategory : '対象外',
  };
}

function valuesOf(
  settlement: Settlement,
  { isProductCertain, products }: SettlementMatch,
): FieldValues {
  const [product] = isProductCertain ? products : [];
  return {
    ordered_date: settlement.dates.ordered?.replaceAll('-', '/') ?? '',
    platform_name: PLATFORMS[settlement.platformCode].name,
    sale_reference_id: settlement.saleReferenceId,
    product_name: settlement.productName ?? product?.name ?? '',
    settlement_kind: settlement.kind === 'SALE' ? '売上' : '取消',
    sku_code: product
      ? (variationsInUse(product).find(({ skuCode }) => skuCode !== null)?.skuCode ?? '')
      : '',
    product_tags: product?.tagNames.join(' ') ?? '',
    product_memo: product?.memo ?? '',
  };
}
