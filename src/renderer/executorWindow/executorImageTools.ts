import type { ImageBytesReader } from '#executor/jobs/productImages/productImageFetching.ts';
import { bytesOfBase64 } from '#executor/platformSessions/requests/base64Bytes.ts';
import { CanvasWhiteSquareDrawer } from '#executor/platforms/images/canvasWhiteSquareDrawer.ts';
import type { WhiteSquareDrawer } from '#executor/platforms/images/imageToSend.ts';
import { photoWithoutPlace } from '#executor/platforms/images/photoWithoutPlace.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/** The host process fetches the image: the window itself may not read it. */
export function imageBytesReaderOf(
  bridge: Pick<WindowBridge, 'fetchImageBuffer'>,
): ImageBytesReader {
  return {
    readImageBytes: async (url) => {
      try {
        const image = await bridge.fetchImageBuffer?.(url);
        if (!image) throw new Error('fetchImageBuffer が主のプロセスから渡っていない');
        const { contentType, data } = image;
        const fileBytes = bytesOfBase64(data.replace(/^data:[^,]*base64,/, ''));
        // Most marketplaces get these bytes as they are, and would learn where the seller lives.
        return { isRead: true, fileBytes: photoWithoutPlace(fileBytes), contentType };
      } catch (failure) {
        console.warn('[executor] 商品画像のバイト列を読めなかった', failure);
        return { isRead: false };
      }
    },
  };
}

const canvasDrawer = new CanvasWhiteSquareDrawer<ImageBitmap>({
  decodeImage: ({ contentType, fileBytes }) =>
    createImageBitmap(new Blob([new Uint8Array(fileBytes)], { type: contentType })),
  createWhiteSquareCanvas: (sideLength) => {
    const canvas = new OffscreenCanvas(sideLength, sideLength);
    const drawing = canvas.getContext('2d');
    if (!drawing) return null;
    drawing.imageSmoothingQuality = 'high';
    return {
      fillWhite: ({ height, left, top, width }) => {
        drawing.fillStyle = '#FFFFFF';
        drawing.fillRect(left, top, width, height);
      },
      drawImage: (image, { height, left, top, width }) =>
        drawing.drawImage(image, left, top, width, height),
      encodeJpeg: async (quality) => {
        const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality });
        return new Uint8Array(await jpeg.arrayBuffer());
      },
    };
  },
});

export const windowWhiteSquareDrawer: WhiteSquareDrawer = {
  readImageSize: (image) =>
    canvasDrawer.readImageSize(image).catch(warnAndPassOn('商品画像を読めなかった')),
  drawWhiteSquare: (image, drawing) =>
    canvasDrawer.drawWhiteSquare(image, drawing).catch(warnAndPassOn('白い正方形を描けなかった')),
};

function warnAndPassOn(what: string): (failure: unknown) => never {
  return (failure) => {
    console.warn(`[executor] 白い正方形を描く所: ${what}`, failure);
    throw failure;
  };
}
