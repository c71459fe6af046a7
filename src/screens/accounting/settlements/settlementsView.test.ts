import { expect, test } from 'vitest';
import { SettlementKind } from '#screens/catalogue/accountingEnums.ts';
import {
  EDGE_ACCOUNTING_BODY,
  EMPTY_ACCOUNTING_BODY,
  sampleSettlement,
  TYPICAL_ACCOUNTING_BODY,
} from '../sampleAccountingScreen.ts';
import { SAMPLE_PLATFORMS } from '../taxCsv/sampleTaxCsvSettings.ts';
import { moneyTextOf } from './moneyText.ts';
import { describePeriodTotalCards } from './periodTotalCards.ts';
import { describeAccountingSettlements } from './settlementsView.ts';

test.each([
  [-120_000, 'JPY', '-¥120,000'],
  [-1250, 'USD', '-12.50 USD'],
  [5, 'USD', '0.05 USD'],
  [1_234_567_890, 'KWD', '1,234,567.890 KWD'],
  // More digits than a division by 100 keeps.
  [9_007_199_254_740_991, 'USD', '90,071,992,547,409.91 USD'],
  [100, 'not a code', '1.00 not a code'],
])('%i in %s is %s', (amount, currency, text) => {
  expect(moneyTextOf(amount, currency)).toBe(text);
});

test.each([
  [{ reversedSettlementId: 7, isReversalWithoutOriginalSale: true }, '元の売上が見つかりません'],
  [{ reversedSettlementId: 7 }, '売上 #7 の取消'],
  [{ reversalSettlementIds: [12, 15] }, '取消 #12・#15 で打ち消されています'],
  [{}, null],
])('what cancels what: %j', (changes, reversalNote) => {
  const settlements = [sampleSettlement(1, changes)];
  const view = describeAccountingSettlements({ ...TYPICAL_ACCOUNTING_BODY, settlements }, []);
  expect(view.settlementLines).toMatchObject([{ reversalNote }]);
});

test('a marketplace pays in the currency of its totals, else in yen', () => {
  const view = describeAccountingSettlements(
    {
      ...EMPTY_ACCOUNTING_BODY,
      settlements: [
        sampleSettlement(1, { platformCode: 'EBAY', grossAmount: 1250 }),
        sampleSettlement(2, { settlementKind: SettlementKind.REVERSAL, grossAmount: -1250 }),
      ],
      platformTotals: EDGE_ACCOUNTING_BODY.platformTotals.map((total) => ({
        ...total,
        platformCode: 'EBAY',
        currency: 'USD',
      })),
    },
    [],
  );
  expect(view.settlementLines.map(({ amountTexts }) => amountTexts.grossText)).toEqual([
    '12.50 USD',
    '-¥1,250',
  ]);
});

test('totals of two currencies stand side by side, and tell what they lack', () => {
  const view = describeAccountingSettlements(EDGE_ACCOUNTING_BODY, SAMPLE_PLATFORMS);
  expect(view.settlementsWithoutDateKindText).toBe(
    '取引完了日がまだ無いラクマの明細が 3 件あり、取引完了日の後に合計に入ります。選んだ日付が無い明細が 2 件あり、一覧と合計に入っていません',
  );
  const [gross] = describePeriodTotalCards(view).cards;
  expect(gross?.figures).toEqual([
    { label: '合計（円）', text: '¥17,600' },
    { label: '合計（USD）', text: '176.00 USD' },
  ]);
  const empty = describePeriodTotalCards(describeAccountingSettlements(EMPTY_ACCOUNTING_BODY, []));
  expect(empty.cards[0]).toMatchObject({ figures: [{ label: null, text: '—' }], notes: [] });
});
