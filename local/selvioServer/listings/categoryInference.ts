import { createHash } from 'node:crypto';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import type { ListingSetting } from './listing.ts';
import { listingFieldsToSendOf, pageContentOf } from './pageContent.ts';

export type CategoryInferenceInput = {
  readonly hash: string;
  readonly imagePaths: readonly string[];
  readonly title: string | null;
};

/** What the marketplace suggests a category from. Null where it suggests none, or has nothing to go by. */
export function categoryInferenceInputOf(
  product: Product,
  setting: ListingSetting,
  settings: SellerSettings,
): CategoryInferenceInput | null {
  const kind = PLATFORMS[setting.platformCode].categoryInferenceKind;
  if (kind === 'NONE') return null;
  const { photos, title } = pageContentOf(product, setting, [], settings);
  const imagePaths = kind === 'IMAGE' ? photos.map(({ path }) => path) : [];
  if (imagePaths.length === 0 && title.trim() === '') return null;
  const input = { imagePaths, title: kind === 'TITLE' ? title : null };
  const hash = createHash('sha256').update(JSON.stringify(input)).digest('hex').slice(0, 32);
  return { ...input, hash };
}

export type CategoryInferenceDecision =
  | 'NO_INFERENCE_ROUTE'
  | 'HAS_CATEGORY'
  | 'NO_INFERENCE_INPUT'
  | 'NOT_INFERRED_YET'
  | 'INPUT_CHANGED'
  | 'NO_CANDIDATES_FOR_SAME_INPUT'
  | 'HAS_CANDIDATES';

/** Asked once for each input, as long as nobody has chosen a category. */
export function categoryInferenceDecisionOf(
  product: Product,
  setting: ListingSetting,
  settings: SellerSettings,
): CategoryInferenceDecision {
  const { categoryInference, platformCode } = setting;
  if (PLATFORMS[platformCode].categoryInferenceKind === 'NONE') return 'NO_INFERENCE_ROUTE';
  if ((listingFieldsToSendOf(setting, settings).category_id ?? '') !== '') return 'HAS_CATEGORY';
  const input = categoryInferenceInputOf(product, setting, settings);
  if (!input) return 'NO_INFERENCE_INPUT';
  if (!categoryInference) return 'NOT_INFERRED_YET';
  if (categoryInference.inputHash !== input.hash) return 'INPUT_CHANGED';
  return categoryInference.categoryIds.length > 0
    ? 'HAS_CANDIDATES'
    : 'NO_CANDIDATES_FOR_SAME_INPUT';
}
