import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

type FileKind = Pick<File, 'name' | 'type'>;

/** Whatever can be dropped can be chosen. */
export const PHOTO_FILE_ACCEPT = 'image/*,.heic,.heif';

/** The window can't show them itself, and the system doesn't always name their type. */
export function isHeicFile({ name, type }: FileKind): boolean {
  return /^image\/hei[cf]$/i.test(type) || /\.hei[cf]$/i.test(name);
}

export function sortOutPhotoFiles<ChosenFile extends FileKind>(
  files: readonly ChosenFile[],
): { readonly photoFiles: readonly ChosenFile[]; readonly nonPhotoFileCount: number } {
  const photoFiles = files.filter(isPhotoFile);
  return { photoFiles, nonPhotoFileCount: files.length - photoFiles.length };
}

export function noticeOfNonPhotoFiles(nonPhotoFileCount: number): CustomerNotice | null {
  const { customerGuide, number } = ListingScreenErrorNumber.NON_PHOTO_FILE_NOT_LINED_UP;
  return nonPhotoFileCount === 0
    ? null
    : { text: `${customerGuide}（${nonPhotoFileCount} 件）`, errorNumber: number };
}

/**
 * The system knows a type by the ending of the name, if at all. Beside its photos, a phone puts short films
 * and, without a type, what was edited in them.
 */
function isPhotoFile(file: FileKind): boolean {
  const { name, type } = file;
  return (
    type.startsWith('image/') ||
    isHeicFile(file) ||
    (type === '' && /^[^.]+$|\.(jpe?g|png)$/i.test(name))
  );
}
