import {
  DesiredPageAction,
  type PageSyncSendingPlan,
  type PageToSync,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import type { AddedVariation } from '#executor/jobs/shared/pageSyncReport.ts';
import { allOrNothingOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { MercariShopsAdapterErrorNumber } from '#executor/platforms/mercariShops/errors/mercariShopsAdapterErrorNumber.ts';
import type {
  ShopsProductSnapshot,
  ShopsUpdatedVariant,
  ShopsVariant,
} from '#executor/platforms/mercariShops/readings/shopsProductReaders.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { variationNameForComparison } from '#shared/variationNames.ts';
import { MERCARI_BIZ_SHIPPING_METHOD, NEW_MERCARI_BIN_SETTING } from './mercariShopsCodes.ts';
import type { ShopsContentToSend } from './shopsContentToSend.ts';
import type { VariantAttributeToSend } from './shopsProductToCreate.ts';
import {
  matchListedVariations,
  productContentToResend,
  shippingToResend,
  variantAttributeToResend,
  variantToResend,
} from './shopsProductToResend.ts';

export type ShopsProductUpdate = {
  readonly productUpdateInput: Readonly<Record<string, unknown>>;
  readonly sentVariants: readonly {
    readonly externalVariantId: string;
    readonly quantity: number;
  }[];
  readonly variationsAddedAsNew: readonly {
    readonly variationId: string;
    readonly variantName: string;
    readonly quantity: number;
  }[];
  readonly variationsAlreadyOnPage: readonly AddedVariation[];
};

export function isProductDeletionOf(
  { externalItemId, pageSyncToSend }: Pick<PageToSync, 'externalItemId' | 'pageSyncToSend'>,
  { pageOperationToSend }: Pick<PageSyncSendingPlan, 'pageOperationToSend'>,
): boolean {
  if (!pageSyncToSend.shouldDeleteProduct) return false;
  if (pageOperationToSend === DesiredPageAction.END) return true;
  throw new CallerMistakeError(
    MercariShopsAdapterErrorNumber.SHOPS_PRODUCT_DELETION_WITHOUT_PAGE_END,
    { externalItemId, pageOperation: pageOperationToSend },
  );
}

/** Names the whole product: a variant that is left out is removed from it. */
export function shopsProductUpdateOf(
  page: Pick<PageToSync, 'listedVariations'>,
  plan: Pick<
    PageSyncSendingPlan,
    'pageOperationToSend' | 'quantitiesToSend' | 'variationIdsToAdd' | 'variationIdsToRemove'
  >,
  snapshot: ShopsProductSnapshot,
  { listingFields, productFields, valuesByVariationId }: ShopsContentToSend,
  rebuiltAttributes: readonly VariantAttributeToSend[] | null,
): ShopsProductUpdate {
  const linked = matchListedVariations(page, snapshot);
  const alreadyOnPage = unlinkedVariantsToAdd(plan, snapshot, linked, valuesByVariationId);
  const variationIds = new Map(
    [...linked, ...alreadyOnPage].map(({ variant, variationId }) => [
      variant.variantId,
      variationId,
    ]),
  );
  const quantityOf = (variationId: string | undefined, quantityOtherwise: number): number => {
    if (plan.pageOperationToSend === DesiredPageAction.END) return 0;
    const toSend = plan.quantitiesToSend.find((one) => one.variationId === variationId);
    return toSend?.quantity ?? quantityOtherwise;
  };
  const keptVariants = snapshot.variants.flatMap((variant) => {
    const variationId = variationIds.get(variant.variantId);
    if (variationId !== undefined && plan.variationIdsToRemove.includes(variationId)) return [];
    const quantity = quantityOf(variationId, variant.quantity);
    // Some of a variation that was only found on the page may be sold: nobody has read its orders.
    const isFound = alreadyOnPage.some((one) => one.variant === variant);
    return [
      { variant, variationId, quantity: isFound ? Math.min(variant.quantity, quantity) : quantity },
    ];
  });
  const variationsAddedAsNew = plan.variationIdsToAdd
    .filter((id) => !alreadyOnPage.some(({ variationId }) => variationId === id))
    .map((variationId) => ({
      variationId,
      variantName: valuesByVariationId.get(variationId)?.variationName ?? '',
      quantity: quantityOf(variationId, 0),
    }));

  const [firstVariant] = snapshot.variants;
  const variants = [
    ...keptVariants.map(({ quantity, variant, variationId }) => {
      const { variationName, ...codes } = valuesByVariationId.get(variationId ?? '') ?? {};
      return {
        ...variantToResend(variant, quantity),
        ...(variationName !== undefined && { name: variationName }),
        ...codes,
        ...(rebuiltAttributes && { attributes: rebuiltAttributes }),
      };
    }),
    ...variationsAddedAsNew.map(({ quantity, variantName, variationId }) => ({
      name: variantName,
      quantity,
      optionId: null,
      optionTypeId: firstVariant?.optionTypeId ?? null,
      janCode: valuesByVariationId.get(variationId)?.janCode ?? '',
      skuCode: valuesByVariationId.get(variationId)?.skuCode ?? '',
      catalogSkuId: null,
      attributes: rebuiltAttributes ?? firstVariant?.attributes.map(variantAttributeToResend) ?? [],
      maxQuantityPerOrder: null,
    })),
  ];
  return {
    productUpdateInput: {
      ...productContentToResend(snapshot),
      ...shippingToSend(snapshot, listingFields),
      ...productFields,
      ...(listingFields && { categoryIds: [listingFields.category_id] }),
      ...(listingFields?.brand !== undefined && {
        brandIds: listingFields.brand === null ? [] : [listingFields.brand],
      }),
      variants,
    },
    sentVariants: keptVariants.map(({ quantity, variant }) => ({
      externalVariantId: variant.variantId,
      quantity,
    })),
    variationsAddedAsNew,
    variationsAlreadyOnPage: alreadyOnPage.map(({ variant, variationId }) => ({
      variationId,
      externalVariantId: variant.variantId,
    })),
  };
}

/** Null when the answer doesn't tell which new variant is which variation. */
export function addedVariationsOf(
  { sentVariants, variationsAddedAsNew, variationsAlreadyOnPage }: ShopsProductUpdate,
  updatedVariants: readonly ShopsUpdatedVariant[],
): readonly AddedVariation[] | null {
  const sentIds = new Set(sentVariants.map(({ externalVariantId }) => externalVariantId));
  const newVariants = updatedVariants.filter(({ variantId }) => !sentIds.has(variantId));
  if (newVariants.length !== variationsAddedAsNew.length) return null;
  const addedAsNew = allOrNothingOf(variationsAddedAsNew, (variation) => {
    const isOfSameName = ({ variantName }: { readonly variantName: string }) =>
      variantName === variation.variantName;
    const variationsOfName = variationsAddedAsNew.filter(isOfSameName);
    const variantsOfName = newVariants.filter(isOfSameName);
    const variant = variantsOfName[variationsOfName.indexOf(variation)];
    return variant && variantsOfName.length === variationsOfName.length
      ? { variationId: variation.variationId, externalVariantId: variant.variantId }
      : null;
  });
  return addedAsNew && [...variationsAlreadyOnPage, ...addedAsNew];
}

/** The marketplace may answer with success and drop the update. */
export function isProductUpdateReflected(
  { sentVariants, variationsAddedAsNew }: ShopsProductUpdate,
  addedVariations: readonly AddedVariation[],
  { variants }: Pick<ShopsProductSnapshot, 'variants'>,
): boolean {
  const expectedQuantities = new Map<string | undefined, number>([
    ...sentVariants.map(
      ({ externalVariantId, quantity }) => [externalVariantId, quantity] as const,
    ),
    ...variationsAddedAsNew.map(({ quantity, variationId }) => {
      const added = addedVariations.find((one) => one.variationId === variationId);
      return [added?.externalVariantId, quantity] as const;
    }),
  ]);
  return (
    variants.length === expectedQuantities.size &&
    variants.every(({ quantity, variantId }) => expectedQuantities.get(variantId) === quantity)
  );
}

type VariationOnPage = { readonly variationId: string; readonly variant: ShopsVariant };

/** A variation may stand on the page already, such as after an answer that was lost. */
function unlinkedVariantsToAdd(
  { variationIdsToAdd }: Pick<PageSyncSendingPlan, 'variationIdsToAdd'>,
  { variants }: ShopsProductSnapshot,
  linked: readonly VariationOnPage[],
  valuesByVariationId: ShopsContentToSend['valuesByVariationId'],
): readonly VariationOnPage[] {
  const candidates = new Set(variants);
  for (const { variant } of linked) candidates.delete(variant);
  return variationIdsToAdd.flatMap((variationId) => {
    const { skuCode, variationName = '' } = valuesByVariationId.get(variationId) ?? {};
    const candidateBy = (comparedNameOf: (name: string) => string | null) =>
      [...candidates].find((candidate) =>
        skuCode
          ? candidate.skuCode === skuCode
          : !candidate.skuCode &&
            comparedNameOf(candidate.variantName) === comparedNameOf(variationName),
      );
    const variant = candidateBy((name) => name) ?? candidateBy(variationNameForComparison);
    if (!variant) return [];
    candidates.delete(variant);
    return [{ variationId, variant }];
  });
}

function shippingToSend(
  snapshot: ShopsProductSnapshot,
  listingFields: ShopsContentToSend['listingFields'],
) {
  if (!listingFields) return shippingToResend(snapshot);
  const { ship_method: shippingMethodType } = listingFields;
  const isMethodKept = snapshot.shippingMethodType === shippingMethodType;
  const mercariBinSetting = isMethodKept ? snapshot.mercariBinSetting : null;
  return {
    ...(shippingMethodType === MERCARI_BIZ_SHIPPING_METHOD && {
      mercariBinForBusinessSetting: NEW_MERCARI_BIN_SETTING,
    }),
    ...shippingToResend({ ...snapshot, shippingMethodType, mercariBinSetting }),
  };
}
