import type { ProductImageUrlsServer } from '#executor/jobs/productImages/productImageFetching.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf, terminalIdOf } from '#shared/serverClient/serverIds.ts';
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
    const imageUrls = readDoneBody(operationId, answer, 'ProductImageUrls', (body, reading) =>
      objectsOf(reading, body, 'images').map((image) => ({
        productImageId: terminalIdOf(reading.integerOf(image, 'product_image_id')),
        imagePath: reading.textOf(image, 'path'),
        signedUrl: reading.textOf(image, 'signed_url'),
      })),
    );
    return { isRead: true, imageUrls };
  }
}
