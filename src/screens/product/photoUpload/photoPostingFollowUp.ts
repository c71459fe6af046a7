import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import {
  productSteppingOrderOfCreatedProducts,
  productSteppingRouteStateOf,
} from '#screens/catalogue/product/productStepping.ts';
import {
  type ErrorNumberEntry,
  fillErrorText,
  UNCONFIRMED_GUIDE_PREFIX,
} from '#shared/errors/numberedError.ts';

export type PhotoPostingOutcome = {
  /** Those from before the posting too, but none that the posting found already made. */
  readonly createdProductIdsOnScreen: readonly number[];
  /** Without those that were there before. */
  readonly newProductCount: number;
  /** Not created, and so still lined up. */
  readonly productCountLeft: number;
  readonly generationNoticeCount: number;
  readonly unchosenDestinationProductCount: number;
};

export enum PhotoPostingFollowUpKind {
  OPEN_CREATED_PRODUCT = 'openCreatedProduct',
  STAY_ON_PHOTO_UPLOAD = 'stayOnPhotoUpload',
}

export enum FinishedAwayNoticeKind {
  FAILURE = 'FAILURE',
  NOTICE = 'NOTICE',
  DONE = 'DONE',
}

export type FinishedAwayNotice = { readonly kind: FinishedAwayNoticeKind; readonly text: string };

/** The one product that was made opens by itself, unless the seller would miss something here. */
export function followUpAfterPhotoPosting({
  createdProductIdsOnScreen,
  productCountLeft,
  generationNoticeCount,
  unchosenDestinationProductCount,
}: PhotoPostingOutcome):
  | {
      readonly kind: PhotoPostingFollowUpKind.OPEN_CREATED_PRODUCT;
      readonly createdProductIds: readonly number[];
    }
  | { readonly kind: PhotoPostingFollowUpKind.STAY_ON_PHOTO_UPLOAD } {
  const isNothingLeftHere =
    productCountLeft + generationNoticeCount + unchosenDestinationProductCount === 0;
  return createdProductIdsOnScreen.length === 1 && isNothingLeftHere
    ? {
        kind: PhotoPostingFollowUpKind.OPEN_CREATED_PRODUCT,
        createdProductIds: createdProductIdsOnScreen,
      }
    : { kind: PhotoPostingFollowUpKind.STAY_ON_PHOTO_UPLOAD };
}

export type CreatedProductOpening = { readonly productId: number; readonly routeState: unknown };

/** The first one. Null when there is none. */
export function createdProductsOpeningOf(
  createdProductIds: readonly number[],
): CreatedProductOpening | null {
  const [firstProductId] = createdProductIds;
  return firstProductId === undefined
    ? null
    : createdProductOpeningOf(createdProductIds, firstProductId);
}

/** The seller steps from the opened product through the others. */
export function createdProductOpeningOf(
  createdProductIds: readonly number[],
  productId: number,
): CreatedProductOpening {
  const order = productSteppingOrderOfCreatedProducts(createdProductIds);
  return { productId, routeState: productSteppingRouteStateOf(order) };
}

export function noticeOfPhotoPostingFinishedAway(outcome: PhotoPostingOutcome): FinishedAwayNotice {
  const {
    newProductCount,
    productCountLeft,
    generationNoticeCount,
    unchosenDestinationProductCount,
  } = outcome;
  if (productCountLeft > 0) {
    return {
      kind: FinishedAwayNoticeKind.FAILURE,
      text: numberedTextOf(
        ListingScreenErrorNumber.PHOTO_POSTING_FINISHED_AWAY_WITH_FAILURES,
        productCountLeft,
      ),
    };
  }
  return generationNoticeCount + unchosenDestinationProductCount > 0
    ? {
        kind: FinishedAwayNoticeKind.NOTICE,
        text: numberedTextOf(
          ListingScreenErrorNumber.PHOTO_POSTING_FINISHED_AWAY_WITH_NOTICES,
          newProductCount,
        ),
      }
    : {
        kind: FinishedAwayNoticeKind.DONE,
        text:
          newProductCount === 0
            ? 'この写真の商品は作成済みです。'
            : `写真から商品を ${newProductCount} 件作成しました。`,
      };
}

function numberedTextOf({ customerGuide, number }: ErrorNumberEntry, productCount: number): string {
  const guide = customerGuide.replace(UNCONFIRMED_GUIDE_PREFIX, '');
  return `${fillErrorText(guide, { productCount })}（${number}）`;
}
