import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { loginWaitingAttentionTextOf } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import {
  canTurnOnListing,
  findListingSettingOf,
} from '#screens/catalogue/product/listingQueries.ts';
import { PageStopCause, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { isStartCandidate } from './listingDestinationState.ts';
import type { ListingDestination } from './listingDestinations.ts';
import { needsSettingItemsOf } from './needsSettingItems.ts';

/** Why "出品する" lists the product nowhere. */
export enum ListingStartBlockKind {
  TRASHED_PRODUCT = 'TRASHED_PRODUCT',
  ALL_CHOSEN_ALREADY_LISTED = 'ALL_CHOSEN_ALREADY_LISTED',
  NO_DESTINATION_CHOSEN = 'NO_DESTINATION_CHOSEN',
  NO_STOCK = 'NO_STOCK',
  BUNDLE_PRODUCT = 'BUNDLE_PRODUCT',
  NEEDS_SETTING = 'NEEDS_SETTING',
  AWAITING_LOGIN = 'AWAITING_LOGIN',
}

export type ListingStartView = {
  readonly targetPlatformCodes: readonly string[];
  /** Null when there is no target. */
  readonly targetText: string | null;
  /** Null when there is a target. */
  readonly blockedReason: string | null;
  /** On the marketplaces that the start leaves out. */
  readonly heldBackNotices: readonly { readonly platformCode: string; readonly text: string }[];
};

type ProductToStart = Pick<
  ProductDetail,
  'state' | 'basePrice' | 'bundlePage' | 'variations' | 'needsSettings' | 'listingSettings'
>;

export const START_NOT_CONNECTED_REASON = 'この画面では、まだ出品できません。';
export const HELD_BACK_FOR_SETTING_TEXT = '要設定のため出品していません';
export const HELD_BACK_FOR_LOGIN_TEXT = 'ログインしていないため出品していません';

export function listingStartViewOf(
  destinations: readonly ListingDestination[],
  product: ProductToStart,
): ListingStartView {
  const candidates = isHeldBackEverywhere(product) ? [] : destinations.filter(isStartCandidate);
  const targets = candidates.filter((candidate) => heldBackTextOf(candidate) === null);
  return {
    targetPlatformCodes: targets.map((target) => target.platformCode),
    targetText:
      targets.length > 0
        ? `${targets.map((target) => target.platformName).join('・')}に出品します`
        : null,
    blockedReason: targets.length > 0 ? null : blockTextOf(destinations, product),
    heldBackNotices: candidates.flatMap((candidate) => {
      const text = heldBackTextOf(candidate);
      return text === null ? [] : [{ platformCode: candidate.platformCode, text }];
    }),
  };
}

/** Only for destinations on none of which a start would list the product. */
export function listingStartBlockKindOf(
  destinations: readonly ListingDestination[],
  product: ProductToStart,
): ListingStartBlockKind {
  if (product.state === ProductState.TRASHED) return ListingStartBlockKind.TRASHED_PRODUCT;
  if (!destinations.some(isStartCandidate)) {
    // A marketplace that is being withdrawn stays checked until its listing has ended.
    return destinations.some(
      (one) => one.isChecked && (one.hasListingSwitchOn || !one.isWithdrawalAwaited),
    )
      ? ListingStartBlockKind.ALL_CHOSEN_ALREADY_LISTED
      : ListingStartBlockKind.NO_DESTINATION_CHOSEN;
  }
  if (!hasStock(product)) return ListingStartBlockKind.NO_STOCK;
  if (product.bundlePage) return ListingStartBlockKind.BUNDLE_PRODUCT;
  return needsSettingItemsOf(destinations, product).length > 0
    ? ListingStartBlockKind.NEEDS_SETTING
    : ListingStartBlockKind.AWAITING_LOGIN;
}

export function hasStock({ variations }: Pick<ProductDetail, 'variations'>): boolean {
  return variations.some((variation) => variation.stock > 0);
}

function isHeldBackEverywhere(product: ProductToStart): boolean {
  return (
    product.state === ProductState.TRASHED || product.bundlePage !== null || !hasStock(product)
  );
}

function heldBackTextOf({ needsSettingCount, isAwaitingLogin }: ListingDestination): string | null {
  if (needsSettingCount > 0) return HELD_BACK_FOR_SETTING_TEXT;
  return isAwaitingLogin ? HELD_BACK_FOR_LOGIN_TEXT : null;
}

/** Whether a variation in stock isn't listed on a chosen marketplace, though it could be. */
function isVariationLeftOut(
  destinations: readonly ListingDestination[],
  { listingSettings, variations }: ProductToStart,
): boolean {
  return destinations.some(({ isChecked, platformCode }) => {
    const listingSetting = findListingSettingOf(listingSettings, platformCode);
    return (
      isChecked &&
      listingSetting?.listingSwitches.some(
        (one) =>
          variations.some(
            ({ variationId, stock }) => variationId === one.variationId && stock > 0,
          ) && canTurnOnListing(listingSetting, one),
      )
    );
  });
}

function alreadyListedTextOf(
  destinations: readonly ListingDestination[],
  product: ProductToStart,
): string {
  if (isVariationLeftOut(destinations, product)) {
    return '出品していない種類があります。フリマごとに出品できます';
  }
  const stopped = destinations.filter((one) => one.isChecked && isStoppedThere(one, product));
  return stopped.length > 0
    ? `${stopped.map((one) => one.platformName).join('・')}で停止中の出品は、フリマの画面で再開できます`
    : '選んだ出品先は、すべて出品中か出品の予定があります';
}

/** Stopped on the marketplace itself, where Selvio doesn't resume a listing. */
function isStoppedThere(
  { platformCode }: ListingDestination,
  { listingSettings }: ProductToStart,
): boolean {
  const { listingPages = [] } = findListingSettingOf(listingSettings, platformCode) ?? {};
  return listingPages.some(
    ({ state, stopCause }) => state === PageState.PAUSED && stopCause === PageStopCause.EXTERNAL,
  );
}

function blockTextOf(destinations: readonly ListingDestination[], product: ProductToStart): string {
  switch (listingStartBlockKindOf(destinations, product)) {
    case ListingStartBlockKind.TRASHED_PRODUCT:
      return 'ゴミ箱にある商品は出品できません。';
    case ListingStartBlockKind.ALL_CHOSEN_ALREADY_LISTED:
      return alreadyListedTextOf(destinations, product);
    case ListingStartBlockKind.NO_DESTINATION_CHOSEN:
      return '出品先を選んでください';
    case ListingStartBlockKind.NO_STOCK:
      return '在庫がありません';
    case ListingStartBlockKind.BUNDLE_PRODUCT:
      return 'まとめ商品は、出品し直せません。';
    case ListingStartBlockKind.NEEDS_SETTING:
      return `要設定が ${needsSettingItemsOf(destinations, product).length} 件あります`;
    case ListingStartBlockKind.AWAITING_LOGIN: {
      const waiting = destinations.find((one) => isStartCandidate(one) && one.isAwaitingLogin);
      return loginWaitingAttentionTextOf(
        waiting?.platformName ?? PLATFORM_FALLBACK_NAME,
        waiting?.awaitedLoginStanding,
      );
    }
  }
}
