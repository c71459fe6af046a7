import {
  type StockPriceSectionValues,
  stockPriceSectionValuesOf,
} from '#screens/catalogue/product/detailSectionValues.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { usePlatformsForNaming } from '#screens/navigation/declaredPlatformNames.tsx';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';

type ReadProduct = {
  readonly product: ProductDetail;
  /** Of the reading that the product comes from. */
  readonly readingNumber: number;
  /** Where the fields of this product keep what is typed. */
  readonly account: SavingAccount;
};

/** What the stock, the prices and the variations of one product are drawn from and saved with. */
export type VariationSection<
  OperationName extends keyof ProductDetailServerPort = keyof ProductDetailServerPort,
> = StockPriceSectionValues &
  ReadProduct & {
    readonly serverPort: Pick<ProductDetailServerPort, OperationName>;
    readonly productReadingPort: Pick<ListingScreenServerPort, 'readProduct'>;
    /** Null on a screen without a device. */
    readonly deviceId: string | null;
  };

/** Null where stock and prices can't be edited. The marketplaces include all that the server declares. */
export function useVariationSection({
  ports: { serverPort: productReadingPort, productDetailServerPort: serverPort, thisDevice },
  product,
  readingNumber,
  account,
}: ReadProduct & {
  readonly ports: {
    readonly serverPort: Pick<ListingScreenServerPort, 'readProduct'>;
    readonly productDetailServerPort?: ProductDetailServerPort;
    readonly thisDevice?: ScreenHost['thisDevice'];
  };
}): VariationSection | null {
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
    productReadingPort,
    deviceId: thisDevice?.deviceId ?? null,
  };
}
