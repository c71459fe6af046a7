import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { ScreenServerPort } from '../screenServerPort.ts';
import type { ProductCopyServerPort } from './productServerPorts.ts';

export class SelvioProductCopyServer extends ScreenServerPort implements ProductCopyServerPort {
  readonly copyProduct: ProductCopyServerPort['copyProduct'] = (
    sourceProductId,
    creatingRequestId,
  ) =>
    this.ask({
      operationId: 'copy_listing',
      screenOperation: ScreenOperation.COPY_PRODUCT,
      post: 'api/products/copy-listing/',
      body: { source_product_id: sourceProductId, creating_request_id: creatingRequestId },
      readDoneBody: (body, reading) => ({
        copiedProductId: reading.integerOf(body, 'product_id'),
        excludedPlatforms: objectsOf(reading, body, 'excluded_platforms').map((platform) => ({
          platformCode: reading.textOf(platform, 'platform_code'),
          refusalReason: reading.textOf(platform, 'refusal_reason'),
          errorNumber: reading.textOf(platform, 'error_number'),
        })),
      }),
    });
}
