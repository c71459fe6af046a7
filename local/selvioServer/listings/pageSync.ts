import { derivedOnce } from '../derivedOnce.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import { crossListingSourceOf } from './crossListing.ts';
import {
  type ListingPage,
  type ListingSetting,
  type PageEnding,
  type PageSyncSide,
  type ShownContent,
  variationIdsOn,
} from './listing.ts';
import { isInPlaceOf } from './listingTasks.ts';
import { isHeldByMismatch } from './mismatches.ts';
import {
  isJoiningHeld,
  isPriceTakenDespite,
  needsSettingReasonsOf,
  pageNeedsSettingReasonsOf,
} from './needsSettings.ts';
import { type PageContent, pageContentOf, shownContentOf } from './pageContent.ts';

export type PageSync = {
  readonly platformAccountId: number;
  readonly page: ListingPage;
  readonly side: PageSyncSide;
  readonly action: 'KEEP' | 'END' | 'RESUME';
  /** How the page ends. Null for any other action. */
  readonly ending: PageEnding | null;
  /** A mismatch awaits its answer: nothing may be raised. */
  readonly isHeld: boolean;
  /** Null where the page says what it should, or may not be told. */
  readonly content: PageContent | null;
  /** The rest of the content waits for the seller. */
  readonly isPriceAlone: boolean;
  readonly shown: ShownContent;
  readonly variations: readonly VariationSync[];
};

type VariationSync = {
  readonly variationId: number;
  readonly isKept: boolean;
  readonly isListed: boolean;
  /** Null where a page sells one piece only. */
  readonly quantity: number | null;
  readonly change: 'LOWER' | 'RAISE' | 'UNCHANGED' | null;
  /** A buyer would get nothing. */
  readonly isSellingWithoutStock: boolean;
};

/** In milliseconds. Infinite where none has failed. */
export function nextWithdrawalTryOf(
  products: readonly Product[],
  settings: SellerSettings,
  now: Date,
): number {
  const tries = products
    .flatMap((product) => pageSyncsOf(product, settings))
    .flatMap(({ page: { retry }, side }) =>
      side === 'PROTECT' && retry?.side === side ? [new Date(retry.from).getTime()] : [],
    );
  return Math.min(...tries.filter((time) => time > now.getTime()));
}

/** A page that does not show what it should is a task by itself. */
export const pageSyncsOf: (product: Product, settings: SellerSettings) => readonly PageSync[] =
  derivedOnce((product: Product, settings: SellerSettings) =>
    product.listingSettings.flatMap((setting) =>
      setting.pages.flatMap((page) => pageSyncOf(product, setting, page, settings) ?? []),
    ),
  );

/** What Selvio has stopped itself goes on when there is something to sell again. */
export function isStoppedByOthers({ state, stopCause }: ListingPage): boolean {
  return state === 'PAUSED' && CAUSES_OF_OTHERS.includes(stopCause);
}

const CAUSES_OF_OTHERS: readonly string[] = ['EXTERNAL', 'TRADE_CANCELLED', 'BUNDLE_ACCEPTED'];

function pageSyncOf(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): PageSync | null {
  if (page.state === 'ENDED') return null;
  const variations = variationsToSync(product, setting, page);
  const content = contentOf(product, setting, variations, settings);
  const sync = {
    platformAccountId: setting.platformAccountId,
    page,
    isHeld: isHeldByMismatch(product, setting, page, settings),
    isPriceAlone: false,
    shown: shownContentOf(product, setting, content),
    variations,
  };
  const wantedEnding = endingOf(product, setting, page, variations, settings);
  if (wantedEnding) {
    const ending =
      page.retry?.isEndingRefused && canBeStopped(setting, page)
        ? { ...wantedEnding, isForGood: false }
        : wantedEnding;
    const isStoppedAlready =
      page.state === 'PAUSED' &&
      !ending.isForGood &&
      variations.every(({ change }) => change !== 'LOWER');
    // The seller has yet to say whether the piece of a cancelled sale is there. A page that won't go on anyway
    // would only hold up what is to be listed next.
    const isWaiting =
      page.stopCause === 'BUNDLE_ACCEPTED' ||
      (page.stopCause === 'TRADE_CANCELLED' && page.endingCause === null);
    if (isStoppedAlready || isWaiting) return null;
    return { ...sync, ending, action: 'END', side: 'PROTECT', content: null };
  }
  if (isStoppedByOthers(page)) return null;
  const isPaused = page.state === 'PAUSED';

  const isAddedTo = variations.some(({ isKept, isListed }) => isKept && !isListed);
  const isTaken =
    page.isForBidsAlone || (page.lastSent?.contentHash === sync.shown.contentHash && !isAddedTo);
  const isRefused =
    page.contentIssue?.contentHash === sync.shown.contentHash &&
    page.contentIssue.state !== 'ACCEPTED';
  const reasons = pageNeedsSettingReasonsOf(product, setting, page, settings);
  // Buyers would pay for something else until the seller has answered. The price alone waits for that.
  const isCorrected = page.contentAfterMove === 'OUTDATED' && !isPaused;
  // The page would sell for the price before until the seller has filled in what has nothing to do with it.
  const isPriceAlone =
    isPriceTakenDespite(reasons) && isOtherPriceShown(page, sync.shown) && !isCorrected;
  const isContentSent =
    !isTaken &&
    !isRefused &&
    (!sync.isHeld || isCorrected) &&
    (reasons.length === 0 || isPriceAlone);
  const isLowered = isOfferingTooMuch(variations);
  // A variation joins the page with its content, and not before that may be sent.
  const isRaised =
    !sync.isHeld &&
    variations.some(
      ({ change, isListed, quantity }) =>
        isListed && (change === 'RAISE' || (isPaused && quantity !== 0)),
    );
  if (!isContentSent && !isLowered && !isRaised) return null;
  // What is to join the page waits with the rest of its content. What may have joined it is taken back all the same.
  const toTell =
    isContentSent && isPriceAlone
      ? variations.filter(({ change, isListed }) => isListed || change === 'LOWER')
      : variations;
  return {
    ...sync,
    variations: toTell,
    ending: null,
    action: isPaused && PLATFORMS[setting.platformCode].canResumePages ? 'RESUME' : 'KEEP',
    side: isLowered ? 'PROTECT' : 'SELL',
    content: isContentSent
      ? withPricesAskedAbout(contentOf(product, setting, toTell, settings), page)
      : null,
    ...(isPriceAlone && { isPriceAlone, shown: withTextsOf(page.lastSent, sync.shown) }),
  };
}

