import type { ImageBytesReader } from '#executor/jobs/productImages/productImageFetching.ts';
import { bytesOfBase64 } from '#executor/platformSessions/requests/base64Bytes.ts';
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
        return { isRead: true, fileBytes, contentType };
      } catch (failure) {
        console.warn('[executor] 商品画像のバイト列を読めなかった', failure);
        return { isRead: false };
      }
    },
  };
}
