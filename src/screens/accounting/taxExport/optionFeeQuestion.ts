import type {
  TaxExportRefusalDetail,
  TaxExportRequest,
} from '#screens/catalogue/accounting/taxExportRequest.ts';
import { OptionFeeHandling } from '#screens/catalogue/accountingEnums.ts';
import { textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import {
  type NamedPlatform,
  PLATFORM_FALLBACK_NAME,
  platformsInSellerOrder,
} from '#screens/catalogue/platforms/platformNames.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { RefusedServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { moneyTextOf } from '../settlements/moneyText.ts';

/** The settlements of the period that hold a fee for an option of the marketplace. */
export type OptionFeeQuestion = {
  readonly settlementCount: number;
  /** The server may name only some of them. */
  readonly settlements: TaxExportRefusalDetail['optionFeeSettlements'];
};

export type OptionFeeChoice = {
  readonly optionFeeHandling: OptionFeeHandling;
  readonly ledgerAccountName: string;
};

export type OptionFeeDecision = Pick<
  TaxExportRequest,
  'optionFeeHandling' | 'optionFeeLedgerAccountName'
>;

export type OptionFeeQuestionView = {
  readonly leadText: string;
  readonly lines: readonly {
    readonly platform: NamedPlatform;
    readonly dateText: string;
    readonly productName: string;
    readonly amountText: string;
  }[];
  readonly moreSettlementsText: string | null;
};

export const INITIAL_OPTION_FEE_CHOICE: OptionFeeChoice = {
  optionFeeHandling: OptionFeeHandling.OUTPUT_TO_LEDGER_ACCOUNT,
  ledgerAccountName: '',
};

type Refusal = RefusedServerAnswer<TaxExportRefusalDetail>;

export function optionFeeQuestionOf({
  optionFeeSettlementCount,
  optionFeeSettlements,
  refusalReason,
}: Refusal): OptionFeeQuestion | null {
  return refusalReason === 'OPTION_FEE_HANDLING_NOT_CHOSEN'
    ? { settlementCount: optionFeeSettlementCount, settlements: optionFeeSettlements }
    : null;
}

export function optionFeeRefusalNoticeOf({
  errorNumber,
  refusalReason,
}: Refusal): CustomerNotice | null {
  if (refusalReason !== 'OPTION_FEE_LEDGER_ACCOUNT_NAME_UNUSABLE') return null;
  const text =
    'この勘定科目の名前は申告ソフトで使えません。文字数を減らすか、使えない文字を外してください。';
  return { text, errorNumber };
}

export function describeOptionFeeQuestion(
  { settlementCount, settlements }: OptionFeeQuestion,
  platforms: readonly NamedPlatform[],
): OptionFeeQuestionView {
  const lines = settlements.map((settlement) => ({
    platform: platforms.find(({ platformCode }) => platformCode === settlement.platformCode) ?? {
      platformCode: settlement.platformCode,
      platformName: PLATFORM_FALLBACK_NAME,
      displayOrder: Number.MAX_SAFE_INTEGER,
    },
    dateText: settlement.occurredOn.split('-').slice(1).map(Number).join('/'),
    productName: settlement.productName ?? '商品名なし',
    amountText: moneyTextOf(settlement.optionFeeAmount, 'JPY'),
  }));
  const names = new Set(
    platformsInSellerOrder(lines.map(({ platform }) => platform)).map(
      ({ platformName }) => platformName,
    ),
  );
  const unlistedCount = settlementCount - lines.length;
  return {
    leadText: `この期間に、${[...names].join('・')}のオプションの手数料（集荷料・データ消去など）がある売上が ${settlementCount} 件あります。出力のしかたを選んでください。`,
    lines,
    moreSettlementsText: unlistedCount > 0 ? `ほか ${unlistedCount} 件` : null,
  };
}

export function optionFeeDecisionOf(
  { ledgerAccountName, optionFeeHandling }: OptionFeeChoice,
  maxLength: number | null,
):
  | { readonly isDecided: true; readonly decision: OptionFeeDecision }
  | { readonly isDecided: false; readonly unconfirmableReason: string } {
  if (optionFeeHandling === OptionFeeHandling.NOT_OUTPUT) {
    return { isDecided: true, decision: { optionFeeHandling, optionFeeLedgerAccountName: null } };
  }
  const name = ledgerAccountName.trim();
  if (name === '') {
    return { isDecided: false, unconfirmableReason: '勘定科目を入力してください。' };
  }
  if (maxLength !== null && textLengthOf(name) > maxLength) {
    const unconfirmableReason = `勘定科目が ${maxLength} 字を超えているため、出力できません。`;
    return { isDecided: false, unconfirmableReason };
  }
  return { isDecided: true, decision: { optionFeeHandling, optionFeeLedgerAccountName: name } };
}
