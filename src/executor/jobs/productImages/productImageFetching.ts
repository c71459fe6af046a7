import type { ImageToSend } from '../shared/listingTaskRecords.ts';

/** The addresses are signed and last for minutes: read them right before use. */
export type ProductImageUrl = {
  readonly imagePath: string;
  readonly signedUrl: string;
};

export type ProductImageUrlsServer = {
  readonly readProductImageUrls: (
    productId: string,
  ) => Promise<
    | { readonly isRead: true; readonly imageUrls: readonly ProductImageUrl[] }
    | { readonly isRead: false }
  >;
};

export type ImageBytesReader = {
  readonly readImageBytes: (
    url: string,
  ) => Promise<
    | { readonly isRead: true; readonly fileBytes: Uint8Array; readonly contentType: string }
    | { readonly isRead: false }
  >;
};

export type FetchedImages =
  | { readonly isFetched: true; readonly imagesToSend: readonly ImageToSend[] }
  | { readonly isFetched: false };

const READER_COUNT = 4;

/** All images of a product in their order, or none. */
export class ProductImageFetching {
  readonly #productImageUrls: ProductImageUrlsServer;
  readonly #imageBytes: ImageBytesReader;

  constructor(ports: {
    readonly productImageUrls: ProductImageUrlsServer;
    readonly imageBytes: ImageBytesReader;
  }) {
    this.#productImageUrls = ports.productImageUrls;
    this.#imageBytes = ports.imageBytes;
  }

  fetchImagesToSend({
    imagesToSend,
    productId,
  }: {
    readonly productId: string;
    readonly imagesToSend: readonly { readonly imagePath: string }[];
  }): Promise<FetchedImages> {
    const imagePaths = imagesToSend.map(({ imagePath }) => imagePath);
    return this.fetchImagesOfPaths({ productId, imagePaths });
  }

  async fetchImagesOfPaths({
    imagePaths,
    productId,
  }: {
    readonly productId: string;
    readonly imagePaths: readonly string[];
  }): Promise<FetchedImages> {
    const reading = await this.#productImageUrls.readProductImageUrls(productId);
    if (!reading.isRead) return { isFetched: false };
    const urlByPath = new Map(
      reading.imageUrls.map(({ imagePath, signedUrl }) => [imagePath, signedUrl]),
    );
    const addresses = imagePaths.flatMap((imagePath, displayOrder) => {
      const signedUrl = urlByPath.get(imagePath);
      return signedUrl === undefined ? [] : [{ displayOrder, imagePath, signedUrl }];
    });
    if (addresses.length < imagePaths.length) return { isFetched: false };

    const imagesToSend: ImageToSend[] = [];
    const waiting = addresses.values();
    let hasFailed = false;
    const readWaitingOnes = async () => {
      // The readers share one iterator, so each image is read once.
      for (const { displayOrder, imagePath, signedUrl } of waiting) {
        const image = await this.#imageBytes.readImageBytes(signedUrl);
        hasFailed ||= !image.isRead;
        if (!image.isRead || hasFailed) return;
        const { contentType, fileBytes } = image;
        const fileName = imagePath.slice(imagePath.lastIndexOf('/') + 1);
        imagesToSend[displayOrder] = { fileBytes, contentType, fileName, displayOrder };
      }
    };
    await Promise.all(Array.from({ length: READER_COUNT }, readWaitingOnes));
    return hasFailed ? { isFetched: false } : { isFetched: true, imagesToSend };
  }
}