function withTextsOf(lastSent: ShownContent | null, shown: ShownContent): ShownContent {
  const { listingFields = {}, textHashes = null } = lastSent ?? {};
  return { ...shown, listingFields, textHashes };
}

function isOtherPriceShown(page: ListingPage, { variations }: ShownContent): boolean {
  const onPage = variationIdsOn(page);
  const isOther = ({ price, variationId }: ShownContent['variations'][number]) =>
    page.lastSent?.variations.some(
      (sent) => sent.variationId === variationId && sent.price !== price,
    );
  return variations.some((one) => onPage.includes(one.variationId) && isOther(one));
}

/** As long as the seller is asked which price holds, the page keeps the one that it has. */
function withPricesAskedAbout(content: PageContent, { observed }: ListingPage): PageContent {
  return {
    ...content,
    variations: content.variations.map((one) => {
      const seen = observed.prices.find((it) => it.variationId === one.variation.variationId);
      return { ...one, price: seen?.price ?? one.price };
    }),
  };
}

/** The last variations of a page leave it only once another has joined. Until then they sell nothing. */
function isOfferingTooMuch(variations: readonly VariationSync[]): boolean {
  const listed = variations.filter(({ isListed }) => isListed);
  const canLeave = listed.some(({ isKept }) => isKept);
  return listed.some(({ change, isKept }) => change === 'LOWER' || (!isKept && canLeave));
}

/** The marketplace gets the new price as soon as it takes it, or as its page is listed anew. */
export function isSellingForEarlierPrice({ content, ending, page, shown }: PageSync): boolean {
  return (content !== null || ending?.cause === 'RELIST') && isOtherPriceShown(page, shown);
}

/** The marketplace still sells for an earlier price: it has yet to get the new one, or doesn't take it. */
export function isPriceAwaited(
  product: Product,
  setting: ListingSetting,
  settings: SellerSettings,
): boolean {
  return setting.pages.some((page) => {
    if (page.state !== 'OPEN' || page.isForBidsAlone) return false;
    const content = contentToShowOf(product, setting, page, settings);
    return isOtherPriceShown(page, shownContentOf(product, setting, content));
  });
}

/** Why something still sells that is to go. Null also when it is to stay after all. */
export function withdrawalFailureOf(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): NonNullable<ListingPage['retry']>['failure'] {
  if (page.retry?.side !== 'PROTECT' || page.state !== 'OPEN') return null;
  const variations = variationsToSync(product, setting, page);
  const isToGo =
    endingOf(product, setting, page, variations, settings) !== null ||
    isOfferingTooMuch(variations);
  return isToGo ? page.retry.failure : null;
}

/** A page that can't be ended yet sells nothing meanwhile, where the marketplace takes a quantity of 0. */
export function canBeStopped(
  { platformCode }: Pick<ListingSetting, 'platformCode'>,
  { quantitiesGivenOut, state }: Pick<ListingPage, 'quantitiesGivenOut' | 'state'>,
): boolean {
  const isPerhapsSelling = state === 'OPEN' || quantitiesGivenOut.some((one) => one.quantity > 0);
  return isPerhapsSelling && PLATFORMS[platformCode].hasQuantity;
}

/** It sells nothing any more, and a shop keeps it until its orders are done. */
export function isKeptForOrders({ ending, page }: PageSync): boolean {
  const isDeletionRefused = ending?.isForGood && page.retry?.isEndingRefused;
  return page.state === 'PAUSED' && isDeletionRefused === true;
}

/** What the page is to say, with the variations that it keeps and those that join it. */
export function contentToShowOf(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): PageContent {
  return contentOf(product, setting, variationsToSync(product, setting, page), settings);
}

