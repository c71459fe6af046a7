import { readFileSync } from 'node:fs';
import type { NativeImage } from 'electron';

/** Images are only handed on, to the tray and to notices. */
export const localNativeImage = {
  /** An image that can't be read is an empty one. */
  createFromPath(path: string): NativeImage {
    try {
      return imageOf(readFileSync(path));
    } catch {
      return imageOf(null);
    }
  },
};

function imageOf(bytes: Buffer | null): NativeImage {
  const image: Pick<NativeImage, 'isEmpty'> = { isEmpty: () => bytes === null };
  return image as NativeImage; // the rest of its interface has no use here
}
