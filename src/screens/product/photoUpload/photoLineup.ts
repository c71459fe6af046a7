import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { ErrorMessageValues, ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { MAX_PRODUCT_IMAGE_COUNT } from '../photos/productImages.ts';

export enum LineupPieceKind {
  PHOTO = 'PHOTO',
  PRODUCT_DIVIDER = 'PRODUCT_DIVIDER',
}

export type LineupPiece =
  | { readonly kind: LineupPieceKind.PHOTO; readonly photoIdentity: string }
  | { readonly kind: LineupPieceKind.PRODUCT_DIVIDER };

/** One row of photos. Dividers stand between two photos only, one at a time. */
export type PhotoLineup = readonly LineupPiece[];

export type PhotoBatchProblem = {
  readonly errorDescription: ErrorNumberEntry;
  readonly messageValues: ErrorMessageValues;
};

export const MAX_LINED_UP_PHOTO_COUNT = 200;
export const MAX_PRODUCT_PHOTO_COUNT = MAX_PRODUCT_IMAGE_COUNT;

const DIVIDER: LineupPiece = { kind: LineupPieceKind.PRODUCT_DIVIDER };

/** New photos join the last product. */
export function linePhotosUp(
  lineup: PhotoLineup,
  photoIdentities: readonly string[],
): { readonly photoLineup: PhotoLineup; readonly problems: readonly PhotoBatchProblem[] } {
  const linedUp = new Set(photoIdentitiesOf(lineup));
  const newIdentities = [...new Set(photoIdentities)].filter((identity) => !linedUp.has(identity));
  const room = Math.max(MAX_LINED_UP_PHOTO_COUNT - linedUp.size, 0);
  const duplicateCount = photoIdentities.length - newIdentities.length;
  const overflowCount = Math.max(newIdentities.length - room, 0);
  const { DUPLICATE_PHOTO_NOT_LINED_UP, LINEUP_FULL } = ListingScreenErrorNumber;
  return {
    photoLineup: [...lineup, ...newIdentities.slice(0, room).map(photoPieceOf)],
    problems: [
      ...(duplicateCount > 0
        ? [{ errorDescription: DUPLICATE_PHOTO_NOT_LINED_UP, messageValues: { duplicateCount } }]
        : []),
      ...(overflowCount > 0
        ? [
            {
              errorDescription: LINEUP_FULL,
              messageValues: { overflowCount, maxPhotoCount: MAX_LINED_UP_PHOTO_COUNT },
            },
          ]
        : []),
    ],
  };
}

/** Right after the photo. */
export function toggleProductDivider(lineup: PhotoLineup, photoIdentity: string): PhotoLineup {
  const index = indexOfPhoto(lineup, photoIdentity);
  if (index < 0) return lineup;
  return lineup[index + 1]?.kind === LineupPieceKind.PRODUCT_DIVIDER
    ? lineup.toSpliced(index + 1, 1)
    : withoutNeedlessDividers(lineup.toSpliced(index + 1, 0, DIVIDER));
}

export function removePhoto(lineup: PhotoLineup, photoIdentity: string): PhotoLineup {
  return keepPhotos(lineup, (identity) => identity !== photoIdentity);
}

export function keepPhotos(
  lineup: PhotoLineup,
  isKept: (photoIdentity: string) => boolean,
): PhotoLineup {
  return withoutNeedlessDividers(
    lineup.filter((piece) => piece.kind !== LineupPieceKind.PHOTO || isKept(piece.photoIdentity)),
  );
}

/** To the place of another photo, whichever way it comes. */
export function movePhoto(
  lineup: PhotoLineup,
  movedPhotoIdentity: string,
  targetPhotoIdentity: string,
): PhotoLineup {
  const movedIndex = indexOfPhoto(lineup, movedPhotoIdentity);
  const targetIndex = indexOfPhoto(lineup, targetPhotoIdentity);
  if (movedIndex < 0 || targetIndex < 0) return lineup;
  return withoutNeedlessDividers(
    lineup.toSpliced(movedIndex, 1).toSpliced(targetIndex, 0, photoPieceOf(movedPhotoIdentity)),
  );
}

export function divideIntoProducts(lineup: PhotoLineup): readonly (readonly string[])[] {
  const products: string[][] = [[]];
  for (const piece of lineup) {
    if (piece.kind === LineupPieceKind.PHOTO) products.at(-1)?.push(piece.photoIdentity);
    else products.push([]);
  }
  return products.filter((photoIdentities) => photoIdentities.length > 0);
}

export function lineupOfProducts(products: readonly (readonly string[])[]): PhotoLineup {
  return products.flatMap((photoIdentities, index) => [
    ...(index > 0 ? [DIVIDER] : []),
    ...photoIdentities.map(photoPieceOf),
  ]);
}

export function photoIdentitiesOf(lineup: PhotoLineup): readonly string[] {
  return divideIntoProducts(lineup).flat();
}

function withoutNeedlessDividers(lineup: PhotoLineup): PhotoLineup {
  return lineupOfProducts(divideIntoProducts(lineup));
}

function photoPieceOf(photoIdentity: string): LineupPiece {
  return { kind: LineupPieceKind.PHOTO, photoIdentity };
}

function indexOfPhoto(lineup: PhotoLineup, photoIdentity: string): number {
  return lineup.findIndex(
    (piece) => piece.kind === LineupPieceKind.PHOTO && piece.photoIdentity === photoIdentity,
  );
}
