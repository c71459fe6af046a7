import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';

export enum ImportStartOrderKind {
  IMPORT = 'IMPORT',
  LINK = 'LINK',
  BUNDLE = 'BUNDLE',
}

/** What the seller wants made of listings. */
export type ImportStartOrder =
  | {
      readonly kind: ImportStartOrderKind.IMPORT;
      readonly listing: ListingSnapshot;
      readonly shownSnapshots: readonly ListingSnapshot[];
    }
  | {
      readonly kind: ImportStartOrderKind.LINK;
      readonly listing: ListingSnapshot;
      readonly productId: number;
    }
  | {
      readonly kind: ImportStartOrderKind.BUNDLE;
      /** The one that the window was opened for comes first. */
      readonly listings: readonly ListingSnapshot[];
    };

export const IMPORT_SCREEN_START_SCREEN_OPERATIONS: Readonly<
  Record<ImportStartOrderKind, ScreenOperation>
> = {
  [ImportStartOrderKind.IMPORT]: ScreenOperation.IMPORT_LISTING,
  [ImportStartOrderKind.LINK]: ScreenOperation.LINK_LISTING_TO_SIMILAR_PRODUCT,
  [ImportStartOrderKind.BUNDLE]: ScreenOperation.GROUP_LISTINGS_INTO_PRODUCT,
};
