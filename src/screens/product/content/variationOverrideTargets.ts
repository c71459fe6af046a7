import type { ProductContentSectionValues } from '#screens/catalogue/product/detailSectionValues.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { PRODUCT_NAME_MAXIMUM_LENGTH } from '#screens/productFields/productContentCheck.ts';
import { VariationOverrideItem } from '#screens/productFields/productContentForm.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import type { OverrideTarget } from '../fields/OverrideFieldList.tsx';

export type VariationOverrideTarget = OverrideTarget & {
  readonly variationId: number;
  readonly item: VariationOverrideItem;
};

/** A title and a description for each variation. */
export function variationOverrideTargetsOf(
  {
    savedContent,
    variationOverrides,
  }: Pick<ProductContentSectionValues, 'savedContent' | 'variationOverrides'>,
  { account, readingNumber }: { readonly account: SavingAccount; readonly readingNumber: number },
): readonly VariationOverrideTarget[] {
  const places = productSavingPlacesOf(account);
  return variationOverrides.flatMap((override) => {
    const { variationId } = override;
    const variation = savedContent.variations.find((one) => one.variationId === variationId);
    const name = variation?.name?.trim() || 'この種類';
    return [
      {
        targetId: `${variationId}:${VariationOverrideItem.TITLE}`,
        variationId,
        item: VariationOverrideItem.TITLE,
        label: `${name}のタイトル`,
        savedOverrideText: override.titleOverride,
        inheritedText: override.inheritedTitle,
        maximumLength: PRODUCT_NAME_MAXIMUM_LENGTH,
        note: 'フリマの文字数の上限で切れることがあります',
        readRevision: readingNumber,
        savingPlace: places.variationTitle(variationId),
      },
      {
        targetId: `${variationId}:${VariationOverrideItem.DESCRIPTION}`,
        variationId,
        item: VariationOverrideItem.DESCRIPTION,
        label: `${name}の説明`,
        savedOverrideText: override.descriptionOverride,
        inheritedText: override.inheritedDescription,
        isMultiline: true,
        readRevision: readingNumber,
        savingPlace: places.variationDescription(variationId),
      },
    ];
  });
}
