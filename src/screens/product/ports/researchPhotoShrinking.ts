import { base64OfBytes } from '#executor/platformSessions/requests/base64Bytes.ts';
import type { ResearchPhotoShrinking } from './executorMarketResearchPort.ts';
import { shrunkJpegOf } from './shrunkJpeg.ts';

const JPEG_QUALITY = 0.9;

export function createCanvasResearchPhotoShrinking(): ResearchPhotoShrinking {
  return {
    shrinkPhotoToJpeg: async (photo, maxLongEdge) => {
      try {
        const bitmap = await createImageBitmap(photo);
        const jpeg = await shrunkJpegOf(bitmap, maxLongEdge, JPEG_QUALITY);
        bitmap.close();
        return base64OfBytes(new Uint8Array(await jpeg.arrayBuffer()));
      } catch (failure) {
        console.error(
          `[researchPhotoShrinking] 相場調査の写真を縮められなかった ${photo.type}`,
          failure,
        );
        return null;
      }
    },
  };
}
