import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import type { ProductListServerPort } from '#screens/server/productList/productListServer.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { DuplicateProductPairsPorts } from '../duplicatePairs/duplicateProductPairsPorts.ts';
import type { PlatformPriceDisplayMemory } from '../state/platformPriceDisplayMemory.ts';
import type { ProductListStateMemory } from '../state/productListStateMemory.ts';
import type { BulkOperationPorts } from './bulkOperationPorts.ts';

/** Every road out of the product list. Without a member, the screen does without what needs it. */
export type ProductListScreenPorts = {
  readonly productListPort: ProductListServerPort;
  readonly sellerSettingsPort: Pick<SelvioSettingsScreenServer, 'readSellerSettings'>;
  readonly stateMemory: ProductListStateMemory;
  readonly duplicateProductPairsPorts?: DuplicateProductPairsPorts;
  readonly bulkOperationPorts?: BulkOperationPorts;
  readonly rereadTriggers?: ScreenHost['screenRereadTriggers'];
  readonly loggedInAccountPort?: ScreenHost['loginReportedAccountQuestions'];
  /** Without one, this PC's memory is used. */
  readonly platformPriceDisplayMemory?: PlatformPriceDisplayMemory;
  /** Without one, the system's clock is used. */
  readonly clock?: { readonly now: () => Date };
};

export type ProductListScreenDisconnection = ListingScreenDisconnection;
