import type {
  AccountingScreenBody,
  AccountingSettlement,
  CurrencyTotal,
  SettlementAmounts,
} from '#screens/catalogue/accounting/accountingScreenBody.ts';
import {
  ProductMatchState,
  SaleMatchState,
  SettlementKind,
} from '#screens/catalogue/accountingEnums.ts';
import { japanDateTextOf } from '#screens/catalogue/fields/japanCalendar.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { settlementDateKindLabelOf } from '../periods/accountingPeriod.ts';
import { moneyTextOf } from './moneyText.ts';

export type AmountTexts = {
  readonly grossText: string;
  readonly feeText: string;
  readonly sellerShippingText: string;
  readonly optionFeeText: string;
  readonly donationText: string;
  readonly netText: string;
};

export type SettlementLineView = {
  readonly settlementId: number;
  readonly platformName: string;
  readonly kindText: string;
  readonly isReversal: boolean;
  readonly occurredOnText: string;
  readonly productNameText: string;
  readonly quantityText: string | null;
  /** What a reversal cancels, or what has cancelled the sale. */
  readonly reversalNote: string | null;
  readonly amountTexts: AmountTexts;
  readonly saleText: string;
  readonly productColumn: {
    /** Null when the product is certain. */
    readonly stateText: string | null;
    readonly products: AccountingSettlement['productMatch']['products'];
  };
};

export type TotalLineView = {
  /** A marketplace's code, or a currency's. */
  readonly totalId: string;
  readonly label: string;
  readonly settlementCountText: string;
  readonly amountTexts: AmountTexts;
};

export type AccountingSettlementsView = {
  readonly settlementLines: readonly SettlementLineView[];
  readonly platformTotalLines: readonly TotalLineView[];
  readonly currencyTotalLines: readonly TotalLineView[];
  /** Tells of settlements that the totals lack. */
  readonly settlementsWithoutDateKindText: string | null;
};

type Platforms = readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[];

export function describeAccountingSettlements(
  body: AccountingScreenBody,
  platforms: Platforms,
): AccountingSettlementsView {
  const currencies = new Map(
    body.platformTotals.map(({ currency, platformCode }) => [platformCode, currency]),
  );
  return {
    settlementLines: body.settlements.map((settlement) =>
      settlementLineOf(settlement, currencies.get(settlement.platformCode) ?? 'JPY', platforms),
    ),
    platformTotalLines: body.platformTotals.map((total) =>
      totalLineOf(
        total,
        `${total.platformCode} ${total.currency}`,
        platformNameOf(total.platformCode, platforms),
      ),
    ),
    currencyTotalLines: body.currencyTotals.map((total) =>
      totalLineOf(
        total,
        total.currency,
        total.currency === 'JPY' ? '合計（円）' : `合計（${total.currency}）`,
      ),
    ),
    settlementsWithoutDateKindText: settlementsWithoutDateKindTextOf(body, platforms),
  };
}

function settlementLineOf(
  settlement: AccountingSettlement,
  currency: string,
  platforms: Platforms,
): SettlementLineView {
  const isReversal = settlement.settlementKind === SettlementKind.REVERSAL;
  return {
    settlementId: settlement.settlementId,
    platformName: platformNameOf(settlement.platformCode, platforms),
    kindText: isReversal ? '取消' : '売上',
    isReversal,
    occurredOnText: japanDateTextOf(settlement.occurredAt, '/'),
    productNameText: settlement.productName ?? '商品名なし',
    quantityText: settlement.quantity === null ? null : `${settlement.quantity} 点`,
    reversalNote: reversalNoteOf(settlement),
    amountTexts: amountTextsOf(settlement, currency),
    saleText: saleTextOf(settlement),
    productColumn: {
      stateText: TEXT_BY_PRODUCT_MATCH_STATE[settlement.productMatch.productMatchState],
      products: settlement.productMatch.products,
    },
  };
}

function totalLineOf(total: CurrencyTotal, totalId: string, label: string): TotalLineView {
  return {
    totalId,
    label,
    settlementCountText: `${total.settlementCount} 件`,
    amountTexts: amountTextsOf(total, total.currency),
  };
}

function amountTextsOf(amounts: SettlementAmounts, currency: string): AmountTexts {
  return {
    grossText: moneyTextOf(amounts.grossAmount, currency),
    feeText: moneyTextOf(amounts.feeAmount, currency),
    sellerShippingText: moneyTextOf(amounts.sellerShippingAmount, currency),
    optionFeeText: moneyTextOf(amounts.optionFeeAmount, currency),
    donationText: moneyTextOf(amounts.donationAmount, currency),
    netText: moneyTextOf(amounts.netAmount, currency),
  };
}

function reversalNoteOf({
  isReversalWithoutOriginalSale,
  reversalSettlementIds,
  reversedSettlementId,
}: AccountingSettlement): string | null {
  if (isReversalWithoutOriginalSale) return '元の売上が見つかりません';
  if (reversedSettlementId !== null) return `売上 #${reversedSettlementId} の取消`;
  if (reversalSettlementIds.length === 0) return null;
  return `取消 ${reversalSettlementIds.map((id) => `#${id}`).join('・')} で打ち消されています`;
}

function saleTextOf({ saleMatch: { sales, saleMatchState } }: AccountingSettlement): string {
  const [sale] = sales;
  switch (saleMatchState) {
    case SaleMatchState.MATCHED:
      return sale ? `売却 ${japanDateTextOf(sale.soldAt, '/')}` : '売却';
    case SaleMatchState.MULTIPLE_CANDIDATES:
      return `候補が複数（${sales.length} 件）`;
    case SaleMatchState.SALE_NOT_RECORDED:
      return '売却の記録なし';
  }
}

const TEXT_BY_PRODUCT_MATCH_STATE: Readonly<Record<ProductMatchState, string | null>> = {
  [ProductMatchState.MATCHED]: null,
  [ProductMatchState.NOT_MATCHED]: '突合なし',
  [ProductMatchState.CANDIDATES]: '候補',
};

function settlementsWithoutDateKindTextOf(
  { settlementsWithoutDateKindCount, settlementsWithoutSalesDate }: AccountingScreenBody,
  platforms: Platforms,
): string | null {
  let restCount = settlementsWithoutDateKindCount;
  const sentences = settlementsWithoutSalesDate.flatMap(
    ({ platformCode, salesDateKind, settlementCount }) => {
      if (salesDateKind === null) return [];
      restCount -= settlementCount;
      const date = settlementDateKindLabelOf(salesDateKind);
      const platformName = platformNameOf(platformCode, platforms);
      return `${date}がまだ無い${platformName}の明細が ${settlementCount} 件あり、${date}の後に合計に入ります。`;
    },
  );
  if (restCount > 0) {
    sentences.push(`選んだ日付が無い明細が ${restCount} 件あり、一覧と合計に入っていません`);
  }
  return sentences.join('') || null;
}
