import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { usePlatformsForNaming } from '#screens/navigation/declaredPlatformNames.tsx';
import { usePriceSaving } from '../fields/usePriceSaving.ts';
import type { ProductDetailServerPort } from '../ports/productServerPorts.ts';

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
