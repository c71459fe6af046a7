import { PRODUCT_SCREEN_PATH } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { SCREEN_FRAME_ROOT_PATH } from '#screens/navigation/screenPaths/screenPaths.ts';

/** Where the seller stood in the list when a product was opened from it. Lengths are in pixels. */
export type ViewedListPlace = ShownListPage & {
  readonly scrollTop: number;
  /** The first product whose row reaches into the view. */
  readonly topProductId: number | null;
  /** How far below the top of the view its row begins; negative when it begins above. */
  readonly topProductDepth: number;
  readonly productIdsOnPage: readonly number[];
};

type ShownListPage = {
  /** Names the entry in the window's history: the same when the seller goes back to it. */
  readonly listVisitIdentity: string;
  readonly listQueryIdentity: string;
  readonly offset: number;
};

export type ViewedPlaceMemory = {
  readonly rememberViewedPlace: (place: ViewedListPlace) => void;
  /** Gives a place once. */
  readonly takeViewedPlace: () => ViewedListPlace | null;
};

export type ViewedPlaceKeeping = ShownListPage & {
  readonly memory: ViewedPlaceMemory;
  readonly isListMovedBySeller: () => boolean;
};

/** A product's row, with its edges in the window. */
export type ProductLine = {
  readonly productId: number;
  readonly top: number;
  readonly bottom: number;
};

export enum ViewedPlaceRestoringKind {
  NOT_RESTORED = 'NOT_RESTORED',
  TO_TOP_PRODUCT = 'TO_TOP_PRODUCT',
  TO_SCROLL_POSITION = 'TO_SCROLL_POSITION',
}

type ViewedPlaceRestoring =
  | { readonly kind: ViewedPlaceRestoringKind.NOT_RESTORED }
  | {
      readonly kind: ViewedPlaceRestoringKind.TO_TOP_PRODUCT;
      readonly productId: number;
      readonly topProductDepth: number;
    }
  | { readonly kind: ViewedPlaceRestoringKind.TO_SCROLL_POSITION; readonly scrollTop: number };

export function viewedListPlaceOf({
  viewTop,
  productLines,
  ...place
}: ShownListPage & {
  readonly scrollTop: number;
  readonly viewTop: number;
  readonly productLines: readonly ProductLine[];
}): ViewedListPlace {
  const topLine = productLines.find((line) => line.bottom > viewTop);
  return {
    ...place,
    topProductId: topLine?.productId ?? null,
    topProductDepth: topLine ? topLine.top - viewTop : 0,
    productIdsOnPage: productLines.map((line) => line.productId),
  };
}

export function viewedPlaceRestoringOf(
  place: ViewedListPlace | null,
  list: ShownListPage & {
    readonly productIdsOnPage: readonly number[];
    readonly isListMovedBySeller: boolean;
  },
): ViewedPlaceRestoring {
  const isRestored =
    place !== null &&
    place.listVisitIdentity === list.listVisitIdentity &&
    place.listQueryIdentity === list.listQueryIdentity &&
    place.offset === list.offset &&
    place.scrollTop > 0 &&
    !list.isListMovedBySeller;
  if (!isRestored) return { kind: ViewedPlaceRestoringKind.NOT_RESTORED };
  const { productIdsOnPage, scrollTop, topProductDepth, topProductId } = place;
  const topPosition = topProductId === null ? -1 : productIdsOnPage.indexOf(topProductId);
  // The product itself may have gone: then the next one below it, else the nearest one above.
  const candidates =
    topPosition < 0
      ? []
      : [
          ...productIdsOnPage.slice(topPosition),
          ...productIdsOnPage.slice(0, topPosition).reverse(),
        ];
  const productId = candidates.find((one) => list.productIdsOnPage.includes(one));
  return productId === undefined
    ? { kind: ViewedPlaceRestoringKind.TO_SCROLL_POSITION, scrollTop }
    : { kind: ViewedPlaceRestoringKind.TO_TOP_PRODUCT, productId, topProductDepth };
}

export function scrollTopPlacingTopProductOf({
  scrollTop,
  productLineTop,
  viewTop,
  topProductDepth,
}: {
  readonly scrollTop: number;
  readonly productLineTop: number;
  readonly viewTop: number;
  readonly topProductDepth: number;
}): number {
  return Math.max(0, scrollTop + productLineTop - viewTop - topProductDepth);
}

const PRODUCT_SCREEN_PATHNAME = new RegExp(
  `${SCREEN_FRAME_ROOT_PATH}/${PRODUCT_SCREEN_PATH}/[1-9][0-9]*$`,
);

export function isProductScreenPathname(pathname: string): boolean {
  return PRODUCT_SCREEN_PATHNAME.test(pathname);
}
