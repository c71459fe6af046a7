import * as z from 'zod/mini';
import type { ProductImageUrlsServer } from '#executor/jobs/productImages/productImageFetching.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { fieldOf, listOf, record } from '#shared/serverClient/serverRecords.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

export class SelvioProductImageUrlsServer
  extends ExecutorServerPort
  implements ProductImageUrlsServer
{
  async readProductImageUrls(
    productId: string,
  ): ReturnType<ProductImageUrlsServer['readProductImageUrls']> {
    const operationId = 'read_product_image_urls';
    const serverId = serverIdOf(operationId, 'productId', productId);
    const answer = await this.get(`api/products/${serverId}/image-urls/`);
    if (answer.kind !== ServerAnswerKind.DONE) return { isRead: false };
    return { isRead: true, imageUrls: readDoneBody(operationId, answer, imageUrls) };
  }
}

const imageUrls = fieldOf(
  'images',
  listOf(record({ imagePath: z.string(), signedUrl: z.string() }, { imagePath: 'path' })),
);
