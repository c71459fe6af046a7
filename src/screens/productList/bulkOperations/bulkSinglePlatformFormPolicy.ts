import {
  type ShippingMethodChange,
  ShippingMethodChoice,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type { BulkItemsPlanItem } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { categoryTextsOf } from '#screens/catalogue/categories/categoryPaths.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import type { AutoRelistChoice } from '#screens/catalogue/product/autoRelist.ts';
import {
  FORM_AWAITING_CHOICE,
  type FormReading,
  readForm,
  refusedForm,
} from './bulkOperationOrder.ts';

// These settings differ from marketplace to marketplace, so each change is about one of them.

type OfPlatform<Chosen> = { readonly platformCode: string | null } & Chosen;
type ReadOfPlatform<Read> = FormReading<{ readonly platformCode: string } & Read>;

export type CategoryForm = OfPlatform<{ readonly categoryId: string | null }>;

export type ShippingMethodForm = OfPlatform<{
  readonly choice: ShippingMethodChoice;
  readonly shippingMethod: string | null;
}>;

export type OnOffChoice = Exclude<AutoRelistChoice, AutoRelistChoice.INHERIT>;

export type AutoRelistForm = OfPlatform<{ readonly autoRelistChoice: OnOffChoice | null }>;

export type AdoptForm = OfPlatform<{ readonly uncheckedProductIds: readonly number[] }>;

export function readCategoryForm({
  categoryId,
  platformCode,
}: CategoryForm): ReadOfPlatform<{ readonly categoryId: string }> {
  if (platformCode === null) return NO_PLATFORM;
  return categoryId === null ? FORM_AWAITING_CHOICE : readForm({ platformCode, categoryId });
}

export function readShippingMethodForm({
  choice,
  platformCode,
  shippingMethod: method,
}: ShippingMethodForm): ReadOfPlatform<{ readonly shippingMethod: ShippingMethodChange }> {
  if (platformCode === null) return NO_PLATFORM;
  if (choice === ShippingMethodChoice.INHERIT) {
    return readForm({ platformCode, shippingMethod: { choice } });
  }
  return method === null
    ? FORM_AWAITING_CHOICE
    : readForm({ platformCode, shippingMethod: { choice, method } });
}

export function readAutoRelistForm({
  autoRelistChoice,
  platformCode,
}: AutoRelistForm): ReadOfPlatform<{ readonly autoRelistChoice: OnOffChoice }> {
  if (platformCode === null) return NO_PLATFORM;
  return autoRelistChoice === null
    ? FORM_AWAITING_CHOICE
    : readForm({ platformCode, autoRelistChoice });
}

export function readAdoptForm({
  platformCode,
  uncheckedProductIds,
}: AdoptForm): ReadOfPlatform<Pick<AdoptForm, 'uncheckedProductIds'>> {
  return platformCode === null ? NO_PLATFORM : readForm({ platformCode, uncheckedProductIds });
}

export function adoptedCategoryTextsOf(
  adoptedCategory: BulkItemsPlanItem['adoptedCategory'],
): ReturnType<typeof categoryTextsOf> {
  return adoptedCategory
    ? categoryTextsOf(adoptedCategory.categoryId, adoptedCategory.categoryPath)
    : { label: '入るカテゴリが分かりません', fullPathText: null };
}

const NO_PLATFORM = refusedForm(BulkOperationScreenErrorNumber.BULK_SINGLE_PLATFORM_NOT_CHOSEN);
