import * as z from 'zod/mini';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

export class SelvioProductCopyServer extends ScreenServerPort {
  readonly copyProduct = (sourceProductId: number, creatingRequestId: string) =>
    this.ask({
      operationId: 'copy_listing',
      screenOperation: ScreenOperation.COPY_PRODUCT,
      post: 'api/products/copy-listing/',
      body: { source_product_id: sourceProductId, creating_request_id: creatingRequestId },
      readDoneBody: bodyAs(record({ copiedProductId: z.int() }, { copiedProductId: 'product_id' })),
    });
}

export type ProductCopyServerPort = PortOf<SelvioProductCopyServer>;
