import * as z from 'zod/mini';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';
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
      readDoneBody: bodyAs(record({ copiedProductId: z.int() }, { copiedProductId: 'product_id' })),
    });
}
