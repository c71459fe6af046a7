import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  type PriceRangeProblem,
  PriceRangeSide,
} from '#screens/catalogue/fields/priceFieldPolicy.ts';

export function priceRangeProblemText(
  problem: Omit<PriceRangeProblem, 'listingSwitchId' | 'platformCode'>,
): string {
  const { platformName, finalPrice, side, differenceYen } = problem;
  const difference = formatYen(differenceYen);
  return `${platformName}: ${formatYen(finalPrice)}${
    side === PriceRangeSide.BELOW_MINIMUM
      ? ` は最低価格に ${difference} 足りません`
      : ` は上限を ${difference} 超えています`
  }`;
}
