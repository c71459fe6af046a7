import { shrunkJpegOf } from '../ports/shrunkJpeg.ts';

/**
 * In pixels, and more than any marketplace shows. Phones take photos twice as large: on a slow line, ten of
 * those don't arrive before the request's time is up.
 */
const MAX_LONG_EDGE = 2000;
const JPEG_QUALITY = 0.92;

/**
 * Draws a large photo smaller. What is neither JPEG nor PNG is drawn anew in any case: nothing else can be
 * freed of the place where it was taken before a marketplace gets it.
 */
export async function sendablePhotoOf(photo: File): Promise<File> {
  const address = URL.createObjectURL(photo);
  try {
    const picture = await pictureAt(address);
    const isSmall = Math.max(picture.width, picture.height) <= MAX_LONG_EDGE;
    if (isSmall && (await isJpegOrPng(photo))) return photo;
    const jpeg = await shrunkJpegOf(picture, MAX_LONG_EDGE, JPEG_QUALITY);
    const name = `${photo.name.replace(/\.\w+$/, '')}.jpg`;
    return new File([jpeg], name, { type: jpeg.type, lastModified: photo.lastModified });
  } catch {
    // The server draws HEIC photos, which few browsers can, and refuses what is no picture.
    return photo;
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** An element: drawn from it, a photo stands upright in every browser. */
async function pictureAt(address: string): Promise<HTMLImageElement> {
  const { promise, resolve, reject } = Promise.withResolvers<unknown>();
  const picture = new Image();
  picture.onload = resolve;
  picture.onerror = reject;
  picture.src = address;
  await promise;
  return picture;
}

/** By its first bytes: a photo that was saved as another kind often keeps its name. */
async function isJpegOrPng(photo: File): Promise<boolean> {
  const [first, second] = new Uint8Array(await photo.slice(0, 2).arrayBuffer());
  return (first === 0xff && second === 0xd8) || (first === 0x89 && second === 0x50);
}
