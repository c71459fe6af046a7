import {
  type SettingValuesSummary,
  settingValuesSummaryOf,
} from '#screens/catalogue/choices/settingValueText.ts';
import { SummaryPlacement, SummaryTone } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import type { VariationStock } from '#screens/catalogue/product/detailSectionValues.ts';
import { AiGenerationState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail, ProductVariation } from '#screens/catalogue/product/productDetail.ts';
import type { OrganizationSectionValues } from '#screens/catalogue/product/productOrganization.ts';
import { productCommonShippingValuesOf } from '#screens/catalogue/product/shippingValues.ts';

type SummarizedVariation = Pick<ProductVariation, 'stock' | 'skuCode' | 'apparentStockQuantity'> &
  Partial<Pick<ProductVariation, 'name'>>;

export function stockAndVariationsSummaryOf(variations: readonly SummarizedVariation[]): string {
  const apparentStocks = variations.flatMap((one) => one.apparentStockQuantity ?? []);
  const [variation, ...furtherVariations] = variations;
  if (variation && furtherVariations.length === 0) {
    const { name, skuCode } = variation;
    return joined([
      `在庫 ${variation.stock}`,
      skuCode ? `SKU ${skuCode}` : name || '種類なし',
      ...apparentStocks.map((stock) => `見かけの在庫 ${stock}`),
    ]);
  }
  const partText =
    apparentStocks.length < variations.length ? `（${apparentStocks.length} 種類だけ）` : '';
  return joined([
    `在庫 計 ${sumOf(variations.map((one) => one.stock))}`,
    `種類 ${variations.length}`,
    ...(apparentStocks.length > 0 ? [`見かけの在庫 計 ${sumOf(apparentStocks)}${partText}`] : []),
  ]);
}

export function stockAndVariationsSummaryPlacementOf(
  variations: readonly Pick<SummarizedVariation, 'apparentStockQuantity'>[],
  isPhoneWidth: boolean,
): SummaryPlacement {
  const hasApparentStock = variations.some((one) => typeof one.apparentStockQuantity === 'number');
  return isPhoneWidth && hasApparentStock
    ? SummaryPlacement.BELOW_LABEL_ON_NARROW
    : SummaryPlacement.BESIDE_LABEL;
}

export function apparentStockFoldSummaryOf(
  variationStocks: readonly Pick<
    VariationStock,
    'name' | 'apparentStockQuantity' | 'detailedAllocation'
  >[],
): string {
  if (variationStocks.every((one) => one.apparentStockQuantity === null)) {
    return '未設定（在庫に合わせて出します）';
  }
  const texts = variationStocks.map(({ name, apparentStockQuantity, detailedAllocation }) => {
    const detailText = detailedAllocation.isEnabled ? '（詳細設定）' : '';
    const text =
      apparentStockQuantity === null ? '未設定' : `${apparentStockQuantity}${detailText}`;
    return variationStocks.length === 1 ? text : `${name ?? '（種類名なし）'} ${text}`;
  });
  return joined(texts);
}

export function organizationSummaryOf({
  isPinned,
  tagNames,
  memo,
}: Pick<OrganizationSectionValues, 'isPinned' | 'tagNames' | 'memo'>): string {
  const memoLine = memo
    .trim()
    .split(/[\r\n]/, 1)[0]
    ?.trim();
  return joined([
    ...(isPinned ? ['ピン留め'] : []),
    tagNames.length === 0 ? 'タグなし' : `タグ ${tagNames.length}`,
    memoLine ? `メモ「${shortened(memoLine, 12)}」` : 'メモなし',
  ]);
}

export function productDescriptionSummaryOf({
  aiGenerationState,
  description,
}: Pick<ProductDetail, 'aiGenerationState' | 'description'>): {
  readonly text: string;
  readonly tone: SummaryTone;
} {
  if (aiGenerationState === AiGenerationState.RUNNING) {
    return { text: 'AI で作っています…', tone: SummaryTone.PLAIN };
  }
  const text = description.replace(/\s+/g, ' ').trim();
  return text === ''
    ? { text: '未設定', tone: SummaryTone.ATTENTION }
    : { text: shortened(text, 50), tone: SummaryTone.PLAIN };
}

/** Takes the values as the seller sees them, also those that are still being saved. */
export function productShippingSummaryOf(
  ...settings: Parameters<typeof productCommonShippingValuesOf>
): SettingValuesSummary {
  return settingValuesSummaryOf(productCommonShippingValuesOf(...settings));
}

function joined(texts: readonly string[]): string {
  return texts.join('・');
}

function sumOf(numbers: readonly number[]): number {
  return numbers.reduce((total, one) => total + one, 0);
}

/** In code points. */
function shortened(text: string, length: number): string {
  const characters = Array.from(text);
  return characters.length > length ? `${characters.slice(0, length).join('')}…` : text;
}
