import type { ProductApparentStocks } from '#screens/bulkOperations/bulkOperationRecords.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { objectsById } from '../productReading/listReading.ts';
import { detailedAllocationOf } from '../productReading/variationReading.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';

type ListingSwitch = ProductApparentStocks['variations'][number]['listingSwitches'][number];

/** How much of each variation the marketplaces show. */
export class SelvioApparentStockByVariationServer extends ScreenServerPort {
  readonly readProductApparentStocks = (
    productId: number,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'read_product_detail',
      screenOperation,
      get: `api/products/${productId}/`,
      readDoneBody: productApparentStocksOf,
    });
}

const productApparentStocksOf: BodyReader<ProductApparentStocks> = (product, reading) => {
  const productView = reading.objectOf(product.product_view, 'product_view');
  const variationViews = objectsById(reading, [productView], {
    listName: 'variations',
    idName: 'variation_id',
  });
  const listingSwitches = listingSwitchesOf(product, productView, reading);
  return {
    productId: reading.integerOf(product, 'product_id'),
    productName: reading.textOf(product, 'name'),
    variations: objectsOf(reading, product, 'variations')
      .filter((variation) => reading.textOf(variation, 'state') === 'ACTIVE')
      .map((variation) => {
        const variationId = reading.integerOf(variation, 'variation_id');
        const view = reading.objectOf(
          variationViews.get(variationId),
          `product_view.variations[${variationId}]`,
        );
        return {
          variationId,
          variationName: reading.nullableTextOf(variation, 'name'),
          stock: reading.integerOf(variation, 'stock'),
          apparentStockQuantity: reading.nullableIntegerOf(view, 'apparent_stock_quantity'),
          detailedAllocation: detailedAllocationOf(view, reading),
          listingSwitches: listingSwitches
            .filter((one) => one.variationId === variationId)
            .map(({ listingSwitch }) => listingSwitch),
        };
      }),
  };
};

/** On all marketplaces. */
function listingSwitchesOf(
  product: BodyObject,
  productView: BodyObject,
  reading: ServerBodyReading,
): readonly { readonly variationId: number; readonly listingSwitch: ListingSwitch }[] {
  const settingViews = objectsById(reading, [productView], {
    listName: 'listing_settings',
    idName: 'listing_setting_id',
  });
  const platformByCode = new Map(
    objectsOf(reading, productView, 'platforms').map((platform) => [
      reading.textOf(platform, 'platform_code'),
      platform,
    ]),
  );
  return objectsOf(reading, product, 'listing_settings').flatMap((setting) => {
    const settingId = reading.integerOf(setting, 'listing_setting_id');
    const platformCode = reading.textOf(setting, 'platform_code');
    const settingView = reading.objectOf(
      settingViews.get(settingId),
      `product_view.listing_settings[${settingId}]`,
    );
    const platform = reading.objectOf(
      platformByCode.get(platformCode),
      `product_view.platforms[${platformCode}]`,
    );
    const ofPlatform = {
      platformCode,
      platformHasQuantity: reading.booleanOf(platform, 'has_quantity'),
      isPlatformAccountReleased: reading.nullableTextOf(settingView, 'release_cause') !== null,
    };
    return objectsOf(reading, setting, 'listing_switches').map((listingSwitch) => ({
      variationId: reading.integerOf(listingSwitch, 'variation_id'),
      listingSwitch: {
        listingSwitchId: reading.integerOf(listingSwitch, 'listing_switch_id'),
        isOn: reading.booleanOf(listingSwitch, 'is_on'),
        ...ofPlatform,
      },
    }));
  });
}
