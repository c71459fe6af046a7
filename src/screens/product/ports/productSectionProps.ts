import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { ProductScreenFocus } from '#screens/navigation/screenPaths/productScreenPath.ts';
import type { ListingScreenPorts } from './listingScreenPorts.ts';

/** Where a view stands that two places of the product screen show. */
export enum ProductSectionPlacement {
  OWN_SECTION = 'OWN_SECTION',
  /** Without a frame and a heading of its own. */
  PRODUCT_OVERVIEW = 'PRODUCT_OVERVIEW',
}

/** What every section of the product screen is given. It names the ports that it uses. */
export type ProductSectionProps<
  PortName extends keyof ListingScreenPorts = keyof ListingScreenPorts,
> = {
  readonly ports: Pick<ListingScreenPorts, PortName>;
  readonly product: ProductDetail;
  /** Of the reading that the product comes from. */
  readonly readingNumber: number;
  /** Where the fields of this product keep what is typed. */
  readonly account: SavingAccount;
  /** Reads the product again, as `onProductReread` does. The promise ends when the screen shows it. */
  readonly onChanged: () => Promise<void>;
  readonly onProductReread: () => Promise<void>;
  /** In a narrow frame it opens a marketplace's sheet. */
  readonly onScrollToFocus: (focus: ProductScreenFocus) => void;
};
