import { shrunkPhotoSizeOf } from './executorMarketResearchPort.ts';

/** A picture that is small enough keeps its size. */
export async function shrunkJpegOf(
  picture: ImageBitmap,
  maxLongEdge: number,
  quality: number,
): Promise<Blob> {
  const { width, height } = shrunkPhotoSizeOf(picture, maxLongEdge);
  const canvas = new OffscreenCanvas(width, height);
  const drawing = canvas.getContext('2d');
  if (!drawing) throw new Error('The photo can’t be drawn.');
  drawing.imageSmoothingQuality = 'high';
  // A JPEG has no transparency; without this it turns black.
  drawing.fillStyle = 'white';
  drawing.fillRect(0, 0, width, height);
  drawing.drawImage(picture, 0, 0, width, height);
  return canvas.convertToBlob({ type: 'image/jpeg', quality });
}