function contentOf(
  product: Product,
  setting: ListingSetting,
  variations: readonly VariationSync[],
  settings: SellerSettings,
): PageContent {
  const ids = variations.filter(({ isKept }) => isKept).map(({ variationId }) => variationId);
  return pageContentOf(product, setting, ids, settings);
}

function variationsToSync(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
): readonly VariationSync[] {
  const { hasQuantity, hasVariants } = PLATFORMS[setting.platformCode];
  const listed = variationIdsOn(page);
  return setting.switches.flatMap(({ isOn, variationId }) => {
    const isListed = listed.includes(variationId);
    const variation = product.variations.find((one) => one.variationId === variationId);
    const isKept = isOn && !product.isTrashed && variation !== undefined && !variation.isDeleted;
    const quantity = isKept ? quantityOnPageOf(product, setting, variationId) : 0;
    const quantitiesGivenOut = quantitiesGivenOutOf(page, variationId);
    // A variation that was to join, without a report. Only what is known to be there can leave or sell less: it
    // joins again, and the executor finds it by its name.
    const isPerhapsListed = hasVariants && !isListed && quantitiesGivenOut.some((one) => one > 0);
    // Another variation joins a page only with something to sell.
    const canJoin = hasVariants && quantity > 0 && !isJoiningHeld(product, setting);
    if (!isListed && !isPerhapsListed && !canJoin) return [];
    const sent = page.lastSent?.variations.find((one) => one.variationId === variationId);
    // Whoever has bought from a page that Selvio has stopped shows that it sells.
    const isStopped =
      page.state === 'PAUSED' && (page.stopCause === 'EXTERNAL' || sent?.quantity !== null);
    const isSelling = isListed && !isStopped;
    const offered = [
      // What nobody knows may be too much.
      isSelling ? (sent?.quantity ?? Number.POSITIVE_INFINITY) : 0,
      ...quantitiesGivenOut,
    ];
    const isTooMuch = quantity < Math.max(...offered);
    const change = isTooMuch ? 'LOWER' : quantity > Math.min(...offered) ? 'RAISE' : 'UNCHANGED';
    return [
      {
        variationId,
        isKept: hasQuantity ? isKept || isPerhapsListed : isKept && quantity > 0,
        isListed,
        quantity: hasQuantity ? quantity : null,
        change: hasQuantity ? change : null,
        isSellingWithoutStock: isTooMuch && variation?.stock === 0,
      },
    ];
  });
}

/** Whoever gets the sync may send them without a report. */
export function keepQuantitiesGivenOut(
  page: ListingPage,
  { action, variations }: Pick<PageSync, 'action' | 'variations'>,
): void {
  for (const { quantity, variationId } of variations) {
    const given = action === 'END' ? 0 : quantity;
    if (given === null || quantitiesGivenOutOf(page, variationId).includes(given)) continue;
    page.quantitiesGivenOut.push({ quantity: given, variationId });
  }
}

function quantitiesGivenOutOf(
  { quantitiesGivenOut }: ListingPage,
  variationId: number,
): readonly number[] {
  return quantitiesGivenOut
    .filter((one) => one.variationId === variationId)
    .map(({ quantity }) => quantity);
}

/** Null while something on the page is to be sold. */
function endingOf(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  variations: readonly VariationSync[],
  settings: SellerSettings,
): PageEnding | null {
  const ownVariations = product.variations.filter((one) =>
    variations.some(({ variationId }) => variationId === one.variationId),
  );
  const isSelling = variations.some(({ isKept, quantity }) => isKept && quantity !== 0);
  const { endingCause } = page;
  // The page sells on until its new listing has all that it needs, and until the time planned for that.
  const isNeededMeanwhile =
    endingCause === 'RELIST' &&
    (setting.tasks.some((task) => task.isPlanned && isInPlaceOf(setting, page, task)) ||
      needsSettingReasonsOf(product, setting, settings, variationIdsOn(page)).length > 0);
  if (endingCause && !isNeededMeanwhile) return { cause: endingCause, isForGood: true };
  const isSecond = variationIdsOn(page).some(
    (id) => crossListingSourceOf(product, setting, id, settings) !== null,
  );
  if (isSecond && !page.isBegunByHand) return { cause: 'CROSS_LISTED', isForGood: true };
  if (isSelling) return null;
  const isOn = setting.switches.some(
    (one) => one.isOn && variations.some(({ variationId }) => variationId === one.variationId),
  );
  if (ownVariations.every(({ isDeleted }) => isDeleted)) {
    return { cause: 'VARIATION_DELETED', isForGood: true };
  }
  if (product.isTrashed || !isOn) return { cause: 'WITHDRAWN', isForGood: true };
  const isInStock = ownVariations.some(({ isDeleted, stock }) => !isDeleted && stock > 0);
  return {
    cause: isInStock ? 'EXCLUDED_BY_ALLOCATION' : 'STOCK_OUT',
    // Only a page with a quantity can wait for the next delivery.
    isForGood: !PLATFORMS[setting.platformCode].hasQuantity,
  };
}
