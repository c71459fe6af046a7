import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { usePlatformsForNaming } from '#screens/navigation/declaredPlatformNames.tsx';
import {
  type StockPriceSectionValues,
  stockPriceSectionValuesOf,
} from '../facts/detailSectionValues.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import type { ProductDetailServerPort } from '../ports/productServerPorts.ts';

/** What the stock, the prices and the variations of one product are drawn from and saved with. */
export type VariationSection<
  OperationName extends keyof ProductDetailServerPort = keyof ProductDetailServerPort,
> = StockPriceSectionValues &
  Pick<ProductSectionProps, 'readingNumber' | 'account'> & {
    readonly product: ProductDetail;
    readonly serverPort: Pick<ProductDetailServerPort, OperationName>;
    /** Null on a screen without a device. */
    readonly deviceId: string | null;
  };

/** Null where they can't be edited. The marketplaces include all that the server declares. */
export function useVariationSection({
  ports: { productDetailServerPort: serverPort, thisDevice },
  product,
  readingNumber,
  account,
}: Pick<
  ProductSectionProps<'productDetailServerPort' | 'thisDevice'>,
  'ports' | 'product' | 'readingNumber' | 'account'
>): VariationSection | null {
  const values = stockPriceSectionValuesOf(product);
  const platformsForNaming = usePlatformsForNaming(
    values?.selectedPlatforms ?? [],
    values?.platformNames,
  );
  if (!values || !serverPort) return null;
  return {
    ...values,
    ...platformsForNaming,
    product,
    readingNumber,
    account,
    serverPort,
    deviceId: thisDevice?.deviceId ?? null,
  };
}
