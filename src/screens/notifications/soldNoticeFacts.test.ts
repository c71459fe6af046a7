import { expect, test } from 'vitest';
import {
  type SoldNotice,
  SoldNoticePlatformState,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { soldNoticeFactsOf } from './soldNoticeFacts.ts';

const MERCARI = { platformCode: 'MERCARI', platformName: 'メルカリ' };
const RAKUMA = { platformCode: 'RAKUMA', platformName: 'ラクマ' };
const EBAY = { platformCode: 'EBAY', platformName: 'eBay' };

const notice: SoldNotice = {
  soldPrice: 12_800,
  currency: 'JPY',
  stockBeforeSale: null,
  stockAfterSale: 0,
  platformStates: [],
};

test.each<[Partial<SoldNotice>, string | null, string | null]>([
  [{}, '¥12,800', '在庫 0'],
  [{ soldPrice: null, stockBeforeSale: 2, stockAfterSale: 1 }, '売れた価格は確認中', '在庫 2 → 1'],
  [{ currency: null, stockAfterSale: null }, null, null],
])('%o is told as %s and %s', (changes, priceText, stockText) => {
  expect(soldNoticeFactsOf({ ...notice, ...changes }, [])).toMatchObject({ priceText, stockText });
});

test('every marketplace has its mark, and a withdrawal that fails is told in words too', () => {
  const platformStates = [
    { ...EBAY, state: SoldNoticePlatformState.WITHDRAWN_BY_SALE },
    { ...RAKUMA, state: SoldNoticePlatformState.WITHDRAWAL_FAILING },
  ];
  const { failureTexts, marks } = soldNoticeFactsOf({ ...notice, platformStates }, [
    MERCARI,
    RAKUMA,
  ]);
  expect(marks.map(({ platform, stateText }) => `${platform.platformName}: ${stateText}`)).toEqual([
    'メルカリ: 出品先にしていない',
    'ラクマ: 販売中・要対応',
    'eBay: 取り下げ済み',
  ]);
  expect(failureTexts).toEqual(['ラクマの取り下げができませんでした']);
});
