import { readFileSync } from 'node:fs';

/** The marketplaces know what it shows. */
export const MUG_PHOTO = new Uint8Array(
  readFileSync(new URL('../../selvioServer/startContent/photos/mug.jpg', import.meta.url)),
);
