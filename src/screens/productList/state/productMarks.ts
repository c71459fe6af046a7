import { StatusColor } from '#screens/catalogue/lists/statusColor.ts';
import { AiGenerationState } from '#screens/catalogue/product/listingStateEnums.ts';
import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';

export enum ProductMark {
  /** Chosen for a marketplace, but never listed there. */
  LISTING_MISSED = 'LISTING_MISSED',
  AI_GENERATION_RUNNING = 'AI_GENERATION_RUNNING',
  AI_GENERATION_FAILED = 'AI_GENERATION_FAILED',
}

export function productMarkColorOf(mark: ProductMark): StatusColor {
  switch (mark) {
    case ProductMark.LISTING_MISSED:
      return StatusColor.AMBER;
    case ProductMark.AI_GENERATION_RUNNING:
      return StatusColor.GRAY;
    case ProductMark.AI_GENERATION_FAILED:
      return StatusColor.RED;
  }
}

export function productMarksInCardOf({
  isListingMissed,
}: Pick<ProductRow, 'isListingMissed'>): readonly ProductMark[] {
  return isListingMissed ? [ProductMark.LISTING_MISSED] : [];
}

export function isAnyProductAiGenerating(
  products: readonly Pick<ProductRow, 'aiGenerationState'>[],
): boolean {
  return products.some((product) => product.aiGenerationState === AiGenerationState.RUNNING);
}

/** A product stands in several tabs at once; the first of these says most about it. */
export function productOverallStateOf(tabs: readonly ProductListTab[]): ProductListTab | null {
  return OVERALL_STATES.find((tab) => tabs.includes(tab)) ?? null;
}

const OVERALL_STATES = [
  ProductListTab.TRASH,
  ProductListTab.ON_SALE,
  ProductListTab.RESERVED,
  ProductListTab.UNLISTED,
  ProductListTab.OUT_OF_STOCK,
];

export function productOverallStateColorOf(overallState: ProductListTab): StatusColor {
  return overallState === ProductListTab.ON_SALE ? StatusColor.GREEN : StatusColor.GRAY;
}
