import type { Route } from '../route.ts';
import { notAccepted } from '../routeAnswer.ts';

/** Open to everyone who knows the path, as a signed address is. */
export const photoRoutes: readonly Route[] = [
  {
    key: 'GET photos/{name}',
    answer: ({ photoFiles, slots: { name = '' } }) => {
      const bytes = /^\w+$/.test(name) ? photoFiles.read(`photos/${name}`) : null;
      if (!bytes) throw notAccepted(404, 'E-PHOTO-404');
      return {
        httpStatus: 200,
        body: bytes,
        headers: {
          'content-type': contentTypeOf(bytes),
          // The name is made of the photo's bytes, so the same photo always stands there.
          'cache-control': 'max-age=31536000, immutable',
        },
      };
    },
  },
];

export function contentTypeOf(bytes: Uint8Array): string {
  if (bytes[0] === 0xff) return 'image/jpeg';
  return bytes[0] === 0x89 ? 'image/png' : 'application/octet-stream';
}
