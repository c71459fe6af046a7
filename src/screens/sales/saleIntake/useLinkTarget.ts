import { useState } from 'react';
import type { LinkTargetProduct } from '#screens/server/imports/linkVariationPlan.ts';
import { linkVariationChoiceOf } from '../linkVariationChoice.ts';

export type LinkTarget = ReturnType<typeof useLinkTarget>;

/** The product variation that the seller is choosing. */
export function useLinkTarget() {
  const [product, setProduct] = useState<LinkTargetProduct | null>(null);
  const [chosenVariationId, chooseVariation] = useState<number | null>(null);
  return {
    /** Null until one is chosen and read. */
    product,
    variationChoice: product && linkVariationChoiceOf(product, chosenVariationId),
    chooseProduct: (chosenProduct: LinkTargetProduct | null) => {
      setProduct(chosenProduct);
      chooseVariation(null);
    },
    chooseVariation,
  };
}
