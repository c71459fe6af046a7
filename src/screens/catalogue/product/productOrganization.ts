import { textLengthOf } from '../fields/textLength.ts';
import { isEditSaved } from '../settingValues/settingRecords.ts';
import { ProductState } from './listingStateEnums.ts';
import type { ProductDetail, ProductVariation } from './productDetail.ts';

/** What the seller arranges for themselves; no marketplace ever gets it. One thing at a time. */
export type OrganizationChange =
  | { readonly memo: string }
  | { readonly isPinned: boolean }
  /** All tags of the product. */
  | { readonly tagNames: readonly string[] }
  /** The ids of all variations. */
  | { readonly variationOrder: readonly number[] };

export type OrganizationSectionValues = ProductDetail['organization'] & {
  readonly variations: readonly Pick<ProductVariation, 'variationId' | 'name'>[];
};

/** In code points. */
export const MAX_TAG_NAME_LENGTH = 512;

export enum TagAdditionKind {
  EMPTY = 'EMPTY',
  TOO_LONG = 'TOO_LONG',
  ALREADY_ATTACHED = 'ALREADY_ATTACHED',
  ADD = 'ADD',
}

export type TagAddition =
  | { readonly kind: TagAdditionKind.EMPTY | TagAdditionKind.TOO_LONG }
  | { readonly kind: TagAdditionKind.ALREADY_ATTACHED; readonly tagName: string }
  | {
      readonly kind: TagAdditionKind.ADD;
      readonly tagName: string;
      readonly change: OrganizationChange;
    };

export enum VariationMoveDirection {
  UPWARD = -1,
  DOWNWARD = 1,
}

/** Null for a product in the trash. */
export function organizationSectionOf(
  product: Pick<ProductDetail, 'state' | 'organization' | 'variations'>,
): OrganizationSectionValues | null {
  if (product.state !== ProductState.ACTIVE) return null;
  const variations = product.variations.map(({ variationId, name }) => ({ variationId, name }));
  return { ...product.organization, variations };
}

export function isOrganizedAs(
  { variations, ...values }: OrganizationSectionValues,
  change: OrganizationChange,
): boolean {
  const variationOrder: readonly number[] = variations.map(({ variationId }) => variationId);
  return isEditSaved({ ...values, variationOrder }, change);
}

export function pinToggleChangeOf(isPinned: boolean): OrganizationChange {
  return { isPinned: !isPinned };
}

export function tagAdditionOf(tagNames: readonly string[], enteredText: string): TagAddition {
  const tagName = enteredText.trim();
  if (tagName === '') return { kind: TagAdditionKind.EMPTY };
  if (textLengthOf(tagName) > MAX_TAG_NAME_LENGTH) return { kind: TagAdditionKind.TOO_LONG };
  return tagNames.includes(tagName)
    ? { kind: TagAdditionKind.ALREADY_ATTACHED, tagName }
    : { kind: TagAdditionKind.ADD, tagName, change: { tagNames: [...tagNames, tagName] } };
}

/** Null when the product has no such tag. */
export function tagRemovalChangeOf(
  tagNames: readonly string[],
  tagName: string,
): OrganizationChange | null {
  return tagNames.includes(tagName)
    ? { tagNames: tagNames.filter((one) => one !== tagName) }
    : null;
}

/** Null when the variation can't move that way. */
export function variationMoveChangeOf(
  variations: readonly Pick<ProductVariation, 'variationId'>[],
  variationId: number,
  direction: VariationMoveDirection,
): OrganizationChange | null {
  const ids = variations.map((variation) => variation.variationId);
  const index = ids.indexOf(variationId);
  const neighbourId = ids[index + direction];
  if (index < 0 || neighbourId === undefined) return null;
  return { variationOrder: ids.with(index, neighbourId).with(index + direction, variationId) };
}
