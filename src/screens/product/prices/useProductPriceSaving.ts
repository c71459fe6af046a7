import { useSyncExternalStore } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { usePlatformsForNaming } from '#screens/navigation/declaredPlatformNames.tsx';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { NOT_REACHED_SAVING_ANSWER, type PriceSavingAnswer } from '../fields/priceSavingAnswer.ts';
import { usePriceSaving } from '../fields/usePriceSaving.ts';

export type PriceSavingInputs = {
  readonly product: ProductDetail;
  readonly serverPort: Pick<ProductDetailServerPort, 'editProductContent'>;
};

/** The answers name every marketplace, also one that the seller has given up. */
export function useProductPriceSaving({ product, serverPort }: PriceSavingInputs) {
  const { productId, detailPlatforms = [] } = product;
  const { selectedPlatforms: platformsForNaming } = usePlatformsForNaming(
    detailPlatforms.map(({ platformCode, platformName, isSelected }, index) => ({
      platformCode,
      platformName,
      displayOrder: isSelected ? index + 1 : Number.MAX_SAFE_INTEGER,
    })),
  );
  return usePriceSaving({ productId, platformsForNaming, serverPort });
}

/**
 * A failure is told for as long as the price that failed stands in its field, also when the seller comes
 * back to the page.
 */
export function useAnswerOfPriceField(
  answer: PriceSavingAnswer | null,
  { account, fieldId }: SavingPlace,
): PriceSavingAnswer | null {
  const field = account.fieldOf(fieldId);
  useSyncExternalStore(account.listenForChange, field.changeCount);
  const isSaved = answer?.end === SaveEnd.SAVED;
  if (!field.hasUnsavedText()) return isSaved ? answer : null;
  return answer && !isSaved
    ? answer
    : { ...NOT_REACHED_SAVING_ANSWER, notice: field.unsavedNotice() };
}
