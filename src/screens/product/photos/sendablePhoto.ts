import { shrunkJpegOf } from '../ports/shrunkJpeg.ts';
import { isHeicFile } from './photoFiles.ts';

const JPEG_QUALITY = 0.92;

/**
 * Only a JPEG or a PNG can be freed of the place where it was taken before a marketplace gets it. Every
 * other photo is drawn anew, which leaves the picture alone; a HEIC photo is drawn by the server.
 */
export async function sendablePhotoOf(photo: File): Promise<File> {
  if (isHeicFile(photo) || (await isJpegOrPng(photo))) return photo;
  // What is no picture is for the server to refuse.
  const picture = await createImageBitmap(photo).catch(() => null);
  if (!picture) return photo;
  const longEdge = Math.max(picture.width, picture.height);
  const jpeg = await shrunkJpegOf(picture, longEdge, JPEG_QUALITY);
  picture.close();
  const name = `${photo.name.replace(/\.\w+$/, '')}.jpg`;
  return new File([jpeg], name, { type: jpeg.type, lastModified: photo.lastModified });
}

/** By its first bytes: a photo that was saved as another kind often keeps its name. */
async function isJpegOrPng(photo: File): Promise<boolean> {
  const [first, second] = new Uint8Array(await photo.slice(0, 2).arrayBuffer());
  return (first === 0xff && second === 0xd8) || (first === 0x89 && second === 0x50);
}
