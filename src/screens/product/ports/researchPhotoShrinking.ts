import { base64OfBytes } from '#executor/platformSessions/requests/base64Bytes.ts';
import {
  RESEARCH_PHOTO_CONTENT_TYPE,
  type ResearchPhotoShrinking,
  shrunkPhotoSizeOf,
} from './executorMarketResearchPort.ts';

const JPEG_QUALITY = 0.9;

export function createCanvasResearchPhotoShrinking(): ResearchPhotoShrinking {
  return {
    shrinkPhotoToJpeg: async (photo, maxLongEdge) => {
      try {
        const jpeg = await shrunkJpegOf(photo, maxLongEdge);
        return jpeg && base64OfBytes(new Uint8Array(await jpeg.arrayBuffer()));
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

async function shrunkJpegOf(photo: Blob, maxLongEdge: number): Promise<Blob | null> {
  const bitmap = await createImageBitmap(photo);
  try {
    const { width, height } = shrunkPhotoSizeOf(bitmap, maxLongEdge);
    const canvas = new OffscreenCanvas(width, height);
    const drawing = canvas.getContext('2d');
    if (!drawing) return null;
    // A JPEG has no transparency; without this it turns black.
    drawing.fillStyle = '#FFFFFF';
    drawing.fillRect(0, 0, width, height);
    drawing.drawImage(bitmap, 0, 0, width, height);
    return await canvas.convertToBlob({ type: RESEARCH_PHOTO_CONTENT_TYPE, quality: JPEG_QUALITY });
  } finally {
    bitmap.close();
  }
}
