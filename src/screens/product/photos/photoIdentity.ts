import { isHeicFile } from './photoFiles.ts';

/** Two files with the same identity are the same photo, from whichever folder they come. */
export function photoIdentityOf({
  name,
  size,
  lastModified,
}: Pick<File, 'name' | 'size' | 'lastModified'>): string {
  return `${name}:${size}:${lastModified}`;
}

/** A name may hold colons itself. */
export function photoNameOf(photoIdentity: string): string {
  return photoIdentity.split(':').slice(0, -2).join(':');
}

export function isHeicPhoto(photo: File): boolean {
  return isHeicFile(photo);
}
