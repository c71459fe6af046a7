import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { PROJECT_FOLDER } from '#local/electron/localPaths.ts';

const FOLDER = join(PROJECT_FOLDER, 'local/selvioServer/startContent/photos');
/** Bytes of the picture itself: what stands before them may be taken out on the way. */
const COMPARED_BYTES = 1000;

/** The likeliest first. */
const CATEGORY_IDS_BY_PHOTO: Readonly<Record<string, readonly number[]>> = {
  books: [4],
  camera: [5],
  coat: [2],
  mug: [1, 3],
  shoes: [6],
};

/** What a marketplace suggests for a photo of the try-out, and nothing for any other. */
export function categoryIdsOfPhoto(photo: Uint8Array): readonly number[] {
  const endOf = (bytes: Uint8Array) => Buffer.from(bytes.subarray(-COMPARED_BYTES));
  const found = Object.entries(CATEGORY_IDS_BY_PHOTO).find(([name]) =>
    endOf(readFileSync(join(FOLDER, `${name}.jpg`))).equals(endOf(photo)),
  );
  return found?.[1] ?? [];
}
