import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { connectServerPorts } from '../server/connectServerPorts.ts';
import { SelvioListingFieldOptionsServer } from '../server/listingFields/listingFieldOptionsServer.ts';
import { SelvioListingPageRelinkingServer } from '../server/listingPages/listingPageRelinkingServer.ts';
import { SelvioListingScreenServer } from '../server/product/listingScreenServer.ts';
import { SelvioProductDetailScreenServer } from '../server/product/productDetailScreenServer.ts';
import { SelvioDuplicateProductPairsServer } from '../server/productList/duplicateProductPairsServer.ts';
import { SelvioProductListServer } from '../server/productList/productListServer.ts';
import { SelvioSalesScreenServer } from '../server/sales/salesScreenServer.ts';
import { SelvioSettingsScreenServer } from '../server/settings/settingsScreenServer.ts';
import { isScreenServerDisconnection } from '../session/screenHost/connectScreenServer.ts';
import type {
  ProductListScreenDisconnection,
  ProductListScreenPorts,
} from './reading/productListScreenPorts.ts';
import { DEVICE_SAVED_DUPLICATE_PRODUCT_PAIR_HIDING_MEMORY } from './state/duplicatePairHidingMemory.ts';
import { createProductListStateMemory } from './state/productListStateMemory.ts';

/** One for the window: the seller comes back to the list as it was. */
const STATE_MEMORY = createProductListStateMemory();

export function createProductListScreenPorts(
  host: Pick<
    ScreenHost,
    'thisDevice' | 'createServerClient' | 'screenRereadTriggers' | 'loginReportedAccountQuestions'
  >,
): ProductListScreenPorts | ProductListScreenDisconnection {
  const connection = connectServerPorts(
    host,
    '[productListScreen] サーバの答えが宣言の形でなかった',
  );
  if (isScreenServerDisconnection(connection)) return connection;
  const productListPort = new SelvioProductListServer(connection);
  const { relinkListingPage } = new SelvioListingPageRelinkingServer(connection);
  const { readDuplicateProductPairs } = new SelvioDuplicateProductPairsServer(connection);
  return {
    productListPort,
    sellerSettingsPort: new SelvioSettingsScreenServer(connection),
    stateMemory: STATE_MEMORY,
    rereadTriggers: host.screenRereadTriggers,
    loggedInAccountPort: host.loginReportedAccountQuestions,
    duplicateProductPairsPorts: {
      readingPort: { readDuplicateProductPairs },
      mergingPorts: { relinkListingPage, trashProduct: productListPort.trashProduct },
      hidingMemory: DEVICE_SAVED_DUPLICATE_PRODUCT_PAIR_HIDING_MEMORY,
      deviceId: host.thisDevice?.deviceId ?? null,
    },
    bulkOperationPorts: {
      serverPort: productListPort,
      listingFieldOptionsPort: new SelvioListingFieldOptionsServer(connection),
      apparentStockPorts: {
        productPort: new SelvioListingScreenServer(connection),
        productDetailPort: new SelvioProductDetailScreenServer(connection),
      },
      salesPort: new SelvioSalesScreenServer(connection),
    },
  };
}
