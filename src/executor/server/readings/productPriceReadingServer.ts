import {
  type ProductPriceReading,
  ProductPriceReadingKind,
} from '#executor/jobs/bulkOperationSending/bulkOperationSendingPolicy.ts';
import type { ProductPriceReadingServer } from '#executor/jobs/bulkOperationSending/bulkPriceChangeItemSending.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { ProductPriceFacts } from '#shared/priceChange/priceChangeDecisions.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

const OPERATION_ID = 'read_product_detail';
const PRODUCT_ABSENT_ERROR_NUMBER = 'E-PRODUCT-501';
const IS_DELETED_BY_STATE = { ACTIVE: false, DELETED: true };

export class SelvioProductPriceReadingServer
  extends ExecutorServerPort
  implements ProductPriceReadingServer
{
  async readProductPrices(productId: string): Promise<ProductPriceReading> {
    const serverId = serverIdOf(OPERATION_ID, 'productId', productId);
    const answer = await this.get(`api/products/${serverId}/`);
    if (answer.kind === ServerAnswerKind.DONE) {
      return {
        kind: ProductPriceReadingKind.READ,
        productPriceFacts: readDoneBody(OPERATION_ID, answer, 'ProductDetail', productPriceFactsOf),
      };
    }
    const isAbsent =
      answer.kind === ServerAnswerKind.NOT_ACCEPTED &&
      answer.httpStatus === 404 &&
      answer.errorNumber === PRODUCT_ABSENT_ERROR_NUMBER;
    return { kind: isAbsent ? ProductPriceReadingKind.ABSENT : ProductPriceReadingKind.NOT_READ };
  }
}

/** The prices stand in the view of the product, all else in its detail. */
export function productPriceFactsOf(
  body: BodyObject,
  reading: ServerBodyReading,
): ProductPriceFacts {
  const view = reading.objectOf(body.product_view, 'product_view');
  const variationPrices = new Map(
    objectsOf(reading, view, 'variations').map((variation) => [
      reading.integerOf(variation, 'variation_id'),
      reading.nullableIntegerOf(variation, 'price'),
    ]),
  );
  const platformPrices = new Map(
    objectsOf(reading, view, 'listing_settings')
      .flatMap((setting) => objectsOf(reading, setting, 'listing_switches'))
      .map((listingSwitch) => [
        reading.integerOf(listingSwitch, 'listing_switch_id'),
        reading.nullableIntegerOf(listingSwitch, 'platform_price'),
      ]),
  );
  const platformSelections = new Map(
    objectsOf(reading, view, 'platforms').map((platform) => [
      reading.textOf(platform, 'platform_code'),
      reading.booleanOf(platform, 'is_selected'),
    ]),
  );
  return {
    basePrice: reading.integerOf(body, 'base_price'),
    variations: objectsOf(reading, body, 'variations').map((variation) => {
      const variationId = reading.integerOf(variation, 'variation_id');
      return {
        variationId,
        price: variationPrices.get(variationId) ?? null,
        isDeleted: reading.choiceOf(variation, 'state', IS_DELETED_BY_STATE),
      };
    }),
    listingSwitches: objectsOf(reading, body, 'listing_settings').flatMap((setting) => {
      const platformCode = reading.textOf(setting, 'platform_code');
      const isAccountReleased = reading.booleanOf(setting, 'is_platform_account_released');
      return objectsOf(reading, setting, 'listing_switches').map((listingSwitch) => {
        const listingSwitchId = reading.integerOf(listingSwitch, 'listing_switch_id');
        return {
          listingSwitchId,
          variationId: reading.integerOf(listingSwitch, 'variation_id'),
          platformCode,
          platformPrice: inView(
            platformPrices,
            listingSwitchId,
            `product_view の出品スイッチに listing_switch_id=${listingSwitchId}`,
          ),
          isPlatformSelected: inView(
            platformSelections,
            platformCode,
            `product_view.platforms に platform_code=${platformCode}`,
          ),
          isAccountReleased,
        };
      });
    }),
  };
}

function inView<Key, Value>(values: ReadonlyMap<Key, Value>, key: Key, missing: string): Value {
  const value = values.get(key);
  if (value === undefined) {
    throw new CallerMistakeError(ServerPortErrorNumber.PRODUCT_DETAIL_NOT_MATCHING_PRODUCT_VIEW, {
      operationId: OPERATION_ID,
      mismatch: `${missing} が無い`,
    });
  }
  return value;
}
