import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  OriginPriceSource,
  type PriceChangeLine,
  type PriceChangeSummary,
} from './priceChangeConfirmation.ts';
import { type LineInput, readLinePrice } from './priceChangeLineInput.ts';

export const PRICE_CHANGE_CONFIRMATION_TITLE = 'フリマごとの価格の確認';

export const ORIGIN_PRICE_NAMES: Readonly<Record<OriginPriceSource, string>> = {
  [OriginPriceSource.BASE_PRICE]: '基準価格',
  [OriginPriceSource.VARIATION_PRICE]: '種類の価格',
};

export function currentPriceTextOf({ originPrice, platformPrice }: PriceChangeLine): string {
  return `今の価格 ${formatYen(platformPrice ?? originPrice)}`;
}

export function priceChangeDescriptionOf({
  variationName,
  priceBefore,
  priceAfter,
}: PriceChangeSummary): string {
  const owner = variationName === null ? '' : `「${variationName}」の`;
  return `${owner}価格を ${formatYen(priceBefore)} から ${formatYen(priceAfter)} に変更します。\nフリマごとの価格を確認して、保存してください。`;
}

/** Null where the marketplace gets a price of its own. */
export function originPriceNoteOf(line: PriceChangeLine, input: LineInput): string | null {
  const reading = readLinePrice(input);
  return reading.isReadable && reading.price === line.newOriginPrice
    ? `${ORIGIN_PRICE_NAMES[line.originPriceSource]}と同じ`
    : null;
}
