import * as z from 'zod/mini';
import {
  type ProductPriceReading,
  ProductPriceReadingKind,
} from '#executor/jobs/bulkOperationSending/bulkOperationSendingPolicy.ts';
import type { ProductPriceReadingServer } from '#executor/jobs/bulkOperationSending/bulkPriceChangeItemSending.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { ProductPriceFacts } from '#shared/priceChange/priceChangeDecisions.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

const OPERATION_ID = 'read_product_detail';
const PRODUCT_ABSENT_ERROR_NUMBER = 'E-PRODUCT-501';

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
        productPriceFacts: productPriceFactsOf(readDoneBody(OPERATION_ID, answer, productDetail)),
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
const productDetail = record({
  basePrice: z.int(),
  variations: listOf(record({ variationId: z.int(), state: z.enum(['ACTIVE', 'DELETED']) })),
  listingSettings: listOf(
    record({
      platformCode: z.string(),
      isPlatformAccountReleased: z.boolean(),
      listingSwitches: listOf(record({ listingSwitchId: z.int(), variationId: z.int() })),
    }),
  ),
  productView: record({
    variations: listOf(record({ variationId: z.int(), price: z.nullable(z.int()) })),
    listingSettings: listOf(
      record({
        listingSwitches: listOf(
          record({ listingSwitchId: z.int(), platformPrice: z.nullable(z.int()) }),
        ),
      }),
    ),
    platforms: listOf(
      record({ platformCode: z.string(), isSelected: z.boolean(), hasVariants: z.boolean() }),
    ),
  }),
});

function productPriceFactsOf({
  basePrice,
  listingSettings,
  productView,
  variations,
}: RecordOf<typeof productDetail>): ProductPriceFacts {
  const variationPrices = new Map(
    productView.variations.map(({ price, variationId }) => [variationId, price]),
  );
  const platformPrices = new Map(
    productView.listingSettings
      .flatMap(({ listingSwitches }) => listingSwitches)
      .map(({ listingSwitchId, platformPrice }) => [listingSwitchId, platformPrice]),
  );
  const platforms = new Map(productView.platforms.map((one) => [one.platformCode, one]));
  return {
    basePrice,
    variations: variations.map(({ state, variationId }) => ({
      variationId,
      price: variationPrices.get(variationId) ?? null,
      isDeleted: state === 'DELETED',
    })),
    listingSwitches: listingSettings.flatMap(
      ({ isPlatformAccountReleased, listingSwitches, platformCode }) => {
        const { hasVariants, isSelected } = inView(
          platforms,
          platformCode,
          `product_view.platforms に platform_code=${platformCode}`,
        );
        return listingSwitches.map(({ listingSwitchId, variationId }) => ({
          listingSwitchId,
          variationId,
          platformCode,
          platformPrice: inView(
            platformPrices,
            listingSwitchId,
            `product_view の出品スイッチに listing_switch_id=${listingSwitchId}`,
          ),
          isPlatformSelected: isSelected,
          isAccountReleased: isPlatformAccountReleased,
          hasOnePriceForAll: hasVariants,
        }));
      },
    ),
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
